/*
 * Makes, moves and draws the particles of an effect, which live in the space of the object that
 * carries them. OnFrame drives it: what flies is moved and aged first and new particles are made
 * after that, so these begin at their start with age 0. Play only sets the clock back and turns
 * the making on; the particles come with the frames that follow. Draw changes nothing and works
 * out size, fading and corners from the age.
 */
#include "engine/draw/Particles.h"

#include <array>
#include <cmath>
#include <numbers>

#include "engine/draw/Canvas.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

namespace {

constexpr float Radians = std::numbers::pi_v<float> / 180;

// Of their own, so that effects do not change what the game's dice give.
Random& Dice() {
    static Random dice(1);
    return dice;
}
float Pick(Between range) { return Dice().Between(range.low, range.high); }

Vector3 AnyDirection() {
    // On a sphere, equal steps of height cover equal areas, so an even height does not crowd
    // directions at the poles.
    const float height = Dice().Between(-1.0F, 1.0F);
    const float turn = Dice().Between(0.0F, 360.0F) * Radians;
    const float around = std::sqrt(1 - height * height);
    return {around * std::cos(turn), height, around * std::sin(turn)};
}

Vector3 Scatter(Vector3 direction, float degrees) {
    // The root keeps directions from crowding in the middle of the cone: a fraction of 0.25
    // already gives half of the angle.
    const float angle = degrees * std::sqrt(Dice().Fraction()) * Radians;
    // The cross product stands at a right angle to the direction. With both of length 1 the result
    // has length 1 too, so the speed is not changed.
    const Vector3 aside = Cross(direction, AnyDirection()).Normalized();
    return direction * std::cos(angle) + aside * std::sin(angle);
}

}  // namespace

void ParticleSystem::Play() {
    // Time below zero is the delay: with 0.5, half a second of frames passes before anything is
    // made.
    time = -Effect.Delay;
    due = 0;
    making = true;
}

void ParticleSystem::OnStarted() {
    if (PlayAtStart) Play();
}

void ParticleSystem::OnFrame(float gameSeconds) {
    if (!Playing()) return;
    Move(gameSeconds);
    if (making) Make(gameSeconds);
    MarkReshaped();
    // An effect that is not playing has returned above, so an object whose effect never began is
    // not destroyed.
    if (DestroyWhenDone && !Playing()) Host().Destroy();
}

void ParticleSystem::Make(float gameSeconds) {
    // True again in the first frame of each further round, as the time goes back to 0 below; so
    // the burst repeats with a loop.
    const bool begins = time <= 0;
    time += gameSeconds;
    if (time <= 0) return;
    if (begins) due += static_cast<float>(Effect.Burst);
    due += Effect.Rate * gameSeconds;
    // At a rate of 60, a frame of 0.025 seconds makes 1.5 due: one particle now, and the half
    // waits for the next frame. Without this rest, low rates would make none at all.
    for (; due >= 1; --due) Add();
    if (time < Effect.Duration) return;
    time = 0;
    making = Effect.Loop;
}

void ParticleSystem::Add() {
    const Vector3 start = AnyDirection() * (Effect.Radius * std::sqrt(Dice().Fraction()));
    const Vector3 velocity = Scatter(Effect.Direction.Normalized(), Effect.Spread) * Pick(Effect.Speed);
    particles.push_back({start, velocity, 0, Pick(Effect.Life), Pick(Effect.Size), 0, Pick(Effect.Spin)});
}

void ParticleSystem::Move(float gameSeconds) {
    // Gravity points down in the world, but velocities are in the object's space, so it is turned
    // back by the object's rotation.
    const Vector3 fall = Host().Rotation().Inverse().Rotate({0, -Effect.Gravity, 0}) * gameSeconds;
    for (Particle& particle : particles) {
        particle.age += gameSeconds;
        particle.velocity += fall;
        particle.position += particle.velocity * gameSeconds;
        particle.angle += particle.spin * gameSeconds;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.life; });
}

Bounds ParticleSystem::WorldBounds() const {
    // The largest size within a life: an effect that shrinks counts with its size at the start.
    const float growth = std::max(1.0F, Effect.Growth);
    Bounds bounds;
    for (const Particle& particle : particles) {
        const float size = particle.size * growth;
        const Bounds own{particle.position, {size, size, size}};
        // The first replaces the default bounds, which would otherwise be joined in as if
        // something were there.
        bounds = &particle == &particles.front() ? own : bounds.Union(own);
    }
    return bounds.Transformed(Host().ToWorld());
}

void ParticleSystem::Draw(Canvas& canvas) const {
    if (!Effect.Look || particles.empty()) return;
    const Matrix toScreen = canvas.ToScreen() * Host().ToWorld();
    // The scale of the object, taken from its up axis, in pixels. Corners are laid out on the
    // screen with it, so particles face the viewer however the object is turned.
    const float pixels = Host().ToWorld().up.Length() * canvas.PixelsPerUnit();
    const Rectangle& area = Effect.Look->Area;
    const Texture& texture = *Effect.Look->Source;
    std::vector<Vertex> vertices;
    std::vector<int> indices;
    for (const Particle& particle : particles) {
        const float share = particle.age / particle.life;
        // With FadeIn 0.2 and FadeOut 0.5, a share of 0.1 gives 0.5, 0.4 gives 1 and 0.75 gives
        // 0.5. The lower limit of 0.001 avoids a division by zero when there is no fading.
        const float fade =
            std::min({1.0F, share / std::max(Effect.FadeIn, 0.001F), (1 - share) / std::max(Effect.FadeOut, 0.001F)});
        const uint32_t color = canvas.Pack(Effect.StartColor * Color{1, 1, 1, fade});
        const Vector3 center = toScreen.Point(particle.position);
        const float height = particle.size * Lerp(1, Effect.Growth, share) * pixels;
        const Vector2 right = Vector2{std::cos(particle.angle * Radians), std::sin(particle.angle * Radians)} * height;
        const Vector2 down{-right.y, right.x};
        const auto first = static_cast<int>(vertices.size());
        for (const Vector2 corner : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
            // The size is the height, and the width follows the sprite: an area of 32 x 16 is
            // drawn twice as wide as high. The angle turns it around its center.
            const Vector2 place = Vector2{center.x, center.y} + right * ((corner.x - 0.5F) * area.width / area.height) +
                                  down * (corner.y - 0.5F);
            vertices.push_back({place,
                                {(area.x + corner.x * area.width) / static_cast<float>(texture.Width()),
                                 (area.y + corner.y * area.height) / static_cast<float>(texture.Height())},
                                color});
        }
        for (const int corner : {0, 1, 2, 2, 3, 0}) indices.push_back(first + corner);
    }
    canvas.Triangles(&texture, vertices, indices, Effect.Glow ? Blend::Add : Blend::Alpha);
}

}  // namespace Engine
