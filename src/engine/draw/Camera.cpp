/*
 * Converts points between the world, the viewport, the screen and a picture, and signs the camera
 * on and off at the stage. The screen conversions go through the viewport ones, which undo each
 * other. Size fixes the visible height; the width follows from the shape of the output.
 */
#include "engine/draw/Camera.h"

#include <algorithm>

#include "engine/draw/Renderer.h"
#include "engine/draw/Stage.h"

namespace Engine {

namespace {

// Without an output a size of 1280 by 720 is assumed, so that the conversions never divide by 0
// for lack of one.
Vector2 ScreenSize() {
    const Renderer* output = Stage::Current().Output;
    return output ? Vector2{static_cast<float>(output->Width()), static_cast<float>(output->Height())}
                  : Vector2{1280, 720};
}

}  // namespace

void Camera::OnEnabled() { Stage::Current().Add(*this); }
void Camera::OnDisabled() { Stage::Current().Remove(*this); }

Camera* Camera::Watching(Layer layer) {
    const std::vector<Camera*>& cameras = Stage::Current().Cameras();
    const auto found = std::ranges::find(cameras, layer, &Camera::Sees);
    return found == cameras.end() ? nullptr : *found;
}

Matrix Camera::Place() const { return Matrix::Compose(Host().Position(), Host().Rotation(), {1, 1, 1}); }

// Works from right to left: into the camera's space, then to pixels with y turned over, then to
// the middle. With size 5 and a picture of 1280 by 720, a unit is 72 pixels, and the point (1, 1)
// before the camera lands at (712, 288).
Matrix Camera::ToPicture(int width, int height) const {
    const float scale = PixelsPerUnit(height);
    const Vector3 middle{static_cast<float>(width) / 2, static_cast<float>(height) / 2, 0};
    return Matrix{{scale, 0, 0}, {0, -scale, 0}, {0, 0, 1}, middle} * Place().Inverse();
}

Vector3 Camera::WorldToViewport(Vector3 world) const {
    const Vector3 seen = Place().Inverse().Point(world);
    const Vector2 screen = ScreenSize();
    // Dividing by the screen's shape keeps units square: with size 5 at 1280 by 720, the right
    // edge lies about 8.89 units from the middle, the upper one 5.
    return {0.5F + seen.x * screen.y / screen.x / (2 * size), 0.5F + seen.y / (2 * size), seen.z};
}

Vector3 Camera::ViewportToWorld(Vector3 viewport) const {
    const Vector2 screen = ScreenSize();
    return Place().Point(
        {(viewport.x - 0.5F) * 2 * size * screen.x / screen.y, (viewport.y - 0.5F) * 2 * size, viewport.z});
}

Vector3 Camera::ScreenToWorld(Vector2 screen) const {
    const Vector2 whole = ScreenSize();
    return ViewportToWorld({screen.x / whole.x, screen.y / whole.y, 0});
}

Vector2 Camera::WorldToScreen(Vector3 world) const {
    const Vector2 whole = ScreenSize();
    const Vector3 viewport = WorldToViewport(world);
    return {viewport.x * whole.x, viewport.y * whole.y};
}

// A viewport point (0.9, 0.5) gives 0.1, and (1.2, 0.5) gives -0.2.
float Camera::MarginAround(Vector3 world) const {
    const Vector3 place = WorldToViewport(world);
    return std::min({place.x, 1 - place.x, place.y, 1 - place.y});
}

// Rays of an orthographic camera are parallel: the screen point moves only their start, which lies
// in the camera's own plane.
Ray Camera::ScreenRay(Vector2 screen) const { return {ScreenToWorld(screen), Place().forward}; }

Picture Camera::Capture(int width, int height) const {
    return Need(Stage::Current().Output).Capture(*this, width, height);
}

}  // namespace Engine
