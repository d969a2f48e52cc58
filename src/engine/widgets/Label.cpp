/*
 * Shows a text in the room that it is given, and follows the language when the text came from a
 * key. Setters that change the text or its look set layoutSize to a size that no label has, and
 * the next Draw lays the text out anew. Measure makes layouts of its own and leaves that one
 * alone.
 */
#include "engine/widgets/Label.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/widgets/Attributes.h"

namespace Engine {

static constexpr float Rounding = 0.5F;  // Of a layout: it must not break a line, neither measured nor drawn.

void Label::SetText(const std::string& value) {
    key.clear();
    if (text == value) return;
    text = value;
    layoutSize = {-1, -1};
    MarkChanged();
}

void Label::SetKey(const std::string& value) {
    SetText(Localize(value));
    // After SetText, because that clears the key.
    key = value;
}

void Label::SetStyle(TextStyle value) {
    style = std::move(value);
    layoutSize = {-1, -1};
    MarkChanged();
}

void Label::SetInk(Color value) {
    if (style.Ink == value) return;
    style.Ink = value;
    // No MarkChanged: a colour takes no room, but the layout has to be made again with it.
    layoutSize = {-1, -1};
}

void Label::OnCreated() {
    const auto translate = [this] {
        // A copy, since SetText clears the key: a reference to it would be empty by the time
        // SetKey stores it again.
        if (!key.empty()) SetKey(std::string(key));
    };
    translate();  // The texts may have come since it was built.
    Services().LanguageChanged.Connect(this, translate);
}

float Label::WidthOf(const std::string& other) const { return TextLayout(other, style).Size().x; }

Vector2 Label::Measure(float availableWidth) const {
    if (text.empty()) return {0, TextLayout(" ", style).Size().y};  // An empty line keeps its place.
    const bool unlimited = OneLine || availableWidth >= Unlimited;
    const Vector2 room{unlimited ? TextLayout::Unlimited : availableWidth + Rounding,
                       OneLine ? TextLayout::Unlimited : Hints.MaxHeight.value_or(TextLayout::Unlimited)};
    const Vector2 size = TextLayout(text, style, room).Size();  // Smaller letters may need fewer lines.
    return {std::ceil(size.x), std::ceil(size.y)};
}

void Label::Draw(Canvas& canvas) const {
    const Rectangle room = LocalArea();
    if (layoutSize != Size()) {
        const float height = OneLine ? std::min(room.height, TextLayout(" ", style).Size().y) : room.height;
        layout = TextLayout(text, style, {room.width + Rounding, height + Rounding});
        layoutSize = Size();
    }
    // Centred in height: a text 40 high in a room of 60 starts 10 below the top.
    layout.Draw(canvas, Host().ToWorld(), {room.x, room.Top() - (room.height - layout.Size().y) / 2}, Tint);
}

void ListTextStyle(Attributes& has, TextStyle& style) {
    has("size", style.Size)("color", style.Ink)("textAlign", style.Align);
    has("effect", style.Effect)("effectColor", style.EffectInk)("effectSize", style.EffectSize);
    has("letterSpacing", style.LetterSpacing)("lineSpacing", style.LineSpacing)("font", style.Face);
}

void Label::ListAttributes(Attributes& has) {
    Widget::ListAttributes(has);
    ListTextStyle(has, style);
    has("fit", style.Fit)("markup", style.Markup)("oneLine", OneLine);
    // Taken as a key, so that the text is translated now and when the language changes.
    has.Setter("text", [this](const std::string& value) { SetKey(value); });
}

}  // namespace Engine
