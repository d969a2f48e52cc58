/*
 * Builds the flat meshes for one chunk of the park's ground. CreateGroundMesh fills the cells: one
 * with a differing side gets its own smaller quad, while the others are collected in WholeCells
 * and come out as merged rectangles. CreateGroundBorderMesh draws the borders, with a tile that
 * TransitionTile picks for the cell. Positions are relative to the chunk's origin, but the ground
 * texture is computed from park cells, so that it runs on from chunk to chunk.
 */
#include "park/view/GroundMesh.h"

#include <array>

namespace Verantis::Pavilo {

namespace {

struct Area {
    float left, top, right, bottom;  // In cells.
};

// Two triangles, from corners in the order left top, right top, left bottom, right bottom.
void AddQuad(Engine::Mesh& mesh, const Area& area, const std::array<Engine::Vector2, 4>& texture) {
    // Taken before the insertion: the corner numbers below count from here, as the mesh may hold
    // other quads already.
    const int first = static_cast<int>(mesh.Vertices.size());
    mesh.Vertices.insert(mesh.Vertices.end(), {{area.left, 0, -area.top},
                                               {area.right, 0, -area.top},
                                               {area.left, 0, -area.bottom},
                                               {area.right, 0, -area.bottom}});
    mesh.TextureCoordinates.insert(mesh.TextureCoordinates.end(), texture.begin(), texture.end());
    // Both triangles turn the same way round, so that they face the same side.
    for (const int corner : {0, 1, 2, 1, 3, 2}) mesh.Triangles.push_back(first + corner);
}

// The texture lies on the park like one large cloth: four cells to the right, eight down, and it repeats.
Engine::Vector2 GroundTexture(float x, float y) { return {0.125F * (x - y), 0.0625F * (x + y)}; }

// With the origin added, a corner that two chunks share gets the same value from both: park cell
// (16, 0) gives (2, 1).
std::array<Engine::Vector2, 4> GroundTexture(const Area& area, Cell origin) {
    const auto x = static_cast<float>(origin.X);
    const auto y = static_cast<float>(origin.Y);
    return {GroundTexture(x + area.left, y + area.top), GroundTexture(x + area.right, y + area.top),
            GroundTexture(x + area.left, y + area.bottom), GroundTexture(x + area.right, y + area.bottom)};
}

Area AreaOf(Cell cell, int width = 1, int height = 1) {
    const auto x = static_cast<float>(cell.X);
    const auto y = static_cast<float>(cell.Y);
    return {x, y, x + static_cast<float>(width), y + static_cast<float>(height)};
}

// Leaves the strip free in which the border lies.
Area Inset(Area area, int differing) {
    constexpr float border = 0.2F;
    // For cell (3, 2) with only NW differing, left moves from 3 to 3.2 and the other edges stay.
    if (differing & GroundSide::NW) area.left += border;
    if (differing & GroundSide::NE) area.top += border;
    if (differing & GroundSide::SE) area.right -= border;
    if (differing & GroundSide::SW) area.bottom -= border;
    return area;
}

// Cells that are covered completely, gathered into few large rectangles.
class WholeCells {
public:
    // The cell is relative to the chunk, both numbers from 0 to GroundChunkSize - 1: At does not
    // check them.
    void Add(Cell cell) { At(cell) = true; }
    template <class Visit>
    void TakeRectangles(Visit visit) {
        for (int y = 0; y < GroundChunkSize; ++y) {
            for (int x = 0; x < GroundChunkSize; ++x) {
                if (At({x, y})) visit(Take({x, y}));
            }
        }
    }

private:
    bool& At(Cell cell) { return cells[static_cast<size_t>(cell.Y) * GroundChunkSize + static_cast<size_t>(cell.X)]; }
    bool HasRow(const Rectangle2D& row) {
        // Take asks for the row below the chunk when a rectangle reaches its end; At would then
        // read behind the array.
        if (row.Y >= GroundChunkSize) return false;
        for (int x = row.X; x < row.X2(); ++x) {
            if (!At({x, row.Y})) return false;
        }
        return true;
    }
    // Grows to the right as far as it can, and only then down by whole rows. From (0, 0), (1, 0),
    // (0, 1), (1, 1) and (0, 2) it takes the square of four; the scan later finds (0, 2) alone.
    // What is taken is cleared, so that no cell is drawn twice.
    Rectangle2D Take(Cell start) {
        Rectangle2D taken{start.X, start.Y, 1, 1};
        while (taken.X2() < GroundChunkSize && At({taken.X2(), start.Y})) ++taken.Width;
        while (HasRow({taken.X, taken.Y2(), taken.Width, 1})) ++taken.Height;
        for (int y = taken.Y; y < taken.Y2(); ++y) {
            for (int x = taken.X; x < taken.X2(); ++x) At({x, y}) = false;
        }
        return taken;
    }

