#pragma once

#include <string>

#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

namespace RenderLayer {
inline constexpr const char* Ground = "Ground";          // Ground and path tiles.
inline constexpr const char* GameObject = "GameObject";  // What was placed.
inline constexpr const char* Agent = "Agent";            // Visitors, staff, characters.
inline constexpr const char* Vivarium = "Vivarium";      // Inside of a vivarium house.
inline constexpr const char* Gloss = "Gloss";            // Previews in the interface.
}  // namespace RenderLayer

// What an entity looks like.
class SpriteRenderModule : public Object {
public:
    std::string SpriteName;
    std::string_view Layer;  // One of RenderLayer.
    std::string State;       // "under_construction". Changed by GameEntity::SetLook.
};

// What the ground below an entity is made of, and how it passes into the ground around it.
class GroundModule : public Object, public IGameEntityModule {
public:
    std::string MaterialName;
    std::string TransitionMaterialName;
};

}  // namespace Verantis::Pavilo
