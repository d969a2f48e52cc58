#pragma once

#include <optional>
#include <vector>

#include "core/Namespace.h"
#include "park/model/Array2D.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// A cell of a footprint and which of its sides and corners face the outside. The type is the sum of its open sides, or,
// when all sides are inside, of its open corners.
struct Tile {
    enum Type {
        Central = 0,
        EdgeNw = 1,
        EdgeNe = 2,
        CornerN = 3,
        EdgeSe = 4,
        CornerE = 6,
        EdgeSw = 8,
        CornerW = 9,
        CornerS = 12,
        TipN = 16,
        TipE = 32,
        TipS = 64,
        TipW = 128,
    };
    Cell Place;
    int TileType = Central;

    bool IsEdge() const { return TileType == EdgeNw || TileType == EdgeNe || TileType == EdgeSe || TileType == EdgeSw; }
    bool IsCorner() const {
        return TileType == CornerN || TileType == CornerE || TileType == CornerS || TileType == CornerW;
    }
    bool IsTip() const { return TileType >= TipN; }
};

// Connected cells with their types.
class TileChunk {
public:
    explicit TileChunk(int terrain = 1) : TerrainId(terrain) {}
    static TileChunk BuildFromSet(const CellSet& cells);
    // What lies beside the base terrain counts as its edge. Without a value a cell belongs to the base.
    static int CalcTransition(Cell cell, const Array2D<int>& terrains, int baseTerrain);
    void AddTiles(const CellSet& cells, const Array2D<int>& terrains, int baseTerrain);
    // The connected cells with that value, which they lose on the map: they are -1 then.
    static std::vector<Cell> Flood(Array2D<int>& map, Cell from, int value);
    // The connected areas of each terrain but the base. The second map has the types of their cells.
    static std::vector<TileChunk> ExtractChunksFromMap(const Array2D<int>& terrains, const Array2D<int>& types,
                                                       int baseTerrain,
                                                       const std::optional<Rectangle2D>& clip = std::nullopt);

    const Tile* GetTile(Cell cell) const;  // Null: it is no part of the chunk.
    CellSet GetRimCells() const;           // All but those inside.
    CellSet GetInnerCells() const { return GetCellsByType(Tile::Central); }
    CellSet GetCellsByType(int type) const;
    CellSet GetSpotCells(bool includeCorners) const;  // Outside, along the straight sides or around all.
    Rectangle2D Bounds() const;

    void RemoveTile(Cell cell);
    void RemoveAll(int type);
    void Translate(Cell by);

    int TerrainId;
    std::vector<Tile> Tiles;
};

// What an enclosure knows about its footprint: where its fence runs, how large it is inside, where keepers stand.
// All in local cells.
class BorderModule : public Object, public IGameEntityModule {
public:
    TileChunk GetChunk() const;
    const CellSet& InnerCells();                                          // Kept: they are asked for all the time.
    CellSet SpotCells() const { return GetChunk().GetSpotCells(false); }  // Outside along the straight sides.

private:
    CellSet innerCells;
    int spatialRevision = -1;  // Of the inner cells.
};

}  // namespace Verantis::Pavilo
