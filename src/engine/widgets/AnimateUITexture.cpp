/*
 * OnFrame advances and wraps an offset, by which Draw cuts the sprite into up to four pieces that
 * change places to fill the area.
 */
#include "engine/widgets/AnimateUITexture.h"

#include <array>
#include <cmath>

#include "engine/widgets/Attributes.h"

namespace Engine {

namespace {

// A stretch of the picture and where it is shown, along one axis.
struct Stretch {
    float from, length, at;
};
// An offset of 0.25 shows the last 0.75 of the picture first and its first 0.25 behind that, at
// 0.75.
std::array<Stretch, 2> PartsFrom(float offset) { return {{{offset, 1 - offset, 0}, {0, offset, 1 - offset}}}; }

}  // namespace

void AnimateUITexture::ListAttributes(Attributes& has) {
    Image::ListAttributes(has);
    has("stepX", Step.x)("stepY", Step.y);
}

void AnimateUITexture::OnFrame(float) {
    offset += Step;
    // Subtracting the floor wraps negative steps too: -0.1 becomes 0.9.
    offset = {offset.x - std::floor(offset.x), offset.y - std::floor(offset.y)};
}

void AnimateUITexture::Draw(Canvas& canvas) const {
    if (!GetSprite()) return;
    const Rectangle room = LocalArea();
    Sprite part = *GetSprite();
    const Rectangle whole = part.Area;
    part.Border = part.Padding = {};
    for (const Stretch& across : PartsFrom(offset.x)) {
        for (const Stretch& up : PartsFrom(offset.y)) {
            // With an offset of 0 the second stretch is empty.
            if (across.length <= 0 || up.length <= 0) continue;
            // Stretches count upwards while the sprite's area counts downwards, hence the flip.
            part.Area = {whole.x + across.from * whole.width, whole.y + (1 - up.from - up.length) * whole.height,
                         across.length * whole.width, up.length * whole.height};
            DrawInto(canvas, *this,
                     {room.x + across.at * room.width, room.y + up.at * room.height, across.length * room.width,
                      up.length * room.height},
                     part, Tint);
        }
    }
}

}  // namespace Engine
