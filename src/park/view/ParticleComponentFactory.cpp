/*
 * Gives a scene object its particle effects, each at its own place below one common child. An
 * effect is looked up by name in a fixed table, and its particle system is added once the picture
 * of the same name is handed over.
 */
#include "park/view/ParticleComponentFactory.h"

#include <map>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Particles.h"
#include "engine/scene/SceneObject.h"
#include "park/view/AnimationRepository.h"

namespace Verantis::Pavilo {

namespace {

// By the names of their pictures.
const std::map<std::string, ParticleEffect, std::less<>>& Effects() {
    // Fields that an entry leaves out keep the defaults of ParticleEffect, and those given must
    // stand in the order of their declaration there.
    static const std::map<std::string, ParticleEffect, std::less<>> effects{
        {"smoke",
         {.StartColor = {1, 1, 1, 0.55F},
          .Loop = true,
          .Rate = 1.6F,
          .Life = {1.8F, 2.6F},
          .Speed = {0.25F, 0.4F},
          .Spread = 15,
          .Radius = 0.08F,
          .Size = {0.22F, 0.32F},
          .Growth = 2.2F,
          .Spin = {-25, 25},
          .FadeIn = 0.2F,
          .FadeOut = 0.7F}},
        {"star",
         {.Loop = true,
          .Rate = 1.2F,
          .Life = {0.7F, 1.1F},
          .Speed = {0.05F, 0.15F},
          .Spread = 180,
          .Radius = 0.8F,
          .Size = {0.15F, 0.3F},
          .Growth = 0.4F,
          .Spin = {-60, 60},
          .FadeIn = 0.3F}},
    };
    return effects;
}

void Play(SceneObject& place, const std::string& name) {
    const auto effect = Effects().find(name);
    auto& pictures = *Service<AnimationRepository>();
    if (effect == Effects().end() || !pictures.HasImage(name)) {
        return Logger::Log("[Definitions]There is no effect \"" + name + "\"", LogLevel::Warning);
    }
    // The lambda may run later than this function, so it refers to the table entry, which is
    // static and stays where it is, and not to a local copy.
    pictures.GetImage(name).AddInitializationTarget(&place,
                                                    [&place, &look = effect->second](const SpritePointer& sprite) {
                                                        place.Add<ParticleSystem>(look).Effect.Look = sprite;
                                                    });
}

}  // namespace

void ParticleComponentFactory::CreateComponents(SceneObject& object, const std::vector<ParticlePiece>& pieces) {
    constexpr const char* Name = "Particles";
    // Old effects go first, so a second call replaces them instead of adding to them, and an empty
    // list just takes them away.
    if (SceneObject* old = object.FindChild(Name)) old->Destroy();
    if (pieces.empty()) return;
    SceneObject& all = object.AddChild(Name);
    for (const ParticlePiece& piece : pieces) {
        SceneObject& place = all.AddChild(piece.Effect);
        place.SetLocalPosition(piece.Place);
        Play(place, piece.Effect);
    }
}

}  // namespace Verantis::Pavilo
