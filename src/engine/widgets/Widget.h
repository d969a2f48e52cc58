#pragma once

#include <optional>
#include <vector>

#include "engine/base/Event.h"
#include "engine/draw/Drawable.h"

namespace Engine {

class Attributes;

// The point of a widget that lies on the origin of its scene object.
enum class Pivot : unsigned char { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
Vector2 PivotOffset(Pivot pivot);  // Share of the size from the lower left: Center is (0.5, 0.5).

enum class Align : unsigned char { Start, Center, End, Fill };  // Start is left or top.

struct Alignment {
    std::optional<Align> Horizontal, Vertical;
};

struct Edges {
    float Left = 0, Top = 0, Right = 0, Bottom = 0;

    float Across() const { return Left + Right; }
    float Down() const { return Top + Bottom; }
    Rectangle Inside(Rectangle area) const;
};

// What a widget tells the container around it. Whoever changes them later calls MarkChanged.
struct LayoutHints {
    std::optional<float> Width, Height;  // Fixed; otherwise what the content needs.
    std::optional<float> MinWidth, MinHeight, MaxWidth, MaxHeight;
    std::optional<float> Aspect;                // Width to height, where one of them is free.
    float Grow = 0;                             // Share of the room that the others leave in a row or column.
    std::optional<Align> Horizontal, Vertical;  // In the room that the container gives; filled otherwise.
    Edges Margin;
    bool Floating = false;  // The container neither measures nor places it: it takes the size that it prefers.
};

// A rectangle of the interface, in interface units: the screen is 1080 high, y goes up. Containers place their widgets;
// where none rules, a widget stays where it is put and takes the size that its hints and content ask for.
//
// Layout runs once at the end of a frame in which something has changed, in two steps: Measure asks for the size that
// the content needs, Arrange hands out the place. Containers override both; leaves override Measure only.
class Widget : public Drawable {
public:
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    Vector2 Size() const { return size; }
    void SetSize(Vector2 value);  // Fixes width and height.
    void SetPivot(Pivot value);
    Rectangle LocalArea() const;  // Around the pivot: lower left corner and size.

    bool Shown() const;  // Its object's own flag.
    void SetShown(bool value);
    Color Tint{1, 1, 1, 1};  // Its own colours; the alpha also fades everything below it.
    float Alpha() const { return Tint.alpha; }
    void SetAlpha(float value) { Tint.alpha = value; }
    virtual std::optional<Rectangle> ClipArea() const { return {}; }  // Cuts off what is below it, in its own space.
    virtual bool IsScene() const { return false; }  // Sorting orders below it count only among each other.

    // Whether it takes the pointer. Buttons and inputs do, pictures and texts let it through.
    bool HitBox = false;
    bool RoundHitBox = false;  // For what the park lies around: a finger beside it means that.
    virtual bool Hit(Vector3 world) const;

    LayoutHints Hints;
    void MarkChanged();  // Its content needs another size: lay out again, at the end of this frame.
    // With the hints, without the margin; kept until the next change.
    Vector2 PreferredSize(float availableWidth = Unlimited) const;
    // Takes the place that the container gives: a rectangle in the space of the parent object.
    void Arrange(Rectangle area);
    // Lays out what has changed in the whole tree around it, for code that needs the sizes at once.
    void LayoutNow();
    // Whether it gives way first where a row or column has too little room: texts do, pictures would look odd.
    virtual bool Yields() const { return false; }
    // Lays out everything that has changed: the application calls it after the late steps of a frame.
    static void LayOutChanged();
    static constexpr float Unlimited = 1e6F;

    // Lists what a layout may set, as attribute names and members. Subclasses call the base first.
    virtual void ListAttributes(Attributes& has);

    Bounds WorldBounds() const override;
    void Draw(Canvas&) const override {}  // A plain widget is a place only.

    void OnEnabled() override;
    void OnDisabled() override;
    void OnMoved(SceneObject& oldParent) override;

protected:
    virtual Vector2 Measure(float /*availableWidth*/) const { return {}; }
    virtual void ArrangeChildren();                 // Only containers place them: elsewhere they keep their places.
    static void TakePreferredSize(Widget& widget);  // For what no container places.
    Widget* Around() const;                         // The widget on the parent object, or null.

private:
    struct Measured {
        float width;
        Vector2 size;
    };
    Vector2 MeasureWithHints(float availableWidth) const;
    void Announce();

    Vector2 size;
    Pivot pivot = Pivot::Center;
    bool changed = true;                     // Since the last layout, itself or anything below.
    mutable std::vector<Measured> measured;  // Containers ask for a few widths before they decide.
};

}  // namespace Engine
