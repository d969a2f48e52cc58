/*
 * Checks the reading of sprite bundles and the coding of pictures as PNG and JPEG. The bundle
 * tests start from a built sheet, either looking up its sprites or spoiling its bytes, with
 * Problem turning the exception into text. The picture tests work on files made in memory. Broken
 * input has to end in a std::runtime_error.
 */
#include <gtest/gtest.h>

#include "engine/data/Files.h"
#include "engine/draw/Sprite.h"
#include "tests/Folders.h"

namespace Engine {
namespace {

std::string ReadSheet() { return ReadFile(ContentFolder("builtin/sheets/interface.zip")).value(); }

TEST(BundleTest, ReadsTheSheetsOfTheBuild) {
    const auto bundle = Bundle::Read(ReadSheet(), "interface");
    EXPECT_EQ(bundle->Name, "interface");
    const SpritePointer button = bundle->Find("button_blue");
    ASSERT_TRUE(button);
    // Equal pointers: asking twice for a name gives the same sprite.
    EXPECT_EQ(button, bundle->Find("button_blue"));
    EXPECT_GT(button->Border[3], 0);
    EXPECT_EQ(button->FullSize(), (Vector2{button->Area.width, button->Area.height}));
    EXPECT_FALSE(bundle->Find("no_such_sprite"));
}

// Returns an empty string if reading succeeds, which then fails the comparison with the expected
// prefix. Exceptions of other types pass through.
std::string Problem(std::string archive) {
    try {
        Bundle::Read(std::move(archive), "park");
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return "";
}

TEST(BundleTest, TellsWhatIsBroken) {
    const std::string sheet = ReadSheet();
    std::string damaged = sheet;
    // The size stays the same, so the directory at the end of the zip file keeps its place.
    damaged.replace(sheet.size() / 2, 1000, 1000, 'x');  // Inside a picture.
    for (const std::string& archive : {std::string(), std::string("<html>"), sheet.substr(0, 5000), damaged}) {
        EXPECT_EQ(Problem(archive).substr(0, 27), "the bundle park is broken: ");
    }
}

TEST(PictureTest, KeepsItsPixelsThroughPng) {
    Picture picture(3, 2);
    // The 24 bytes get the values 200 to 223, so alpha is below 255 as well and translucent pixels
    // are covered.
    for (size_t index = 0; index < picture.Pixels.size(); ++index) picture.Pixels[index] = std::byte(200 + index);
    const Picture read = Picture::Decode(picture.EncodePng());
    EXPECT_EQ(read.Width, 3);
    EXPECT_EQ(read.Pixels, picture.Pixels);
    // JPEG loses detail, so only the size is compared.
    EXPECT_EQ(Picture::Decode(picture.EncodeJpeg(75)).Height, 2);
}

TEST(PictureTest, RefusesWhatIsNoPicture) {
    const std::string png = Picture(64, 64).EncodePng();
    const std::string jpeg = Picture(64, 64).EncodeJpeg(75);
    std::string damaged = png;
    // A PNG ends with a 12-byte end chunk, and the 4 bytes before that are the previous chunk's
    // checksum. This byte lies just ahead of them, in what the checksum covers.
    ++damaged.at(damaged.size() - 20);
    for (const std::string& file : {std::string(), std::string("GIF89a"), png.substr(0, 40), std::string(100, '\0'),
                                    damaged, jpeg.substr(0, jpeg.size() - 20)}) {
        EXPECT_THROW(Picture::SizeOf(file), std::runtime_error) << "before it is kept, and decoded";
    }
}

// Small files that claim to be 65535 pixels wide would fill the memory.
TEST(PictureTest, RefusesWhatIsTooLarge) {
    const Picture picture(640, 1024);
    // 640 is 0x0280 and 1024 is 0x0400. PNG stores the height after the width, while JPEG follows
    // the width with the number of channels, 3. The lengths are given because zero bytes would
    // otherwise end the strings.
    const std::pair<std::string, std::string> files[] = {{picture.EncodePng(), {"\x02\x80\0\0\x04\0", 6}},
                                                         {picture.EncodeJpeg(75), {"\x02\x80\x03", 3}}};
    for (auto [file, width] : files) {
        file.replace(file.find(width), 2, "\xFF\xFF");
        try {
            Picture::Decode(file);
            FAIL();
        } catch (const std::runtime_error& error) {
            EXPECT_STREQ(error.what(), "the picture is too large");
        }
    }
}

}  // namespace
}  // namespace Engine
