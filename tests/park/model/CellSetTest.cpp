/*
 * Pins down sets of cells and what is made from them: arrays that hold a value for each cell, and
 * chunks of tiles classified by their open sides. Many expectations compare sequences, because a
 * set keeps the order in which its cells were added, with rectangles filled row by row. The tests
 * for footprints build their chunks from such sets or cut them out of a terrain map.
 */
#include "park/model/CellSet.h"

#include <gmock/gmock.h>

#include "park/model/BorderModule.h"

namespace Verantis::Pavilo {
namespace {

using testing::ElementsAre;

TEST(CellSet, KeepsOrderAndBounds) {
    CellSet set(2, 3, 2, 1);
    EXPECT_THAT(set, ElementsAre(Cell{2, 3}, Cell{3, 3}));
    EXPECT_EQ(set.Bounds(), (Rectangle2D{2, 3, 2, 1}));
    // Adding a cell that is already there changes nothing, so a single Remove is enough to make it
    // disappear.
    set.Add({2, 3});
    set.Remove({2, 3});
    set.Add({-70, 0});
    EXPECT_THAT(set, ElementsAre(Cell{3, 3}, Cell{-70, 0}));
    // X runs from -70 to 3, which makes 74 columns, and Y from 0 to 3, which makes 4 rows.
    EXPECT_EQ(set.Bounds(), (Rectangle2D{-70, 0, 74, 4}));
    EXPECT_EQ(CellSet().Bounds(), Rectangle2D{});
    EXPECT_THAT(CellSet(0, 0, 1, 3).Flipped(), ElementsAre(Cell{0, 0}, Cell{1, 0}, Cell{2, 0}));
    set = CellSet(0, 0, 3, 2);
    // Covers X 1 to 5 and Y -1 to 0, of which only {1, 0} and {2, 0} are in the set. The rest is
    // ignored.
    set.Remove(1, -1, 5, 2);
    EXPECT_THAT(set, ElementsAre(Cell{0, 0}, Cell{0, 1}, Cell{1, 1}, Cell{2, 1}));
}

TEST(CellSet, FindsCellsInLargeSetsToo) {
    CellSet set(0, 0, 30, 30);
    set.Remove({7, 9});
    EXPECT_FALSE(set.Contains(Cell{7, 9}));
    EXPECT_TRUE(set.Contains(Cell{29, 29}));
    EXPECT_FALSE(set.Contains(Cell{30, 0}));
    EXPECT_EQ(set.Count(), 899U);
}

TEST(CellSet, KnowsItsNeighbourhood) {
    const CellSet single(5, 5, 1, 1);
    EXPECT_THAT(single.BorderingCells(), ElementsAre(Cell{4, 5}, Cell{6, 5}, Cell{5, 6}, Cell{5, 4}));
    EXPECT_EQ(single.DirectionTo({5, 4}), (Cell{0, -1}));
    EXPECT_EQ(single.DirectionTo({9, 9}), std::nullopt);
    EXPECT_TRUE(single.HasContactOrIntersects(CellSet(6, 5, 2, 2)));
    // The two cells meet only at a corner, which is no contact. In the line above they share a
    // side, which is contact though no cell is common to both.
    EXPECT_FALSE(single.HasContactOrIntersects(CellSet(6, 6, 1, 1)));
    EXPECT_FALSE(single.Intersects(CellSet(6, 5, 2, 2)));
    EXPECT_EQ(CellSet(0, 0, 3, 1).Closest({5, 5}), (Cell{2, 0}));
    EXPECT_EQ(CellSet().Closest({5, 5}), std::nullopt);
}

TEST(CellSet, IsCoveredByRectangles) {
    const CellSet corner(std::vector<Cell>{{0, 0}, {1, 0}, {0, 1}});
    // The rectangles may overlap: both contain {0, 0}. Each is as large as the set permits, so
    // their areas must not be added up to count cells.
    EXPECT_THAT(corner.LargestRectangles(), ElementsAre(Rectangle2D{0, 0, 2, 1}, Rectangle2D{0, 0, 1, 2}));
}

TEST(CellSet, TravelsAsBytes) {
    const CellSet set(std::vector<Cell>{{1, 2}, {-3, 4}});
    // The literal contains zero bytes, so its length is given; without it the string would end at
    // the first of them.
    EXPECT_EQ(set.Serialize().substr(0, 8), std::string("\x02\0\0\0\x01\0\x02\0", 8));
    EXPECT_THAT(*CellSet::Deserialize(set.Serialize()), ElementsAre(Cell{1, 2}, Cell{-3, 4}));
    EXPECT_EQ(CellSet::Deserialize(std::string("\xFF\xFF\xFF\xFF\x01\0\x02\0", 8)), std::nullopt);
    EXPECT_EQ(CellSet::Deserialize("x"), std::nullopt);
    // Reading broken data gives nullopt, but writing a cell that does not fit throws. 32768 is one
    // more than a signed 16-bit number can hold.
    EXPECT_THROW(CellSet(0, 32768, 1, 1).Serialize(), std::out_of_range);
}

TEST(Array2D, HoldsAValueForEachCell) {
    // The array spans the bounds of the set, X 2 to 4, so it also has a place for the gap at {3,
    // 3}.
    Array2D<int> map = CellSet(std::vector<Cell>{{2, 3}, {4, 3}}).ToArray(1);
    EXPECT_EQ(map.Area(), (Rectangle2D{2, 3, 3, 1}));
    map.Replace(1, 5);
    const struct {
        Cell Place;
        int Value;
        const char* Why;
    } cases[] = {{{2, 3}, 5, "replaced"}, {{3, 3}, -1, "empty"}, {{4, 3}, 5, "replaced"}, {{1, 3}, -1, "outside"}};
    for (const auto& each : cases) {
        EXPECT_EQ(map.Get(each.Place, -1), each.Value) << each.Why;
        // LocalGet counts from the corner of the area, so X 2 becomes 0 and the outside cell at X
        // 1 becomes -1.
        EXPECT_EQ(map.LocalGet(each.Place.X - 2, 0, -1), each.Value) << each.Why;
    }
    // A gap is stored as 0. Get and LocalGet replace it with the given default, whereas DirectGet
    // returns it as it is and throws outside the area.
    EXPECT_EQ(map.DirectGet(1, 0), 0);
    EXPECT_THROW(map.DirectGet(-1, 0), std::out_of_range);
}

TEST(Footprint, IsClassifiedByItsOpenSides) {
    std::vector<int> types;
    for (const Tile& tile : TileChunk::BuildFromSet(CellSet(0, 0, 3, 3)).Tiles) types.push_back(tile.TileType);
    // Each open side adds 1, 2, 4 or 8. The middle has 0, an edge has one of them, a corner two,
    // such as 3 = 1 + 2, and a lone cell all four, 15.
    EXPECT_THAT(types, ElementsAre(3, 1, 9, 2, 0, 8, 6, 4, 12));

    CellSet withBay(0, 0, 3, 3);
    withBay.Remove({2, 2});
    // The middle tile still has its four side neighbours and lacks only the diagonal one at {2,
    // 2}, which makes it a tip.
    EXPECT_EQ(TileChunk::BuildFromSet(withBay).Tiles[4].TileType, Tile::TipS);
    EXPECT_EQ(TileChunk::BuildFromSet(CellSet(0, 0, 1, 1)).Tiles[0].TileType, 15);

    const auto kinds = [](const CellSet& cells) {
        std::string kinds;
        for (const Tile& tile : TileChunk::BuildFromSet(cells).Tiles) {
            kinds += tile.IsCorner() ? 'c' : tile.IsEdge() ? 'e' : tile.IsTip() ? 't' : '-';
        }
        return kinds;
    };
    // Without {2, 2} the edges {2, 1} and {1, 2} are open on two sides and count as corners.
    EXPECT_EQ(kinds(withBay), "cecetccc");
    EXPECT_EQ(kinds(CellSet(0, 0, 1, 1)), "-") << "it has all sides";
}

TEST(Footprint, KnowsItsRimAndWhatLiesAround) {
    TileChunk chunk = TileChunk::BuildFromSet(CellSet(0, 0, 3, 3));
    EXPECT_EQ(chunk.GetRimCells().Count(), 8);
    // With false there is one cell outside the middle of each side; with true there are all 12
    // that share a side with the footprint.
    EXPECT_THAT(chunk.GetSpotCells(false), ElementsAre(Cell{-1, 1}, Cell{1, -1}, Cell{1, 3}, Cell{3, 1}));
    EXPECT_EQ(chunk.GetSpotCells(true).Count(), 12);
    chunk.RemoveTile({0, 0});
    // Types are not worked out anew when a tile goes. The middle still counts as central although
    // {0, 0} beside it is missing, so 9 tiles become 7.
    chunk.RemoveAll(Tile::Central);
    chunk.Translate({5, 0});
    EXPECT_EQ(chunk.Tiles.size(), 7);
    EXPECT_EQ(chunk.GetTile({5, 0}), nullptr);
    EXPECT_EQ(chunk.GetTile({7, 2})->TileType, Tile::CornerS);
    EXPECT_EQ(chunk.Bounds(), (Rectangle2D{5, 0, 3, 3}));
}

TEST(Footprint, TerrainsFallIntoConnectedAreas) {
    Array2D<int> terrains({0, 0, 4, 2}, 1), types({0, 0, 4, 2}, 9);
    for (const Cell sand : {Cell{0, 0}, Cell{0, 1}, Cell{3, 0}}) terrains.Set(sand, 2);
    terrains.Set({1, 0}, 3);
    std::vector<std::string> found;
    // Terrain 1 is the base and yields no chunk. The cell at {3, 0} has the same terrain as the
    // first two but is cut off from them by the base at {2, 0}, so it forms its own chunk.
    for (const TileChunk& chunk : TileChunk::ExtractChunksFromMap(terrains, types, 1)) {
        found.push_back(std::to_string(chunk.TerrainId) + ": " + std::to_string(chunk.Tiles.size()));
        EXPECT_EQ(chunk.Tiles[0].TileType, 9);
    }
    EXPECT_THAT(found, ElementsAre("2: 2", "3: 1", "2: 1"));
    // Only X 2 to 3 are searched, which leaves the single cell at {3, 0}.
    EXPECT_EQ(TileChunk::ExtractChunksFromMap(terrains, types, 1, Rectangle2D{2, 0, 2, 2}).size(), 1);

    TileChunk sand(2);
    sand.AddTiles(CellSet(0, 0, 1, 2), terrains, 1);
    // The neighbour at {1, 0} has terrain 3, which closes that side. At {0, 1} the neighbour {1,
    // 1} is base, so three sides are open there.
    EXPECT_EQ(sand.GetTile({0, 0})->TileType, Tile::EdgeNw + Tile::EdgeNe) << "other terrains than the base are inside";
    EXPECT_EQ(sand.GetTile({0, 1})->TileType, Tile::EdgeNw + Tile::EdgeSe + Tile::EdgeSw);
}

}  // namespace
}  // namespace Verantis::Pavilo
