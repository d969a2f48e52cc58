#include "park/view/AgentRenderComponent.h"

#include "core/MathUtil.h"
#include "engine/data/Random.h"
#include "engine/scene/SceneObject.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/view/VisualElementComponent.h"

namespace Verantis::Pavilo {

AgentRenderComponent::AgentRenderComponent() : EntityRenderComponent(RenderLayer::Agent) {}

void AgentRenderComponent::OnLateFrame() {
    EntityRenderComponent::OnLateFrame();
    for (const auto& [entity, component] : Shown()) {
        if (entity->Disposed()) continue;  // With its whole park, a moment ago.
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
    visual.Tint = MathUtil::ColorFromHSV(dice.Between(0.0F, 360.0F), dice.Between(0.2F, 0.8F), 0.8F);
}

}  // namespace Verantis::Pavilo
