#include <cmath>

#include "engine/draw/Canvas.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

namespace {

struct Corner {
    Vector3 position;
    Vector2 texture;
};
using Polygon = std::vector<Corner>;

// Keeps the part of the polygon where `depth`, which is linear, is not negative.
template <class Depth>
Polygon Cut(const Polygon& polygon, Depth depth) {
    Polygon kept;
    for (size_t index = 0; index < polygon.size(); ++index) {
        const Corner& here = polygon[index];
        const Corner& next = polygon[(index + 1) % polygon.size()];
        const float inside = depth(here.texture);
        const float nextInside = depth(next.texture);
        if (inside >= 0) kept.push_back(here);
        if ((inside < 0) == (nextInside < 0)) continue;
        const float share = inside / (inside - nextInside);
        kept.push_back(
            {Lerp(here.position, next.position, share), here.texture + (next.texture - here.texture) * share});
    }
    return kept;
}

struct Span {
    int low, high;
};
Span TilesBetween(float a, float b, float c) {
    constexpr float rounding = 0.0005F;  // A hair over the edge is no reason to split a triangle.
    const int low = static_cast<int>(std::floor(std::min({a, b, c}) + rounding));
    return {low, std::max(low + 1, static_cast<int>(std::ceil(std::max({a, b, c}) - rounding)))};
}

// Only texture coordinates from 0 to 1 are drawn: cuts the triangle where they pass a whole number.
template <class Add>
void SplitIntoTiles(const Polygon& triangle, Add add) {
    const auto [a, b, c] = std::tie(triangle[0].texture, triangle[1].texture, triangle[2].texture);
    const Span across = TilesBetween(a.x, b.x, c.x);
    const Span down = TilesBetween(a.y, b.y, c.y);
    const bool whole = across.high - across.low == 1 && down.high - down.low == 1;
    for (int column = across.low; column < across.high; ++column) {
        for (int row = down.low; row < down.high; ++row) {
            const auto x = static_cast<float>(column);
            const auto y = static_cast<float>(row);
            Polygon part = triangle;
            if (!whole) {
                part = Cut(part, [x](Vector2 point) { return point.x - x; });
                part = Cut(part, [x](Vector2 point) { return x + 1 - point.x; });
                part = Cut(part, [y](Vector2 point) { return point.y - y; });
                part = Cut(part, [y](Vector2 point) { return y + 1 - point.y; });
            }
            for (Corner& corner : part) {
                corner.texture = {std::clamp(corner.texture.x - x, 0.0F, 1.0F),
                                  std::clamp(corner.texture.y - y, 0.0F, 1.0F)};
            }
            add(part);
        }
    }
}

}  // namespace

void MeshRenderer::SetMesh(std::shared_ptr<const Mesh> value) {
    mesh = std::move(value);
    Prepare();
}

void MeshRenderer::SetMaterial(Material value) {
    material = std::move(value);
    Prepare();
}

void MeshRenderer::Prepare() {
    positions.clear();
    vertices.clear();
    triangles.clear();
    MarkReshaped();
    if (!mesh) return;
    const auto add = [this](const Polygon& polygon) {
        const int first = static_cast<int>(positions.size());
        for (const Corner& corner : polygon) {
            positions.push_back(corner.position);
            vertices.push_back({{}, corner.texture, 0});
        }
        for (int index = 2; index < static_cast<int>(polygon.size()); ++index) {
            triangles.insert(triangles.end(), {first, first + index - 1, first + index});
        }
    };
    Polygon triangle(3);
    for (size_t index = 0; index + 2 < mesh->Triangles.size(); index += 3) {
        for (size_t corner = 0; corner < 3; ++corner) {
            const auto vertex = static_cast<size_t>(mesh->Triangles[index + corner]);
            triangle[corner] = {mesh->Vertices.at(vertex),
                                mesh->TextureCoordinates.at(vertex) + material.TextureOffset};
        }
        if (material.Repeat) {
            SplitIntoTiles(triangle, add);
        } else {
            add(triangle);
        }
    }
    positions.shrink_to_fit();
    vertices.shrink_to_fit();
    triangles.shrink_to_fit();
}

Bounds MeshRenderer::WorldBounds() const {
    if (positions.empty()) return {Host().Position(), {}};
    Bounds bounds{positions.front(), {}};
    for (const Vector3 position : positions) bounds = bounds.Union({position, {}});
    return bounds.Transformed(Host().ToWorld());
}

void MeshRenderer::Draw(Canvas& canvas) const {
    const Matrix toScreen = canvas.ToScreen() * Host().ToWorld();
    const uint32_t color = canvas.Pack(material.Tint);
    for (size_t index = 0; index < positions.size(); ++index) {
        const Vector3 point = toScreen.Point(positions[index]);
        vertices[index].position = {point.x, point.y};
        vertices[index].color = color;
    }
    canvas.Triangles(material.MainTexture.get(), vertices, triangles);
}

}  // namespace Engine
