/*
 * Moves content behind a window by one offset, which drags, the wheel, scroll bars and code all
 * change through MoveTo. The layout first gives the bars their edges and the content the rest;
 * PlaceContent then puts the content where the offset says and brings the bars in line. OnFrame
 * picks one source of movement per frame: a drag gathers momentum, a held finger stops everything,
 * a target pulls like a spring, and otherwise the momentum runs out.
 */
#include "engine/widgets/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/base/Contains.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"

namespace Engine {

namespace {

constexpr float Friction = 4;          // Per second: after half a second an eighth of the momentum is left.
constexpr float FrictionOutside = 25;  // Beyond the ends.
constexpr float UnitsPerNotch = 160;   // Of the mouse wheel.

bool IsBar(const Widget& item) { return dynamic_cast<const ScrollBar*>(&item) != nullptr; }

}  // namespace

// --- Content and ends

Rectangle ScrollView::AreaOf(const SceneObject& item) const {
    const Widget& widget = Need(item.Get<Widget>());
    // Brought from the world into this view's space, the one in which the window's rectangle is
    // given too.
    const Bounds bounds = widget.WorldBounds().Transformed(Host().ToWorld().Inverse());
    return {bounds.Low().x, bounds.Low().y, bounds.size.x, bounds.size.y};
}

Vector2 ScrollView::Farthest() const {
    // Content 1000 high in a window of 400 can go 600 down; content that fits gives 0.
    return {std::max(0.0F, contentSize.x - view.width), std::max(0.0F, contentSize.y - view.height)};
}

Vector2 ScrollView::Inside(Vector2 value) const {
    const Vector2 end = Farthest();
    return {std::clamp(value.x, 0.0F, end.x), std::clamp(value.y, 0.0F, end.y)};
}

// Half a unit of tolerance keeps rounding from counting as outside. Without StaysInside nothing is
// outside.
bool ScrollView::IsOutside(Vector2 value) const { return StaysInside && (value - Inside(value)).Length() > 0.5F; }

bool ScrollView::Scrolls(Direction direction) const {
    // Two yes-or-no answers are compared: a vertical view asked for the vertical direction has
    // false on both sides, which makes it true.
    return Axes == ScrollAxes::Both || (Axes == ScrollAxes::Horizontal) == (direction == Direction::Horizontal);
}

Vector2 ScrollView::AlongAxes(Vector2 way) const {
    return {Scrolls(Direction::Horizontal) ? way.x : 0, Scrolls(Direction::Vertical) ? way.y : 0};
}

bool ScrollView::CanMove() const { return !StaysInside || Farthest().Length() > 0.5F; }

// --- Layout

Vector2 ScrollView::Measure(float availableWidth) const {
    const float room = availableWidth - Padding.Across();
    Vector2 inside, beside;
    // Bars come first, since the breadth of a vertical one is taken from the room that the content
    // is measured with.
    for (const Widget* item : Items()) {
        const auto* bar = dynamic_cast<const ScrollBar*>(item);
        if (!bar) continue;
        const Vector2 wanted = OuterSize(*bar, room);
        bar->Along == Direction::Vertical ? beside.x = wanted.x : beside.y = wanted.y;
    }
    for (const Widget* item : Items()) {
        if (IsBar(*item)) continue;
        const Vector2 wanted = OuterSize(*item, Scrolls(Direction::Horizontal) ? Unlimited : room - beside.x);
        inside = {std::max(inside.x, wanted.x), std::max(inside.y, wanted.y)};
    }
    return WithPadding(inside + beside);
}

void ScrollView::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    // Starts as the whole area; ArrangeBar cuts the bars off, so they must be done before anything
    // is placed in it.
    view = area;
    content = nullptr;
    for (Widget* item : items) {
        if (IsBar(*item)) ArrangeBar(static_cast<ScrollBar&>(*item), area);
    }
    for (Widget* item : items) {
        if (IsBar(*item)) continue;
        if (content) Place(*item, view);  // Like the text that an empty list shows.
        if (!content) content = &item->Host();
    }
    if (!content) return;
    const bool across = Scrolls(Direction::Horizontal), down = Scrolls(Direction::Vertical);
    const Vector2 wanted = OuterSize(*content->Get<Widget>(), across ? Unlimited : view.width);
    // At least as large as the window, so short content fills it and starts at its top.
    contentSize = {across ? std::max(wanted.x, view.width) : view.width,
                   down ? std::max(wanted.y, view.height) : view.height};
    // A drag or a spring may be beyond the ends right now; clamping then would make the content
    // jump.
    if (StaysInside && !dragged && !target) offset = Inside(offset);
    PlaceContent();
}

