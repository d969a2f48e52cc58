/*
 * Moves the park's agents and keeps their pictures in step with them. OnFrame advances each agent
 * that is still shown and gives visitors their bubble; OnLateFrame then copies the resulting place
 * and direction to the scene. Decorate gives elements of type "colored" a random tint.
 */
#include "park/view/AgentRenderComponent.h"

#include "core/MathUtil.h"
#include "engine/data/Random.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Tween.h"
#include "park/life/Visitor.h"
#include "park/life/VisitorBubble.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/animation/SetAnimator.h"

namespace Verantis::Pavilo {

AgentRenderComponent::AgentRenderComponent() : EntityRenderComponent(RenderLayer::Agent) {}

// Those who walk do so by themselves, and show it.
void AgentRenderComponent::OnFrame(float gameSeconds) {
    // Advance can change what is shown, so the loop runs over a copy. The copied pointers also
    // keep the entities alive until it ends.
    std::vector<GameEntityPointer> agents;  // They may leave the park meanwhile.
    for (const auto& [entity, component] : Shown()) agents.push_back(component->Entity);
    for (const GameEntityPointer& entity : agents) {
        auto* agent = entity->GetModule<AgentModule>();
        // Looked up again for each one, as an agent advanced earlier in this loop may have removed
        // it.
        const GameEntityComponent* component = Find(*entity);
        if (!agent || !component) continue;
        // Handed over before Advance, so the agent has its current animator while it moves.
        agent->SetSetAnimator(component->Host().GetBelow<SetAnimator>());
        agent->Advance(gameSeconds);
        const bool isVisitor = agent->GetBehaviour<ParkVisitorBehaviour>();
        // The child's name marks a visitor as done: bubble and tween come once for each host, not
        // on every frame.
        if (!isVisitor || component->Host().FindChild("NeedBubble")) continue;
        component->Host().AddChild("NeedBubble").Add<VisitorBubble>(entity);
        // Scales the whole host, so the visitor pops up from nothing together with the bubble.
        TweenFrom(component->Host(), TweenProperty::Scale, {0, 0, 0}, {.Duration = 0.35F, .Shape = Ease::BackOut});
    }
}

void AgentRenderComponent::OnLateFrame() {
    EntityRenderComponent::OnLateFrame();
    for (const auto& [entity, component] : Shown()) {
        if (entity->Disposed()) continue;  // With its whole park, a moment ago.
        // Set after the base class has had its turn, so this position is the one that stays.
        component->Host().SetLocalPosition(PlaceOf(*entity));
        for (VisualElementComponent* visual : component->Visuals()) visual->SetFlipped(entity->Spatial->Flipped());
    }
}

// Their own place is the corner of a cell rather than its middle.
Vector3 AgentRenderComponent::PlaceOf(const GameEntity& entity) const {
    return EntityRenderComponent::PlaceOf(entity) + Vector3{-0.15F, 0, 0.15F};
}

void AgentRenderComponent::Decorate(VisualElementComponent& visual, const VisualElementDefinition& element) {
    if (element.Type != "colored") return;
    Random& dice = GameRandom();
    // Any hue, a saturation from 0.2 to 0.8 and a fixed brightness of 0.8: colours differ but are
    // equally bright.
    visual.Tint = MathUtil::ColorFromHSV(dice.Between(0.0F, 360.0F), dice.Between(0.2F, 0.8F), 0.8F);
}

}  // namespace Verantis::Pavilo
