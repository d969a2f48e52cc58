#include "park/model/BorderModule.h"

#include <algorithm>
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

TileChunk TileChunk::BuildFromSet(const CellSet& cells) {
    TileChunk chunk;
    for (const Cell cell : cells) {
        const int sides = OpenTowards(Sides, cells, cell);
        chunk.Tiles.push_back({cell, sides != 0 ? sides : OpenTowards(Corners, cells, cell)});
    }
    return chunk;
}

std::vector<TileChunk> TileChunk::ExtractChunksFromMap(const Array2D<int>& terrains, const Array2D<int>& types,
                                                       int baseTerrain, const std::optional<Rectangle2D>& clip) {
    constexpr int Done = -1;
    Array2D<int> open = clip ? terrains.Clipped(*clip) : terrains;
    std::vector<TileChunk> chunks;
    const auto take = [&](Cell cell) {
        open.Set(cell, Done);
        chunks.back().Tiles.push_back({cell, types.Get(cell)});
    };
    const Rectangle2D area = open.Area();
    for (int y = area.Y; y < area.Y2(); ++y) {
        for (int x = area.X; x < area.X2(); ++x) {
            const int terrain = open.Get({x, y});
            if (terrain <= 0 || terrain == baseTerrain) continue;
            chunks.emplace_back(terrain);
            take({x, y});
            for (size_t next = 0; next < chunks.back().Tiles.size(); ++next) {
                const Cell cell = chunks.back().Tiles[next].Place;
                for (const Cell step : {Cell{1, 0}, Cell{0, 1}, Cell{-1, 0}, Cell{0, -1}}) {
                    if (open.Get(cell + step, Done) == terrain) take(cell + step);
                }
            }
        }
    }
    return chunks;
}

const Tile* TileChunk::GetTile(Cell cell) const {
    const auto found = std::ranges::find(Tiles, cell, &Tile::Place);
    return found == Tiles.end() ? nullptr : &*found;
}

CellSet TileChunk::GetRimCells() const {
    CellSet cells;
    for (const Tile& tile : Tiles) {
        if (tile.TileType != Tile::Central) cells.Add(tile.Place);
    }
    return cells;
}

CellSet TileChunk::GetCellsByType(int type) const {
    std::vector<Cell> cells;
    for (const Tile& tile : Tiles) {
        if (tile.TileType == type) cells.push_back(tile.Place);
    }
    return CellSet(cells);
}

CellSet TileChunk::GetSpotCells(bool includeCorners) const {
    CellSet cells;
    for (const Tile& tile : Tiles) {
        for (const auto& [side, step] : Sides) {
            if (includeCorners ? (tile.TileType & side) != 0 : tile.TileType == side) cells.Add(tile.Place + step);
        }
    }
    return cells;
}

Rectangle2D TileChunk::Bounds() const {
    CellSet cells;
    for (const Tile& tile : Tiles) cells.Add(tile.Place);
    return cells.Bounds();
}

void TileChunk::RemoveTile(Cell cell) {
    std::erase_if(Tiles, [cell](const Tile& tile) { return tile.Place == cell; });
}

void TileChunk::RemoveAll(int type) {
    std::erase_if(Tiles, [type](const Tile& tile) { return tile.TileType == type; });
}

void TileChunk::Translate(Cell by) {
    for (Tile& tile : Tiles) tile.Place = tile.Place + by;
}

TileChunk BorderModule::GetChunk() const { return TileChunk::BuildFromSet(Owner->Spatial->LocalCells()); }

const CellSet& BorderModule::InnerCells() {
    const int revision = Owner->Spatial->StateRevision();
    if (std::exchange(spatialRevision, revision) != revision) innerCells = GetChunk().GetInnerCells();
    return innerCells;
}

}  // namespace Verantis::Pavilo
