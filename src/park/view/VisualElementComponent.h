#pragma once

#include "engine/draw/Renderers.h"
#include "park/view/Visuals.h"

namespace Verantis::Pavilo {

class SetAnimationFrame;

// One picture of an entity: a sprite that faces the camera at its place in the park.
class VisualElementComponent : public SpriteRenderer {
public:
    void Show(const VisualPiece& piece);
    void SetFlipped(bool value);  // Mirrors the picture, and its place within the entity.
    void SetStroll(Vector3 way);  // It walks about, so far from its place.
    bool Intersects(const Ray& ray) const;

protected:
    Matrix PicturePlace() const override;

private:
    void Refresh();
    void ShowPicture(const VisualPiece& piece);
    void ShowSheet(const std::string& name, const std::string& resourcePack);

    std::shared_ptr<const VisualElementDefinition> element;
    SetAnimationFrame* picture = nullptr;  // Only compared.
    Cell offset;
    Vector3 stroll;
    bool flipped = false;
    bool sways = false;  // In the wind.
};

}  // namespace Verantis::Pavilo
