#pragma once

#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/widgets/Pointer.h"

namespace Engine {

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
    F1,
    F2,
    F3,
    F4,
    F5,
    F12,
    Other
};

// Collects what the window system or a test reports between two frames, and hands it out at the beginning of a frame.
class Input {
public:
    // Reported by the window system and by tests; positions in pixels from the lower left.
    void Press(Vector2 position, int pointer = 0);
    void Move(Vector2 position, int pointer = 0);
    void Release(Vector2 position, int pointer = 0);
    void Scroll(Vector2 position, float wheel);
    void KeyDown(Key key);
    void KeyUp(Key key);
    void Type(std::string text);

    void BeginFrame();  // Finds the receivers and calls them.

    // What the current frame knows.
    bool PressedNow(Key key) const;  // Went down in this frame.
    bool ReleasedNow(Key key) const;
    bool AnythingPressedNow() const;                                        // Any key or pointer.
    const std::vector<PointerState>& Pointers() const { return pointers; }  // Those that are down, and the mouse.
    const PointerState& Main() const;  // The first finger or the mouse, at any time.
    float Wheel() const { return wheel; }
    bool OverInterface(Vector2 position) const;

    // Gets what hits no widget: the park.
    void SetFallThrough(Component* receiver);
    // Hands a running drag to another object: a card that is dragged out of its bar becomes the park's.
    void RedirectDrag(int pointer, Component* receiver);
    // The text input that keys go to, or null.
    Ref<Component> Focus;

private:
    std::vector<PointerState> pointers;
    float wheel = 0;
};

}  // namespace Engine
