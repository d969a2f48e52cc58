/*
 * Trims painted pixels out of a larger picture, and writes the resulting sprites to a file and
 * reads them back. The tests share one picture whose margins differ at top and bottom, so that
 * mixed-up sides show in the numbers.
 */
#include "tools/Sprites.h"

#include <gtest/gtest.h>

#include "tests/TemporaryFolder.h"

using namespace Tools;

namespace {

// 10 x 8 pixels, of which 4 x 2 are painted, 3 from the left and 5 from the top.
Picture MakePicture() {
    Picture picture{.Name = "stone", .Width = 10, .Height = 8, .Pixels = std::vector<uint32_t>(80), .PivotX = 5};
    picture.PivotY = 8;
    for (int y = 5; y < 7; ++y) {
        for (int x = 3; x < 7; ++x) picture.Pixels[y * 10 + x] = 0xFF000000U + x;
    }
    return picture;
}

}  // namespace

TEST(Sprites, LoseTheirMarginsButKeepTheirPlace) {
    const Sprite sprite = MakeSprite(MakePicture(), true);
    EXPECT_EQ(std::pair(sprite.Width, sprite.Height), std::pair(4, 2));
    // Left, top, right, bottom: columns 3 to 6 of 10 and rows 5 to 6 of 8 are painted.
    EXPECT_EQ(sprite.Padding, (std::array{3, 5, 3, 1}));
    // Across, (5 - 3) / 4 is 0.5.
    EXPECT_EQ(sprite.Pivot, (std::array{0.5, -0.5}));  // One pixel below the sprite.
    // Index 5 is column 1 of row 1, which was x = 4 in the picture.
    EXPECT_EQ(sprite.Pixels[5], 0xFF000004U);

    Picture frame = MakePicture();
    // A border keeps the margins even when trimming is asked for.
    frame.Border = {1, 1, 1, 1};
    EXPECT_EQ(MakeSprite(frame, true).Width, 10);
    EXPECT_EQ(MakeSprite(MakePicture(), false).Height, 8);
    Picture nothing{.Name = "nothing", .Width = 3, .Height = 3, .Pixels = std::vector<uint32_t>(9)};
    // An unpainted picture still leaves one pixel.
    EXPECT_EQ(MakeSprite(nothing, true).Pixels.size(), 1U);
}

TEST(Sprites, AreKeptBetweenBuilds) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "stone.sprites";
    const Sprite sprite = MakeSprite(MakePicture(), true);
    SaveSprites({sprite, sprite}, file);
    const std::vector<Sprite> loaded = LoadSprites(file);
    ASSERT_EQ(loaded.size(), 2U);
    EXPECT_EQ(loaded[1].Pixels, sprite.Pixels);
    EXPECT_EQ(loaded[1].Pivot, sprite.Pivot);
    EXPECT_EQ(LoadSpriteNames(file), (std::vector<std::string>{"stone", "stone"}));
}
