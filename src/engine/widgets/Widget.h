#pragma once

#include <array>
#include <optional>

#include "engine/base/Event.h"
#include "engine/draw/Drawable.h"

namespace Engine {

// The point of a widget that lies on the origin of its scene object.
enum class Pivot : unsigned char { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
Vector2 PivotOffset(Pivot pivot);  // Share of the size from the lower left: Center is (0.5, 0.5).

enum class Align : unsigned char { Start, Center, End, Fill };

// What a widget tells the container around it.
struct LayoutHints {
    std::optional<float> Width, Height;  // Fixed; otherwise what the content needs.
    std::optional<float> MinWidth, MinHeight, MaxWidth, MaxHeight;
    float Grow = 0;                             // Share of the room that is left over in a row or column.
    std::optional<Align> Horizontal, Vertical;  // Instead of what the container does with all its children.
    std::array<float, 4> Margin{};              // Left, top, right, bottom.
    bool Floating = false;                      // The container neither measures nor places it.
};

// A rectangle of the interface, in interface units: the screen is 1080 high, y goes up. The size is set by the layout,
// or by hand where none rules.
//
// Layout runs once at the end of a frame in which something has changed, in two steps: Measure asks for the size that
// the content needs, Arrange hands out the place. Containers override both; leaves override Measure only.
class Widget : public Drawable {
public:
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    Vector2 Size() const { return size; }
    void SetSize(Vector2 value);
    Pivot GetPivot() const { return pivot; }
    void SetPivot(Pivot value);
    Rectangle LocalArea() const;                  // Around the pivot, lower left corner and size.
    std::array<Vector3, 4> WorldCorners() const;  // Lower left, upper left, upper right, lower right.

    Color Tint{1, 1, 1, 1};
    float Alpha() const { return Tint.alpha; }
    void SetAlpha(float value) { Tint.alpha = value; }
    int Depth = 0;  // Above siblings that come later in the hierarchy. Rarely needed.

    // Whether it takes the pointer. Buttons and inputs do, pictures and texts let it through.
    bool HitBox = false;
    std::optional<Rectangle> HitArea;  // Instead of the whole widget, in its own space.

    LayoutHints Hints;
    void MarkChanged();  // Its content needs another size: lay out again, at the end of this frame.
    Vector2 PreferredSize(
        float availableWidth) const;  // With the hints, without the margin; kept until the next change.
    // Takes the place that the container gives: a rectangle in the space of the parent object.
    void Arrange(Rectangle area);
    // Lays out this widget and everything below it now, for code that needs the sizes at once.
    void LayoutNow();

    Bounds WorldBounds() const override;
    void Draw(Canvas&) const override {}  // A plain widget is a place only.

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    virtual Vector2 Measure(float /*availableWidth*/) const { return {}; }
    virtual void ArrangeChildren() {}

private:
    Vector2 size;
    Pivot pivot = Pivot::Center;
    mutable std::optional<Vector2> preferred;
    mutable float preferredFor = 0;
    bool changed = true;
};

}  // namespace Engine
