#pragma once

#include "engine/draw/Text.h"
#include "engine/widgets/Containers.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/TextEditing.h"

namespace Engine {

// A field that the player types into: one line, or several.
class TextInput : public Panel, public IPointerReceiver, public IKeyReceiver {
public:
    Event<const std::string&> Changed;    // By typing or by code, but only when the value changes.
    Event<const std::string&> Submitted;  // With Return, or by Submit.

    std::string Value() const;
    void SetValue(const std::string& value);
    void Submit() { Submitted(Value()); }
    bool TakesReturn() const { return editing.Multiline || !Submitted.Empty(); }
    void AddFilter(TextEditing::Filter filter) { editing.Filters.push_back(std::move(filter)); }
    void SetStyle(TextStyle value);
    const std::string& Placeholder() const { return placeholder; }
    void SetPlaceholder(const std::string& key);  // Shown while it is empty: a localization key.

    bool Focused() const { return focused; }
    void SetFocused(bool value);
    bool Usable() const { return usable; }
    void SetUsable(bool value);

    void ListAttributes(Attributes& has) override;
    void Draw(Canvas& canvas) const override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPress(const PointerState& pointer, bool down) override;
    void OnDragStart(const PointerState&) override {}
    void OnDrag(const PointerState& pointer, Vector2 movement) override;
    void OnDragEnd(const PointerState&) override {}
    void OnClick(const PointerState& pointer) override;
    void OnDoubleClick(const PointerState& pointer) override;
    void OnFocus(bool value) override;
    void OnKey(Key key) override;
    void OnText(const std::string& typed) override;

protected:
    Vector2 Measure(float availableWidth) const override;

private:
    class Typed;  // Draws the text: as a child, so that it is cut off at the padding.

    void FocusNext(bool backwards) const;            // Another field of the same view.
    void Edit(const std::function<void()>& change);  // Raises Changed when the text is another one afterwards.
    std::u32string Displayed() const;
    void Refresh(Vector2 room) const;
    void KeepCursorInside(Vector2 room) const;
    Vector2 Corner(Rectangle room) const;
    Vector2 CaretAt(size_t position) const;
    size_t PositionAt(Vector2 point) const;  // In the space of the text.
    void MoveToPointer(const PointerState& pointer, bool selecting);
    Color Look() const;  // Paler while it can't be used.
    void DrawText(Canvas& canvas, const Widget& place) const;
    void DrawSelection(Canvas& canvas, const Widget& place, Vector2 corner) const;

    TextEditing editing;
    TextStyle style;
    std::string placeholder;
    SpritePointer frame, focusedFrame;
    bool usable = true;
    bool focused = false;
    bool isAwaited = false;  // It has the focus when it appears, unless that brings a keyboard over the screen.
    double changedAt = 0;    // The cursor blinks, but not while one types.
    double wordChosenAt = -1;

    mutable TextLayout layout;
    mutable Vector2 scrolled;  // To the right and down, so that the cursor can be seen.
    mutable bool fresh = false;
    mutable Vector2 freshFor;
};

}  // namespace Engine
