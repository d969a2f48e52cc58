#include "engine/draw/Canvas.h"

#include <array>

namespace Engine {

namespace {

Vector2 Flat(Vector3 point) { return {point.x, point.y}; }

// SDL's software renderer knows a rectangle only when its diagonal falls from left to right on the screen.
constexpr std::array<int, 6> Falling{1, 2, 3, 3, 0, 1};
constexpr std::array<int, 6> Rising{0, 1, 2, 2, 3, 0};

}  // namespace

uint32_t Canvas::Pack(const Color& color) const {
    const auto channel = [](float value) {
        return static_cast<uint32_t>(std::lround(std::clamp(value, 0.0F, 1.0F) * 255));
    };
    return channel(color.red) | channel(color.green) << 8 | channel(color.blue) << 16 |
           channel(color.alpha * opacity) << 24;
}

void Canvas::Quad(const Matrix& place, Rectangle area, const Texture* texture, Rectangle pixels, Color color,
                  Blend blend, float coarseness) {
    const Vector2 right = Flat(toScreen.Direction(place.right));
    const Vector2 up = Flat(toScreen.Direction(place.up));
    const Vector2 corner = Flat(toScreen.Point(place.origin)) + right * area.x + up * area.y;
    const Vector2 width = right * area.width;
    const Vector2 height = up * area.height;
    Vector2 low;
    Vector2 high;
    if (texture) {
        const Vector2 unit{1 / static_cast<float>(texture->Width()), 1 / static_cast<float>(texture->Height())};
        low = {pixels.x * unit.x, pixels.y * unit.y};
        high = {pixels.Right() * unit.x, pixels.Top() * unit.y};
    }
    const uint32_t packed = Pack(color);
    const std::array<Vertex, 4> corners{{{corner, {low.x, high.y}, packed},
                                         {corner + height, low, packed},
                                         {corner + height + width, {high.x, low.y}, packed},
                                         {corner + width, high, packed}}};
    const bool mirrored = right.x * up.y > 0;
    Triangles(texture, corners, mirrored ? Rising : Falling, blend, coarseness);
}

void Canvas::DrawSprite(const Matrix& place, const Sprite& sprite, Color color, Blend blend, float coarseness) {
    const float scale = 1 / sprite.PixelsPerUnit;
    const float width = sprite.Area.width * scale;
    const float height = sprite.Area.height * scale;
    Quad(place, {-sprite.Pivot.x * width, -sprite.Pivot.y * height, width, height}, sprite.Source.get(), sprite.Area,
         color, blend, coarseness);
}

// Soft as it is, it comes from the same version of the texture as its caster: both are drawn in one run, and a finer
// version of the whole sheet is not made for shadows alone.
void Canvas::DrawShadow(const Matrix& place, const Sprite& shadow, const Sprite& caster, float alpha) {
    DrawSprite(place, shadow, {1, 1, 1, alpha}, Blend::Alpha, caster.PixelsPerUnit / shadow.PixelsPerUnit);
}

// Nine pieces as one mesh, the upper left corner first: by its size the version of the texture is chosen.
void Canvas::DrawStretched(const Matrix& place, Rectangle area, const Sprite& sprite, Color color) {
    const auto& [left, top, right, bottom] = sprite.Border;
    const float scale = 1 / sprite.PixelsPerUnit;
    const float squeeze = std::min({scale, area.width / std::max(left + right, 1.0F),
                                    area.height / std::max(top + bottom, 1.0F)});  // Too small for its borders.
    const Rectangle& from = sprite.Area;
    const std::array<float, 4> x{area.x, area.x + left * squeeze, area.Right() - right * squeeze, area.Right()};
    const std::array<float, 4> y{area.Top(), area.Top() - top * squeeze, area.y + bottom * squeeze, area.y};
    const std::array<float, 4> u{from.x, from.x + left, from.Right() - right, from.Right()};
    const std::array<float, 4> v{from.y, from.y + top, from.Top() - bottom, from.Top()};
    const Matrix toPixels = toScreen * place;
    const auto width = static_cast<float>(sprite.Source->Width());
    const auto height = static_cast<float>(sprite.Source->Height());
    const uint32_t packed = Pack(color);
    std::array<Vertex, 16> vertices;
    std::array<int, 54> indices;
    auto index = indices.begin();
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            const int here = 4 * row + column;
            vertices[here] = {
                Flat(toPixels.Point({x[column], y[row], 0})), {u[column] / width, v[row] / height}, packed};
            if (row == 3 || column == 3) continue;
            for (const int step : {0, 1, 5, 5, 4, 0}) *index++ = here + step;
        }
    }
    Triangles(sprite.Source.get(), vertices, indices);
}

}  // namespace Engine
