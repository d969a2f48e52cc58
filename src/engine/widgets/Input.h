#pragma once

#include <cmath>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/data/EnumNames.h"
#include "engine/widgets/Pointer.h"

namespace Engine {

class Clock;

enum class Key : unsigned short {
    Escape,
    Return,
    Backspace,
    Delete,
    Tab,
    Space,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Shift,
    Control,
    A,
    C,
    D,
    S,
    V,
    W,
    X,
    Z,
    F1,
    F2,
    F3,
    F4,
    F5,
    F12,
    Other
};
ENUM_NAMES(Key, Escape, Return, Backspace, Delete, Tab, Space, Left, Right, Up, Down, Home, End, Shift, Control, A, C,
           D, S, V, W, X, Z, F1, F2, F3, F4, F5, F12)

// Implemented by what can be typed into: the one that has the focus gets the keys.
class IKeyReceiver {
public:
    virtual ~IKeyReceiver() = default;
    virtual void OnFocus(bool focused) = 0;
    virtual void OnKey(Key key) = 0;  // Goes down, or is repeated because it is held.
    virtual void OnText(const std::string& text) = 0;
};

// Collects what the window system or a test reports between two frames, and hands it out at the beginning of a frame.
class Input {
public:
    // The topmost object with a hit box at a point of the screen, or null.
    using HitTest = std::function<SceneObject*(Vector2 position)>;
    Input(const Clock& clock, HitTest hitTest);
    Input(const Input&) = delete;
    ~Input();
    static Input* Current();  // The last one made; null when it is gone.

    float PixelsPerUnit = 1;      // Of the interface: the distance that makes a drag is the same on every screen.
    bool PointsUnpressed = true;  // A mouse does, a finger does not.

    // Reported by the window system and by tests; positions in pixels from the lower left, also off the screen.
    void Press(Vector2 position, int pointer = 0);
    void Move(Vector2 position, int pointer = 0);
    void Release(Vector2 position, int pointer = 0);
    void Scroll(Vector2 position, float wheel);
    void KeyDown(Key key);
    void KeyUp(Key key);
    void Type(std::string text);

    void BeginFrame();  // Finds the receivers and calls them.

    Event<Key> KeyPressed;               // Went down while nobody types.
    void ClickOn(SceneObject& control);  // As the main pointer does.

    // What the current frame knows.
    bool PressedNow(Key key) const { return pressedNow.contains(key); }  // Went down in this frame.
    bool TypedNow(Key key) const { return typedNow.contains(key); }      // Likewise, or is repeated because it is held.
    bool ReleasedNow(Key key) const { return releasedNow.contains(key); }
    bool Held(Key key) const { return held.contains(key); }
    bool AnythingPressedNow() const;            // Any key or pointer.
    double LastUse() const { return lastUse; }  // Likewise, and of drags and the wheel; on the real-time clock.
    static void NoteDeed();  // If a tap or key of this frame has done it: that was more than a look at something.
    double LastDeed() const { return lastDeed; }
    const std::vector<PointerState>& Pointers() const { return pointers; }  // The main one first, then further fingers.
    const PointerState& Main() const { return pointers.front(); }  // The first finger or the mouse, at any time.
    SceneObject* WidgetAt(Vector2 position) const { return hitTest(position); }

    // Gets what hits no widget: the park.
    void SetFallThrough(Component* receiver) { fallThrough = receiver; }
    // Hands a running drag to another object: a card that is dragged out of its bar becomes the park's. The new
    // receiver gets the movements and the end, the old one nothing more.
    void RedirectDrag(int pointer, Component* receiver);

    // For what goes away when it is clicked: the second half of a double click isn't meant for what lies behind it.
    void IgnoreSecondClick();
    // For what a long press has done already: its release is no click.
    void CancelClick(int pointer) { Pointer(pointer).Dragging = true; }

    IKeyReceiver* Focus() const { return focus.Get(); }
    void SetFocus(IKeyReceiver* receiver);  // Null: keys go to nobody.

private:
    struct Report {
        enum Kind { Press, Move, Release, Scroll, KeyDown, KeyUp, Text } kind;
        int pointer = 0;
        Vector2 position = {};
        float wheel = 0;
        Key key = Key::Other;
        std::string text = {};
    };
    struct Click {
        double time = -1;
        Vector2 position = {};
        Ref<SceneObject> target{};
    };

    void Handle(const Report& report);
    void HandlePress(PointerState& pointer);
    void HandleMove(PointerState& pointer, Vector2 position);
    void HandleRelease(PointerState& pointer);
    void HandleClick(PointerState& pointer);
    void HandleScroll(float amount);
    void HandleKey(Key key);
    void UpdateHovered(PointerState& pointer);
    // To the receivers on an object or on the nearest parent that wants it.
    static void Deliver(const Ref<SceneObject>& target, const std::function<void(IPointerReceiver&)>& call);
    static bool Offer(SceneObject& object, const std::function<void(IPointerReceiver&)>& call);
    SceneObject* ReceiverAt(Vector2 position) const;
    bool Near(Vector2 a, Vector2 b) const;
    bool FocusIsAt(const SceneObject* object) const;
    PointerState& Pointer(int id);

    const Clock& clock;
    HitTest hitTest;
    std::vector<Report> reports;
    std::vector<PointerState> pointers{PointerState{}};
    std::set<Key> pressedNow, typedNow, releasedNow, held;
    double lastUse = -HUGE_VAL;
    double lastDeed = -HUGE_VAL;
    Click lastClick;
    float secondClickIgnoredFor = 0;  // Seconds.
    Ref<Component> fallThrough;
    Ref<IKeyReceiver> focus;
};

}  // namespace Engine
