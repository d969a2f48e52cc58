/*
 * Shows a text that is being edited and turns keys, typed text and pointer positions into calls of
 * its TextEditing. Edit wraps such a call: it marks the layout as stale, restarts the blinking and
 * raises Changed when the text differs. Refresh rebuilds the layout when drawing or the pointer
 * needs it, then scrolls to the cursor. Positions count letters but the layout counts UTF-8 bytes,
 * so CaretAt and PositionAt convert between them.
 */
#include "engine/widgets/TextInput.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/data/Text.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/View.h"

namespace Engine {

class TextInput::Typed : public Widget {
public:
    void Draw(Canvas& canvas) const override { Need(Host().Parent()->Get<TextInput>()).DrawText(canvas, *this); }
};

// --- Value

std::string TextInput::Value() const { return Utf8(editing.Text()); }

// Moving the cursor makes the layout stale as well, because Refresh is also what scrolls to the
// cursor. Changed comes last, so handlers read the new text.
void TextInput::Edit(const std::function<void()>& change) {
    const std::u32string before = editing.Text();
    change();
    fresh = false;
    changedAt = InScene().GetTasks().GetClock().RealTime();
    if (editing.Text() != before) Changed(Value());
}

void TextInput::SetValue(const std::string& value) {
    if (Value() == value && !value.empty()) return;  // The cursor stays, too. An empty field has no past.
    Edit([&] { editing.SetText(CodePoints(value)); });
}

void TextInput::SetStyle(TextStyle value) {
    style = std::move(value);
    fresh = false;
    MarkChanged();
}

void TextInput::SetPlaceholder(const std::string& key) {
    placeholder = key;
    fresh = false;
}

// --- Focus and keys

void TextInput::SetFocused(bool value) {
    // Giving up a focus that it does not have would take it from another field, as
    // SetFocus(nullptr) names no owner. The flag itself follows in OnFocus.
    if (value == focused || (value && !usable)) return;
    if (Input* input = Input::Current()) input->SetFocus(value ? this : nullptr);
}

void TextInput::SetUsable(bool value) {
    usable = value;
    if (!usable) SetFocused(false);
}

void TextInput::OnFocus(bool value) {
    focused = value;
    fresh = false;
}

void TextInput::OnKey(Key key) {
    const Input& input = Need(Input::Current());
    if (key == Key::Return && !editing.Multiline) {
        if (input.PressedNow(key)) Submit();  // Once, however long it is held.
        return;
    }
    if (key == Key::Tab) return FocusNext(input.Held(Key::Shift));
    Edit([&] {
        if (key == Key::Return) return editing.Insert(U"\n");
        const float line = layout.LineHeight();
        const Vector2 caret = CaretAt(editing.Cursor());
        if (editing.Multiline && (key == Key::Up || key == Key::Down)) {
            // Aims at the middle of the row above or below; y grows upwards. With caret.y at -20
            // and rows of 20, the middle of its own row is -30, so Up looks at -10 and Down at
            // -50.
            const float row = caret.y - line / 2 + (key == Key::Up ? line : -line);
            return editing.MoveTo(PositionAt({caret.x, row}), input.Held(Key::Shift));
        }
        editing.HandleKey(key, input.Held(Key::Shift), input.Held(Key::Control));
    });
}

void TextInput::FocusNext(bool backwards) const {
    const View* view = Host().GetInParents<View>();
    if (!view) return;
    std::vector<TextInput*> fields = view->Host().GetAllBelow<TextInput>();
    std::erase_if(fields, [](const TextInput* field) { return !field->Usable(); });
    // In reverse, the next one is the previous: with fields A, B, C, going backwards from A looks
    // through C, B, A, reaches the end and wraps around to C.
    if (backwards) std::ranges::reverse(fields);
    const auto next = std::ranges::find(fields, this) + 1;
    (next == fields.end() ? fields.front() : *next)->SetFocused(true);
}

void TextInput::OnText(const std::string& typed) {
    Edit([&] { editing.Insert(CodePoints(typed)); });
}

// --- Pointer

void TextInput::OnPress(const PointerState& pointer, bool down) {
    if (!down || !usable) return;
    const bool isChosen = !focused;
    SetFocused(true);
    if (isChosen && editing.Digits) return Edit([this] { editing.SelectAll(); });  // Numbers are typed anew.
    MoveToPointer(pointer, false);
}

void TextInput::OnDoubleClick(const PointerState&) {
    editing.SelectWord();
    wordChosenAt = changedAt;
}

// A third one takes all.
void TextInput::OnClick(const PointerState&) {
    constexpr double Soon = 0.4;  // Seconds.
    // changedAt is the time of the latest edit, which a press counts as. A word chosen at 10.0 and
    // a press at 10.3 select everything; at 10.5 the click is passed on. The exchange forgets the
    // word, so it counts for one click only.
    changedAt - std::exchange(wordChosenAt, -1) <= Soon ? editing.SelectAll() : PassOn();
}

void TextInput::OnDrag(const PointerState& pointer, Vector2) {
    if (focused) MoveToPointer(pointer, true);
}

void TextInput::MoveToPointer(const PointerState& pointer, bool selecting) {
    const Rectangle room = Padding.Inside(LocalArea());
    // Corner and PositionAt read the layout and the scrolling, so both must be up to date first.
    Refresh({room.width, room.height});
    const size_t position = PositionAt(Interface::PointOn(Host(), pointer.Position) - Corner(room));
    Edit([&] { editing.MoveTo(position, selecting); });
}

// --- Layout of the text

std::u32string TextInput::Displayed() const {
    // One dot for each letter keeps positions the same as in the real text.
    return editing.Secret ? std::u32string(editing.Text().size(), U'•') : editing.Text();
}

void TextInput::Refresh(Vector2 room) const {
    if (fresh && freshFor == room) return;
    fresh = true;
    freshFor = room;
    const bool empty = editing.Text().empty();
    TextStyle shown = style;
    shown.Markup = false;  // Players may type what they like.
    if (empty) shown.Ink.alpha *= 0.5F;
    // A single line never wraps but scrolls sideways; several lines wrap at the width of the room.
    layout = TextLayout(empty ? Localize(placeholder) : Utf8(Displayed()), shown,
                        {editing.Multiline ? room.x : TextLayout::Unlimited, TextLayout::Unlimited});
    KeepCursorInside(room);
}

void TextInput::KeepCursorInside(Vector2 room) const {
    if (!focused) scrolled = {};
    if (!focused) return;
    const Vector2 caret = CaretAt(editing.Cursor());
    const auto follow = [](float offset, float low, float high, float space, float whole) {
        // Moves no further than needed: with a space of 100, a cursor from 150 to 153 turns offset
        // 0 into 53. The max keeps the bounds in order when the space is narrower than the cursor,
        // as clamp requires.
        offset = std::clamp(offset, high - space, std::max(low, high - space));
        return std::clamp(offset, 0.0F, std::max(0.0F, whole - space));
    };
    constexpr float CursorWidth = 3;
    scrolled = {follow(scrolled.x, caret.x, caret.x + CursorWidth, room.x, layout.Size().x + CursorWidth),
                follow(scrolled.y, -caret.y, layout.LineHeight() - caret.y, room.y, layout.Size().y)};
}

// Where the upper left of the text lies.
Vector2 TextInput::Corner(Rectangle room) const {
    const Vector2 left{std::max(0.0F, room.width - layout.Size().x), std::max(0.0F, room.height - layout.Size().y)};
    const float across = editing.Multiline                  ? 0
                         : style.Align == TextAlign::Center ? left.x / 2
                         : style.Align == TextAlign::Right  ? left.x
                                                            : 0;
    // y grows upwards, so scrolling down lifts the text. A single line is centred in the free
    // height, several start at the top.
    return {room.x + across - scrolled.x, room.Top() - (editing.Multiline ? 0 : left.y / 2) + scrolled.y};
}

// A hidden letter takes three bytes as a dot, so position 2 becomes offset 6.
Vector2 TextInput::CaretAt(size_t position) const { return layout.Caret(Utf8(Displayed().substr(0, position)).size()); }

size_t TextInput::PositionAt(Vector2 point) const {
    // The layout holds the placeholder then, whose offsets mean nothing for the text.
    if (editing.Text().empty()) return 0;
    return CodePoints(Utf8(Displayed()).substr(0, layout.OffsetAt(point))).size();
}

Vector2 TextInput::Measure(float availableWidth) const {
    const float line = TextLayout(" ", style).LineHeight();
    // Independent of what is typed, so Edit needs no new layout of the widgets around.
    return {std::min(availableWidth, 300.0F), Padding.Down() + line * (editing.Multiline ? 4 : 1)};
}

// --- Drawing

void TextInput::Draw(Canvas& canvas) const {
    const SpritePointer& shown = focused && focusedFrame ? focusedFrame : frame;
    if (shown) DrawInto(canvas, *this, LocalArea(), *shown, Look());
}

Color TextInput::Look() const { return usable ? Tint : Tint * Color{1, 1, 1, 0.5F}; }

void TextInput::DrawText(Canvas& canvas, const Widget& place) const {
    const Rectangle room = place.LocalArea();
    Refresh({room.width, room.height});
    const Vector2 corner = Corner(room);
    if (focused) DrawSelection(canvas, place, corner);
    layout.Draw(canvas, place.Host().ToWorld(), corner, Look());
    const double sinceChange = InScene().GetTasks().GetClock().RealTime() - changedAt;
    // Counted from the last change, the cursor shows in the first half of each second: at 2.3 it
    // is seen, at 2.7 it is not.
    if (!focused || std::fmod(sinceChange, 1.0) > 0.5) return;
    const Vector2 caret = corner + CaretAt(editing.Cursor());
    canvas.Quad(place.Host().ToWorld(), {caret.x, caret.y - layout.LineHeight(), 2.5F, layout.LineHeight()}, nullptr,
                {}, style.Ink);
}

void TextInput::DrawSelection(Canvas& canvas, const Widget& place, Vector2 corner) const {
    if (editing.SelectionStart() == editing.SelectionEnd()) return;
    const Color marked{0.36F, 0.66F, 0.94F, 0.45F};
    const float line = layout.LineHeight();
    const Vector2 start = CaretAt(editing.SelectionStart()), end = CaretAt(editing.SelectionEnd());
    // With rows of 20, a start at 0 and an end at -40 give 2, thus three strips: from the start to
    // the full width, one whole row, and up to the end.
    const long rows = std::lround((start.y - end.y) / line);
    for (long row = 0; row <= rows; ++row) {
        const float from = row == 0 ? start.x : 0;
        const float to = row == rows ? end.x : layout.Size().x;
        const float below = corner.y + start.y - line * static_cast<float>(row + 1);
        canvas.Quad(place.Host().ToWorld(), {corner.x + from, below, to - from, line}, nullptr, {}, marked);
    }
}

// --- Callbacks

void TextInput::OnCreated() {
    HitBox = Clip = true;
    Host().AddChild("Typed").Add<Typed>();
    // The placeholder is localized when the layout is built, so another language needs a new one.
    Services().LanguageChanged.Connect(this, [this] { fresh = false; });
}

void TextInput::OnEnabled() {
    Panel::OnEnabled();
    const Input* input = Input::Current();
    if (isAwaited && input && input->PointsUnpressed) SetFocused(true);
}

void TextInput::OnDisabled() {
    Panel::OnDisabled();
    SetFocused(false);
}

void TextInput::ListAttributes(Attributes& has) {
    Panel::ListAttributes(has);
    ListTextStyle(has, style);
    has("sprite", frame)("focusedSprite", focusedFrame)("password", editing.Secret)("multiline", editing.Multiline);
    has("digits", editing.Digits)("awaited", isAwaited);
    has("letters", editing.MaxLetters)("usable", usable)("change", Changed)("submit", Submitted);
    has.Setter("placeholder", [this](const std::string& key) { SetPlaceholder(key); });
    // Bypasses Edit, so a value that is set this way raises no Changed.
    has.Setter("value", [this](const std::string& value) { editing.SetText(CodePoints(value)); });
}

}  // namespace Engine
