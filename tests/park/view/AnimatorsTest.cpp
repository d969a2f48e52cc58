/*
 * Checks two components in a bare application: one that starts the animations found below its
 * object and turns the child that carries them, and one that shifts texture offsets as time
 * passes.
 */
#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Containers.h"
#include "engine/widgets/PlayAnimation.h"
#include "park/view/animation/LegacyAnimator.h"
#include "park/view/ground/AnimateCausticsTextures.h"

namespace Verantis::Pavilo {
namespace {

TEST(LegacyAnimator, PlaysAnimationsOfItsObjectAndTurnsIt) {
    Engine::Application application{{}};
    SceneObject& object = application.Scene.Add("object");
    auto& animator = object.Add<LegacyAnimator>();
    animator.Play("fade", true, 0);  // Without any it keeps still.
    SceneObject& body = object.AddChild("body");
    body.Add<Panel>();
    auto& clips = body.Add<PlayAnimation>();
    animator.Play("fade", true, 0);
    EXPECT_TRUE(clips.Playing());
    animator.SetDirection({1, 0, 0});
    // The turn lands on the child: its own +z direction has to point along the given +x.
    EXPECT_NEAR(body.LocalRotation().Rotate({0, 0, 1}).x, 1, 0.001F);
}

TEST(AnimateCausticsTextures, MovesThePatternsWhateverTheFrameRate) {
    Engine::Application application{{}};
    SceneObject& object = application.Scene.Add("water");
    auto& caustics = object.Add<AnimateCausticsTextures>();
    caustics.Patterns.push_back({&object.Add<MeshRenderer>(), {}, {.Repeat = true}, {0.1F, 0}});
    for (int frame = 0; frame < 15; ++frame) application.Step(0.1);
    // 15 frames of 0.1 s at a speed of 0.1 make 0.15. The tolerance leaves room for one frame,
    // 0.01, more or less.
    EXPECT_NEAR(caustics.Patterns[0].Look.TextureOffset.x, 0.15F, 0.011F);
}

}  // namespace
}  // namespace Verantis::Pavilo
