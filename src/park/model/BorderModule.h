#pragma once

#include <vector>

#include "core/Namespace.h"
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

std::vector<Tile> ClassifyFootprint(const CellSet& cells);

// What an enclosure knows about its footprint: where its fence runs, how large it is inside, where keepers stand.
// All in local cells, worked out again when the entity has changed.
class BorderModule : public Object, public IGameEntityModule {
public:
    const std::vector<Tile>& GetChunk();
    const CellSet& InnerCells();
    const CellSet& SpotCells();  // Outside along the straight sides.

private:
    void Update();

    std::vector<Tile> chunk;
    CellSet innerCells;
    CellSet spotCells;
    int spatialRevision = -1;
};

}  // namespace Verantis::Pavilo
