/*
 * Gives widgets their size and place. MarkChanged drops the remembered sizes and climbs through
 * the running widgets around to one that no other places, which is noted in ChangedRoots.
 * LayOutChanged later works through that list: sizes are asked for with PreferredSize and set by
 * Arrange or TakePreferredSize, which leave the children alone when there is neither a new size
 * nor a change. Remembered sizes hold only as long as a change of the hints or the content is
 * followed by MarkChanged.
 */
#include "engine/widgets/Widget.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Attributes.h"

namespace Engine {

namespace {

// Widgets that no other widget places and that have changed, or something below them.
std::vector<Ref<Widget>>& ChangedRoots() {
    static std::vector<Ref<Widget>> roots;
    return roots;
}

float Limit(float value, std::optional<float> low, std::optional<float> high) {
    // The low limit wins when the two contradict: 50 with high 40 and low 60 gives 60.
    return std::max(std::min(value, high.value_or(value)), low.value_or(0));
}

}  // namespace

Vector2 PivotOffset(Pivot pivot) {
    const int column = static_cast<int>(pivot) % 3;
    const int row = static_cast<int>(pivot) / 3;
    // Pivots are numbered row by row from the upper left: 5 is column 2 in row 1, thus {1, 0.5}.
    return {static_cast<float>(column) / 2, 1 - static_cast<float>(row) / 2};
}

Rectangle Edges::Inside(Rectangle area) const {
    return {area.x + Left, area.y + Bottom, std::max(0.0F, area.width - Across()),
            std::max(0.0F, area.height - Down())};
}

// --- Place

void Widget::SetSize(Vector2 value) {
    // size is compared too, because a layout may have given another one than the hints ask for.
    if (Hints.Width == value.x && Hints.Height == value.y && size == value) return;
    Hints.Width = value.x;
    Hints.Height = value.y;
    size = value;
    MarkChanged();
}

bool Widget::Shown() const { return Host().Active(); }
void Widget::SetShown(bool value) { Host().SetActive(value); }

void Widget::SetPivot(Pivot value) {
    if (pivot == value) return;
    pivot = value;
    MarkChanged();
}

Rectangle Widget::LocalArea() const {
    const Vector2 offset = PivotOffset(pivot);
    return {-offset.x * size.x, -offset.y * size.y, size.x, size.y};
}

Bounds Widget::WorldBounds() const {
    const Rectangle area = LocalArea();
    const Vector2 center = area.Center();
    return Bounds{{center.x, center.y, 0}, {area.width, area.height, 0}}.Transformed(Host().ToWorld());
}

// What is scaled to nothing is nowhere. Its inverse transform would lead every point to its middle.
bool Widget::Hit(Vector3 world) const {
    const Matrix& place = Host().ToWorld();
    if (!HitBox || Cross(place.right, place.up) == Vector3{}) return false;
    const Vector3 local = Host().WorldToLocal(world);
    const Rectangle area = LocalArea();
    if (!area.Contains({local.x, local.y})) return false;
    const Vector2 fromMiddle = Vector2{local.x, local.y} - area.Center();
    // Distances are shares of the width and height, which makes it an ellipse: in 200 by 100, {60,
    // 30} from the middle gives 0.42 and hits, {80, 40} gives 0.57 and misses.
    return !RoundHitBox || std::hypot(fromMiddle.x / area.width, fromMiddle.y / area.height) <= 0.5F;
}

// --- Layout

Widget* Widget::Around() const {
    const SceneObject* parent = Host().Parent();
    return parent ? parent->Get<Widget>() : nullptr;
}

void Widget::MarkChanged() {
    measured.clear();
    changed = true;
    if (Running()) Announce();
}

void Widget::Announce() {
    if (Widget* around = Around()) return around->MarkChanged();
    // Only the last entry is compared; an earlier duplicate does no harm, since LayOutChanged
    // skips a root whose changed is already cleared.
    if (ChangedRoots().empty() || !(ChangedRoots().back() == this)) ChangedRoots().emplace_back(this);
}

Vector2 Widget::PreferredSize(float availableWidth) const {
    // What fits into less than it was offered needs no more than that in a narrower room.
    for (const Measured& known : measured) {
        if (known.width == availableWidth) return known.size;
        // Measured for 300 with a width of 120, it has the same size for 200.
        if (known.width > availableWidth && known.size.x <= availableWidth) return known.size;
    }
    constexpr size_t Remembered = 4;
    if (measured.size() == Remembered) measured.erase(measured.begin());
    measured.push_back({availableWidth, MeasureWithHints(availableWidth)});
    return measured.back().size;
}

Vector2 Widget::MeasureWithHints(float availableWidth) const {
    // Two fixed hints win over the content and over Aspect.
    if (Hints.Width && Hints.Height) return {*Hints.Width, *Hints.Height};
    const auto width = [this](float value) {
        return Hints.Width.value_or(Limit(value, Hints.MinWidth, Hints.MaxWidth));
    };
    const auto height = [this](float value) {
        return Hints.Height.value_or(Limit(value, Hints.MinHeight, Hints.MaxHeight));
    };
    const Vector2 content = Measure(Hints.Width.value_or(std::min(availableWidth, Hints.MaxWidth.value_or(Unlimited))));
    const Vector2 wanted{width(content.x), height(content.y)};
    if (!Hints.Aspect) return wanted;
    // Aspect is width by height and comes after the limits: without a fixed height, a width of 200
    // at 2 gives a height of 100, whatever the content or MinHeight asked for.
    return Hints.Height ? Vector2{wanted.y * *Hints.Aspect, wanted.y} : Vector2{wanted.x, wanted.x / *Hints.Aspect};
}

void Widget::Arrange(Rectangle area) {
    const bool resized = size.x != area.width || size.y != area.height;
    size = {area.width, area.height};
    const Vector2 offset = PivotOffset(pivot);
    // Places the pivot, not the corner: x 10 and width 100 with a pivot in the middle lead to 60.
    Host().SetLocalPosition({area.x + offset.x * size.x, area.y + offset.y * size.y, Host().LocalPosition().z});
    // Children lie relative to this widget, so a mere move leaves them alone.
    if (!resized && !changed) return;
    // Cleared first, so that a change made while arranging is not lost.
    changed = false;
    ArrangeChildren();
}

void Widget::ArrangeChildren() {
    for (const SceneObject* child : Host().Children()) {
        Widget* widget = child->Get<Widget>();
        if (widget && widget->Running()) TakePreferredSize(*widget);
    }
}

void Widget::TakePreferredSize(Widget& widget) {
    const Vector2 wanted = widget.PreferredSize();
    if (wanted == widget.size && !widget.changed) return;
    widget.size = wanted;
    widget.changed = false;
    widget.ArrangeChildren();
}

void Widget::LayoutNow() {
    Widget* top = this;
    while (Widget* around = top->Around()) top = around;
    TakePreferredSize(*top);
}

void Widget::LayOutChanged() {
    // Handlers of finished layouts may ask for another one: a few rounds let them settle within the frame.
    for (int round = 0; round < 4 && !ChangedRoots().empty(); ++round) {
        // The list is taken out before the loop, as layouts may add to it; those entries wait for
        // the next round.
        for (const Ref<Widget>& root : std::exchange(ChangedRoots(), {})) {
            if (root && root->changed) Guard("Layout", [&] { root->LayoutNow(); });
        }
    }
}

// --- What layouts may set

void Widget::ListAttributes(Attributes& has) {
    has("width", Hints.Width)("height", Hints.Height)("aspect", Hints.Aspect)("grow", Hints.Grow);
    has("minWidth", Hints.MinWidth)("minHeight", Hints.MinHeight)("margin", Hints.Margin);
    has("maxWidth", Hints.MaxWidth)("maxHeight", Hints.MaxHeight)("floating", Hints.Floating);
    has("tint", Tint)("alpha", Tint.alpha)("depth", Depth)("hitBox", HitBox)("roundHitBox", RoundHitBox);
    has.Setter("align", [this](Alignment value) {
        Hints.Horizontal = value.Horizontal;
        Hints.Vertical = value.Vertical;
    });
    has.Setter("position", [this](Vector2 value) { Host().SetLocalPosition({value.x, value.y, 0}); });
    has.Setter("pivot", [this](Alignment value) {
        const int column = value.Horizontal ? static_cast<int>(*value.Horizontal) : 1;
        const int row = value.Vertical ? static_cast<int>(*value.Vertical) : 1;
        // A side that is not given means the middle: column 2 alone gives 1 * 3 + 2, pivot 5.
        pivot = static_cast<Pivot>(std::min(row, 2) * 3 + std::min(column, 2));
    });
}

// --- Callbacks

void Widget::OnEnabled() {
    Drawable::OnEnabled();
    MarkChanged();
}

void Widget::OnDisabled() {
    Drawable::OnDisabled();
    if (Widget* around = Around()) around->MarkChanged();
}

void Widget::OnMoved(SceneObject& oldParent) {
    if (Widget* old = oldParent.Get<Widget>()) old->MarkChanged();
    // Its own remembered sizes do not depend on the parent and stay; only the new surroundings are
    // told.
    if (Running()) Announce();
}

}  // namespace Engine
