#include "engine/draw/Sprite.h"

namespace Engine {

std::shared_ptr<const Sprite> Sprite::Whole(std::shared_ptr<const Texture> texture, Vector2 pivot,
                                            float pixelsPerUnit) {
    const Rectangle all{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    const std::string name = texture->Name();
    return std::make_shared<Sprite>(Sprite{name, std::move(texture), all, pivot, pixelsPerUnit, {}, {}});
}

// A chequered board in a colour that no art uses.
SpritePointer Sprite::Placeholder() {
    static const SpritePointer placeholder = [] {
        constexpr int Side = 64;
        constexpr int Field = 16;
        Picture picture(Side, Side);
        for (int pixel = 0; pixel < Side * Side; ++pixel) {
            const bool dark = (pixel / Field + pixel / Side / Field) % 2 == 0;
            const std::array<unsigned char, 4> color = dark ? std::array<unsigned char, 4>{214, 40, 160, 255}
                                                            : std::array<unsigned char, 4>{255, 214, 244, 255};
            for (size_t channel = 0; channel < 4; ++channel) {
                picture.Pixels[size_t{4} * pixel + channel] = std::byte{color[channel]};
            }
        }
        return Whole(std::make_shared<Texture>("missing", std::move(picture)), {0.5F, 0}, 45);
    }();
    return placeholder;
}

Vector2 Sprite::FullSize() const {
    return {Area.width + Padding[0] + Padding[2], Area.height + Padding[1] + Padding[3]};
}

Bounds Sprite::LocalBounds() const {
    const Vector3 size{Area.width / PixelsPerUnit, Area.height / PixelsPerUnit, 0};
    return {{(0.5F - Pivot.x) * size.x, (0.5F - Pivot.y) * size.y, 0}, size};
}

}  // namespace Engine
