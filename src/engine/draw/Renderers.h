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
    float Halo = 0;     // How far a bright rim reaches beyond it, in units of the world.

    Bounds LocalBounds() const;           // Of the thing itself,
    Bounds WorldBounds() const override;  // and with the shadow that it casts.
    void Draw(Canvas& canvas) const override;
    virtual Matrix Place() const;  // Leads from the sprite to the world.

protected:
    virtual bool Mirrored() const;
    virtual Matrix PicturePlace() const { return Place(); }  // Where it is drawn; its shadow stays where it is.
    virtual void DrawHalo(Canvas& canvas) const;

private:
    const Sprite* Shadow() const;
    Matrix ShadowPlace() const;

    SpritePointer sprite;
};

// Flat quadrangles with one texture. Coordinates may run past 1 where the material repeats.
struct Mesh {
    std::vector<Vector3> Vertices;
    std::vector<Vector2> TextureCoordinates;
    std::vector<int> Quads;  // Four indices each, once around.
};

struct Material {
    std::shared_ptr<const Texture> MainTexture;
    Vector2 TextureOffset;
    Color Tint{1, 1, 1, 1};
    bool Repeat = false;
};

class MeshRenderer : public Drawable {
public:
    void Show(const Mesh& mesh, Material value);  // What is drawn is worked out at once; the mesh isn't kept.

    Bounds WorldBounds() const override;
    void Draw(Canvas& canvas) const override;

    struct Corner {
        Vector3 Position;
        Vector2 Texture;
    };

private:
    Material material;
    std::vector<Corner> corners;  // Cut up where the texture repeats.
    std::vector<int> triangles;
};

}  // namespace Engine
