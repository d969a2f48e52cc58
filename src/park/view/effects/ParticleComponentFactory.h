#pragma once

#include "engine/scene/SceneObject.h"
#include "park/view/Visuals.h"

namespace Verantis::Pavilo {

// Lets objects smoke and make music as long as they stand, where their definitions say so.
class ParticleComponentFactory {
public:
    // Below the object of an entity, in place of those that it had.
    static void CreateComponents(SceneObject& object, const std::vector<ParticlePiece>& pieces);
};

}  // namespace Verantis::Pavilo
