/*
 * Draws a scene object's sprite from back to front: its shadow, an optional halo of added light,
 * then the picture. Draw and WorldBounds both take the shadow from Shadow and ShadowPlace, so the
 * bounds cover it where it is drawn. A new sprite goes through MarkReshaped, as its bounds may
 * differ.
 */
#include <cmath>
#include <numbers>

#include "engine/draw/Canvas.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

void SpriteRenderer::SetSprite(SpritePointer value) {
    if (sprite == value) return;
    sprite = std::move(value);
    MarkReshaped();
}

Bounds SpriteRenderer::LocalBounds() const { return sprite ? sprite->LocalBounds() : Bounds{}; }
Bounds SpriteRenderer::WorldBounds() const {
    const Bounds own = LocalBounds().Transformed(Place());
    const Sprite* shadow = Shadow();
    return shadow ? own.Union(shadow->LocalBounds().Transformed(ShadowPlace())) : own;
}

const Sprite* SpriteRenderer::Shadow() const {
    if (!sprite) return nullptr;
    return (Mirrored() ? sprite->MirroredShadow : sprite->Shadow).get();
}

Matrix SpriteRenderer::Place() const { return Host().ToWorld(); }
bool SpriteRenderer::Mirrored() const { return Host().LocalScale().x < 0; }

Matrix SpriteRenderer::ShadowPlace() const {
    Matrix place = Place();
    // A negative x scale has already turned the right axis round. Turning it back lays
    // MirroredShadow down unmirrored.
    if (Mirrored()) place.right = -place.right;
    return place;
}

// Its own light, so often around it that even dark fur shines.
void SpriteRenderer::DrawHalo(Canvas& canvas) const {
    constexpr int Directions = 12;
    constexpr int Layers = 3;
    if (!sprite) return;
    // Step 12 has the angle of step 0 again, so each of the twelve directions gets three layers
    // that add up.
    for (int step = 0; step < Directions * Layers; ++step) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(step) / Directions;
        Matrix place = PicturePlace();
        // Unit axes make Halo a distance in world units, however the host is scaled.
        place.origin = place.origin + place.right.Normalized() * (Halo * std::cos(angle)) +
                       place.up.Normalized() * (Halo * std::sin(angle));
        canvas.DrawSprite(place, *sprite, {1, 1, 1, 1}, Blend::Add);
    }
}

void SpriteRenderer::Draw(Canvas& canvas) const {
    if (!sprite) return;
    if (const Sprite* shadow = Shadow()) canvas.DrawShadow(ShadowPlace(), *shadow, *sprite, Tint.alpha);
    if (Halo > 0) DrawHalo(canvas);
    canvas.DrawSprite(PicturePlace(), *sprite, Tint, Glow ? Blend::Add : Blend::Alpha);
}

}  // namespace Engine
