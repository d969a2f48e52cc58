/*
 * Gives drawn entities of one layer a scene object each and keeps their looks in step with the
 * park. Arriving entities wait in toAdd until OnLateFrame hands them to Create, which enters them
 * in shown; moves, highlights, obstacle marks and removal then reach them through Find. When looks
 * change, RecreateVisuals takes down the pictures and CreateVisuals builds them again, while the
 * object itself stays. State that must outlive such a rebuild, such as the highlight, is therefore
 * kept here or read from the entity.
 */
#include "park/view/EntityRenderComponent.h"

#include <algorithm>
#include <optional>

#include "core/ServiceLocator.h"
#include "engine/scene/SceneObject.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityManager.h"
#include "park/model/EntityModules.h"
#include "park/model/ObjectModules.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/GameEntityEditorComponent.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/animation/AnimationRepository.h"
#include "park/view/animation/SetAnimator.h"
#include "park/view/animation/Stroll.h"
#include "park/view/effects/ParticleComponentFactory.h"

namespace Verantis::Pavilo {

namespace {
// Bounds the work of one OnLateFrame: 600 waiting entities take three frames, with 250, 250 and
// 100.
constexpr size_t EntitiesPerFrame = 250;
constexpr int AboveAllOthers = 3;
constexpr float HaloWidth = 0.08F;

// The player sees what they carry, whatever stands before or beside it. An enclosure stays around its animals.
bool IsHeld(const GameEntity& entity) {
    return entity.CurrentState() == GameEntityState::Placing && !entity.HasModule<IContainsEntities>();
}

bool Uses(const GameEntity& entity, const std::string& component) {
    // An entity without a definition counts as not using the component, so an edit leaves it
    // alone.
    const auto* definition = entity.GetModule<GameObjectDefinition>();
    return definition && std::ranges::any_of(definition->Components,
                                             [&](const auto& reference) { return reference.CompRef == component; });
}
}  // namespace

// They are looked up, because a park has thousands that are never asked for.
std::vector<VisualElementComponent*> GameEntityComponent::Visuals() const {
    // Mirrors CreateVisuals, which puts still pictures on the entity's own object, several if need
    // be, and the others on a child each.
    std::vector<VisualElementComponent*> visuals;
    for (const auto& component : Host().Components()) {
        auto* visual = dynamic_cast<VisualElementComponent*>(component.get());
        if (visual && !visual->Destroyed()) visuals.push_back(visual);
    }
    // A child counts with one picture at most, and one without a picture is passed over.
    for (size_t index = 0; index < Host().ChildCount(); ++index) {
        if (auto* visual = Host().Child(index).Get<VisualElementComponent>()) visuals.push_back(visual);
    }
    return visuals;
}

const VisualElementComponent* GameEntityComponent::LargestPicture() const {
    const std::vector<VisualElementComponent*> visuals = Visuals();
    // With no pictures at all this is the end, which must be ruled out before it is dereferenced.
    // Among equal sizes the first wins.
    const auto largest = std::ranges::max_element(visuals, {}, &VisualElementComponent::Size);
    return largest == visuals.end() || !(*largest)->GetSprite() ? nullptr : *largest;
}

void EntityRenderComponent::OnCreated() {
    ParkFollower::OnCreated();
    components = Service<GameComponentRepository>();
    auto& bus = *Service<IMessageBus>();
    // A rebuild is enough when an entity is taken up or put down, because CreateVisuals reads the
    // state. One that still waits in toAdd is not found, and gets its looks when its turn comes.
    bus.Subscribe<EntityStateChangedMessage>(this, [this](const EntityStateChangedMessage& message) {
        IsSeenHere(*message.Entity) ? RecreateVisuals(*message.Entity) : EntityRemoved(message.Entity);
    });
    bus.Subscribe<HighlightEntityMessage>(this, [this](const auto& message) { Highlight(message.Entity); });
    bus.Subscribe<ShowObstaclesMessage>(this, [this](const auto& message) { MarkObstacles(message); });
    bus.Subscribe<ComponentEditedMessage>(this, [this](const ComponentEditedMessage& message) {
        // RecreateVisuals neither adds to shown nor removes from it, so it may be called while the
        // map is walked.
        for (const auto& [entity, component] : shown) {
            if (Uses(*entity, message.Component)) RecreateVisuals(*entity);
        }
    });
}

// The map holds bare pointers to components on the children, so it is emptied before they are
// destroyed.
void EntityRenderComponent::Clear() {
    toAdd.clear();
    shown.clear();
    Host().DestroyChildren();
}

// --- What comes and goes

void EntityRenderComponent::EntityAdded(const GameEntityPointer& entity) {
    if (entity->Renderer->Layer == layer) toAdd.push_back(entity);
}

// The entity may be waiting, drawn or neither. It has to leave the queue too, or OnLateFrame would
// still create it, and its object must be found before the entry is erased.
void EntityRenderComponent::EntityRemoved(const GameEntityPointer& entity) {
    std::erase(toAdd, entity);
    if (const GameEntityComponent* component = Find(*entity)) component->Host().Destroy();
    shown.erase(entity.get());
}

void EntityRenderComponent::EntityMoved(const EntityMovedMessage& message) {
    if (const GameEntityComponent* component = Find(*message.Entity)) {
        component->Host().SetLocalPosition(PlaceOf(*message.Entity));
    }
}

void EntityRenderComponent::OnLateFrame() {
    for (size_t count = 0; count < EntitiesPerFrame && !toAdd.empty(); ++count) {
        // Moved out first, because pop_front destroys the slot and Create needs the entity
        // afterwards.
        const GameEntityPointer entity = std::move(toAdd.front());
        toAdd.pop_front();
        Create(entity);
    }
}

// --- Looks

// What lives in a tank is seen there, and in the park only while the player carries it.
bool EntityRenderComponent::IsSeenHere(const GameEntity& entity) {
    return entity.CurrentState() == GameEntityState::Placing || !entity.HasModule<VisualElementBinding>();
}

void EntityRenderComponent::Create(const GameEntityPointer& entity) {
    // An entity queued twice gets only one object.
    if (Find(*entity) || !IsSeenHere(*entity)) return;
    SceneObject& object = Host().AddChild(entity->Renderer->SpriteName);
    object.SetLocalPosition(PlaceOf(*entity));
    const float scale = entity->Spatial->Scale;
    object.SetLocalScale({scale, scale, scale});
    auto& component = object.Add<GameEntityComponent>();
    component.Entity = entity;
    shown[entity.get()] = &component;
    // Only an entity being placed gets here with a binding, since IsSeenHere turns the others
    // away.
    if (auto* binding = entity->GetModule<VisualElementBinding>()) binding->BoundObject = &object;
    CreateVisuals(component);
}

void EntityRenderComponent::RecreateVisuals(const GameEntity& entity) {
    GameEntityComponent* component = Find(entity);
    if (!component) return;
    // Visuals returns a list of its own, so destroying pictures does not disturb the loop.
    for (VisualElementComponent* visual : component->Visuals()) {
        // A picture on the entity's own object goes alone: destroying that object would take the
        // component that shown points to with it. Any other picture goes together with its child
        // object.
        if (&visual->Host() == &component->Host()) {
            visual->Destroy();
        } else {
            visual->Host().Destroy();
        }
    }
    CreateVisuals(*component);
}

void EntityRenderComponent::Highlight(const GameEntityPointer& entity) {
    // The former one comes first and loses its halo, then the new one gets it. If both are the
    // same, it keeps the halo; a null entity only takes the old one away.
    for (const GameEntityPointer& changed : {highlighted.lock(), entity}) {
        const GameEntityComponent* component = changed ? Find(*changed) : nullptr;
        if (!component) continue;
        for (VisualElementComponent* visual : component->Visuals()) visual->Halo = changed == entity ? HaloWidth : 0;
    }
    highlighted = entity;
}

void EntityRenderComponent::MarkObstacles(const ShowObstaclesMessage& message) {
    // Old marks are undone before new ones are set. An entity can be in both lists, and undoing
    // last would wipe out its new mark.
    for (const GameEntityPointer& entity : inFront) ShowInFront(*entity, false);
    for (const GameEntityPointer& entity : obstacles) MarkObstacle(*entity, false, false);
    obstacles = message.Entities;
    for (const GameEntityPointer& entity : obstacles) MarkObstacle(*entity, true, IsHidden(*entity, message.Held));
    // The list is kept for the next call to undo, and stays empty unless something other than an
    // enclosure is being placed.
    inFront = message.Held && IsHeld(*message.Held) ? message.InFront : std::vector<GameEntityPointer>();
    for (const GameEntityPointer& entity : inFront) ShowInFront(*entity, true);
}

// By what the player holds. Fences reach beyond it.
bool EntityRenderComponent::IsHidden(const GameEntity& entity, const GameEntity* held) const {
    const auto sizeOf = [this](const GameEntity& each) {
        const GameEntityComponent* component = Find(each);
        const VisualElementComponent* picture = component ? component->LargestPicture() : nullptr;
        // What is not drawn or has no sprite yet counts as 0, so beside a held picture that has
        // loaded it passes as hidden.
        return picture ? picture->Size() : 0;
    };
    if (IsOfType(entity, GameEntityType::Enclosures)) return false;
    // With a held picture of size 2, an obstacle of size 2 is hidden and one of size 3 is not.
    // With nothing or an enclosure in hand, size does not matter.
    return !held || IsOfType(*held, GameEntityType::Enclosures) || sizeOf(entity) <= sizeOf(*held);
}

// Held entities are left out because the halo written here would replace the one that
// CreateVisuals gave them.
void EntityRenderComponent::MarkObstacle(const GameEntity& entity, bool isObstacle, bool isHidden) const {
    const GameEntityComponent* component = Find(entity);
    if (!component || IsHeld(entity)) return;  // The player may have taken it up since.
    for (VisualElementComponent* visual : component->Visuals()) {
        visual->SetObstacle(isObstacle, isHidden);
        visual->Halo = isHidden ? HaloWidth : 0;
    }
}

// The player still sees what they hold, and what will hide it.
void EntityRenderComponent::ShowInFront(const GameEntity& entity, bool value) const {
    const GameEntityComponent* component = Find(entity);
    if (!component || IsHeld(entity)) return;
    // One more than CreateVisuals adds to the sorting order of a held picture: 4 against 3.
    for (VisualElementComponent* visual : component->Visuals()) visual->SetSeeThrough(value, AboveAllOthers + 1);
}

void EntityRenderComponent::CreateVisuals(GameEntityComponent& shownEntity) {
    const auto& pictures = *Service<AnimationRepository>();
    for (const VisualPiece& piece : PiecesOf(*shownEntity.Entity, *components)) {
        // A piece that stands still and has an image needs no object of its own. Anything else
        // gets a child, so that it can move apart from the entity.
        const bool keepsStill = !piece.Moves && pictures.HasImage(piece.SpriteName);
        SceneObject& place = keepsStill ? shownEntity.Host() : shownEntity.Host().AddChild("picture");
        auto& visual = place.Add<VisualElementComponent>();
        visual.Show(piece);
        Decorate(visual, *piece.Element);
        const bool isHeld = IsHeld(*shownEntity.Entity);
        if (isHeld || shownEntity.Entity == highlighted.lock()) visual.Halo = HaloWidth;
        // Added to the order instead of replacing it, so the pieces keep their order among
        // themselves: 0 and 1 become 3 and 4.
        if (isHeld) visual.SetSortingOrder(visual.SortingOrder() + AboveAllOthers);
        if (keepsStill || !place.Get<SetAnimator>() || !IsOfType(*shownEntity.Entity, GameEntityType::Animals))
            continue;
        place.Add<Stroll>(*shownEntity.Entity);
    }
    ParticleComponentFactory::CreateComponents(shownEntity.Host(), ParticlesOf(*shownEntity.Entity, *components));
}

// --- Where they are

Vector3 EntityRenderComponent::PlaceOf(const GameEntity& entity) const {
    const float forward = IsOfType(entity, GameEntityType::Animals) ? 0.1F : 0;  // Before the fence behind it.
    // The park's Y runs towards negative z on flat ground. An animal at (3, 2) stands at (3.1, 0,
    // -2.1), anything else there at (3, 0, -2).
    return {entity.Spatial->X() + forward, 0, -entity.Spatial->Y() - forward};
}

GameEntityComponent* EntityRenderComponent::Find(const GameEntity& entity) const {
    // The address serves as the key. It stays valid because the component's Entity keeps the
    // entity alive.
    const auto found = shown.find(&entity);
    return found == shown.end() ? nullptr : found->second;
}

SceneObject* EntityRenderComponent::GetGameObjectByEntity(const GameEntity& entity) const {
    const GameEntityComponent* component = Find(entity);
    return component ? &component->Host() : nullptr;
}

bool EntityRenderComponent::HasPictures() const {
    // Invisible pictures hold nothing up, and with nothing shown the answer is true. Entities in
    // toAdd are not counted here; Finished tells of those.
    const auto waits = [](const VisualElementComponent* visual) { return visual->Visible() && !visual->GetSprite(); };
    return std::ranges::none_of(shown,
                                [&](const auto& item) { return std::ranges::any_of(item.second->Visuals(), waits); });
}

std::vector<EntityRenderComponent::Hit> EntityRenderComponent::HitTest(const Ray& ray) const {
    using Touch = VisualElementComponent::Touch;
    std::vector<Hit> hits;
    for (const auto& [entity, component] : shown) {
        std::optional<Hit> best;
        for (const VisualElementComponent* visual : component->Visuals()) {
            const Touch touch = visual->Visible() ? visual->TouchedBy(ray) : Touch::None;
            // An entity gives one hit at most. The first touched frame is kept until a touched
            // picture replaces it and ends the search.
            if (touch == Touch::None || (best && touch == Touch::Frame)) continue;
            // Measured along the ray without subtracting its origin. That shifts all hits of one
            // ray equally, so the values serve for comparing them, not as lengths.
            best = {touch == Touch::Frame, Dot(ray.direction, visual->WorldPosition()), component->Entity};
            if (touch == Touch::Picture) break;
        }
        if (best) hits.push_back(*std::move(best));
    }
    // They come in the order of the hash map, which means nothing.
    return hits;
}

}  // namespace Verantis::Pavilo