    std::array<bool, size_t{GroundChunkSize} * GroundChunkSize> cells{};
};

}  // namespace

Engine::Mesh CreateGroundMesh(Cell origin, std::span<const GroundCell> cells) {
    Engine::Mesh mesh;
    WholeCells wholeCells;
    for (const GroundCell& cell : cells) {
        const Cell local = cell.Place - origin;
        if (cell.Differing & GroundSide::Sides) {
            // Only the quad shrinks: its corners keep the texture values of the whole cell.
            AddQuad(mesh, Inset(AreaOf(local), cell.Differing), GroundTexture(AreaOf(local), origin));
        } else {
            wholeCells.Add(local);
        }
    }
    wholeCells.TakeRectangles([&](const Rectangle2D& rectangle) {
        const Area area = AreaOf({rectangle.X, rectangle.Y}, rectangle.Width, rectangle.Height);
        constexpr float overlap = 0.05F;  // Large pieces beside small ones would leave hairlines open.
        AddQuad(mesh, {area.left - overlap, area.top - overlap, area.right + overlap, area.bottom + overlap},
                GroundTexture(area, origin));
    });
    return mesh;
}

// Gives column and row of the tile. The sides must match an entry exactly, so three differing
// sides find none.
std::optional<Cell> TransitionTile(int differing) {
    using namespace GroundSide;
    constexpr std::pair<int, Cell> tiles[] = {
        {NE | SE, {0, 0}}, {NW | NE, {1, 0}}, {SE | SW, {2, 0}}, {NW | SW, {3, 0}},  // Two sides that meet.
        {NE, {0, 1}},      {NW, {2, 1}},      {SE, {0, 2}},      {SW, {2, 2}},       // One side.
        {E, {0, 3}},       {N, {1, 3}},       {S, {2, 3}},       {W, {3, 3}},        // Only a corner.
    };
    for (const auto& [neighbours, tile] : tiles) {
        if (neighbours == differing) return tile;
    }
    return {};
}

Engine::Mesh CreateGroundBorderMesh(Cell origin, std::span<const GroundCell> cells) {
    Engine::Mesh mesh;
    for (const GroundCell& cell : cells) {
        const std::optional<Cell> tile = TransitionTile(cell.Differing);
        if (!tile) continue;
        // The cell is the diamond inside of its tile.
        const auto x = static_cast<float>(tile->X) / 4;
        const auto y = static_cast<float>(tile->Y) / 4;
        constexpr float half = 0.125F;
        // The cell's corners lie at the middles of the tile's edges. Tile (1, 0) starts at (0.25,
        // 0) and gives (0.375, 0), (0.5, 0.125), (0.25, 0.125) and (0.375, 0.25).
        AddQuad(mesh, AreaOf(cell.Place - origin),
                {{{x + half, y}, {x + 2 * half, y + half}, {x, y + half}, {x + half, y + 2 * half}}});
    }
    return mesh;
}

}  // namespace Verantis::Pavilo
