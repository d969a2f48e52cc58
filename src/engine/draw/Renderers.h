#pragma once

#include <memory>
#include <vector>

#include "engine/draw/Canvas.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Sprite.h"

namespace Engine {

// Shows one sprite at the place of its object, pivot on the origin. A negative scale mirrors it.
class SpriteRenderer : public Drawable {
public:
    const SpritePointer& GetSprite() const { return sprite; }  // May be null: nothing is drawn.
    void SetSprite(SpritePointer value);
    Color Tint{1, 1, 1, 1};
    bool Glow = false;  // Adds its light to what lies below.

    Bounds LocalBounds() const;
    Bounds WorldBounds() const override;
    void Draw(Canvas& canvas) const override;

private:
    SpritePointer sprite;
};

// Triangles with one texture. Coordinates may run past 1 where the material repeats.
struct Mesh {
    std::vector<Vector3> Vertices;
    std::vector<Vector2> TextureCoordinates;
    std::vector<int> Triangles;  // Three indices each.
};

struct Material {
    std::shared_ptr<const Texture> MainTexture;
    Vector2 TextureOffset;
    Color Tint{1, 1, 1, 1};
    bool Repeat = false;
};

class MeshRenderer : public Drawable {
public:
    const std::shared_ptr<const Mesh>& GetMesh() const { return mesh; }
    void SetMesh(std::shared_ptr<const Mesh> value);
    const Material& GetMaterial() const { return material; }
    void SetMaterial(Material value);

    Bounds WorldBounds() const override;
    void Draw(Canvas& canvas) const override;

private:
    void Prepare();

    std::shared_ptr<const Mesh> mesh;
    Material material;
    // The mesh as it is drawn: cut up where its texture repeats.
    std::vector<Vector3> positions;
    mutable std::vector<Vertex> vertices;
    std::vector<int> triangles;
};

}  // namespace Engine
