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
    float Travelled = 0;  // Length of its way since the press.
    bool Down = false;
    bool PressedNow = false;  // In this frame.
    bool ReleasedNow = false;
    bool Dragging = false;     // It has left the place of its press: the release will be no click.
    Ref<SceneObject> Target;   // What it pressed: gets all that follows, until it is released.
    Ref<SceneObject> Hovered;  // What it highlights.
};

// Implemented by components that want pointer events: widgets, and the park, which gets what hits no widget.
// The topmost widget with a hit box under the pointer gets the press and everything that follows from it, also when
// the pointer leaves it. Events reach all receivers on its object; what none of them wants goes to the parents'.
// A receiver wants what it overrides, unless it calls PassOn.
class IPointerReceiver {
public:
    virtual ~IPointerReceiver() = default;
    virtual void OnHover(const PointerState&, bool /*over*/) { PassOn(); }
    virtual void OnPress(const PointerState&, bool /*down*/) { PassOn(); }
    virtual void OnClick(const PointerState&) { PassOn(); }  // Pressed and released on one widget, without a drag.
    virtual void OnDoubleClick(const PointerState&) { PassOn(); }  // After the second click.
    virtual void OnDragStart(const PointerState&) { PassOn(); }
    // They add up to the way since the press.
    virtual void OnDrag(const PointerState&, Vector2 /*movement*/) { PassOn(); }
    virtual void OnDragEnd(const PointerState&) { PassOn(); }
    virtual void OnScroll(const PointerState&, float /*wheel*/) { PassOn(); }

protected:
    void PassOn() { wanted = false; }  // This event is also for the parents.

private:
    friend class Input;
    bool wanted = true;
};

// The same as events, for any object whose view wants to listen: object.GetOrAdd<PointerEvents>().Clicked.Connect(…).
// It wants the events that somebody is connected to.
class PointerEvents : public Component, public IPointerReceiver {
public:
    Event<const PointerState&, bool> Hovered, Pressed;
    Event<const PointerState&> Clicked, DoubleClicked, DragStarted, DragEnded;
    Event<const PointerState&, Vector2> Dragged;

    void OnHover(const PointerState& pointer, bool over) override { Raise(Hovered, pointer, over); }
    void OnPress(const PointerState& pointer, bool down) override { Raise(Pressed, pointer, down); }
    void OnClick(const PointerState& pointer) override { Raise(Clicked, pointer); }
    void OnDoubleClick(const PointerState& pointer) override { Raise(DoubleClicked, pointer); }
    void OnDragStart(const PointerState& pointer) override { Raise(DragStarted, pointer); }
    void OnDrag(const PointerState& pointer, Vector2 movement) override { Raise(Dragged, pointer, movement); }
    void OnDragEnd(const PointerState& pointer) override { Raise(DragEnded, pointer); }

private:
    template <class Event, class... Arguments>
    void Raise(const Event& event, const Arguments&... arguments) {
        if (event.Empty()) PassOn();
        event(arguments...);
    }
};

}  // namespace Engine
