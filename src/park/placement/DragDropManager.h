#pragma once

#include "cards/Card.h"
#include "park/model/GameEntity.h"
#include "park/view/InputManager.h"
#include "ui/ViewModelBehavior.h"

namespace Engine {
class Image;
}

namespace Verantis::Pavilo {

enum class DragDropMode { Charge = 0, VivariumAnimalPlacement = 1, VivariumObjectPlacement = 2 };

// Some cards are not placed but dropped on something that is there already: fodder on an enclosure, animals into the
// tank of an open vivarium. Whoever takes such a card hears a DragDropMessage with the cell.
class DragDropManager : public Object {
public:
    DragDropManager(InputManager* input, IMessageBus* bus) : input(input), bus(bus) {}

    virtual void DoDragDrop(const CardPointer& card, DragDropMode mode);  // It is under a finger, which drops it.
    // The next tap drops it. Of an animal or object for a tank, the entity is there already.
    virtual void DoClickClick(const CardPointer& card, DragDropMode mode, const GameEntityPointer& entity);

protected:
    InputManager* const input;
    IMessageBus* const bus;
};

// That of the window of a vivarium, whose tanks take animals and their things.
class IVivariumDragDropManager : public DragDropManager {
public:
    using DragDropManager::DragDropManager;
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
