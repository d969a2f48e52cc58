#pragma once

#include "engine/draw/Renderers.h"
#include "park/view/Visuals.h"

namespace Verantis::Pavilo {

class SetAnimationFrame;

// One picture of an entity: a sprite that faces the camera at its place in the park. All pictures that keep still stand
// on the scene object of the entity; a moving one has its own below it, with its animator.
class VisualElementComponent : public SpriteRenderer {
public:
    void Show(const VisualPiece& piece);
    // Red: what the player holds can't stand here. It comes to the front where that would hide it.
    void SetObstacle(bool value, bool isHidden);
    void SetSeeThrough(bool value, int order);  // So far to the front.
    void SetFlipped(bool value);                // Mirrors the picture, and its place within the entity.
    void SetShift(Vector3 way);                 // So far from its place.
    enum class Touch { None, Frame, Picture };  // A finger may also mean what it narrowly misses.
    Touch TouchedBy(const Ray& ray) const;
    float Size() const { return LocalBounds().size.x * LocalBounds().size.y; }
    Matrix Place() const override;
    Vector3 WorldPosition() const override { return Place().origin; }
    static Vector3 ToTheRight();  // On the screen.

protected:
    bool Mirrored() const override { return flipped; }
    Matrix PicturePlace() const override;
    void DrawHalo(Canvas& canvas) const override;

private:
    void Refresh();
    void ShowPicture(const VisualPiece& piece);
    void ShowSheet(const std::string& name, const std::string& resourcePack);

    std::shared_ptr<const VisualElementDefinition> element;
    SetAnimationFrame* picture = nullptr;  // Only compared.
    Cell offset;
    Vector3 shift;
    Vector3 position;  // Within the entity, with the shift.
    bool flipped = false;
    bool sways = false;  // In the wind.
};

}  // namespace Verantis::Pavilo
