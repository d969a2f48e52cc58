#pragma once

#include <cstdint>
#include <span>

#include "engine/base/Math.h"
#include "engine/draw/Sprite.h"

namespace Engine {

enum class Blend : unsigned char { Alpha, Add };

struct Vertex {
    Vector2 position;  // Pixels of the screen, from its upper left.
    Vector2 texture;   // 0…1; coordinates outside are not drawn, so repeating ground brings them back by itself.
    uint32_t color;    // Bytes red, green, blue, alpha in memory order.
};

// What a drawable draws itself on: triangles in screen space, collected into runs of one texture.
class Canvas {
public:
    virtual ~Canvas() = default;

    // World to pixels for the camera that draws now.
    const Matrix& ToScreen() const { return toScreen; }
    float PixelsPerUnit() const { return pixelsPerUnit; }  // At which size art and letters are best prepared.
    float Opacity() const { return opacity; }              // Of the panels around what is drawn now.

    uint32_t Pack(const Color& color) const;  // As vertices carry it, with the opacity.

    // Indices name the vertices of this call. No texture: plain colour. Coarseness says by how much fewer pixels than
    // usual the texture's version may have.
    virtual void Triangles(const Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                           Blend blend = Blend::Alpha, float coarseness = 1) = 0;

    // Conveniences on top of Triangles. `place` leads from the space of the rectangle to the world.
    void Quad(const Matrix& place, Rectangle area, const Texture* texture, Rectangle pixels, Color color,
              Blend blend = Blend::Alpha, float coarseness = 1);
    void DrawSprite(const Matrix& place, const Sprite& sprite, Color color, Blend blend = Blend::Alpha,
                    float coarseness = 1);
    void DrawShadow(const Matrix& place, const Sprite& shadow, const Sprite& caster, float alpha);
    void DrawStretched(const Matrix& place, Rectangle area, const Sprite& sprite, Color color);  // Nine pieces.

protected:
    Matrix toScreen;
    float pixelsPerUnit = 1;
    float opacity = 1;
};

}  // namespace Engine
