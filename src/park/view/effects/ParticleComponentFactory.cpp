/*
 * Rebuilds the child "Particles" of an object, with one child below it for each piece.
 * CreateComponents lays out these places, and Play joins the settings from Effects with the
 * picture of the same name from the repository. The particle system itself is added only in the
 * callback that receives the picture, so until then a place is an empty object.
 */
#include "park/view/effects/ParticleComponentFactory.h"

#include <map>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Particles.h"
#include "engine/scene/SceneObject.h"
#include "park/view/animation/AnimationRepository.h"

namespace Verantis::Pavilo {

namespace {

// By the names of their pictures.
const std::map<std::string, ParticleEffect, std::less<>>& Effects() {
    // Built at the first call and kept until the program ends, so references to its entries stay
    // valid; the callback in Play holds one. Settings that an entry leaves out keep the defaults
    // of ParticleEffect.
    static const std::map<std::string, ParticleEffect, std::less<>> effects{
        {"smoke",
         {.StartColor = {1, 1, 1, 0.85F},
          .Loop = true,
          .Rate = 1.8F,
          .Life = {2.4F, 3.2F},
          .Speed = {0.4F, 0.5F},
          .Direction = {0.15F, 1, 0.15F},  // A little wind.
          .Spread = 10,
          .Radius = 0.04F,
          .Size = {0.24F, 0.32F},
          .Growth = 2.4F,
          .Spin = {-25, 25},
          .FadeIn = 0.15F,
          .FadeOut = 0.7F}},
        {"note",
         {.Loop = true,
          .Rate = 1.3F,
          .Life = {2.2F, 3},
          .Speed = {0.6F, 0.9F},
          .Spread = 35,
          .Radius = 0.8F,
          .Size = {0.4F, 0.55F},
          .Spin = {-20, 20},
          .FadeIn = 0.1F,
          .FadeOut = 0.3F}},
        {"star",
         {.Loop = true,
          .Rate = 3,
          .Life = {0.9F, 1.6F},
          .Speed = {0.05F, 0.15F},
          .Radius = 1.5F,
          .Size = {0.5F, 0.8F},
          .Spin = {-40, 40},
          .FadeIn = 0.4F,
          .FadeOut = 0.6F}},
    };
    return effects;
}

void Play(SceneObject& place, const std::string& name) {
    const auto effect = Effects().find(name);
    auto& pictures = *Service<AnimationRepository>();
    // The name needs both an entry above and a picture. If either is absent, the place stays
    // without particles and the other pieces go on.
    if (effect == Effects().end() || !pictures.HasImage(name)) {
        return Logger::Log("[Definitions]There is no effect \"" + name + "\"", LogLevel::Warning);
    }
    pictures.GetImage(name).AddInitializationTarget(&place,
                                                    [&place, &look = effect->second](const SpritePointer& sprite) {
                                                        // The picture goes into the component's own effect,
                                                        // as the shared entry is const.
                                                        place.Add<ParticleSystem>(look).Effect.Look = sprite;
                                                    });
}

}  // namespace

void ParticleComponentFactory::CreateComponents(SceneObject& object, const std::vector<ParticlePiece>& pieces) {
    constexpr const char* Name = "Particles";
    // This comes before the check for an empty list, so that an empty list clears the old effects.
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
