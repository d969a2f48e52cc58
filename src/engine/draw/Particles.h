#pragma once

#include <vector>

#include "engine/data/Random.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Sprite.h"

namespace Engine {

// Each particle gets a value of its own between these.
struct Between {
    float low, high;
    Between(float value) : low(value), high(value) {}
    Between(float low, float high) : low(low), high(high) {}
};

// How an effect looks. Lengths are units of the object that carries it, times are seconds.
//
//     const ParticleEffect Dust{.Look = puff, .Duration = 0.3F, .Rate = 60, .Life = {0.4F, 0.8F}, .Speed = 2};
struct ParticleEffect {
    SpritePointer Look;
    Color StartColor{1, 1, 1, 1};
    bool Glow = false;  // Adds its light to what lies below.

    float Delay = 0;
    float Duration = 1;  // Of the time in which particles are made.
    bool Loop = false;
    float Rate = 0;  // Particles per second,
    int Burst = 0;   // and at once, at the start of each round.

    Between Life = 1;
    Between Speed = 1;
    Vector3 Direction{0, 1, 0};
    float Spread = 30;  // Degrees around the direction; 180: everywhere.
    float Radius = 0;   // Around the origin, where they start.
    float Gravity = 0;  // Downwards in the world; negative: they rise.
    Between Size = 1;   // Height at the start…
    float Growth = 1;   // …and so many times that at the end.
    Between Spin = 0;   // Degrees per second.
    float FadeIn = 0;   // Shares of the life.
    float FadeOut = 0.5F;
};

// Plays an effect, in the park and in the interface. The particles face the viewer and move along with the object.
class ParticleSystem : public Drawable {
public:
    ParticleSystem() = default;
    explicit ParticleSystem(ParticleEffect effect) : Effect(std::move(effect)) {}

    ParticleEffect Effect;
    bool PlayAtStart = true;
    bool DestroyWhenDone = false;  // The object goes with the last particle.

    void Play();                     // From the beginning. What flies already, goes on.
    void Stop() { making = false; }  // Makes no more; those that fly fade out.
    bool Playing() const { return making || !particles.empty(); }

    Bounds WorldBounds() const override;
    void Draw(Canvas& canvas) const override;
    void OnStarted() override;
    void OnFrame(float gameSeconds) override;

private:
    struct Particle {
        Vector3 position, velocity;
        float age, life, size, angle, spin;
    };
    void Make(float gameSeconds);
    void Add();
    void Move(float gameSeconds);

    std::vector<Particle> particles;
    float time = 0;  // Since Play, in the current round.
    float due = 0;   // Part of a particle that is to be made.
    bool making = false;
};

}  // namespace Engine
