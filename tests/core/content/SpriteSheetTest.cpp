/*
 * Checks how binary sheet descriptions are read and applied to a texture, how sheets are loaded by
 * name, and how textures are joined in an atlas. The sheets are built in memory, so the expected
 * values follow from the numbers in the tests. Both loader tests use the same picture and
 * description, once sent by a content server and once read from a local folder.
 */
#include "core/content/SpriteSheet.h"

#include <gtest/gtest.h>

#include "core/content/SpriteSheetLoader.h"
#include "engine/data/Files.h"
#include "tests/core/content/Content.h"
#include "tools/Archive.h"

namespace Verantis::Core {
namespace {

// Writes each number as four bytes, lowest first, so 256 becomes 00 01 00 00. The shift works on
// an unsigned value, so -1 becomes four bytes FF.
std::string Numbers(const std::vector<int>& numbers) {
    std::string bytes;
    for (const int number : numbers) {
        for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(static_cast<unsigned>(number) >> shift);
    }
    return bytes;
}

TEST(SpriteSheetTest, KeepsTheMiddleOfTrimmedFrames) {
    // The names at the end need their explicit length of 11, since a plain literal would stop at
    // its first zero byte.
    const std::string file = Numbers({200, 256, 2,                 //
                                      10, 0, 20, 32, 0, 40, 0, 0,  // Places: left, top, width, height.
                                      10, 0, 0, 16, 5, 5, 5, 5})   // Margins: left, top, right, bottom.
                             + std::string("walk\0empty\0", 11);
    const SpriteSheet sheet = SpriteSheet::Load(file);
    // The texture has half the size that the file states, 100 x 128 against 200 x 256. Places
    // shrink with it: left 10 becomes 5, and 20 x 32 becomes 10 x 16.
    const auto texture = std::make_shared<Engine::Texture>("sheet", Engine::Picture(100, 128));
    const auto frames = sheet.Cut(texture);
    ASSERT_EQ(frames.size(), 2);
    EXPECT_EQ(frames[0]->Name, "walk");
    EXPECT_EQ(frames[0]->Area, (Engine::Rectangle{5, 0, 10, 16}));
    // With its margins the frame measured 10 + 20 + 0 = 30 by 0 + 32 + 16 = 48. Its middle at 15,
    // 24 lies 5 of 20 from the trimmed left edge and 8 of 32 from the trimmed bottom, so both
    // parts are 0.25.
    EXPECT_EQ(frames[0]->Pivot, (Engine::Vector2{0.25F, 0.25F}));
    EXPECT_EQ(frames[0]->PixelsPerUnit, 50);
    EXPECT_EQ(frames[1]->Name, "empty");
    // A frame of size zero has nothing to divide by and gets the middle as its pivot.
    EXPECT_EQ(frames[1]->Pivot, (Engine::Vector2{0.5F, 0.5F}));
}

// One frame on a picture of 8 x 8 pixels.
const std::string Picture = Engine::Picture(8, 8).EncodePng();
const std::string MetaData = Numbers({8, 8, 1, 2, 2, 4, 4, 0, 0, 0, 0}) + std::string("stand\0", 6);

TEST_F(ContentClientTest, SingleSheetsComeFromTheContentServer) {
    Tools::WriteArchive(data / "lion.zip", {{"table.json", R"({"textures": [{"name": "lion", "file": "lion.png"}],
                                                               "texts": [{"name": "lion.txa", "file": "lion.txa"}]})"},
                                            {"lion.png", Picture},
                                            {"lion.txa", MetaData}});
    ContentClient client(data);
    client.Files["http://content/lion_web.data"] = Engine::ReadFile(data / "lion.zip").value();
    client.Files["http://content/bear_web.data"] = "no bundle";
    auto& sheets = client.Get<SpriteSheetLoader>();
    for (const char* name : {"lion", "bear"}) sheets.LoadAnimalType(name);
    // The bear's bundle is no archive. Loading has to end all the same, and the failure shows when
    // its sprites are asked for.
    client.Until([&] { return !sheets.Loading(); });
    ASSERT_EQ(sheets.GetSprites("lion").size(), 1);
    EXPECT_EQ(sheets.GetSprites("lion").front()->Name, "stand");
    EXPECT_EQ(sheets.Progress(), 100);
    EXPECT_THROW(sheets.GetSprites("bear"), std::out_of_range);
}

TEST_F(ContentClientTest, SingleSheetsMayShipWithTheClient) {
    Engine::WriteFile(data / "Spritesheets/lion/lion.png", Picture);
    Engine::WriteFile(data / "Spritesheets/lion/lion.txa", MetaData);
    const Engine::Application application({.ContentFolder = data, .DataFolder = data});
    SpriteSheetLoader sheets;
    // This way of loading needs no polling, and a missing sheet throws here instead of in
    // GetSprites().
    sheets.LoadSpritesFromResources("lion");
    EXPECT_EQ(sheets.GetSprites("lion").front()->Area, (Engine::Rectangle{2, 2, 4, 4}));
    EXPECT_THROW(sheets.LoadSpritesFromResources("bear"), std::runtime_error);
}

TEST(SpriteSheetTest, RefusesBrokenFiles) {
    EXPECT_TRUE(SpriteSheet::Load(Numbers({64, 64, 0})).Entries.empty());
    // In order: no header, a header without its count, a width of zero, a negative count, a count
    // far beyond the data, a name without its closing zero, and a frame whose right edge 60 +
    // 0x7FFFFFFF would overflow an int.
    const std::string broken[] = {"",
                                  Numbers({64, 64}),
                                  Numbers({0, 64, 0}),
                                  Numbers({64, 64, -1}),
                                  Numbers({64, 64, 0x7FFFFFFF, 0, 0, 1, 1}),
                                  Numbers({64, 64, 1, 0, 0, 1, 1, 0, 0, 0, 0}) + "no end",
                                  Numbers({64, 64, 1, 60, 0, 0x7FFFFFFF, 1, 0, 0, 0, 0}) + std::string("a\0", 2)};
    for (const std::string& file : broken) EXPECT_THROW(SpriteSheet::Load(file), TXAParseException) << file.size();
}

TexturePointer Plain(int width, int height, std::byte tone) {
    Engine::Picture picture(width, height);
    std::ranges::fill(picture.Pixels, tone);
    return std::make_shared<Engine::Texture>("plain", std::move(picture));
}

TEST(TextureAtlasTest, JoinsTextures) {
    TextureAtlas atlas;
    const std::vector<TexturePointer> textures{Plain(30, 20, std::byte{10}), Plain(5, 50, std::byte{20})};
    for (const TexturePointer& texture : textures) atlas.Add(texture);
    // Adding alone doesn't make a texture known; Pack() does.
    EXPECT_FALSE(atlas.Has(textures[0]));
    atlas.Pack();
    const Engine::Picture& joined = atlas.AtlasTexture()->Pixels();
    for (const TexturePointer& texture : textures) {
        const Engine::Rectangle region = atlas.GetRegion(atlas.Find(texture));
        // Regions are fractions of the atlas, so the centre is scaled to pixels. Each pixel takes
        // four bytes.
        const auto x = static_cast<size_t>(region.Center().x * static_cast<float>(joined.Width));
        const auto y = static_cast<size_t>(region.Center().y * static_cast<float>(joined.Height));
        EXPECT_EQ(joined.Pixels.at(4 * (y * joined.Width + x)), texture->Pixels().Pixels[0]);
        EXPECT_FLOAT_EQ(region.width * static_cast<float>(joined.Width), static_cast<float>(texture->Width()));
    }
    EXPECT_FLOAT_EQ(atlas.GetRatio(atlas.Find(textures[1])), 10);
    EXPECT_THROW(atlas.Find(Plain(1, 1, {})), std::out_of_range);
}

}  // namespace
}  // namespace Verantis::Core
