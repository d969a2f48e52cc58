/*
 * Plays a wobble on a scene object with a hand-driven clock and follows its height over time.
 */
#include "park/model/ObjectModules.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Tween.h"

namespace Verantis::Pavilo {
namespace {

TEST(GameEntityWobbleModuleTest, ReturnsToItsSizeHoweverOftenItIsTapped) {
    Engine::Clock clock;
    Engine::Tasks tasks(clock);
    Engine::Scene scene(tasks);
    Engine::SceneObject& visual = scene.Add("lion");
    const auto heightAfter = [&](double seconds) {
        clock.BeginFrame(seconds);
        Engine::Tween::StepAll(clock);
        return visual.LocalScale().y;
    };

    GameEntityWobbleModule wobble({0, 0.3F, 0});
    wobble.Play(visual);
    EXPECT_NEAR(heightAfter(0.1), 1.3, 1e-4);
    // A tenth of a second leads to the peak of 1 + 0.3, and 0.05 later half of that is gone.
    EXPECT_NEAR(heightAfter(0.05), 1.15, 1e-4);
    // Taps again at height 1.15. A wobble that took this as its resting size would rise to 1.45
    // and never return to 1.
    wobble.Play(visual);
    for (int frame = 0; frame < 10; ++frame) EXPECT_LE(heightAfter(0.05), 1.3001);
    EXPECT_NEAR(visual.LocalScale().y, 1, 1e-4);
}

}  // namespace
}  // namespace Verantis::Pavilo
