/*
 * Steps particle effects through simulated time in a scene and checks where they fly and when they
 * end. No real time passes, so the results do not depend on the machine's speed.
 */
#include "engine/draw/Particles.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

class ParticlesTest : public testing::Test {
protected:
    ParticleSystem& Add(ParticleEffect effect) { return scene.Add("effect").Add<ParticleSystem>(std::move(effect)); }
    // Ends 0.01 s early so that rounding cannot add a step: 0.3 s takes exactly three.
    void Wait(float seconds) {
        for (float time = 0; time < seconds - 0.01F; time += 0.1F) scene.StepFrame(0.1F);
    }
    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
};

TEST_F(ParticlesTest, FliesWhereTheEffectSays) {
    ParticleSystem& effect = Add({.Burst = 10, .Life = 5, .Speed = 2, .Spread = 0, .Size = 0});
    // At speed 2 the particles rise about 4 units; the tolerance of 0.3 allows for one frame,
    // which is 0.2.
    Wait(2.1F);
    const Bounds bounds = effect.WorldBounds();
    EXPECT_NEAR(bounds.center.y, 4, 0.3F);
    EXPECT_NEAR(bounds.size.Length(), 0, 0.01F);
}

TEST_F(ParticlesTest, EndsWithItsLastParticle) {
    // Emission ends at 0.3 + 0.5 = 0.8 s and the last particle by 1.8 s. The checks look at 0.3,
    // 1.5 and 2 s.
    ParticleSystem& effect = Add({.Delay = 0.3F, .Duration = 0.5F, .Rate = 20, .Life = 1});
    effect.DestroyWhenDone = true;
    const Ref<ParticleSystem> held(&effect);
    Wait(0.3F);
    EXPECT_EQ(effect.WorldBounds().size, Vector3{});
    Wait(1.2F);
    EXPECT_TRUE(held && held->Playing());
    Wait(0.5F);
    EXPECT_FALSE(held);
}

TEST_F(ParticlesTest, LoopsUntilItIsStopped) {
    ParticleSystem& effect = Add({.Duration = 0.2F, .Loop = true, .Burst = 1, .Life = 0.5F});
    Wait(5);
    EXPECT_TRUE(effect.Playing());
    // Stopping ends only the emission; living particles still have up to 0.5 s.
    effect.Stop();
    EXPECT_TRUE(effect.Playing());
    Wait(0.6F);
    EXPECT_FALSE(effect.Playing());
}

}  // namespace
}  // namespace Engine
