/*
 * Checks how ground is turned into meshes and which parts are rebuilt after a change. The plain
 * tests hand cells and their bordered sides to the mesh functions and compare counts, corners and
 * texture coordinates. The scene tests lay ground in a small park, count the rebuilt chunks and
 * read the kind of ground from the colour of the middle pixel. Counting relies on the ground being
 * finished both before and after the change.
 */
#include <gmock/gmock.h>

#include "tests/park/view/ParkScene.h"

namespace Verantis::Pavilo {
namespace {

using testing::SizeIs;

TEST(GroundTest, CoversCellsWithFewPiecesAndLeavesRoomForBorders) {
    std::vector<GroundCell> cells;
    for (int x = 0; x < 20; ++x) {
        for (int y = 0; y < 19; ++y) cells.push_back({{-20 + x, y}, x == 3 && y == 3 ? GroundSide::N : 0});
    }
    // 20 by 19 makes 380 cells, yet Quads has 4 entries, so neighbours are merged instead of each
    // cell adding a piece.
    EXPECT_THAT(CreateGroundMesh({-20, 0}, cells).Quads, SizeIs(4));
    EXPECT_THAT(CreateGroundBorderMesh({-20, 0}, cells).Quads, SizeIs(4));

    const std::vector<GroundCell> corner{{{5, 7}, GroundSide::NW | GroundSide::NE}};
    const Engine::Mesh mesh = CreateGroundMesh({0, 0}, corner);
    // The cell spans x 5 to 6 and z -7 to -8. On the two bordered sides the ground draws back by
    // 0.2, on the other two it reaches 0.05 over the edge.
    EXPECT_EQ(mesh.Vertices.front(), (Engine::Vector3{5.2F, 0, -7.2F}));
    EXPECT_EQ(mesh.Vertices.back(), (Engine::Vector3{6.05F, 0, -8.05F}));
    EXPECT_EQ(mesh.TextureCoordinates.front(), (Engine::Vector2{-0.25F, 0.75F}));
    const Engine::Mesh border = CreateGroundBorderMesh({0, 0}, corner);
    // The border starts at the cell's own corner and so covers the strip that the ground left
    // free.
    EXPECT_EQ(border.Vertices.front(), (Engine::Vector3{5, 0, -7}));
    EXPECT_EQ(border.TextureCoordinates.front(), (Engine::Vector2{0.375F, 0}));
    const std::vector<GroundCell> bridge{{{5, 7}, GroundSide::NW | GroundSide::SE}};
    // Borders on two opposite sides of one cell yield no border piece at all.
    EXPECT_THAT(CreateGroundBorderMesh({0, 0}, bridge).Quads, SizeIs(0));
}

// Its nearest edge stands in the middle of the picture, from the lower end up to where the roof begins.
TEST(GroundTest, ABoxCarriesAPictureThatWasDrawnForTheView) {
    const RenderBox box = CreateRenderBox({64, 96}, {0, 0, 1, 1});
    EXPECT_EQ(box.Size, (Engine::Vector3{1, 2, 1}));
    const size_t nearest = 1;
    // The base is centred on the origin, which puts its nearest corner at +x and -z. Texture y
    // counts downwards, so a value above 0.8 is near the picture's lower end.
    EXPECT_EQ(box.Sides.Vertices[nearest], (Engine::Vector3{0.5F, 0, -0.5F}));
    EXPECT_NEAR(box.Sides.TextureCoordinates[nearest].x, 0.5F, 0.001F);
    EXPECT_GT(box.Sides.TextureCoordinates[nearest].y, 0.8F);
    EXPECT_THAT(box.Sides.Quads, SizeIs(12));
    EXPECT_THAT(CreateGroundTile().Quads, SizeIs(4));
}

class GroundSceneTest : public testing::Test {
protected:
    GroundSceneTest() { scene.AddGround("grounds.base", {-20, -20, 80, 80}); }
    // Waiting before the change keeps work left over from earlier out of the difference.
    int RebuiltBy(const std::function<void()>& change) {
        scene.Until([this] { return scene.ground->Finished(); });
        const int before = scene.ground->RebuiltChunks();
        change();
        scene.Until([this] { return scene.ground->Finished(); });
        return scene.ground->RebuiltChunks() - before;
    }
    // What is seen in the middle of a cell, as one of the colours that only one kind of ground has.
    std::string At(Cell cell) {
        scene.LookAt(static_cast<float>(cell.X) + 0.5F, static_cast<float>(cell.Y) + 0.5F, 1);
        const Engine::Picture picture = scene.application.GetRenderer().Screenshot();
        // Four bytes a pixel, row by row: at 64 by 36 the middle is pixel 64 * 18 + 32 = 1184,
        // which starts at byte 4736.
        const std::byte* middle =
            &picture.Pixels[size_t{4} * (picture.Width * (picture.Height / 2) + picture.Width / 2)];
        const auto [red, green, blue] = std::tuple(std::to_integer<int>(middle[0]), std::to_integer<int>(middle[1]),
                                                   std::to_integer<int>(middle[2]));
        if (blue > 200) return "ice";
        return red > green ? "sand" : "grass";
    }
    ParkScene scene{64, 36};
};

TEST_F(GroundSceneTest, RedrawsOnlyWhatAChangeTouches) {
    GameEntityPointer path;
    EXPECT_EQ(RebuiltBy([&] { path = scene.AddGround("grounds.ground_path_sand", {8, 8, 2, 2}); }), 1);
    EXPECT_EQ(At({8, 8}), "sand");
    EXPECT_EQ(At({7, 8}), "grass");
    // A patch of the same size, but beside a corner where four chunks meet, so all four are
    // redrawn.
    EXPECT_EQ(RebuiltBy([&] { scene.AddGround("grounds.ground_path_sand", {18, 18, 2, 2}); }), 4);
    EXPECT_EQ(RebuiltBy([&] { scene.park.RemoveEntity(path); }), 1);
    EXPECT_EQ(At({8, 8}), "grass");
}

TEST_F(GroundSceneTest, FloorsLieOnTopAndFollowTheirEnclosure) {
    const GameEntityPointer enclosure = scene.AddObject("enc_ice_small", 4, 4);
    scene.AddGround("grounds.ground_path_sand", {4, 4, 2, 2});
    scene.Step();
    scene.Until([this] { return scene.ground->Finished(); });
    // The sand was laid after the enclosure, yet the enclosure's floor covers it.
    EXPECT_EQ(At({4, 4}), "ice");
    // One chunk that the enclosure leaves and one that it reaches.
    EXPECT_EQ(RebuiltBy([&] { enclosure->Spatial->MoveTo(Cell{44, 4}); }), 2);
    EXPECT_EQ(At({4, 4}), "sand");
    EXPECT_EQ(At({46, 6}), "ice");
    scene.view->Show(nullptr);
    scene.Step();
    EXPECT_EQ(scene.ground->Host().ChildCount(), 0);
}

}  // namespace
}  // namespace Verantis::Pavilo
