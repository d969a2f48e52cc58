#pragma once

#include <vector>

#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// A cell of a footprint and which of its sides and corners face the outside. The type is the sum of its open sides, or,
// when all sides are inside, of its open corners.
struct Tile {
    enum Type {
        CENTRAL = 0,
        EDGE_NW = 1,
        EDGE_NE = 2,
        CORNER_N = 3,
        EDGE_SE = 4,
        CORNER_E = 6,
        EDGE_SW = 8,
        CORNER_W = 9,
        CORNER_S = 12,
        TIP_N = 16,
        TIP_E = 32,
        TIP_S = 64,
        TIP_W = 128,
    };
    Cell Place;
    int TileType = CENTRAL;

    bool IsEdge() const {
        return TileType == EDGE_NW || TileType == EDGE_NE || TileType == EDGE_SE || TileType == EDGE_SW;
    }
    bool IsCorner() const {
        return TileType == CORNER_N || TileType == CORNER_E || TileType == CORNER_S || TileType == CORNER_W;
    }
    bool IsTip() const { return TileType >= TIP_N; }
};

std::vector<Tile> ClassifyFootprint(const CellSet& cells);

// What an enclosure knows about its footprint: where its fence runs, how large it is inside, where keepers stand.
// All in local cells, worked out again when the entity has changed.
class BorderModule : public Engine::Object, public IGameEntityModule {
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
