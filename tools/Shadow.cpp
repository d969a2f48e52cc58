/*
 * Makes two things from the alpha of a picture: a soft shadow on the ground and a rim beneath its
 * edge. Both spread a grid of values, first with Grow and then with Soften, and turn the result
 * into pixels. CastShadow projects the solid pixels into a new picture at half the resolution,
 * while DrawRim mixes the rim into the copy it was given.
 */
#include "tools/Shadow.h"

#include <algorithm>
#include <cmath>

namespace Tools {

namespace {

constexpr float Right = 0.55F;  // How far the shadow of a point falls, as shares of its height.
constexpr float Down = 0.26F;
constexpr float Strength = 0.3F;
constexpr uint32_t Color = 0x45401F;  // Bytes blue, green, red.
constexpr int Margin = 6;             // For the soft edge.

struct Shade {
    int Width, Height;
    std::vector<float> Values = std::vector<float>(static_cast<size_t>(Width) * Height);

    float& At(int x, int y) { return Values[static_cast<size_t>(y) * Width + x]; }

    // Each value becomes what `merge` makes of it and its eight neighbours.
    template <class Merge>
    void Blend(Merge merge) {
        // The results go to a second grid, since the neighbours must still be read with their old
        // values. Cells along the border are not visited and become 0.
        Shade blended{Width, Height};
        for (int y = 1; y < Height - 1; ++y) {
            for (int x = 1; x < Width - 1; ++x) {
                float value = 0;
                // Counts through three by three cells: 0 is the upper left, 4 the cell itself, 8
                // the lower right.
                for (int neighbour = 0; neighbour < 9; ++neighbour) {
                    value = merge(value, At(x + neighbour % 3 - 1, y + neighbour / 3 - 1));
                }
                blended.At(x, y) = value;
            }
        }
        *this = std::move(blended);
    }
    void Grow() {
        Blend([](float most, float value) { return std::max(most, value); });
    }
    void Soften() {
        Blend([](float sum, float value) { return sum + value / 9; });
    }
};

bool IsSolid(const Picture& picture, int x, int y) {
    return picture.Pixels[static_cast<size_t>(y) * picture.Width + x] >> 24 > 127;
}

// The row where a column of the picture stands on the ground: things are as deep as they reach down before their pivot.
int GroundBelow(const Picture& picture, int x) {
    // Goes up from the bottom to the lowest solid pixel below the pivot, or to the pivot's height
    // when there is none.
    int row = picture.Height - 1;
    while (row > picture.PivotY && !IsSolid(picture, x, row)) --row;
    return row;
}

}  // namespace

Picture CastShadow(const Picture& picture, bool mirrored) {
    const float left = mirrored ? static_cast<float>(picture.Width) - picture.PivotX : picture.PivotX;
    const auto half = [](float pixels) { return static_cast<int>(std::ceil(pixels / 2)); };
    const auto height = static_cast<float>(picture.Height);
    // The margin on each side is wider than the four steps of Grow and Soften can spread, one
    // pixel each.
    Shade shade{half(static_cast<float>(picture.Width) + Right * height) + 2 * Margin,
                half((1 + Down) * height) + 2 * Margin};
    for (int x = 0; x < picture.Width; ++x) {
        const int ground = GroundBelow(picture, x);
        const int column = mirrored ? picture.Width - 1 - x : x;
        for (int y = 0; y <= ground; ++y) {
            if (!IsSolid(picture, x, y)) continue;
            const auto up = static_cast<float>(ground - y);
            // Halving comes after the projection. With the ground at row 90, a pixel in column 100
            // that is 40 above it falls to column 122 and row 100, and so marks the cell 67, 56.
            shade.At(Margin + static_cast<int>(static_cast<float>(column) + Right * up) / 2,
                     Margin + static_cast<int>(static_cast<float>(ground) + Down * up) / 2) = 1;
        }
    }
    for (int step = 0; step < 2; ++step) shade.Grow();
    for (int step = 0; step < 2; ++step) shade.Soften();

    Picture shadow{.Name = picture.Name + (mirrored ? ".shadow_mirrored" : ".shadow"),
                   .Width = shade.Width,
                   .Height = shade.Height,
                   .Detail = picture.Detail / 2};
    shadow.PivotX = left / 2 + Margin;
    shadow.PivotY = picture.PivotY / 2 + Margin;
    for (const float value : shade.Values) {
        const auto alpha = static_cast<uint32_t>(std::lround(255 * Strength * value));
        shadow.Pixels.push_back(alpha == 0 ? 0 : alpha << 24 | Color);
    }
    return shadow;
}

Picture DrawRim(Picture picture) {
    constexpr float Opacity = 0.5F;
    constexpr std::array<float, 3> Brown{0x8A, 0x62, 0x3A};
    Shade rim{picture.Width, picture.Height};
    std::ranges::transform(picture.Pixels, rim.Values.begin(),
                           [](uint32_t pixel) { return static_cast<float>(pixel >> 24) / 255; });
    // Three steps widen the shape by three pixels, and Soften adds a faint fourth.
    for (int step = 0; step < 3; ++step) rim.Grow();
    rim.Soften();
    for (size_t index = 0; index < picture.Pixels.size(); ++index) {
        uint32_t& pixel = picture.Pixels[index];
        const float above = static_cast<float>(pixel >> 24) / 255;
        // The rim lies under the picture, so an opaque pixel stays as it is. Skipping 0 also keeps
        // the division below from dividing by 0.
        const float below = Opacity * rim.Values[index] * (1 - above);
        if (below <= 0) continue;
        uint32_t mixed = static_cast<uint32_t>(std::lround(255 * (above + below))) << 24;
        for (size_t channel = 0; channel < 3; ++channel) {
            const auto own = static_cast<float>(pixel >> (8 * channel) & 255);
            // Averages both colours by their share of the alpha. In an empty pixel above is 0, so
            // the rim's colour counts alone.
            const float colour = (own * above + Brown.at(channel) * below) / (above + below);
            mixed |= static_cast<uint32_t>(std::lround(colour)) << (8 * channel);
        }
        pixel = mixed;
    }
    return picture;
}

}  // namespace Tools
