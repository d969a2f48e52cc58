/*
 * Plays a small skeleton made by hand and checks the centre of its bounds at chosen times. The
 * walk lasts 8 s: four to the right with the arm waving, then four back in two hops, mirrored.
 * Each test begins with that animation already running, and After moves it on in frames of 0.1 s.
 */
#include "engine/draw/Skeleton.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

// An arm of length 10 that waves, on somebody who walks 100 units to the right and hops back.
class SkeletonTest : public testing::Test {
protected:
    SkeletonTest() {
        auto skeleton = std::make_shared<Skeleton>();
        const auto texture = std::make_shared<Texture>("arm", Picture(10, 2));
        skeleton->Bones = {{-1, {}}, {0, {5, 0}}};
        // The pivot of half a width left of the picture puts the arm's near end on the joint at x
        // = 5, about which its bone turns.
        skeleton->Pieces = {{1, "arm", Sprite::Whole(texture, {-0.5F, 0.5F})}};  // From x = 5 to 15.
        skeleton->Movements = {{{{1, Skeleton::Motion::Turn, {0, 90}, 0}}, 0}, {}};
        const Skeleton::Step there{.Movement = 0, .Seconds = 4, .Cycles = 2, .To = {100, 0}};
        const Skeleton::Step back{
            .Movement = 1, .Seconds = 4, .From = {100, 0}, .Hops = 2, .Height = 30, .Mirrored = true};
        skeleton->Animations = {{"walk", {there, back}, 8}, {"stand", {{.Movement = 1}}, 1}};
        figure.Show(skeleton);
    }
    // Time adds up over the calls within a test. Rounding keeps 2.5 s at exactly 25 frames.
    Vector3 After(float seconds) {
        const int frames = static_cast<int>(std::lround(seconds * 10));
        for (int frame = 0; frame < frames; ++frame) scene.StepFrame(0.1F);
        return figure.WorldBounds().center;
    }

    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
    SkeletonAnimation& figure = scene.Add("figure").Add<SkeletonAnimation>();
};

TEST_F(SkeletonTest, PiecesTurnAboutTheirJointsAndGoAlong) {
    EXPECT_NEAR(figure.WorldBounds().center.x, 10, 0.1F);
    const Vector3 raised = After(1);  // Half a wave: the arm points up.
    // Two waves in 4 s make 1 s half a wave, and a quarter of the step. The way covered by then is
    // asked of the step itself, as it need not be 25.
    EXPECT_NEAR(raised.x, 5 + figure.Data()->Animations[0].Steps[0].At(0.25F).x, 0.5F);
    EXPECT_NEAR(raised.y, 5, 0.5F);
    EXPECT_NEAR(After(1).x, 50 + 10, 0.5F);
}

TEST_F(SkeletonTest, HopsTurnsRoundAndBeginsAnew) {
    After(5);  // In the air.
    // At 5 s the way back is a quarter done, at x = 75 and the top of the first hop. Mirrored, the
    // arm's centre lies 10 to the left instead of the right.
    EXPECT_NEAR(figure.WorldBounds().center.x, 75 - 10, 1);
    EXPECT_NEAR(figure.WorldBounds().center.y, 30, 1);
    EXPECT_NEAR(After(1).y, 0, 1);  // A rest between the hops.
    // 8.5 s is past the end, so the walk has started over, with the arm on the right again.
    EXPECT_GT(After(2.5F).x, 5);
}

TEST_F(SkeletonTest, AnotherFigureTakesItsPlace) {
    After(1);
    auto other = std::make_shared<Skeleton>(*figure.Data());
    // A different number of bones, so nothing sized for the old figure may be kept.
    other->Bones.resize(3);
    figure.Show(other);
    EXPECT_NEAR(figure.WorldBounds().center.x, 10, 0.1F);
}

TEST_F(SkeletonTest, StandsStillWhenPausedOrWithoutAnAnimation) {
    const Vector3 place = After(1);
    figure.TimeScale = 0;
    EXPECT_EQ(After(1), place);
    figure.TimeScale = 1;
    // No animation has this name: the name becomes empty and the figure keeps its last pose.
    figure.Play("fly");
    EXPECT_EQ(figure.AnimationName(), "");
    EXPECT_EQ(After(1), place);
}

}  // namespace
}  // namespace Engine
