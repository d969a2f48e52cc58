/*
 * Draws a park through separate child components and finds out what a ray of the camera meets
 * among them. Show hands the park to the ground, the objects and the agents, while the plants and
 * the haze know only the area from SetArea, so a park that grows needs no new Show. Hit tests,
 * requests for pictures and taps come in over the bus.
 */
#include "park/view/ParkView.h"

#include <algorithm>
#include <tuple>

#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "engine/scene/SceneObject.h"
#include "park/model/CameraMessages.h"
#include "park/model/ObjectModules.h"
#include "park/model/RenderModules.h"
#include "park/view/AgentRenderComponent.h"
#include "park/view/ground/GroundRenderComponent.h"
#include "park/view/ground/HazeRenderComponent.h"
#include "park/view/ground/ScatterRenderComponent.h"

namespace Verantis::Pavilo {

void ParkView::OnCreated() {
    ground = &Host().AddChild("ground").Add<GroundRenderComponent>();
    scatter = &Host().AddChild("scatter").Add<ScatterRenderComponent>();
    haze = &Host().AddChild("haze").Add<HazeRenderComponent>();
    objects = &Host().AddChild("objects").Add<EntityRenderComponent>(RenderLayer::GameObject);
    agents = &Host().AddChild("agents").Add<AgentRenderComponent>();
    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) { Show(nullptr); });
    // A tap that something else has already handled, such as a sign of the PinLayer, adds no
    // entities here.
    bus.Subscribe<HitTestMessage>(this, [this](const HitTestMessage& message) {
        if (message.Result.Handled) return;
        for (const GameEntityPointer& entity : EntitiesAt(message.Ray)) message.Result.ConditionallyAddEntity(entity);
    });
    bus.Subscribe<PicturesAtMessage>(
        this, [this](const PicturesAtMessage& message) { message.Entities = EntitiesAt(message.Ray); });
    bus.Subscribe<EntitiesTappedMessage>(this, &ParkView::AnswerTap);
}

void ParkView::Show(IEntityManager* newPark) {
    park = newPark;
    ground->Show(newPark);
    objects->Show(newPark);
    agents->Show(newPark);
}

void ParkView::SetArea(const Rectangle2D& parkCells) {
    scatter->Plant(parkCells);
    haze->Cover(parkCells);
}

bool ParkView::Finished() const { return ground->Finished() && objects->Finished() && agents->Finished(); }

bool ParkView::HasPictures() const { return objects->HasPictures() && agents->HasPictures(); }

// Beside counts before Distance: a hit with a smaller Beside comes first even if it is farther
// away, and with equal Beside a distance of 12 comes before 15. The sort is stable and the objects
// are put in first, so in a full tie an object stays ahead of an agent.
std::vector<GameEntityPointer> ParkView::EntitiesAt(const Ray& ray) const {
    std::vector<EntityRenderComponent::Hit> hits = objects->HitTest(ray);
    for (EntityRenderComponent::Hit& hit : agents->HitTest(ray)) hits.push_back(std::move(hit));
    std::ranges::stable_sort(hits, {}, [](const auto& hit) { return std::tuple(hit.Beside, hit.Distance); });
    std::vector<GameEntityPointer> entities;
    for (const EntityRenderComponent::Hit& hit : hits) entities.push_back(hit.Entity);
    return entities;
}

// Only the first entity that has a wobble module and is drawn answers; those without are passed
// over, and those after it stay still.
void ParkView::AnswerTap(const EntitiesTappedMessage& message) {
    for (const GameEntityPointer& entity : message.Entities) {
        auto* wobble = entity->GetModule<GameEntityWobbleModule>();
        SceneObject* object = wobble ? GetGameObjectByEntity(*entity) : nullptr;
        if (object) return wobble->Play(*object);
    }
}

SceneObject* ParkView::GetGameObjectByEntity(const GameEntity& entity) const {
    SceneObject* object = objects->GetGameObjectByEntity(entity);
    return object ? object : agents->GetGameObjectByEntity(entity);
}

}  // namespace Verantis::Pavilo
