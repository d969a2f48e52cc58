/*
 * Makes sprites out of whole textures and converts between their pixels, whose rows go down, and
 * world units around the pivot, where y goes up.
 */
#include "engine/draw/Sprite.h"

namespace Engine {

std::shared_ptr<const Sprite> Sprite::Whole(std::shared_ptr<const Texture> texture, Vector2 pivot,
                                            float pixelsPerUnit) {
    const Rectangle all{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    // Copied first, because the texture is moved away in the next line.
    const std::string name = texture->Name();
    return std::make_shared<Sprite>(Sprite{name, std::move(texture), all, pivot, pixelsPerUnit, {}, {}});
}

SpritePointer Sprite::Placeholder() {
    static const SpritePointer placeholder =
        Whole(std::make_shared<Texture>("missing", Picture::Missing(64, 64)), {0.5F, 0}, 45);
    return placeholder;
}

Vector2 Sprite::FullSize() const {
    return {Area.width + Padding[0] + Padding[2], Area.height + Padding[1] + Padding[3]};
}

Bounds Sprite::LocalBounds() const {
    const Vector3 size{Area.width / PixelsPerUnit, Area.height / PixelsPerUnit, 0};
    return {{(0.5F - Pivot.x) * size.x, (0.5F - Pivot.y) * size.y, 0}, size};
}

bool Sprite::IsSeenAt(Vector2 place) const {
    // For the placeholder, 64 pixels high with its pivot at the bottom centre, (0, 1) is pixel
    // (32, 64 - 45), so (32, 19).
    return Source->ShowsAnythingNear({Area.x + Pivot.x * Area.width + place.x * PixelsPerUnit,
                                      Area.y + (1 - Pivot.y) * Area.height - place.y * PixelsPerUnit});
}

}  // namespace Engine
