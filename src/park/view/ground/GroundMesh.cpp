/*
 * Builds the meshes of the park's ground in coordinates relative to a given origin, and boxes onto
 * which a sprite is projected. For the ground, cells with equal borders are first merged into
 * rectangles, which then become textured quads; the strips along borders come from a second mesh
 * with one quad for each cell that has a transition tile. The ground functions share AddQuad and
 * its order of corners, so positions and texture coordinates must be listed in the same order.
 */
#include "park/view/ground/GroundMesh.h"

#include <array>
#include <numbers>

namespace Verantis::Pavilo {

namespace {

struct Area {
    float left, top, right, bottom;  // In cells.
};

// From corners in the order left top, right top, left bottom, right bottom.
void AddQuad(Mesh& mesh, const Area& area, const std::array<Vector2, 4>& texture) {
    // Indices count from the vertices that are already there: the second quad of a mesh gets 4, 5,
    // 7, 6.
    const int first = static_cast<int>(mesh.Vertices.size());
    mesh.Vertices.insert(mesh.Vertices.end(), {{area.left, 0, -area.top},
                                               {area.right, 0, -area.top},
                                               {area.left, 0, -area.bottom},
                                               {area.right, 0, -area.bottom}});
    mesh.TextureCoordinates.insert(mesh.TextureCoordinates.end(), texture.begin(), texture.end());
    // Runs around the edge. In the order in which the corners are stored, the outline would cross
    // itself.
    for (const int corner : {0, 1, 3, 2}) mesh.Quads.push_back(first + corner);
}

// The texture lies on the park like one large cloth: four cells to the right, eight down, and it repeats.
Vector2 GroundTexture(float x, float y) { return {0.125F * (x - y), 0.0625F * (x + y)}; }

// The origin is added so that neighbouring meshes continue the same cloth. Eight cells right of
// origin 0 and at the left edge of origin 8, the result is {1, 0.5} in both cases, for y = 0.
std::array<Vector2, 4> GroundTexture(const Area& area, Cell origin) {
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

// Leaves the strip free in which the border lies. On the other sides the pieces overlap: hairlines would stay open.
Area Inset(const Area& area, int borders) {
    // A lone cell at 0, 0 with a border only at NW reaches from 0.2 to 1.05 in x and from -0.05 to
    // 1.05 in y.
    const auto inset = [borders](int side) { return borders & side ? 0.2F : -0.05F; };
    return {area.left + inset(GroundSide::NW), area.top + inset(GroundSide::NE), area.right - inset(GroundSide::SE),
            area.bottom - inset(GroundSide::SW)};
}

// Cells with the same borders, gathered into few large rectangles. Those with a border grow only along it.
class CellsInRectangles {
public:
    // The cell is relative to the chunk, and both coordinates must lie between 0 and
    // GroundChunkSize - 1, since At doesn't check them. If a cell is added twice, the later
    // borders count.
    void Add(Cell cell, int borders) { At(cell) = borders; }
    template <class Visit>
    void TakeAll(Visit visit) {
        // Goes row by row, so the first cell found is the left top corner of its rectangle. Take
        // empties what it covers, so no cell is visited twice, and nothing is left at the end.
        for (int y = 0; y < GroundChunkSize; ++y) {
            for (int x = 0; x < GroundChunkSize; ++x) {
                const int borders = At({x, y});
                if (borders != Nothing) visit(Take({x, y}, borders), borders);
            }
        }
    }

private:
    // Can't be 0, which stands for a cell without borders.
    static constexpr int Nothing = -1;
    int& At(Cell cell) { return cells[static_cast<size_t>(cell.Y) * GroundChunkSize + static_cast<size_t>(cell.X)]; }
    bool IsFull(const Rectangle2D& row, int borders) {
        // Must come before At: one step beyond the right edge, the index would already mean the
        // first cell of the next row.
        if (row.X2() > GroundChunkSize || row.Y2() > GroundChunkSize) return false;
        for (int x = row.X; x < row.X2(); ++x) {
            if (At({x, row.Y}) != borders) return false;
        }
        return true;
    }
    // Grows to the right as far as it can, then down by whole rows of that width. Three equal
    // cells above two give a rectangle of 3 by 1 and one of 2 by 1.
    Rectangle2D Take(Cell start, int borders) {
        Rectangle2D taken{start.X, start.Y, 1, 1};
        // NW and SE are the left and right edges. Growing in x with such a border would put the
        // borders of single cells inside the rectangle, where Inset leaves no strip. A cell with
        // borders in both directions therefore stays alone.
        const bool growsInX = !(borders & (GroundSide::NW | GroundSide::SE));
        const bool growsInY = !(borders & (GroundSide::NE | GroundSide::SW));
        while (growsInX && IsFull({taken.X2(), taken.Y, 1, 1}, borders)) ++taken.Width;
        while (growsInY && IsFull({taken.X, taken.Y2(), taken.Width, 1}, borders)) ++taken.Height;
        for (int y = taken.Y; y < taken.Y2(); ++y) {
            for (int x = taken.X; x < taken.X2(); ++x) At({x, y}) = Nothing;
        }
        return taken;
    }

    std::vector<int> cells = std::vector<int>(size_t{GroundChunkSize} * GroundChunkSize, Nothing);
};

}  // namespace

// All cells must lie in the chunk that begins at the origin. Places for which no cell is given
// stay open.
Mesh CreateGroundMesh(Cell origin, std::span<const GroundCell> cells) {
    Mesh mesh;
    CellsInRectangles rectangles;
    // Only the bits in Sides count here; cells that differ in other bits still merge.
    for (const GroundCell& cell : cells) rectangles.Add(cell.Place - origin, cell.Differing & GroundSide::Sides);
    rectangles.TakeAll([&](const Rectangle2D& rectangle, int borders) {
        const Area area = AreaOf({rectangle.X, rectangle.Y}, rectangle.Width, rectangle.Height);
        AddQuad(mesh, Inset(area, borders), GroundTexture(area, origin));
    });
    return mesh;
}

// Two by two cells large, with cell 0, 0 in its middle. Its corners take a diamond from the
// picture, over the full width and from 0 to 0.5 in height.
Mesh CreateGroundTile() {
    Mesh mesh;
    AddQuad(mesh, {-0.5F, -0.5F, 1.5F, 1.5F}, {{{0.5F, 0}, {1, 0.25F}, {0, 0.25F}, {0.5F, 0.5F}}});
    return mesh;
}

Mesh CreateRenderBox(Vector3 size, const Rectangle& texture, Vector2 textureOffset, Vector2 pictureSize) {
    const Vector3 half = size * 0.5F;
    // The inverse turns corners of the box into the axes of the view, so that x and y can be read
    // as places in the picture.
    const Quaternion fromView = Quaternion::Euler({26.56505F, 315, 0}).Inverse();
    Mesh mesh;
    // Seven corners suffice: {-1, -1, 1} belongs to none of the three faces below, which are the
    // top and the sides at high x and low z.
    for (const Vector3 side : std::initializer_list<Vector3>{
             {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}, {1, 1, 1}, {1, 1, -1}, {-1, 1, -1}, {-1, 1, 1}}) {
        const Vector3 corner{side.x * half.x, side.y * half.y, side.z * half.z};
        const Vector3 seen = fromView.Rotate(corner) * std::numbers::sqrt2_v<float>;
        // Raised by half its height, the box stands on the ground. The texture is reckoned from
        // the corner before that, so the middle of the box meets the middle of the picture.
        mesh.Vertices.push_back({corner.x, corner.y + half.y, corner.z});
        mesh.TextureCoordinates.push_back(textureOffset +
                                          Vector2{texture.x + texture.width * (0.5F + seen.x / pictureSize.x),
                                                  texture.y + texture.height * (0.5F - seen.y / pictureSize.y)});
    }
    mesh.Quads = {0, 1, 4, 3, 4, 1, 2, 5, 3, 4, 5, 6};
    return mesh;
}

// A sprite of 128 by 96 pixels is 4 by 3 units and gives a box of 2 by 1 by 2. The picture must be
// higher than half its width, or no height remains for the box.
RenderBox CreateRenderBox(Vector2 spritePixels, const Rectangle& texture) {
    constexpr float UnitsPerPixel = 1 / 32.0F;
    const Vector2 picture = spritePixels * UnitsPerPixel;
    const Vector3 size{picture.x / 2, picture.y - picture.x / 2, picture.x / 2};
    return {CreateRenderBox(size, texture, {}, picture), size};
}

// Columns and rows of the tile in a picture of four by four.
std::optional<Cell> TransitionTile(int differing) {
    using namespace GroundSide;
    constexpr std::pair<int, Cell> Tiles[] = {
        {NE | SE, {0, 0}}, {NW | NE, {1, 0}}, {SE | SW, {2, 0}}, {NW | SW, {3, 0}},  // Two sides that meet.
        {NE, {0, 1}},      {NW, {2, 1}},      {SE, {0, 2}},      {SW, {2, 2}},       // One side.
        {E, {0, 3}},       {N, {1, 3}},       {S, {2, 3}},       {W, {3, 3}},        // Only a corner.
    };
    for (const auto& [neighbours, tile] : Tiles) {
        // Compares the whole value, not single bits. Combinations that aren't listed, such as two
        // opposite sides, have no tile and get no quad in the border mesh.
        if (neighbours == differing) return tile;
    }
    return {};
}

Mesh CreateGroundBorderMesh(Cell origin, std::span<const GroundCell> cells) {
    Mesh mesh;
    for (const GroundCell& cell : cells) {
        const std::optional<Cell> tile = TransitionTile(cell.Differing);
        if (!tile) continue;
        // The cell is the diamond inside of its tile.
        const auto x = static_cast<float>(tile->X) / 4;
        const auto y = static_cast<float>(tile->Y) / 4;
        constexpr float Half = 0.125F;
        // Tile {2, 1} begins at 0.5, 0.25, so the cell's corners take the middles of its edges:
        // {0.625, 0.25}, {0.75, 0.375}, {0.5, 0.375} and {0.625, 0.5}. The quad covers the whole
        // cell, without an inset.
        AddQuad(mesh, AreaOf(cell.Place - origin),
                {{{x + Half, y}, {x + 2 * Half, y + Half}, {x, y + Half}, {x + Half, y + 2 * Half}}});
    }
    return mesh;
}

}  // namespace Verantis::Pavilo
