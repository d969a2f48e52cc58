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
Bounds SpriteRenderer::WorldBounds() const { return LocalBounds().Transformed(Host().ToWorld()); }

void SpriteRenderer::Draw(Canvas& canvas) const {
    if (sprite) canvas.DrawSprite(Host().ToWorld(), *sprite, Tint, Glow ? Blend::Add : Blend::Alpha);
}

}  // namespace Engine
