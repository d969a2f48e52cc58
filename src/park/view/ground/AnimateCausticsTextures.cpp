/*
 * Shifts the texture of each pattern by its speed times the length of the frame, and hands shape
 * and look to the renderer again.
 */
#include "park/view/ground/AnimateCausticsTextures.h"

#include <cmath>

namespace Verantis::Pavilo {

void AnimateCausticsTextures::OnFrame(float gameSeconds) {
    for (Pattern& pattern : Patterns) {
        if (!pattern.Renderer) continue;
        Vector2& offset = pattern.Look.TextureOffset;
        offset += pattern.Speed * gameSeconds;
        // Floor also brings back what moves the other way: -0.25 becomes 0.75.
        offset = {offset.x - std::floor(offset.x), offset.y - std::floor(offset.y)};  // It repeats.
        pattern.Renderer->Show(pattern.Shape, pattern.Look);
    }
}

}  // namespace Verantis::Pavilo
