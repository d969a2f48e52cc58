#pragma once

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

// A finger or the mouse. Positions are pixels of the screen from the lower left; movements likewise.
struct PointerState {
    int Id = 0;
    Vector2 Position;
    Vector2 Pressed;      // Where the press began.
    Vector2 Movement;     // Since the last frame.
    float Travelled = 0;  // Total movement since the press.
    bool Down = false;
};

// Implemented by components that want pointer events: widgets, and the park, which gets what hits no widget.
// The topmost widget with a hit box under the pointer gets the press and everything that follows from it, also when
// the pointer leaves it. Events reach all receivers on its object; what none of them wants goes to the parents'.
class IPointerReceiver {
public:
    virtual ~IPointerReceiver() = default;
    virtual void OnHover(const PointerState&, bool /*over*/) {}
    virtual void OnPress(const PointerState&, bool /*down*/) {}
    virtual void OnClick(const PointerState&) {}  // Pressed and released on the same widget, without a drag.
    virtual void OnDoubleClick(const PointerState&) {}
    virtual void OnDragStart(const PointerState&) {}
    virtual void OnDrag(const PointerState&, Vector2 /*movement*/) {}
    virtual void OnDragEnd(const PointerState&) {}
    virtual void OnScroll(const PointerState&, float /*wheel*/) {}
};

// The same as events, for any object whose view wants to listen: object.GetOrAdd<PointerEvents>().Clicked.Connect(…).
class PointerEvents : public Component, public IPointerReceiver {
public:
    Event<const PointerState&, bool> Hovered, Pressed;
    Event<const PointerState&> Clicked, DoubleClicked, DragStarted, DragEnded;
    Event<const PointerState&, Vector2> Dragged;

    void OnHover(const PointerState& pointer, bool over) override { Hovered(pointer, over); }
    void OnPress(const PointerState& pointer, bool down) override { Pressed(pointer, down); }
    void OnClick(const PointerState& pointer) override { Clicked(pointer); }
    void OnDoubleClick(const PointerState& pointer) override { DoubleClicked(pointer); }
    void OnDragStart(const PointerState& pointer) override { DragStarted(pointer); }
    void OnDrag(const PointerState& pointer, Vector2 movement) override { Dragged(pointer, movement); }
    void OnDragEnd(const PointerState& pointer) override { DragEnded(pointer); }
};

}  // namespace Engine
