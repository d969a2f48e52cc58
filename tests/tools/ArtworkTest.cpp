/*
 * Writes small SVG drawings and rigs to a temporary folder, renders them with Tools::RenderArtwork
 * and looks at the pictures that come back. The tests check sizes and single pixels instead of
 * comparing whole images, so each expected point follows from the numbers in the drawing.
 */
#include "tools/Artwork.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>

#include "tests/TemporaryFolder.h"

namespace {

class ArtworkTest : public testing::Test {
protected:
    const TemporaryFolder temporary;
    // Refers into the member above, which therefore has to be declared first.
    const std::filesystem::path& art = temporary.Path;

    // The stream is a temporary and closes at the end of its statement, so the file is complete
    // when its path is returned.
    std::filesystem::path Write(const std::string& name, const std::string& text) const {
        auto file = art / name;
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << text;
        return file;
    }

    static bool IsPainted(const Tools::Picture& picture, int x, int y) {
        // Pixels lie row by row, and 0 means that nothing was drawn. The point must lie inside the
        // picture, as nothing checks it here.
        return picture.Pixels[y * picture.Width + x] != 0;
    }
};

TEST_F(ArtworkTest, ScalesSizePivotAndBorderAndKeepsStraightColours) {
    auto file = Write("ui/panel.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"
        data-pivot="5 10" data-border="1 2 3 4"><rect width="20" height="10" fill="#ff8000" opacity=".5"/></svg>)");
    auto picture = Tools::RenderArtwork(file, 2).at(0);
    EXPECT_EQ(picture.Name, "panel");
    EXPECT_EQ(std::pair(picture.Width, picture.Height), std::pair(40, 20));
    EXPECT_EQ(std::pair(picture.PivotX, picture.PivotY), std::pair(10.0F, 20.0F));
    EXPECT_EQ(picture.Border, (std::array{2, 4, 6, 8}));
    // The bytes are red, green, blue and alpha. Half opacity shows in alpha alone, as 128; red
    // stays 255, where premultiplied colours would have about 128.
    auto* bytes = reinterpret_cast<uint8_t*>(picture.Pixels.data());
    EXPECT_EQ(bytes[0], 255);
    EXPECT_NEAR(bytes[1], 128, 1);
    EXPECT_EQ(bytes[2], 0);
    EXPECT_NEAR(bytes[3], 128, 1);
}

TEST_F(ArtworkTest, RigTurnsALimbAboutItsJointAndItsParentsTakeItAlong) {
    Write("shared/pieces.svg", R"(<svg><rect id="bone" width="10" height="2" fill="red"/></svg>)");
    Write("rigs/arm.xml", R"(<rig><variant name="low"><move part="arm" y="10"/></variant>
        <animation name="wave" frames="2"><move part="arm" turn="0 90"/><move part="hand" turn="0 90"/></animation></rig>)");
    auto file = Write("people/robot.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"
        data-rig="arm" data-variants="low" data-views="forward"><g id="arm" data-joint="15 11">
        <use href="#bone" x="15" y="10"/><g id="hand" data-joint="25 11"><use href="#bone" x="25" y="10"/></g></g>
        <rect data-only="forward" width="4" height="4"/></svg>)");
    auto pictures = Tools::RenderArtwork(file, 1);
    auto find = [&](const std::string& name) {
        for (auto& each : pictures)
            if (each.Name == name) return each;
        throw std::runtime_error("no picture " + name);
    };
    EXPECT_EQ(pictures.size(), 10U);  // two variants, each a still picture and two views of two frames

    auto straight = find("robot_wave_0"), bent = find("robot_wave_1");
    EXPECT_TRUE(IsPainted(straight, 20, 11) && IsPainted(straight, 30, 11));
    EXPECT_FALSE(IsPainted(bent, 20, 11) || IsPainted(bent, 30, 11));
    // The arm covers x 15 to 25 at y 10 to 12. A quarter turn about (15, 11) makes it x 14 to 16
    // at y 11 to 21. The hand's joint moves from (25, 11) to (15, 21), and two quarter turns point
    // the hand left, to x 5 to 15 at y 20 to 22.
    EXPECT_TRUE(IsPainted(bent, 15, 16)) << "the arm hangs from its joint";
    EXPECT_TRUE(IsPainted(bent, 8, 21)) << "the hand starts at the arm's end and has turned twice";

    EXPECT_TRUE(IsPainted(find("robot_low_wave_0"), 20, 21));
    // The square marked "forward" belongs to the forward view and the still picture, but not to
    // the other view.
    EXPECT_TRUE(IsPainted(find("robot_wave_forward_0"), 1, 1) && IsPainted(find("robot"), 1, 1));
    EXPECT_FALSE(IsPainted(straight, 1, 1));
}

TEST_F(ArtworkTest, NamesTheFileOfABrokenDrawing) {
    // The first two must be reported under the drawing's own name, the third under that of the rig
    // it asks for.
    for (auto* text : {"<svg", "<svg/>", R"(<svg width="9" height="9" data-rig="missing"/>)"}) try {
            Tools::RenderArtwork(Write("ui/broken.svg", text), 1);
            ADD_FAILURE() << text;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(),
                        testing::AnyOf(testing::HasSubstr("broken.svg"), testing::HasSubstr("missing.xml")));
        }
}

}  // namespace
