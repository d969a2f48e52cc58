/*
 * Checks how far the level bar is filled and where it catches taps. The fill comes from the level
 * the back end reports, plus points counted ahead of its answer for as long as their action lives.
 * Both tests build the bar from the builtin layouts, without a game.
 */
#include "tests/Folders.h"
#include "ui/hud/LevelBar.h"

#include <gmock/gmock.h>

#include "backend/ILevel.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"

using namespace Verantis::Core;

TEST(LevelBar, ShowsTheWayToTheNextLevel) {
    Engine::Application application({.ContentFolder = ContentFolder("builtin")});
    Engine::SceneObject& object = application.GetLayouts().Find("LevelBar").Instantiate(application.GetInterface());
    auto& bar = *object.GetBelow<LevelBar>();
    const auto& fill = *object.FindBelow("CurrentXpFill")->Get<Engine::Image>();
    // A level holds its number, the points, and where it begins and ends: (150 - 100) / 100 is
    // 0.5. Without a span, as at the highest level, the bar is empty instead of dividing by zero;
    // beyond the end it stays at 1.
    const std::pair<ILevel, float> cases[] = {
        {{2, 150, 100, 200}, 0.5F}, {{1, 0, 0, 0}, 0}, {{99, 5000, 4000, 4000}, 0}, {{2, 250, 100, 200}, 1}};
    for (const auto& [level, expected] : cases) {
        bar.UpdateLevel(level);
        EXPECT_EQ(fill.FillAmount, expected);
    }
    EXPECT_EQ(object.FindBelow("CurrentLevel")->Get<Engine::Label>()->Text(), "2");

    auto action = std::make_shared<int>();  // Lives until the back end has answered.
    bar.UpdateLevel({2, 100, 100, 200});
    bar.Count(30, action);
    application.Step(0.1);
    EXPECT_FLOAT_EQ(fill.FillAmount, 0.3F) << "as soon as the star has landed";
    // The bar must not own the action, or letting go of it here would not end the advance and the
    // 30 points would count twice.
    action = nullptr;
    bar.UpdateLevel({2, 130, 100, 200});
    EXPECT_FLOAT_EQ(fill.FillAmount, 0.3F) << "now the back end has booked it";
    action = std::make_shared<int>();
    bar.Count(20, action);
    application.Step(0.1);
    EXPECT_FLOAT_EQ(fill.FillAmount, 0.5F);
    action = nullptr;
    application.Step(0.1);
    EXPECT_FLOAT_EQ(fill.FillAmount, 0.3F) << "the back end has refused it";
}

TEST(LevelBar, LeavesTapsBesideItsPictureToThePark) {
    Engine::Application application({.ContentFolder = ContentFolder("builtin")});
    Engine::Interface& screen = application.GetInterface();
    Engine::SceneObject& bar = application.GetLayouts().Find("LevelBar").Instantiate(screen);
    application.Step(0.1);
    const auto isHit = [&](const char* picture, Engine::Vector3 beside) {
        // The offset is in the picture's own units and goes through the world to the screen, where
        // null means the interface has nothing there.
        const Engine::Vector3 place = bar.FindBelow(picture)->ToWorld().Point(beside);
        return screen.ObjectAt(screen.GetCamera().WorldToScreen(place)) != nullptr;
    };
    EXPECT_TRUE(isHit("CurrentXpFill", {}));
    EXPECT_FALSE(isHit("CurrentXpFill", {0, -36, 0}));
    EXPECT_TRUE(isHit("Badge", {0, -50, 0}));
}
