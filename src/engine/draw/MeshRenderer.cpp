/*
 * Turns the quadrangles of a mesh into corners and triangles once, in Show, and puts them on the
 * screen in each Draw with the matrix of the object. A material that repeats sends each quadrangle
 * through SplitIntoTiles first, which cuts it along whole texture coordinates and adds each part
 * as a polygon of its own. Corners stay in the space of the object, so moving it needs no new
 * Show, while a changed mesh does.
 */
#include <algorithm>
#include <cmath>

#include "engine/draw/Canvas.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

namespace {

using Corner = MeshRenderer::Corner;
using Polygon = std::vector<Corner>;

// Keeps the part of the polygon where `depth`, which is linear, is not negative.
template <class Depth>
Polygon Cut(const Polygon& polygon, Depth depth) {
    // Walks the edges in order, so the corners that stay and the new ones keep their direction
    // around the polygon. An empty polygon stays empty.
    Polygon kept;
    for (size_t index = 0; index < polygon.size(); ++index) {
        const Corner& here = polygon[index];
        const Corner& next = polygon[(index + 1) % polygon.size()];
        const float inside = depth(here.Texture);
        const float nextInside = depth(next.Texture);
        if (inside >= 0) kept.push_back(here);
        // A new corner is needed only where an edge changes sides, which also keeps the divisor
        // below from being zero. Depths of 0.5 and -1.5 give a share of 0.25: the cut lies a
        // quarter of the way along.
        if ((inside < 0) == (nextInside < 0)) continue;
        const float share = inside / (inside - nextInside);
        kept.push_back(
            {Lerp(here.Position, next.Position, share), here.Texture + (next.Texture - here.Texture) * share});
    }
    return kept;
}

struct Span {
    int low, high;
};
Span TilesBetween(const Polygon& polygon, float Vector2::*axis) {
    constexpr float Rounding = 0.0005F;  // A hair over the edge is no reason to split a quadrangle.
    const auto less = [axis](const Corner& a, const Corner& b) { return a.Texture.*axis < b.Texture.*axis; };
    const auto [lowest, highest] = std::minmax_element(polygon.begin(), polygon.end(), less);
    const int low = static_cast<int>(std::floor(lowest->Texture.*axis + Rounding));
    // Coordinates from 0.0002 to 2.0003 give 0 and 2, not 3. There is at least one tile, even for
    // a polygon without any extent on this axis.
    return {low, std::max(low + 1, static_cast<int>(std::ceil(highest->Texture.*axis - Rounding)))};
}

// Only texture coordinates from 0 to 1 are drawn: cuts the quadrangle where they pass a whole number.
template <class Add>
void SplitIntoTiles(const Polygon& quad, Add add) {
    const Span across = TilesBetween(quad, &Vector2::x);
    const Span down = TilesBetween(quad, &Vector2::y);
    const bool whole = across.high - across.low == 1 && down.high - down.low == 1;
    for (int column = across.low; column < across.high; ++column) {
        for (int row = down.low; row < down.high; ++row) {
            const auto x = static_cast<float>(column);
            const auto y = static_cast<float>(row);
            Polygon part = quad;
            // A quadrangle within one tile keeps its four corners. Otherwise four cuts leave what
            // lies in this column and row, which is nothing where a slanted one misses the tile.
            if (!whole) {
                part = Cut(part, [x](Vector2 point) { return point.x - x; });
                part = Cut(part, [x](Vector2 point) { return x + 1 - point.x; });
                part = Cut(part, [y](Vector2 point) { return point.y - y; });
                part = Cut(part, [y](Vector2 point) { return y + 1 - point.y; });
            }
            for (Corner& corner : part) {
                // Moves the part to the first tile: 2.25 in column 2 becomes 0.25. The clamp takes
                // off the hair that TilesBetween lets pass.
                corner.Texture = {std::clamp(corner.Texture.x - x, 0.0F, 1.0F),
                                  std::clamp(corner.Texture.y - y, 0.0F, 1.0F)};
            }
            add(part);
        }
    }
}

}  // namespace

void MeshRenderer::Show(const Mesh& mesh, Material value) {
    material = std::move(value);
    corners.clear();
    triangles.clear();
    MarkReshaped();
    const auto add = [this](const Polygon& polygon) {
        const int first = static_cast<int>(corners.size());
        corners.insert(corners.end(), polygon.begin(), polygon.end());
        // A fan around the first corner: five corners give 0 1 2, 0 2 3 and 0 3 4. This needs a
        // convex polygon, and cuts along straight lines keep it convex. Fewer than three corners
        // give no triangle.
        for (int index = 2; index < static_cast<int>(polygon.size()); ++index) {
            triangles.insert(triangles.end(), {first, first + index - 1, first + index});
        }
    };
    Polygon quad(4);
    // Four vertex numbers make one quadrangle; an incomplete group at the end is passed over.
    for (size_t index = 0; index + 3 < mesh.Quads.size(); index += 4) {
        for (size_t corner = 0; corner < 4; ++corner) {
            const auto vertex = static_cast<size_t>(mesh.Quads[index + corner]);
            quad[corner] = {mesh.Vertices.at(vertex), mesh.TextureCoordinates.at(vertex) + material.TextureOffset};
        }
        if (material.Repeat) {
            SplitIntoTiles(quad, add);
        } else {
            add(quad);
        }
    }
    corners.shrink_to_fit();
    triangles.shrink_to_fit();
}

Bounds MeshRenderer::WorldBounds() const {
    // Without corners there is no front() to begin with, so the bounds are just the position of
    // the object.
    if (corners.empty()) return {Host().Position(), {}};
    Bounds bounds{corners.front().Position, {}};
    for (const Corner& corner : corners) bounds = bounds.Union({corner.Position, {}});
    return bounds.Transformed(Host().ToWorld());
}

void MeshRenderer::Draw(Canvas& canvas) const {
    static std::vector<Vertex> vertices;  // One for all meshes, which are drawn one by one.
    // Clearing keeps the memory, so a mesh no larger than an earlier one needs no allocation here.
    vertices.clear();
    const Matrix toScreen = canvas.ToScreen() * Host().ToWorld();
    const uint32_t color = canvas.Pack(material.Tint);
    for (const Corner& corner : corners) {
        const Vector3 point = toScreen.Point(corner.Position);
        vertices.push_back({{point.x, point.y}, corner.Texture, color});
    }
    canvas.Triangles(material.MainTexture.get(), vertices, triangles);
}

}  // namespace Engine
