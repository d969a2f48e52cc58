/*
 * Plays a whole game through its input and compares what the view shows with what the model knows.
 * Both tests begin with the animals that have a picture. The first follows a tap through the bus
 * to the context menu and the pulse, then drags the camera and covers it with a window. The second
 * samples the pictures once a second and asks the entity manager what stands below them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "engine/draw/Camera.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/view/InputManager.h"
#include "park/view/ParkView.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/menu/ContextMenu.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

// Of those in tanks only the house is seen.
IEntityManager::Entities AnimalsOutside(Game& game) {
    const auto* view = Engine::Application::Current().Scene.FindComponent<ParkView>();
    auto animals = game.Service<IInstanceManager>().Own().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
    // Whoever has no object in the view is dropped, so the tests may use the pictures of the
    // others without asking again.
    std::erase_if(animals, [view](const auto& animal) { return !view->GetGameObjectByEntity(*animal); });
    return animals;
}

// What a player does first: look around, come nearer, and point at something.
TEST(ParkTourTest, ShowsThePlayerAround) {
    Game game;
    game.Start();
    bool tapped = false;
    const Engine::Object listener;
    // The latest menu counts: one for something other than an animal sets this back to false.
    game.Service<Core::IMessageBus>().Subscribe<ShowContextMenuMessage>(
        &listener, [&](const auto& message) { tapped = IsOfType(*message.Entity, GameEntityType::Animals); });
    const IEntityManager& park = *game.Service<IInstanceManager>().Own().EntityManager;
    const IEntityManager::Entities animals = AnimalsOutside(game);
    ASSERT_FALSE(animals.empty());
    const Cell place = animals.back()->Spatial->Anchor();
    game.Service<Core::IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), place));
    // The animal may have moved since its place was read, so the tap is repeated with each check
    // until a menu for some animal opens.
    game.Until("the animals' pictures", [&] {
        game.TapAt({640, 365});
        return tapped;
    });

    const auto* view = Engine::Application::Current().Scene.FindComponent<ParkView>();
    // The pulse stretches a picture to be taller than wide. Any entity may show it, as the tap
    // need not have met the animal that was focused.
    EXPECT_TRUE(std::ranges::any_of(park.GetEntities(), [&](const auto& entity) {
        const Engine::SceneObject* object = view->GetGameObjectByEntity(*entity);
        return object && object->LocalScale().y > object->LocalScale().x;  // It answers with a pulse.
    }));

    const Engine::Ref<Engine::Camera> eye = Engine::Camera::Watching(Engine::Layer::Park);
    const Engine::Vector3 before = eye->Host().Position();
    auto& input = Engine::Application::Current().GetInput();
    // A frame passes between press, move and release so that the input is seen as a drag. It is
    // 200 pixels long; at 100 pixels per unit the camera would have to travel more than 2 units.
    input.Press({640, 360});
    game.Step();
    input.Move({440, 360});
    game.Step();
    input.Release({440, 360});
    game.Wait(1);
    EXPECT_GT((eye->Host().Position() - before).Length(), 200 / eye->PixelsPerUnit(720));

    // A window hides it.
    game.Tap("AdvisorButton");
    game.UntilShown("AdvisorWindow");
    // The camera gets one more frame to notice the window before Still is read.
    game.Step();
    EXPECT_TRUE(eye->Still);
    game.Tap("CloseButton");
    game.UntilGone("AdvisorWindow");
    game.Step();
    EXPECT_FALSE(eye->Still);
}

TEST(ParkTourTest, AnimalsWalkAboutInTheirEnclosures) {
    Game game;
    game.Start();
    const Instance& own = game.Service<IInstanceManager>().Own();
    const auto* view = Engine::Application::Current().Scene.FindComponent<ParkView>();
    const auto place = [&](const GameEntity& animal) {  // The middle: a picture turns about its edge.
        const auto* picture = view->GetGameObjectByEntity(animal)->GetBelow<VisualElementComponent>();
        return picture->Place().Point(picture->LocalBounds().center);
    };
    const auto animals = AnimalsOutside(game);
    std::map<const GameEntity*, Engine::Vector3> before;
    for (const auto& animal : animals) before[animal.get()] = place(*animal);

    size_t strolls = 0;
    for (int second = 0; second < 20; ++second) {
        game.Wait(1);
        for (const auto& animal : animals) {
            const Engine::Vector3 here = place(*animal);
            // The distance counts from the start, as before is not updated. An animal that stays 2
            // units away for three seconds counts as three strolls and is checked three times.
            if ((here - before[animal.get()]).Length() < 0.9F) continue;
            ++strolls;
            // Asks for the cell below the middle of the picture, where an enclosure has to be
            // among the entities.
            const auto there = own.EntityManager->GetNonGroundEntitiesAt(Cell::At(here), true);
            EXPECT_TRUE(std::ranges::any_of(
                there, [](const auto& entity) { return IsOfType(*entity, GameEntityType::Enclosures); }));
        }
    }
    // Without this the test would also pass if no animal moved, since the loop would then check
    // nothing.
    EXPECT_GT(strolls, 0U);
}

}  // namespace
}  // namespace Verantis::Pavilo