void ScrollView::ArrangeBar(ScrollBar& bar, Rectangle area) {
    const Vector2 wanted = OuterSize(bar, area.width);
    if (bar.Along == Direction::Vertical) {
        Place(bar, {area.Right() - wanted.x, area.y, wanted.x, area.height});
        view.width -= wanted.x;
    } else {
        Place(bar, {area.x, area.y, area.width, wanted.y});
        // Y points up, so a bar at the bottom lifts the lower edge of the window.
        view.y += wanted.y;
        view.height -= wanted.y;
    }
    // Every layout comes through here, but a bar must be connected only once.
    if (Contains(bars, Ref<ScrollBar>(&bar))) return;
    bars.emplace_back(&bar);
    bar.Changed.Connect(this, [this, &bar](float) { FollowBar(bar); });
}

void ScrollView::PlaceContent() {
    if (!content) return;
    // With a window from 0 to 400 and content 1000 high, offset 0 puts its lower edge at -600 and
    // its top at 400; offset 600 lifts the lower edge to 0.
    const Rectangle place{view.x - offset.x, view.Top() + offset.y - contentSize.y, contentSize.x, contentSize.y};
    Place(*content->Get<Widget>(), place);
    UpdateScrollBars();
}

// --- Scroll bars

void ScrollView::UpdateScrollBars() {
    const Vector2 end = Farthest();
    // Setting a bar's value raises Changed, which leads to FollowBar. Unchecked, that would call
    // SetOffset and so end the momentum or spring that is moving the content.
    updatingBars = true;
    for (const Ref<ScrollBar>& bar : bars) {
        if (!bar) continue;
        const bool across = bar->Along == Direction::Horizontal;
        const float way = across ? end.x : end.y;
        const float room = across ? view.width : view.height;
        // The visible share: a window of 400 with 600 left to go gives 0.4. When nothing can move
        // it is 1.
        bar->SetPart(way > 0.5F ? room / (room + way) : 1);
        bar->SetValue(way > 0.5F ? (across ? offset.x : offset.y) / way : 0);
    }
    updatingBars = false;
}

void ScrollView::FollowBar(const ScrollBar& bar) {
    if (updatingBars) return;
    const Vector2 wanted = Farthest() * bar.Value();
    SetOffset(bar.Along == Direction::Horizontal ? Vector2{wanted.x, offset.y} : Vector2{offset.x, wanted.y});
}

// --- Moving by code

void ScrollView::MoveTo(Vector2 value) {
    if (offset == value) return;
    offset = value;
    PlaceContent();
    Moved();
}

void ScrollView::SetOffset(Vector2 value) {
    // Both are dropped first, or the next frame would carry the content away from the new place.
    momentum = {};
    target.reset();
    MoveTo(StaysInside ? Inside(value) : value);
}

void ScrollView::ScrollTo(Vector2 value) {
    momentum = {};
    target = StaysInside ? Inside(value) : value;
}

void ScrollView::ScrollTo(const SceneObject& item) {
    const Rectangle area = AreaOf(item);
    const auto missing = [](float low, float high, float from, float to) {
        // An item before the start needs a negative way. One beyond the end moves just far enough,
        // but never past its own start: in a window from 0 to 400, an item from 350 to 450 gives
        // 50, and one from 100 to 700 gives 100 instead of 300.
        return low < from ? low - from : std::max(0.0F, std::min(high - to, low - from));
    };
    ScrollTo(offset + AlongAxes({missing(area.x, area.Right(), view.x, view.Right()),
                                 missing(-area.Top(), -area.y, -view.Top(), -view.y)}));
}

Vector2 ScrollView::OffsetToCenter(const SceneObject& item) const {
    const Vector2 way = AreaOf(item).Center() - view.Center();
    return offset + AlongAxes({way.x, -way.y});
}

