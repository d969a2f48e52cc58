#include "park/model/BorderModule.h"

#include <array>
#include <utility>

#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

namespace {

using Neighbours = std::array<std::pair<Tile::Type, Cell>, 4>;
constexpr Neighbours Sides{
    {{Tile::EdgeNw, {-1, 0}}, {Tile::EdgeNe, {0, -1}}, {Tile::EdgeSe, {1, 0}}, {Tile::EdgeSw, {0, 1}}}};
constexpr Neighbours Corners{
    {{Tile::TipN, {-1, -1}}, {Tile::TipE, {1, -1}}, {Tile::TipS, {1, 1}}, {Tile::TipW, {-1, 1}}}};

int OpenTowards(const Neighbours& neighbours, const CellSet& cells, Cell cell) {
    int open = 0;
    for (const auto& [type, step] : neighbours) {
        if (!cells.Contains(cell + step)) open += type;
    }
    return open;
}

}  // namespace

std::vector<Tile> ClassifyFootprint(const CellSet& cells) {
    std::vector<Tile> tiles;
    for (const Cell cell : cells) {
        const int sides = OpenTowards(Sides, cells, cell);
        tiles.push_back({cell, sides != 0 ? sides : OpenTowards(Corners, cells, cell)});
    }
    return tiles;
}

void BorderModule::Update() {
    const ISpatialModule& spatial = *Owner->Spatial;
    if (std::exchange(spatialRevision, spatial.StateRevision()) == spatial.StateRevision()) return;
    chunk = ClassifyFootprint(spatial.LocalCells());
    innerCells.Clear();
    spotCells.Clear();
    for (const Tile& tile : chunk) {
        if (tile.TileType == Tile::Central) innerCells.Add(tile.Place);
        for (const auto& [side, step] : Sides) {
            if (tile.TileType == side) spotCells.Add(tile.Place + step);
        }
    }
}

const std::vector<Tile>& BorderModule::GetChunk() {
    Update();
    return chunk;
}

const CellSet& BorderModule::InnerCells() {
    Update();
    return innerCells;
}

const CellSet& BorderModule::SpotCells() {
    Update();
    return spotCells;
}

}  // namespace Verantis::Pavilo
