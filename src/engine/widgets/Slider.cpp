/*
 * Maps a pointer to a share from 0 to 1 and that share back to the place of the thumb. ShareAt and
 * ThumbArea are each other's reverse and must change together. Pressing and dragging both end in
 * SetValue, which clamps, rounds to steps and raises Changed; a scroll bar only has a thumb of
 * another size.
 */
#include "engine/widgets/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/SceneObject.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"

namespace Engine {

void Slider::SetValue(float newValue) {
    newValue = std::clamp(newValue, 0.0F, 1.0F);
    // Five steps lie a quarter apart: 0.6 becomes 2.4, is rounded to 2 and gives 0.5. One step
    // would divide by zero.
    if (Steps > 1) newValue = std::round(newValue * static_cast<float>(Steps - 1)) / static_cast<float>(Steps - 1);
    if (value == newValue) return;
    value = newValue;
    Changed(value);
}

// --- Pointer

float Slider::ShareAt(Vector2 screen) const {
    const Rectangle area = LocalArea();
    const Vector2 thumb = ThumbSize();
    const Vector2 point = Interface::PointOn(Host(), screen);
    const bool across = Along == Direction::Horizontal;
    // The thumb's centre can't reach the edges: with a width of 240 and a thumb of 40 it runs from
    // 20 to 220, so a point at 120 gives 0.5. Vertical sliders count from the top.
    const float room = across ? area.width - thumb.x : area.height - thumb.y;
    const float way = across ? point.x - area.x - thumb.x / 2 : area.Top() - point.y - thumb.y / 2;
    return room > 0 ? way / room : 0;
}

void Slider::OnPress(const PointerState& pointer, bool down) {
    if (!down) return;
    const bool onThumb = ThumbArea().Contains(Interface::PointOn(Host(), pointer.Position));
    // Holding the thumb beside its centre must not make it jump: gripped at 0.55 with value 0.5,
    // it keeps 0.05 of distance. A press elsewhere brings the centre to the pointer.
    grip = onThumb ? ShareAt(pointer.Position) - value : 0;
    SetValue(ShareAt(pointer.Position) - grip);
}

void Slider::OnDrag(const PointerState& pointer, Vector2) { SetValue(ShareAt(pointer.Position) - grip); }

// --- Looks

Vector2 Slider::ThumbSize() const { return Thumb ? NaturalSize(*Thumb) : Vector2{}; }

Rectangle Slider::ThumbArea() const {
    const Rectangle area = LocalArea();
    const Vector2 thumb = ThumbSize();
    if (Along == Direction::Horizontal) {
        return {area.x + (area.width - thumb.x) * value, area.Center().y - thumb.y / 2, thumb.x, thumb.y};
    }
    return {area.Center().x - thumb.x / 2, area.Top() - thumb.y - (area.height - thumb.y) * value, thumb.x, thumb.y};
}

Vector2 Slider::Measure(float availableWidth) const {
    const Vector2 thumb = ThumbSize();
    const Vector2 track = Track ? NaturalSize(*Track) : Vector2{};
    if (Along == Direction::Horizontal) return {std::min(availableWidth, 240.0F), std::max(thumb.y, track.y)};
    return {std::max(thumb.x, track.x), 0};
}

void Slider::Draw(Canvas& canvas) const {
    Rectangle track = LocalArea();
    if (Track && Along == Direction::Horizontal) {
        const float height = std::min(track.height, NaturalSize(*Track).y);
        track = {track.x, track.Center().y - height / 2, track.width, height};
    }
    const Rectangle thumb = ThumbArea();
    if (Track) DrawInto(canvas, *this, track, *Track, Tint);
    // The filling ends at the thumb's centre, so the thumb covers its edge.
    if (Fill && value > 0)
        DrawInto(canvas, *this, {track.x, track.y, thumb.Center().x - track.x, track.height}, *Fill, Tint);
    if (Thumb) DrawInto(canvas, *this, thumb, *Thumb, Tint);
}

void Slider::ListAttributes(Attributes& has) {
    Widget::ListAttributes(has);
    has("value", value)("steps", Steps)("direction", Along)("change", Changed);
    has("sprite", Track)("fill", Fill)("thumb", Thumb);
}

// --- ScrollBar

Vector2 ScrollBar::ThumbSize() const {
    static constexpr float Smallest = 48;  // Still easy to hold.
    // In a bar of 400, a part of 0.4 gives 160 and one of 0.05 gives 48 instead of 20. A bar
    // shorter than 48 limits the thumb to its own length.
    const auto length = [this](float whole) { return std::min(whole, std::max(whole * part, Smallest)); };
    if (Along == Direction::Horizontal) return {length(Width()), Height()};
    return {Width(), length(Height())};
}

void ScrollBar::Draw(Canvas& canvas) const {
    // At 1 everything is visible, so there is nothing to scroll and the bar hides.
    if (part < 1) Slider::Draw(canvas);
}

}  // namespace Engine
