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
    const Bounds own = LocalBounds().Transformed(Host().ToWorld());
    const Sprite* shadow = Shadow();
    return shadow ? own.Union(shadow->LocalBounds().Transformed(ShadowPlace())) : own;
}

const Sprite* SpriteRenderer::Shadow() const {
    if (!sprite) return nullptr;
    return (Host().LocalScale().x < 0 ? sprite->MirroredShadow : sprite->Shadow).get();
}

Matrix SpriteRenderer::PicturePlace() const { return Host().ToWorld(); }

Matrix SpriteRenderer::ShadowPlace() const {
    Matrix place = Host().ToWorld();
    if (Host().LocalScale().x < 0) place.right = -place.right;
    return place;
}

void SpriteRenderer::Draw(Canvas& canvas) const {
    if (!sprite) return;
    if (const Sprite* shadow = Shadow()) canvas.DrawSprite(ShadowPlace(), *shadow, {1, 1, 1, Tint.alpha});
    canvas.DrawSprite(PicturePlace(), *sprite, Tint, Glow ? Blend::Add : Blend::Alpha);
}

}  // namespace Engine
