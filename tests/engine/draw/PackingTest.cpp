/*
 * Packs 120 pictures of random size and compares them pair by pair, then checks that an oversized
 * one is refused.
 */
#include "engine/draw/Packing.h"

#include <gtest/gtest.h>

#include <random>
#include <stdexcept>

#include "engine/base/Math.h"

using namespace Engine;

TEST(Packing, KeepsPicturesApartAndInsideOnSeveralTextures) {
    constexpr int Limit = 256;
    constexpr float HalfGap = 2;
    // The fixed seed makes each run start from the same random numbers.
    std::mt19937 random(7);
    std::uniform_int_distribution<int> side(1, 90);
    std::vector<Size> sizes(120);
    for (Size& size : sizes) size = {side(random), side(random)};

    const Packing packing = Pack(sizes, Limit, 2 * HalfGap);
    EXPECT_GT(packing.Textures.size(), 1U);
    // The picture's area, widened by a margin on all sides. With half the gap as margin, two areas
    // that do not overlap leave the full 4 pixels between their pictures, and an area inside the
    // texture leaves 2 at its edge.
    const auto area = [&](size_t index, float margin) {
        const Place place = packing.Places[index];
        return Engine::Rectangle{place.X - margin, place.Y - margin, sizes[index].Width + 2 * margin,
                                 sizes[index].Height + 2 * margin};
    };
    for (size_t a = 0; a < sizes.size(); ++a) {
        const Size texture = packing.Textures[packing.Places[a].Texture];
        const Engine::Rectangle outer = area(a, HalfGap);
        EXPECT_TRUE(outer.x >= 0 && outer.y >= 0 && outer.Right() <= texture.Width && outer.Top() <= texture.Height);
        for (size_t b = a + 1; b < sizes.size(); ++b) {
            const bool together = packing.Places[a].Texture == packing.Places[b].Texture;
            EXPECT_FALSE(together && outer.Overlaps(area(b, HalfGap))) << a << " and " << b;
        }
    }
}

// One picture wider than 256 fails the whole call, although the other would fit.
TEST(Packing, RefusesWhatNoTextureHolds) { EXPECT_THROW(Pack({{10, 10}, {300, 10}}, 256, 4), std::invalid_argument); }
