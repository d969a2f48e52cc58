#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/widgets/Pointer.h"
#include "park/model/Cell.h"
#include "park/model/IEntityManager.h"
#include "park/view/InertiaScrolling.h"
#include "park/view/InputManager.h"

namespace Engine {
class Camera;
}

namespace Verantis::Pavilo {

class CameraComponent;
class FocusMessage;
class FocusTransformMessage;

// The camera of the park on its rig, and the player's hand on it:
//
//     auto& camera = scene.Add("camera").Add<ParkInputComponent>();
//     camera.ShowPark(&park.EntityManager, park.Area, park.IsOwn);
//
// It gets what hits no widget. A drag moves the park, two fingers and the wheel zoom around where they are, a tap
// selects an object. While the player places something, taps and drags are for that input mode.
class ParkInputComponent : public Engine::Component, public Engine::IPointerReceiver, public IWorldPositionProvider {
public:
    // Where the camera may go and what can be tapped.
    void ShowPark(IEntityManager* shownPark, Rectangle2D parkCells, bool isOwnPark);
    void ForceCurrentCellUpdate();  // For a mode that begins in the middle of a drag.

    Engine::Vector3 GetCurrentWorldViewPosition() const;  // The ground in the middle of the view.
    Cell GetCurrentWorldViewCell() const override { return Cell::At(GetCurrentWorldViewPosition()); }

    void OnCreated() override;
    void OnFrame(float gameSeconds) override;
    void OnPress(const Engine::PointerState& pointer, bool down) override;
    void OnClick(const Engine::PointerState& pointer) override;
    void OnDragStart(const Engine::PointerState& pointer) override;
    void OnDrag(const Engine::PointerState& pointer, Engine::Vector2 movement) override;
    void OnDragEnd(const Engine::PointerState& pointer) override;
    void OnScroll(const Engine::PointerState& pointer, float wheel) override;

private:
    Engine::Vector3 GroundAt(Engine::Vector2 screen) const;
    void MoveBy(Engine::Vector3 way);
    void FocusWorldPosition(Engine::Vector3 target);
    void ZoomAround(Engine::Vector2 screen, float magnifier);

    std::vector<Engine::PointerState> FingersOnPark() const;
    Engine::Vector3 FollowFingers();
    void FollowWheel(float seconds);
    void LimitScrolling(float seconds);

    void Touch(Engine::Vector2 screen);  // For the input mode.
    GameEntityPointer FindSelected(const IEntityManager::Entities& underFinger, Cell cell) const;

    InputManager* input = nullptr;
    Core::IMessageBus* bus = nullptr;
    Engine::Ref<Engine::Camera> mainCamera;
    Engine::Ref<CameraComponent> zoom;

    Engine::Ref<IEntityManager> park;
    Rectangle2D area;
    bool isOwn = false;

    bool scrolling = false;          // The fingers on the park hold the camera.
    size_t fingersBefore = 0;        // These three are of the last frame.
    float spreadBefore = 0;          // Between two fingers, in pixels.
    Engine::Vector3 dragStartWorld;  // The ground that they hold.
    InertiaScrolling inertiaScrolling;
    Engine::Vector3 borderScroll;  // Per second.
    float wheelToFollow = 0;
};

}  // namespace Verantis::Pavilo
