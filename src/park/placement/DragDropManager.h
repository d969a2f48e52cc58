#pragma once

#include "cards/Card.h"
#include "park/view/InputManager.h"
#include "ui/ViewModelBehavior.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Pavilo {

// Fodder is not placed but dropped on something that is there already. Whoever takes it hears a DragDropMessage with
// the cell.
class DragDropManager : public Object {
public:
    DragDropManager(InputManager* input, IMessageBus* bus) : input(input), bus(bus) {}

    void DoDragDrop(const CardPointer& card);    // It is under a finger, which drops it.
    void DoClickClick(const CardPointer& card);  // The next tap drops it.

private:
    void Begin(const CardPointer& card, bool dragged);
    std::shared_ptr<NotificationButton> WayToAFeedingPlace();

    InputManager* const input;
    IMessageBus* const bus;
};

// The player is about to drop a card.
class DragDropInputMode : public InputMode {
public:
    DragDropInputMode(IMessageBus* bus, CardPointer card, bool dragged)
        : bus(*bus), card(std::move(card)), dragged(dragged) {}

    int CardId() const override { return card->Id; }
    bool IsDragged() const { return dragged; }

    void Start() override;
    void Confirm() override { Clear(); }
    void Commit() override { Clear(); }
    void Cancel() override { Clear(); }
    void SetDown(bool down, Cell cell) override;
    void OnClicked(Cell cell) override;
    bool ShouldScrollAtBorder() const override { return true; }

private:
    Cell CellMeantBy(Cell cell);
    void Drop(Cell cell);
    void Clear();

    IMessageBus& bus;
    const CardPointer card;
    const bool dragged;
};

// What is about to be dropped, under the finger.
class DragDropCursor : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    void Follow();

    Ref<SceneObject> dragDropIcon;
    Vector2 startTouchPosition;
    bool dragged = false;
};

}  // namespace Verantis::Pavilo
