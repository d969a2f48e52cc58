/*
 * Lets stars burst over a scene object, singly or as a show of nine with a sound. Each burst is a
 * child with its own particle system that is destroyed when it is done. All children of a show are
 * made at once and differ in their delay; their common name lets EndFireworks find them.
 */
#include "ui/parts/Fireworks.h"

#include <array>
#include <utility>

#include "engine/data/Random.h"
#include "engine/draw/Particles.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Services.h"

namespace Verantis::Core {

static constexpr const char* Stars = "Stars";

void BurstStars(SceneObject& host, const StarBurst& burst) {
    SceneObject& stars = host.AddChild(Stars);
    stars.SetLocalPosition(burst.Place);
    stars
        .Add<ParticleSystem>(ParticleEffect{.Look = FindSprite("sparkle"),
                                            .StartColor = burst.Tint,
                                            .Delay = burst.Delay,
                                            .Duration = 0.1F,
                                            .Burst = burst.Count,
                                            .Life = {0.7F, 1.3F},
                                            .Speed = {120, 320},
                                            .Spread = 180,
                                            .Gravity = 160,
                                            .Size = {26, 48},
                                            .Growth = 0.3F})
        .DestroyWhenDone = true;
}

void LaunchFireworks(SceneObject& host) {
    PlaySound("level_up_sound");
    static constexpr std::array Colors{Color{1, 0.93F, 0.52F, 1}, Color{0.6F, 0.51F, 0.66F, 1},
                                       Color{0.98F, 0.82F, 0.63F, 1}, Color{0.87F, 0.55F, 0.56F, 1},
                                       Color{0.69F, 0.84F, 0.91F, 1}};
    // Signs for the sides of the centre, ordered so that no two bursts in a row share a quarter.
    // With -1 and 1, distances of 300 and 200 give the place -300, 200.
    static constexpr std::array<std::pair<float, float>, 9> Corners{
        {{-1, -1}, {1, 1}, {-1, 1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}, {1, 1}, {-1, 1}}};
    Random& random = GameRandom();
    float delay = 0;
    for (const auto& [right, up] : Corners) {
        // The bursts start 0.4 seconds apart, the first after 0.4 and the last after 3.6.
        delay += 0.4F;
        const Vector3 place{right * random.Between(0.0F, 640.0F), up * random.Between(0.0F, 400.0F), 0};
        BurstStars(host, {.Place = place, .Tint = random.Pick(Colors), .Delay = delay, .Count = 26});
    }
}

void EndFireworks(SceneObject& host) {
    for (SceneObject* child : host.Children()) {
        // This also ends bursts still waiting for their delay, and those that BurstStars put on
        // the same host by itself.
        if (child->Name() == Stars) child->DestroyLater();
    }
}

}  // namespace Verantis::Core
