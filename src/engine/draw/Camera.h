#pragma once

#include "engine/base/Math.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// An orthographic camera that looks along the +z of its object. Screen points are pixels from the lower left,
// viewport points go from 0 to 1 with y up; their z is the distance in front of the camera.
class Camera : public Component {
public:
    Layer Sees = Layer::Park;
    int Order = 0;                         // Cameras draw over each other, the lowest first.
    bool Still = false;                    // Shows what it saw first, until it moves. What moves there is not drawn.
    static Camera* Watching(Layer layer);  // The first that runs; null when there is none.

    float Size() const { return size; }  // Half of the height that it shows, in world units.
    void SetSize(float value) { size = value; }
    Matrix Place() const;  // Where it stands and looks, without the scale of its object.

    Vector3 WorldToViewport(Vector3 world) const;
    Vector3 ViewportToWorld(Vector3 viewport) const;
    Vector3 ScreenToWorld(Vector2 screen) const;
    Vector2 WorldToScreen(Vector3 world) const;
    Ray ScreenRay(Vector2 screen) const;
    // From a point of the world to the nearest edge of the picture, as a share of it. Below 0 it is out of sight.
    float MarginAround(Vector3 world) const;

    // World to pixels from the upper left of a picture of that size.
    Matrix ToPicture(int width, int height) const;
    float PixelsPerUnit(int height) const { return static_cast<float>(height) / (2 * size); }

    // Draws what this camera sees, once, into a picture of that size.
    Picture Capture(int width, int height) const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    float size = 5;
};

}  // namespace Engine
