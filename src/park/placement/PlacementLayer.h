#pragma once

#include <memory>

#include "engine/layout/Template.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Pointer.h"
#include "park/placement/PlacementMode.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/MoveToGameObject.h"

namespace Verantis::Pavilo {

struct ShowEntityHighlightArrowsMessage;

// Hangs over the middle of some cells.
class OverCells : public MoveToGameObject {
public:
    std::optional<Vector3> GetWorldPosition() const override { return Cells().WorldCenter(); }

protected:
    virtual const CellSet& Cells() const = 0;
};

// Confirm, cancel and flip, beside what the player places.
class PlacementButtonProvider : public OverCells {
public:
    void Bind(Bindings& bind) override;
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;
    void OnLateFrame() override;
    const Widget* ShownButtons() const { return buttons->Active() ? buttons->Get<Widget>() : nullptr; }

protected:
    const CellSet& Cells() const override;
    Vector2 GetScreenSpaceOffset() const override;

private:
    void ConfirmInputMode();
    void CancelInputMode();
    void FlipEntity();
    void ShowReason();
    void StepByKeys();
    bool IsMeantForTick();

    std::weak_ptr<PlacementMode> mode;
    static constexpr double ToNotice = 0.8;  // Seconds.
    Vector2 tickTapped;                      // There,
    double lastTick = 0;                     // and then.
    double lastSurprise = 0;                 // When the buttons came up, or were missed since.
    double secondsToNotice = ToNotice;       // That.
    Ref<SceneObject> buttons;
    Ref<Button> confirmButton, flipButton;
};

// Leaves the screen to what the player places: <Grid view="HiddenWhilePlacing">
class HiddenWhilePlacing : public View {
public:
    void OnCreated() override;

private:
    void Show(bool value);
    Ref<PropertyTween> appearance;
};

// Turns over an object until the back end has answered.
class EntityWaitingForServerConfirmation : public OverCells {
public:
    Ref<IPlacementInputMode> Placement;

protected:
    const CellSet& Cells() const override;
};

// Bounces over an enclosure that the player may choose, but not over what they hold there. A tap at it chooses it.
class EntityHighlightArrow : public MoveToGameObject, public IPointerReceiver {
public:
    void Bind(Bindings& bind) override { bind("Choose", &EntityHighlightArrow::Choose); }
    void OnDragStart(const PointerState& pointer) override;
    void Show(const GameEntity& entity);
    std::optional<Vector3> GetWorldPosition() const override;
    void OnFrame(float gameSeconds) override { seconds += gameSeconds; }

protected:
    Vector2 GetScreenSpaceOffset() const override;

private:
    void Choose() { Service<InputManager>()->InjectTap(*place); }

    CellSet home;
    std::optional<Vector3> place;
    float seconds = 0;
};

// What hangs over the park while the player places something.
class PlacementLayer : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowHosts(const ShowEntityHighlightArrowsMessage& message);
    void RemoveWaitingSign(const IPlacementInputMode* placement);

    Template goodArrow, mediumArrow, badArrow, waitingSign;
    Ref<SceneObject> arrows;  // Below the buttons.
};

}  // namespace Verantis::Pavilo
