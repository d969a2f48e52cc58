#pragma once

#include <optional>
#include <string>

#include "engine/draw/Sprite.h"
#include "engine/widgets/Containers.h"
#include "engine/widgets/Pointer.h"

namespace Engine {

enum class Key : unsigned short;

// Takes clicks, and shows by its sprite what the pointer does with it. Its content is whatever lies in it.
class Button : public Stack, public IPointerReceiver {
public:
    Event<> Clicked;
    Event<> ClickedUnusable;  // While it can't be used: to tell why.
    Event<bool> Held;         // Pressed, or released.

    bool Usable() const { return usable; }
    void SetUsable(bool value);
    bool OutOfReach = false;  // It looks as if it couldn't be used: a click does nothing, or tells why.

    struct Looks {
        SpritePointer Normal, Hovered, Pressed, Unusable;  // A missing one is drawn as the normal one.
    };
    const Looks& GetLooks() const { return looks; }
    // "button_green" with "button_green_hover", "…_pressed" and "…_disabled", as far as they exist.
    void SetSpriteName(const std::string& name) { looks = FindLooks(name); }
    static Looks FindLooks(const std::string& name);

    float Sink = 0;        // How far the content goes down with a press.
    std::string Sound;     // Of a click.
    float ClickDelay = 0;  // Seconds after a click in which it takes no other: who taps twice doesn't buy twice.
    bool Repeats = false;  // While it is held, it clicks again and again: for what counts up and down.

    bool HitsContent = false;  // Over the park, a finger beside its pictures and texts means that.
    bool Hit(Vector3 world) const override;

    std::optional<Key> Shortcut;  // Clicks it too, if it is the only one in reach that has this key.
    bool InReach() const;         // Nothing covers it, such as what shields popups that have just come.

    void ListAttributes(Attributes& has) override;
    void Draw(Canvas& canvas) const override;
    bool Yields() const override { return false; }
    void OnCreated() override { HitBox = true; }
    void OnDisabled() override;

    void OnHover(const PointerState& pointer, bool over) override;
    void OnPress(const PointerState& pointer, bool down) override;
    void OnClick(const PointerState& pointer) override;

protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;
    virtual const Looks& CurrentLooks() const { return looks; }

private:
    void SetHeld(bool value);
    Task ClickWhileHeld(int pointer);

    Looks looks;
    bool usable = true;
    bool hovered = false;
    bool held = false;
    double nextClick = 0;  // On the clock of the game.
};

// On or off: a check box, a tab, an option of several. Toggles of one group switch each other off. Below it, objects
// named "On" show only while it is on, and those named "Off" only while it is not.
class Toggle : public Button {
public:
    Event<bool> Changed;  // Also by code, but only when the value changes.

    bool Value() const { return value; }
    void SetValue(bool newValue);
    int Group = 0;           // 0: on its own.
    bool MayBeNone = false;  // A click on the active one of a group switches it off.

    void ListAttributes(Attributes& has) override;
    void OnCreated() override;
    void OnClick(const PointerState& pointer) override;

protected:
    const Looks& CurrentLooks() const override { return value && looksOn.Normal ? looksOn : GetLooks(); }

private:
    void ShowParts();

    Looks looksOn;
    bool value = false;
};

}  // namespace Engine
