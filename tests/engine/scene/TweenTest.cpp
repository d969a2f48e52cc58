/*
 * Tests tweens, which change a property of an object over time: their curves, delays, directions,
 * paths and shakes, and what happens if two of them want the same property. Frames moves the clock
 * and then all tweens, by 0.1 seconds a frame unless told otherwise. The expected values follow
 * from counting these tenths.
 */
#include "engine/scene/Tween.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Tween.h"

namespace Engine {
namespace {

class TweenTest : public testing::Test {
protected:
    // Tweens are moved by StepAll and not by the scene, so no other step of a frame is needed
    // here.
    void Frames(int count, double seconds = 0.1) {
        for (int frame = 0; frame < count; ++frame) {
            clock.BeginFrame(seconds);
            Tween::StepAll(clock);
            scene.FreeDestroyed();
        }
    }
    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
    // Made from the scene, so it has to stand below it.
    SceneObject& object = scene.Add("object");
};

TEST_F(TweenTest, EaseBeginsAndEndsWhereItShould) {
    // Goes from 0 to BounceOut, so an ease that is added behind BounceOut would not be tested.
    for (int ease = 0; ease <= static_cast<int>(Ease::BounceOut); ++ease) {
        EXPECT_NEAR(Eased(static_cast<Ease>(ease), 0), 0, 1e-5) << ease;
        EXPECT_NEAR(Eased(static_cast<Ease>(ease), 1), 1, 1e-5) << ease;
        float before = Eased(static_cast<Ease>(ease), 0);
        for (float share = 0; share <= 1; share += 0.001F) {  // None of them jumps.
            EXPECT_NEAR(Eased(static_cast<Ease>(ease), share), before, 0.03F) << ease << " at " << share;
            before = Eased(static_cast<Ease>(ease), share);
        }
    }
    // In its first half the curve is 4 * share^3, and 4 * 0.015625 is 0.0625.
    EXPECT_FLOAT_EQ(Eased(Ease::CubicInOut, 0.25F), 0.0625F);
}

TEST_F(TweenTest, ReachesItsEndAfterDelayAndDurationAndGoesAway) {
    int ended = 0;
    object.SetLocalPosition({10, 0, 0});
    TweenTo(object, TweenProperty::Position, {30, 0, 0}, {.Duration = 0.4F, .Delay = 0.2F, .Then = [&] { ++ended; }});
    Frames(1);
    EXPECT_FLOAT_EQ(object.LocalPosition().x, 10);
    object.SetLocalPosition({20, 0, 0});  // It begins from what it finds after the delay.
    Frames(3);
    // After four frames 0.4 seconds are over: 0.2 of delay and half of the duration, so x is
    // halfway from 20 to 30.
    EXPECT_NEAR(object.LocalPosition().x, 25, 1e-3);
    EXPECT_EQ(ended, 0);
    Frames(3);
    EXPECT_FLOAT_EQ(object.LocalPosition().x, 30);
    EXPECT_EQ(ended, 1);
    // After 0.7 seconds the tween has ended and has taken itself off the object.
    EXPECT_EQ(object.Get<Tween>(), nullptr);
}

TEST_F(TweenTest, PlaysForwardsBackwardsAndAgain) {
    auto& tween = object.Add<PropertyTween>(TweenProperty::Scale);
    tween.From = {1, 1, 1};
    tween.To = {3, 1, 1};
    tween.Duration = 0.2F;
    int ended = 0;
    tween.Finished.Connect([&] { ++ended; });
    Frames(2);
    EXPECT_FLOAT_EQ(object.LocalScale().x, 1);  // Waits until somebody plays it.
    tween.Play();
    Frames(1);
    EXPECT_NEAR(object.LocalScale().x, 2, 1e-4);
    // Turns round where it is: halfway, at 2, so one frame is enough to be back at the start.
    tween.Play(false);
    Frames(1);
    EXPECT_TRUE(tween.AtStart() && !tween.Moving());
    tween.Play();
    Frames(5);
    EXPECT_TRUE(tween.AtEnd());
    // Arriving back at the start counts as finished too, just like arriving at the end.
    EXPECT_EQ(ended, 2);
    tween.Reset();
    EXPECT_FLOAT_EQ(object.LocalScale().x, 1);
}

TEST_F(TweenTest, TheLaterOfTwoWinsAndTheOtherRunsOn) {
    TweenTo(object, TweenProperty::Scale, {2, 2, 2}, {.Duration = 1});
    TweenTo(object, TweenProperty::Scale, {5, 5, 5}, {.Duration = 0.2F});
    Frames(2);
    // The first tween alone would be at 1.2 here, but the later one decides.
    EXPECT_FLOAT_EQ(object.LocalScale().x, 5);
    Frames(3);
    // After 0.5 seconds the first one is halfway from 1 to 2. It went on unseen and shows again
    // once the other is over.
    EXPECT_NEAR(object.LocalScale().x, 1.5, 1e-3);
}

TEST_F(TweenTest, WhatBeginsAgainHalfwayStillEndsWhereTheObjectRests) {
    TweenFrom(object, TweenProperty::Scale, {0, 0, 0}, {.Duration = 1});
    Frames(3);
    // The object is on its way from 0 to 1. The second tween must end at the 1 where the object
    // rests, not at the size it has just now.
    TweenFrom(object, TweenProperty::Scale, {0, 0, 0}, {.Duration = 0.2F});
    EXPECT_FLOAT_EQ(object.LocalScale().x, 0);
    Frames(2);
    EXPECT_FLOAT_EQ(object.LocalScale().x, 1);
    // Lets the first tween pass its end as well, which must not change the size any more.
    Frames(8);
    EXPECT_FLOAT_EQ(object.LocalScale().x, 1);
}

TEST_F(TweenTest, StandsStillWhilePausedOrInactiveAndEndsWithItsObject) {
    int steps = 0;
    SceneObject& other = scene.Add("other");
    TweenNumber(object, 0, 1, [&](float) { ++steps; }, {.Duration = 10});
    // Adds 100 where the other adds 1, so a single number tells who was stepped: 101 is once each,
    // 103 is two more for the first.
    TweenNumber(other, 0, 1, [&](float) { steps += 100; }, {.Duration = 10, .RealTime = true});
    clock.SetTimeScale(0);
    Frames(1);
    EXPECT_EQ(steps, 101);  // Both are stepped; the first by no time.
    clock.SetTimeScale(1);
    object.SetActive(false);
    other.Destroy();
    Frames(2);
    EXPECT_EQ(steps, 101);
    object.SetActive(true);
    Frames(2);
    EXPECT_EQ(steps, 103);
}

TEST_F(TweenTest, FollowsAPathThroughItsThreePoints) {
    MoveAlong(object, {{{0, 0, 0}, {1, 5, 0}, {4, 0, 0}}}, {.Duration = 0.2F});
    Frames(1);
    // The middle point is reached at half the time, and the path goes right through it.
    EXPECT_NEAR((object.Position() - Vector3{1, 5, 0}).Length(), 0, 1e-4);
    Frames(1);
    EXPECT_NEAR((object.Position() - Vector3{4, 0, 0}).Length(), 0, 1e-4);
    // Counts from where the object is now, so (4, 0, 0) becomes (4, 2, 0).
    MoveBy(object, {0, 2, 0}, {.Duration = 0.1F});
    Frames(1);
    EXPECT_NEAR((object.Position() - Vector3{4, 2, 0}).Length(), 0, 1e-4);
}

TEST_F(TweenTest, AShakeEndsAtRestAlsoWhenAnotherOneHasBegun) {
    for (int shake = 0; shake < 2; ++shake) {
        // The second shake begins while the first has the object turned. It must swing about the
        // rest at 0, or the object would stay crooked in the end.
        Shake(object, {0, 0, 30}, {.Duration = 1});
        Frames(1);
        // A shake may swing to either side, so only the size of the angle counts.
        EXPECT_GT(std::abs(object.LocalRotation().ToEuler().z), 10);
    }
    Frames(10);
    EXPECT_NEAR(object.LocalRotation().ToEuler().z, 0, 1e-3);
}

}  // namespace
}  // namespace Engine
