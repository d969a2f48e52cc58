/*
 * Lays rectangles, the tallest first, on textures whose filled part is known by one height for
 * each column. Pack tries a small square and doubles its side until all that wait fit or the limit
 * is reached. What is left over then goes on the next texture in the same way.
 */
#include "engine/draw/Packing.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <stdexcept>

namespace Engine {

namespace {

constexpr int SmallestSide = 128;

// Rectangles rest on the heights of what was placed before, one height for each column of pixels.
class Skyline {
public:
    explicit Skyline(int side) : heights(side) {}

    std::optional<Place> Add(Size size) {
        const int side = static_cast<int>(heights.size());
        // Starting at the rim, only a lower spot counts as found; a rectangle wider than the side
        // keeps this value and is refused below.
        Place best{0, 0, side};
        for (int x = 0; x + size.Width <= side; ++x) {
            if (x > 0 && heights[x] == heights[x - 1]) continue;  // No better than the column before.
            const int y = *std::max_element(&heights[x], &heights[x] + size.Width);
            if (y < best.Y) best = {0, x, y};
        }
        if (best.Y + size.Height > side) return std::nullopt;
        // Whatever hollow lies under the rectangle is lost from here on, as a column knows only
        // its top.
        std::fill_n(heights.begin() + best.X, size.Width, best.Y + size.Height);
        return best;
    }
    int Height() const { return *std::ranges::max_element(heights); }

private:
    std::vector<int> heights;
};

struct Filling {
    Skyline Outline;
    std::vector<size_t> LeftOver;
};

}  // namespace

Packing Pack(const std::vector<Size>& sizes, int limit, int gap) {
    Packing packing{std::vector<Place>(sizes.size()), {}};
    std::vector<size_t> waiting(sizes.size());
    std::iota(waiting.begin(), waiting.end(), 0);
    // Equal heights keep the given order, so the same sizes always give the same layout.
    std::ranges::stable_sort(waiting, [&](size_t a, size_t b) { return sizes[a].Height > sizes[b].Height; });

    const auto fill = [&](int side) {
        Filling filling{Skyline(side), {}};
        for (const size_t index : waiting) {
            // The gap is placed as part of the rectangle, half on each side: with a gap of 4, one
            // placed at 0 has its pixels from 2 on.
            const auto place = filling.Outline.Add({sizes[index].Width + gap, sizes[index].Height + gap});
            if (!place)
                filling.LeftOver.push_back(index);
            else
                packing.Places[index] = {static_cast<int>(packing.Textures.size()), place->X + gap / 2,
                                         place->Y + gap / 2};
        }
        return filling;
    };
    while (!waiting.empty()) {
        int side = std::min(SmallestSide, limit);
        Filling filling = fill(side);
        while (!filling.LeftOver.empty() && side < limit) {
            // Each try begins with an empty outline and overwrites the places of the one before. A
            // limit of 1000 gives sides of 128, 256, 512 and 1000.
            side = std::min(side * 2, limit);
            filling = fill(side);
        }
        // If not one was placed even at the limit, the next round would be the same, without end.
        if (filling.LeftOver.size() == waiting.size()) throw std::invalid_argument("too large for a texture");
        packing.Textures.push_back({side, filling.Outline.Height()});
        waiting = std::move(filling.LeftOver);
    }
    return packing;
}

}  // namespace Engine
