#pragma once

#include "engine/data/EnumNames.h"
#include "engine/widgets/Widget.h"

namespace Engine {

constexpr float SpringStrength = 11;  // Per second, of what comes to rest by itself.

enum class Sorting : unsigned char {
    None,        // As they stand in the hierarchy.
    Alphabetic,  // By name: "2" before "10".
    Horizontal,  // From left to right, for what was moved about.
    Vertical,    // From top to bottom.
    Custom       // As a subclass says.
};
ENUM_NAMES(Sorting, None, Alphabetic, Horizontal, Vertical, Custom)

// A widget that places the widgets on its child objects. What is inactive or floating is left out.
class Container : public Widget {
public:
    Vector2 Gap;  // Between neighbours, across and down.
    Edges Padding;
    Sorting Order = Sorting::None;
    bool ReverseSorting = false;  // By name or custom: places would swap with each layout.
    bool KeepInactive = false;    // Inactive children keep their places.

    std::vector<Widget*> Items() const;  // In the order in which they are placed.
    Event<> LaidOut;                     // After its children have got their places.

    void ListAttributes(Attributes& has) override;
    bool Yields() const override;  // When something in it does.

protected:
    void ArrangeChildren() final;
    virtual void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) = 0;
    virtual bool Precedes(const Widget& a, const Widget& b) const;  // For Sorting::Custom; by name.
    // Gives an item its cell, in which it lies as its hints ask.
    static void Place(Widget& item, Rectangle cell);
    // What an item asks for, with its margin.
    static Vector2 OuterSize(const Widget& item, float availableWidth);
    Vector2 WithPadding(Vector2 content) const;

private:
    void Sort(std::vector<Widget*>& items) const;
};

// Children on top of each other, each as large as the stack unless its hints say where it lies.
class Stack : public Container {
protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;
};

// Children side by side. Those that grow share the room that the others leave; when there is too little, they give way
// first, then texts, then everything without a fixed width.
class Row : public Container {
protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;

private:
    std::vector<float> Widths(const std::vector<Widget*>& items, float room) const;
};

// Children below each other, with the same rules for their heights.
class Column : public Container {
protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;
};

// Equal cells, line by line. A cell is as large as the largest child, or fixed.
class Grid : public Container {
public:
    int Columns = 0;  // 0: as many as fit.
    int Rows = 0;     // Set: fills column by column, with so many cells in each.
    Vector2 Cell;     // Zero in a direction: what the largest child needs.

    void ListAttributes(Attributes& has) override;

protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;

private:
    struct Shape {
        int columns, rows;
        Vector2 cell;
    };
    Shape FindShape(const std::vector<Widget*>& items, float room) const;
};

// Columns as wide as their widest child, rows as high as their highest.
class Table : public Container {
public:
    int Columns = 2;

    void ListAttributes(Attributes& has) override;

protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;

private:
    struct Lines {
        std::vector<float> widths, heights;
    };
    Lines FindLines(const std::vector<Widget*>& items, float room) const;
};

// A stack that can cut off what stands out, and whose children are drawn together: nothing from outside comes between
// them. A sorting order other than 0 lifts it above panels of lower order anywhere in the interface.
class Panel : public Stack {
public:
    bool Clip = false;   // At the padding.
    bool Scene = false;  // Sorting orders below it count only among each other, and nothing escapes the clipping.
    Vector2 ClipOffset;  // Moves the visible part, not the children.

    std::optional<Rectangle> ClipArea() const override;
    bool IsScene() const override { return Scene; }
    void ListAttributes(Attributes& has) override;
};

}  // namespace Engine
