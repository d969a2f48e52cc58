#pragma once

#include <vector>

#include "core/Namespace.h"
#include "engine/draw/Renderers.h"

namespace Verantis::Pavilo {

// Lets patterns of light wander over the ground below water, each at its own speed.
class AnimateCausticsTextures : public Component {
public:
    struct Pattern {
        Ref<MeshRenderer> Renderer;
        Mesh Shape;
        Material Look;
        Vector2 Speed;  // Shares of the texture per second.
    };
    std::vector<Pattern> Patterns;

    void OnFrame(float gameSeconds) override;
};

}  // namespace Verantis::Pavilo
