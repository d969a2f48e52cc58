/*
 * Works out which edge each cell of an area shows, and cuts a terrain map into connected areas. A
 * tile's type is a sum of the sides or corners at which it is open, which CalcTransition builds
 * and GetSpotCells takes apart again. BuildFromSet computes the types from the cells themselves,
 * while ExtractChunksFromMap finds areas with Flood and reads the types from a second map.
 * BorderModule applies this to its owner's cells and caches the inner ones.
 */
#include "park/model/BorderModule.h"

#include <algorithm>
#include <array>
#include <utility>

#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

namespace {

using NeighbouringTiles = std::array<std::pair<Tile::Type, Cell>, 4>;
constexpr NeighbouringTiles Sides{
    {{Tile::EdgeNw, {-1, 0}}, {Tile::EdgeNe, {0, -1}}, {Tile::EdgeSe, {1, 0}}, {Tile::EdgeSw, {0, 1}}}};
constexpr NeighbouringTiles Corners{
    {{Tile::TipN, {-1, -1}}, {Tile::TipE, {1, -1}}, {Tile::TipS, {1, 1}}, {Tile::TipW, {-1, 1}}}};

}  // namespace

TileChunk TileChunk::BuildFromSet(const CellSet& cells) {
    TileChunk chunk;
    chunk.AddTiles(cells, cells.ToArray(1), 0);
    return chunk;
}

// Corners are looked at only when all four sides are closed. Open at {1, 0} and {0, 1} gives
// EdgeSe + EdgeSw; open at {-1, -1} alone gives TipN. Cells outside the map or without a value
// read as the base terrain and so count as open, but a different terrain does not.
int TileChunk::CalcTransition(Cell cell, const Array2D<int>& terrains, int baseTerrain) {
    for (const NeighbouringTiles& neighbours : {Sides, Corners}) {
        int open = 0;
        for (const auto& [type, step] : neighbours) {
            if (terrains.Get(cell + step, baseTerrain) == baseTerrain) open += type;
        }
        if (open != 0) return open;
    }
    return Tile::Central;
}

void TileChunk::AddTiles(const CellSet& cells, const Array2D<int>& terrains, int baseTerrain) {
    for (const Cell cell : cells) Tiles.push_back({cell, CalcTransition(cell, terrains, baseTerrain)});
}

std::vector<Cell> TileChunk::Flood(Array2D<int>& map, Cell from, int value) {
    constexpr int Done = -1;
    std::vector<Cell> cells;
    const auto take = [&](Cell cell) {
        if (map.Get(cell, Done) != value) return;
        map.Set(cell, Done);
        cells.push_back(cell);
    };
    take(from);
    // The list is result and queue in one. It grows while it is read, so the loop goes by index;
    // iterators would not survive a push_back. Marking cells as Done in the map keeps each from
    // being taken twice.
    for (size_t next = 0; next < cells.size(); ++next) {
        const Cell cell = cells[next];
        for (const Cell step : Directions) take(cell + step);
    }
    return cells;
}

std::vector<TileChunk> TileChunk::ExtractChunksFromMap(const Array2D<int>& terrains, const Array2D<int>& types,
                                                       int baseTerrain, const std::optional<Rectangle2D>& clip) {
    // A copy, because Flood overwrites the cells it takes. An area that crosses the clip is cut
    // there, but its types still come from the whole map.
    Array2D<int> open = clip ? terrains.Clipped(*clip) : terrains;
    std::vector<TileChunk> chunks;
    const Rectangle2D area = open.Area();
    for (int y = area.Y; y < area.Y2(); ++y) {
        for (int x = area.X; x < area.X2(); ++x) {
            const int terrain = open.Get({x, y}, baseTerrain);
            // Negative cells already belong to a chunk; empty ones read as the base terrain.
            if (terrain < 0 || terrain == baseTerrain) continue;
            chunks.emplace_back(terrain);
            for (const Cell cell : Flood(open, {x, y}, terrain)) {
                chunks.back().Tiles.push_back({cell, types.Get(cell)});
            }
        }
    }
    return chunks;
}

const Tile* TileChunk::GetTile(Cell cell) const {
    // The pointer leads into Tiles and holds only until that vector changes.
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
            // The result is the neighbours beyond the open sides, not the tiles themselves. A tile
            // at (3, 3) open to EdgeSe and EdgeSw yields (4, 3) and (3, 4) with includeCorners,
            // and nothing without, since then exactly one side must be open.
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
    // The neighbours keep the types they had; nothing is worked out again.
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
    // The exchange stores the new revision while comparing the old one, so the cells are rebuilt
    // once per change. Callers get a reference to the cache, whose content a later call may
    // replace.
    if (std::exchange(spatialRevision, revision) != revision) innerCells = GetChunk().GetInnerCells();
    return innerCells;
}

}  // namespace Verantis::Pavilo
