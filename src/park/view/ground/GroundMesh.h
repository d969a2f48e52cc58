#pragma once

#include <optional>
#include <span>

#include "engine/draw/Renderers.h"
#include "park/model/Cell.h"

// The ground is drawn in chunks: for each of its materials a mesh that covers the cells, and one that lays a border
// over those that touch another kind of ground.
namespace Verantis::Pavilo {

inline constexpr int GroundChunkSize = 20;  // Cells along a side.

// Neighbours of a cell that are another kind of ground. Corners count only where no side differs.
namespace GroundSide {
enum : int { NW = 1, NE = 2, SE = 4, SW = 8, Sides = 15, N = 16, E = 32, S = 64, W = 128 };
}

struct GroundCell {
    Cell Place;  // In the park.
    int Differing = 0;
};

// The cells of one material in the chunk at this origin; the meshes lie relative to it.
Mesh CreateGroundMesh(Cell origin, std::span<const GroundCell> cells);
Mesh CreateGroundBorderMesh(Cell origin, std::span<const GroundCell> cells);

// A single tile of two by two cells, around the middle of the first.
Mesh CreateGroundTile();

// A box that stands on the ground. What is drawn for the park's view fits onto the three sides that this view sees.
Mesh CreateRenderBox(Vector3 size, const Rectangle& texture, Vector2 textureOffset, Vector2 pictureSize);
struct RenderBox {
    Mesh Sides;
    Vector3 Size;
};
RenderBox CreateRenderBox(Vector2 spritePixels, const Rectangle& texture);

// Column and row of a border in its texture of 4 x 4 tiles. There is none for opposite sides and several corners.
std::optional<Cell> TransitionTile(int differing);

}  // namespace Verantis::Pavilo
