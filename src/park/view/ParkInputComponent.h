#pragma once

#include <optional>
#include <vector>

#include "engine/base/Math.h"
#include "engine/widgets/Pointer.h"
#include "park/model/Cell.h"
#include "park/model/IEntityManager.h"
#include "park/view/InputManager.h"
#include "park/view/camera/InertiaScrolling.h"

namespace Engine {
class Camera;
}

namespace Verantis::Pavilo {

class CameraComponent;

// The camera of the park on its rig, and the player's hand on it:
//
//     auto& camera = scene.Add("camera").Add<ParkInputComponent>();
//     camera.ShowPark(&park.EntityManager, park.Area, park.IsOwn);
//
// It gets what hits no widget. A drag moves the park, and so do the arrow keys; two fingers and the wheel zoom around
// where they are, a tap selects an object. While the player places something, taps and drags are for that input mode.
class ParkInputComponent : public Component, public IPointerReceiver, public IWorldPositionProvider {
public:
    // Where the camera may go and what can be tapped.
    void ShowPark(IEntityManager* shownPark, Rectangle2D parkCells, bool isOwnPark);
    void ForceCurrentCellUpdate();  // For a mode that begins in the middle of a drag.

    Vector3 GetCurrentWorldViewPosition() const;  // The ground in the middle of the view.
    Cell GetCurrentWorldViewCell() const override { return Cell::At(GetCurrentWorldViewPosition()); }

    void OnCreated() override;
    void OnFrame(float gameSeconds) override;
    void OnPress(const PointerState& pointer, bool down) override;
    void OnClick(const PointerState& pointer) override;
    void OnDragStart(const PointerState& pointer) override;
    void OnDrag(const PointerState& pointer, Vector2 movement) override;
    void OnDragEnd(const PointerState& pointer) override;
    void OnScroll(const PointerState& pointer, float wheel) override;
    void TakeOverDrag(const PointerState& pointer);  // That has begun on a sign: it moves the park.

private:
    bool ScrollsOn() const { return borderPace >= 1; }  // Since a second or more: what is held has a long way to go.
    bool IsPutBack(const PointerState& pointer) const;
    Vector3 GroundAt(Vector2 screen) const;
    void MoveBy(Vector3 way);
    void FocusWorldPosition(Vector3 target);
    void ZoomAround(Vector2 screen, float magnifier);

    std::vector<PointerState> FingersOnPark() const;
    Vector3 FollowFingers();
    void FollowWheel(float seconds);
    Vector3 WayOfKeys() const;
    void FollowKeys(float seconds);
    Vector3 Limited(Vector3 middle) const;
    void LimitScrolling(float seconds);
    void Glide(float seconds);

    void Touch(Vector2 screen);  // For the input mode.
    GameEntityPointer FindSelected(const IEntityManager::Entities& underFinger, Cell cell) const;

    InputManager* input = nullptr;
    IMessageBus* bus = nullptr;
    Ref<Camera> mainCamera;
    Ref<CameraComponent> zoom;

    Ref<IEntityManager> park;
    Rectangle2D area;
    bool isOwn = false;

    bool scrolling = false;    // The fingers on the park hold the camera.
    size_t fingersBefore = 0;  // These three are of the last frame.
    float spreadBefore = 0;    // Between two fingers, in pixels.
    Vector3 dragStartWorld;    // The ground that they hold.
    InertiaScrolling inertiaScrolling;
    Vector3 borderScroll;  // Per second, while something is held near the edge of the screen.
    float borderPace = 0;  // The share of it that is reached: all of it after a second.
    float wheelToFollow = 0;
    Vector3 wayToFollow;  // Of the keys.
    std::optional<Vector3> glideTarget;
    float glideTime = 0;  // That is left for it.
};

}  // namespace Verantis::Pavilo
