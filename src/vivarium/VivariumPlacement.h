#pragma once

#include "cards/Card.h"
#include "park/placement/PlacementMode.h"
#include "ui/ViewModelBehavior.h"
#include "vivarium/IVivariumView.h"

namespace Engine {
struct PointerState;
}  // namespace Engine

namespace Verantis::Pavilo {

class VivariumGameObjectSpecialPlacableModul;

// The mode that puts a card into the tank that a window shows. Null when the tank doesn't take it: then the player is
// told why.
std::shared_ptr<PlacementMode> MakeVivariumPlacement(const CardPointer& card);

// The player holds something over a tank. It goes in where a press ends: the one that pulled its card from the bar, or
// the next one on the tank.
class VivariumDragDropClickMode : public PlacementMode {
public:
    VivariumDragDropClickMode(CardPointer card, GameEntityPointer entity);

    const CardPointer& Card() const { return card; }
    int CardId() const override { return card->Id; }
    bool CanConfirm() const override { return placeable; }
    const CellSet& OccupiedCells() const override;  // None: it isn't seen in the park.

    void PostStart() override;
    void Confirm() override;
    void Commit() override;
    void Cancel() override;

    void MoveCursorToTouch(const PointerState& pointer);       // In every frame.
    Vector3 CursorPosition() const { return cursorPosition; }  // In the world.
    bool IsAtSnapPoint() const { return atSnapPoint; }         // The window shows it there.

private:
    VivariumGameObjectSpecialPlacableModul& Subject() const;
    bool IsShown() const;
    bool IsOverTank(Vector2 point, Vector2 finger) const;  // The same place, in its view and on the screen.
    void SetPlaceable(bool value);
    void FollowTank();
    void StopPreview();
    void Release();

    const CardPointer card;
    const GameEntityPointer entity;
    const Ref<IVivariumView> view = IVivariumView::Instance;
    Ref<VivariumDataProvider> tank;

    const Vector2 startPosition;  // Of the finger or the mouse.
    bool pressed;
    bool dragged;  // Since it left the card bar.
    bool isOverTank = false;
    bool placeable = false;
    bool atSnapPoint = false;
    Vector3 cursorPosition;
};

// What the player holds, under the finger.
class VivariumCursor : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    Ref<Image> picture;
    std::weak_ptr<VivariumDragDropClickMode> mode;
};

}  // namespace Verantis::Pavilo
