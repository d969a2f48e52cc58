/*
 * Takes a small SVG drawing apart into sprites and bones, and joins a separate movement document
 * to the parts it names. Both tests parse the drawing anew and hand it to a Figure called man. The
 * names of the rendered sprites go into the description, so rendering has to come first.
 */
#include "tools/Figure.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <boost/json.hpp>

using namespace Tools;
using testing::ElementsAre;

namespace {

// A body with an arm that holds a lamp, and a hat that is put on the body afterwards.
pugi::xml_document Drawing() {
    pugi::xml_document drawing;
    drawing.load_string(R"xml(<svg viewBox="-20 -40 40 40"><defs><rect id="box" width="4" height="2"/></defs>
        <g id="body" data-joint="0 0"><rect x="-5" y="-20" width="10" height="20"/>
            <g id="arm" data-joint="5 -15"><rect x="5" y="-16" width="8" height="2"/>
                <use href="#box" transform="translate(13 -16)" data-part="lamp" data-phase=".5"/></g>
            <rect x="-5" y="-24" width="10" height="4"/><rect x="-3" y="-30" width="6" height="6"/></g></svg>)xml");
    return drawing;
}

TEST(FigureTest, IsTakenApartWhereItsPartsBegin) {
    const Figure figure(Drawing(), "man");
    const std::vector<Sprite> sprites = figure.Render(2);
    std::vector<std::string> names;
    for (const Sprite& sprite : sprites) names.push_back(sprite.Name);
    // The arm and lamp are drawn between the body's rectangles, so the body falls into two
    // pictures, 0 and 3.
    EXPECT_THAT(names, ElementsAre("man.0", "man.1", "man.2", "man.3"));
    // Two pixels for each unit: the arm is 8 wide, hence 16, and the last picture is 4 + 6 high,
    // hence 20.
    EXPECT_EQ(sprites[1].Width, 16);
    EXPECT_EQ(sprites[3].Height, 20);  // Neighbours of one part are one picture.
    // All turn about the figure's own origin, wherever they lie.
    EXPECT_NEAR(sprites[2].Pivot[0] * sprites[2].Width, -26, 0.1);

    const auto described = figure.Describe(names);
    const auto& pieces = described.at("pieces").as_array();
    std::vector<int64_t> bones;
    for (const auto& piece : pieces) bones.push_back(piece.at("bone").as_int64());
    // The last piece hangs on the body's bone 1 again.
    EXPECT_THAT(bones, ElementsAre(1, 2, 3, 1));
    EXPECT_EQ(described.at("bones").at(3).at("parent").as_int64(), 2);
    EXPECT_EQ(described.at("bones").at(3).at("y").to_number<double>(), 16);  // The client's y goes up.
}

TEST(FigureTest, MovementsReachEveryPartOfTheirName) {
    pugi::xml_document movement;
    movement.load_string(
        R"(<movement><move part="lamp" turn="0 30" phase=".25"/><move part="tail" x="1 2"/></movement>)");
    // No part is called tail, so that move yields no track.
    const auto tracks = Figure(Drawing(), "man").Tracks(movement.document_element());
    ASSERT_EQ(tracks.size(), 1U);
    EXPECT_EQ(tracks[0].at("motion").as_string(), "Turn");
    EXPECT_EQ(tracks[0].at("keys").at(1).to_number<double>(), -30);
    // The lamp's own .5 and the movement's .25 add up.
    EXPECT_EQ(tracks[0].at("phase").to_number<double>(), 0.75);
}

}  // namespace