void ScrollView::Scroll(float wheel) {
    const float way = -wheel * UnitsPerNotch;
    // Adds to where it is already going, so quick notches add up: two of -1 from offset 0 aim at
    // 320, if the content is that long.
    ScrollTo(target.value_or(offset) + (Axes == ScrollAxes::Horizontal ? Vector2{way, 0} : Vector2{0, way}));
}

// --- Moving by pointers

void ScrollView::OnDragStart(const PointerState& pointer) {
    const Vector2 way = pointer.Position - pointer.Pressed;
    const bool mostlyAcross = std::abs(way.x) > std::abs(way.y);
    dragged = CanMove() && Scrolls(mostlyAcross ? Direction::Horizontal : Direction::Vertical);
    if (!dragged) PassOn();  // A list inside a list leaves the other direction to it.
}

void ScrollView::OnDrag(const PointerState& pointer, Vector2 movement) {
    if (!dragged) return PassOn();
    // Both ends of the way are converted, as the pointer moves in pixels of the screen and the
    // offset counts units of this view.
    const Vector2 before = Interface::PointOn(Host(), pointer.Position - movement);
    const Vector2 way = Interface::PointOn(Host(), pointer.Position) - before;
    Vector2 step = AlongAxes({-way.x, way.y});
    // Taken before the halving below, so the momentum follows the full speed of the finger.
    draggedNow += step;
    if (IsOutside(offset + Vector2{step.x, 0})) step.x /= 2;  // Beyond the ends it follows with half of the way.
    if (IsOutside(offset + Vector2{0, step.y})) step.y /= 2;
    MoveTo(offset + step);
}

void ScrollView::OnDragEnd(const PointerState&) {
    if (!dragged) return PassOn();
    dragged = false;
}

void ScrollView::OnScroll(const PointerState&, float wheel) { CanMove() ? Scroll(wheel) : PassOn(); }

bool ScrollView::IsHeld() const {
    const Input* input = Input::Current();
    return input && std::ranges::any_of(input->Pointers(), [this](const PointerState& pointer) {
               return pointer.Down && pointer.Target && pointer.Target->IsBelow(content.Get());
           });
}

// --- Moving by itself

void ScrollView::OnFrame(float) {
    const float seconds = InScene().GetTasks().GetClock().RealFrameTime();
    // The drag branch divides by it.
    if (seconds <= 0) return;
    if (dragged) {
        // Smoothed over several frames: at 60 per second each takes over about 28 percent of the
        // new speed. A finger that rests before it lets go thus loses its momentum.
        momentum = momentum + (draggedNow * (1 / seconds) - momentum) * (1 - std::exp(-20 * seconds));
    } else if (IsHeld()) {
        momentum = {};
        target.reset();
    } else if (target) {
        SpringTo(*target, seconds);
    } else {
        Coast(seconds);
    }
    draggedNow = {};
}

void ScrollView::SpringTo(Vector2 end, float seconds) {
    const Vector2 way = end - offset;
    // The share of the way depends on the time passed, so the pace is the same at any frame rate.
    if (way.Length() > 0.5F) return MoveTo(offset + way * (1 - std::exp(-SpringStrength * seconds)));
    // Cleared before the events, so that a listener to Finished can start another ScrollTo.
    target.reset();
    MoveTo(end);
    Finished();
}

void ScrollView::Coast(float seconds) {
    const bool outside = IsOutside(offset);
    const float slowing = outside ? FrictionOutside : Friction;
    const float left = std::exp(-slowing * seconds);
    // The exact way under exponential slowing during this frame. A momentum of 1000 with friction
    // 4 carries about 250 units in all.
    if (momentum.Length() > 5) MoveTo(offset + momentum * ((1 - left) / slowing));
    momentum = momentum.Length() > 5 ? momentum * left : Vector2{};
    // ScrollTo brings the target inside the ends, so this springs back to the nearest one.
    if (outside && momentum.Length() < 100) ScrollTo(offset);
}

void ScrollView::OnCreated() {
    HitBox = true;
    Clip = true;
}

void ScrollView::OnDisabled() {
    Panel::OnDisabled();
    // If the end of the drag never arrives, OnFrame would stay in its drag branch after enabling.
    dragged = false;
    momentum = {};
    target.reset();
}

void ScrollView::ListAttributes(Attributes& has) {
    Panel::ListAttributes(has);
    has("direction", Axes)("staysInside", StaysInside);
}

}  // namespace Engine
