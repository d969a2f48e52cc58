/*
 * Works out how large containers want to be and where their children lie. Both start from Items:
 * Measure combines what OuterSize reports, while ArrangeChildren hands the area inside the padding
 * to ArrangeItems, which gives each item a cell, mostly through Place. Row, Grid and Table use one
 * helper for measuring and arranging, so that both agree when the room is the same. The y axis
 * points upwards, so lines start at the top of the area and go down by subtraction.
 */
#include "engine/widgets/Containers.h"

#include <algorithm>
#include <numeric>

#include "engine/scene/SceneObject.h"
#include "engine/widgets/Attributes.h"

namespace Engine {

namespace {

// The lengths with the gaps between them: three of 10 with a gap of 5 make 40.
float Sum(const std::vector<float>& values, float gap) {
    // For an empty list, size() - 1 would wrap around to a huge number.
    const float gaps = values.empty() ? 0 : gap * static_cast<float>(values.size() - 1);
    return std::accumulate(values.begin(), values.end(), gaps);
}

float Room(const LayoutHints& hints, float available) { return std::max(0.0F, available - hints.Margin.Across()); }

// Numbers in names count by value: "2" comes before "10".
bool NameBefore(const std::string& a, const std::string& b) {
    // The length of the run of digits that starts at a position, 0 if there is none there.
    const auto digits = [](const std::string& text, size_t at) {
        return std::min(text.find_first_not_of("0123456789", at), text.size()) - at;
    };
    size_t i = 0;
    size_t j = 0;
    while (i < a.size() && j < b.size()) {
        const size_t digitsA = digits(a, i);
        const size_t digitsB = digits(b, j);
        // The longer run is taken as the larger number: for "item2" and "item10" the runs are 1
        // and 2 long, so "item2" comes first. Runs of equal length are decided digit by digit
        // below.
        if (digitsA && digitsB && digitsA != digitsB) return digitsA < digitsB;
        if (a[i] != b[j]) return a[i] < b[j];
        ++i, ++j;
    }
    // Where one name begins with the other, the shorter comes first. Equal names give false, as
    // sorting requires.
    return a.size() - i < b.size() - j;
}

}  // namespace

// --- Container

std::vector<Widget*> Container::Items() const {
    std::vector<Widget*> items;
    for (size_t index = 0; index < Host().ChildCount(); ++index) {
        const SceneObject& child = Host().Child(index);
        if (!child.Active() && !KeepInactive) continue;
        Widget* widget = child.Get<Widget>();
        // Floating children take no place among the others; ArrangeChildren only gives them their
        // size.
        if (widget && !widget->Hints.Floating) items.push_back(widget);
    }
    if (Order != Sorting::None) Sort(items);
    return items;
}

void Container::Sort(std::vector<Widget*>& items) const {
    const auto place = [this](const Widget* item) {
        const Vector3 position = item->Host().LocalPosition();
        // Negated because y grows upwards and the topmost shall come first.
        return Order == Sorting::Horizontal ? position.x : -position.y;
    };
    if (Order == Sorting::Horizontal || Order == Sorting::Vertical) {
        // Stable, so that items at the same position keep the order of the hierarchy. Returns
        // before ReverseSorting is looked at.
        std::ranges::stable_sort(items, {}, place);
        return;
    }
    std::ranges::stable_sort(items, [this](const Widget* a, const Widget* b) { return Precedes(*a, *b); });
    if (ReverseSorting) std::ranges::reverse(items);
}

bool Container::Precedes(const Widget& a, const Widget& b) const {
    return NameBefore(a.Host().Name(), b.Host().Name());
}

bool Container::Yields() const {
    const std::vector<Widget*> items = Items();
    // A fixed width can't give way, whatever lies inside.
    return !Hints.Width && std::ranges::any_of(items, [](const Widget* item) { return item->Yields(); });
}

void Container::ArrangeChildren() {
    for (const SceneObject* child : Host().Children()) {
        Widget* widget = child->Get<Widget>();
        if (widget && widget->Hints.Floating && child->Active()) TakePreferredSize(*widget);
    }
    ArrangeItems(Items(), Padding.Inside(LocalArea()));
    // Raised last, so that listeners find the new places.
    LaidOut();
}

// The margin is taken off the room before the item is asked and added to its answer: with 100
// available and margins of 5 on both sides, an item that wants 60 is asked with 90 and counts as
// 70.
Vector2 Container::OuterSize(const Widget& item, float availableWidth) {
    const Edges& margin = item.Hints.Margin;
    return item.PreferredSize(Room(item.Hints, availableWidth)) + Vector2{margin.Across(), margin.Down()};
}

Vector2 Container::WithPadding(Vector2 content) const { return content + Vector2{Padding.Across(), Padding.Down()}; }

// Finds a size for each direction, corrects it by the aspect, then puts the item into the cell
// less its margin. Without an alignment, a fixed length is centred and a free one fills.
void Container::Place(Widget& item, Rectangle cell) {
    const LayoutHints& hints = item.Hints;
    const Rectangle room = hints.Margin.Inside(cell);
    const Align across = hints.Horizontal.value_or(hints.Width ? Align::Center : Align::Fill);
    const Align down = hints.Vertical.value_or(hints.Height ? Align::Center : Align::Fill);
    const Vector2 wanted = item.PreferredSize(room.width);

    // A fixed length stays even if it exceeds the room. Otherwise, with a room of 100, a wish of
    // 60 and a maximum of 80, Fill gives 80 and the other alignments 60.
    const auto length = [](Align align, std::optional<float> fixed, std::optional<float> most, float wish, float room) {
        if (fixed) return wish;
        return std::min(align == Align::Fill ? room : std::min(wish, room), most.value_or(room));
    };
    Vector2 size{length(across, hints.Width, hints.MaxWidth, wanted.x, room.width),
                 length(down, hints.Height, hints.MaxHeight, wanted.y, room.height)};
    // Aspect is width by height, and only ever shrinks: 100 x 100 with an aspect of 2 becomes 100
    // x 50. Two fixed lengths leave nothing to adapt.
    if (hints.Aspect && !(hints.Width && hints.Height)) {
        size = {std::min(size.x, size.y * *hints.Aspect), std::min(size.y, size.x / *hints.Aspect)};
    }
    const auto share = [](Align align) { return align == Align::Start ? 0.0F : align == Align::End ? 1.0F : 0.5F; };
    // The share is turned round for the height, since Start means the top: 40 high in a room of
    // 100, the item begins 60 above the lower edge.
    item.Arrange({room.x + (room.width - size.x) * share(across), room.y + (room.height - size.y) * (1 - share(down)),
                  size.x, size.y});
}

// --- Stack

Vector2 Stack::Measure(float availableWidth) const {
    // The items share one area, so the largest in each direction decides.
    Vector2 largest;
    for (const Widget* item : Items()) {
        const Vector2 wanted = OuterSize(*item, availableWidth - Padding.Across());
        largest = {std::max(largest.x, wanted.x), std::max(largest.y, wanted.y)};
    }
    return WithPadding(largest);
}

void Stack::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    for (Widget* item : items) Place(*item, area);
}

// --- Row

namespace {

using FixedLength = std::optional<float> LayoutHints::*;

// Hands out the room of a row or column. Items that grow share what the others leave. Where too much is wished for,
// texts give way, or without texts everything that has no fixed length.
void Share(std::vector<float>& lengths, const std::vector<Widget*>& items, FixedLength fixed, float left) {
    // The lengths come in as the items wish them, margins included. What is left after them and
    // the gaps is negative when they don't fit.
    float grow = 0;
    float growing = 0;
    float texts = 0;
    float free = 0;
    for (size_t index = 0; index < items.size(); ++index) {
        const LayoutHints& hints = items[index]->Hints;
        grow += hints.Grow;
        growing += hints.Grow > 0 ? lengths[index] : 0;
        texts += items[index]->Yields() ? lengths[index] : 0;
        free += hints.*fixed ? 0 : lengths[index];
    }
    // Growing items give up their own lengths and split these together with the rest. With 50
    // left, and lengths of 50 and 100 that grow by 1 and 3, 200 are split into 50 and 150. If even
    // their whole lengths can't cover what is missing, the shrinking below applies instead.
    const bool shares = grow > 0 && left + growing > 0;
    // Texts of 100 in all with 25 too few give 0.75. The inner limit prevents a division by zero,
    // the outer one negative lengths.
    const float part = std::max(0.0F, 1 + left / std::max(1.0F, texts > 0 ? texts : free));
    for (size_t index = 0; index < items.size(); ++index) {
        const LayoutHints& hints = items[index]->Hints;
        if (shares) {
            if (hints.Grow > 0) lengths[index] = (left + growing) * hints.Grow / grow;
        } else if (left < 0 && (texts > 0 ? items[index]->Yields() : !(hints.*fixed))) {
            lengths[index] *= part;
        }
    }
}

}  // namespace

std::vector<float> Row::Widths(const std::vector<Widget*>& items, float room) const {
    std::vector<float> widths;
    widths.reserve(items.size());
    for (const Widget* item : items) widths.push_back(OuterSize(*item, room).x);
    // Unlimited room means that natural widths are wanted, so nothing is shared out. Half of it is
    // the limit because paddings and margins may already have been taken off.
    if (room < Unlimited / 2) Share(widths, items, &LayoutHints::Width, room - Sum(widths, Gap.x));
    return widths;
}

Vector2 Row::Measure(float availableWidth) const {
    const std::vector<Widget*> items = Items();
    const float room = availableWidth - Padding.Across();
    const std::vector<float> natural = Widths(items, Unlimited);
    // Items that grow get shares of one width: enough for the one that needs most.
    float others = 0;
    float unit = 0;
    float grow = 0;
    for (size_t index = 0; index < items.size(); ++index) {
        const float share = items[index]->Hints.Grow;
        grow += share;
        // Natural widths of 60 and 100 with shares of 1 and 2 need units of 60 and 50. The larger
        // one counts, so the two ask for 60 * 3 = 180 together.
        if (share > 0) unit = std::max(unit, natural[index] / share);
        if (share <= 0) others += natural[index];
    }
    // The sum over zeros yields just the gaps.
    const float wanted = others + unit * grow + Sum(std::vector<float>(items.size()), Gap.x);
    const std::vector<float> widths = wanted > room ? Widths(items, room) : natural;
    float height = 0;
    for (size_t index = 0; index < items.size(); ++index) {
        // Asked again with the width it gets, as its height may depend on that.
        height = std::max(height, OuterSize(*items[index], widths[index]).y);
    }
    return WithPadding({std::min(wanted, std::max(room, 0.0F)), height});
}

void Row::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    // If nothing grows, spare room stays on the right.
    const std::vector<float> widths = Widths(items, area.width);
    float left = area.x;
    for (size_t index = 0; index < items.size(); ++index) {
        Place(*items[index], {left, area.y, widths[index], area.height});
        left += widths[index] + Gap.x;
    }
}

// --- Column

Vector2 Column::Measure(float availableWidth) const {
    float width = 0;
    std::vector<float> heights;
    for (const Widget* item : Items()) {
        const Vector2 wanted = OuterSize(*item, availableWidth - Padding.Across());
        width = std::max(width, wanted.x);
        heights.push_back(wanted.y);
    }
    // The natural heights, even if they turn out too much; only ArrangeItems makes them fit.
    return WithPadding({width, Sum(heights, Gap.y)});
}

void Column::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    std::vector<float> heights;
    heights.reserve(items.size());
    for (const Widget* item : items) heights.push_back(OuterSize(*item, area.width).y);
    // Needs the heights at the final width, so they are measured just before.
    Share(heights, items, &LayoutHints::Height, area.height - Sum(heights, Gap.y));
    float top = area.Top();
    for (size_t index = 0; index < items.size(); ++index) {
        // A rectangle starts at its lower edge, hence the height is subtracted.
        Place(*items[index], {area.x, top - heights[index], area.width, heights[index]});
        top -= heights[index] + Gap.y;
    }
}

// --- Grid

Grid::Shape Grid::FindShape(const std::vector<Widget*>& items, float room) const {
    const int count = static_cast<int>(items.size());
    const auto side = static_cast<float>(std::min(Columns, count));
    // Keeps a given number of columns within the room: three in 200 with a gap of 10 may be (200 +
    // 10) / 3 - 10 = 60 wide. With fewer items than columns, only the columns in use count.
    const float widest = side > 0 && Rows <= 0 ? std::max(0.0F, (room + Gap.x) / side - Gap.x) : Unlimited;
    Vector2 largest;
    for (const Widget* item : items) {
        const Vector2 wanted = OuterSize(*item, std::min(Cell.x > 0 ? Cell.x : room, widest));
        largest = {std::max(largest.x, wanted.x), std::max(largest.y, wanted.y)};
    }
    const Vector2 cell{std::min(Cell.x > 0 ? Cell.x : largest.x, widest), Cell.y > 0 ? Cell.y : largest.y};
    // Rounds up: 7 items with 3 per line take 3 lines.
    const auto lines = [count](int perLine) { return (count + perLine - 1) / perLine; };
    if (Rows > 0) return {lines(Rows), std::min(count, Rows), cell};
    // Cells need one gap less than their number, so one is added to the room: (200 + 10) / (40 +
    // 10) lets 4 cells fit. The small extra makes up for rounding errors.
    const float fitting = cell.x + Gap.x > 0 ? std::floor((room + Gap.x + 0.01F) / (cell.x + Gap.x)) : 1;
    const int perLine =
        Columns > 0 ? Columns : static_cast<int>(std::clamp(fitting, 1.0F, std::max(1.0F, 1.0F * count)));
    // Without items there are 0 columns, which Measure checks for.
    return {std::min(count, perLine), lines(perLine), cell};
}

Vector2 Grid::Measure(float availableWidth) const {
    const Shape shape = FindShape(Items(), availableWidth - Padding.Across());
    // The formula below would give a negative size, as it takes a gap off.
    if (shape.columns == 0) return WithPadding({});
    const auto columns = static_cast<float>(shape.columns);
    const auto rows = static_cast<float>(shape.rows);
    return WithPadding({columns * (shape.cell.x + Gap.x) - Gap.x, rows * (shape.cell.y + Gap.y) - Gap.y});
}

void Grid::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    const Shape shape = FindShape(items, area.width);
    for (size_t index = 0; index < items.size(); ++index) {
        const int position = static_cast<int>(index);
        // With 2 rows, index 3 lies in column 1, row 1; with 3 columns instead, in column 0, row
        // 1. There is at least one column whenever there is an item, so nothing is divided by
        // zero.
        const int column = Rows > 0 ? position / Rows : position % shape.columns;
        const int row = Rows > 0 ? position % Rows : position / shape.columns;
        const Rectangle cell{area.x + static_cast<float>(column) * (shape.cell.x + Gap.x),
                             area.Top() - static_cast<float>(row) * (shape.cell.y + Gap.y) - shape.cell.y, shape.cell.x,
                             shape.cell.y};
        const LayoutHints& hints = items[index]->Hints;
        if (hints.Width.value_or(0) + hints.Margin.Across() > cell.width) {  // Gives way, or columns would be cut off.
            // Not through Place, which would keep the fixed width.
            items[index]->Arrange(hints.Margin.Inside(cell));
        } else {
            Place(*items[index], cell);
        }
    }
}

// --- Table

Table::Lines Table::FindLines(const std::vector<Widget*>& items, float room) const {
    // At least one, since indices are divided by it.
    const size_t columns = std::max(1, Columns);
    Lines lines;
    lines.widths.resize(std::min(columns, items.size()));
    lines.heights.resize((items.size() + columns - 1) / columns);
    std::vector<float> grow(lines.widths.size());
    for (size_t index = 0; index < items.size(); ++index) {
        float& width = lines.widths[index % columns];
        width = std::max(width, OuterSize(*items[index], room).x);
        grow[index % columns] = std::max(grow[index % columns], items[index]->Hints.Grow);
    }
    const float shares = std::accumulate(grow.begin(), grow.end(), 0.0F);
    // Negative when the columns are too wide; then those that grow become narrower. Unlike in a
    // row, they keep their natural width as a base: 50 with 60 left and the only share becomes
    // 110.
    const float left = room < Unlimited / 2 ? room - Sum(lines.widths, Gap.x) : 0;
    for (size_t column = 0; column < grow.size() && shares > 0; ++column) {
        lines.widths[column] = std::max(0.0F, lines.widths[column] + left * grow[column] / shares);
    }
    // A second pass, because heights are asked for at the final widths.
    for (size_t index = 0; index < items.size(); ++index) {
        float& height = lines.heights[index / columns];
        height = std::max(height, OuterSize(*items[index], lines.widths[index % columns]).y);
    }
    return lines;
}

Vector2 Table::Measure(float availableWidth) const {
    const std::vector<Widget*> items = Items();
    const float room = availableWidth - Padding.Across();
    Lines lines = FindLines(items, Unlimited);
    // Measured a second time only if the natural widths don't fit.
    if (Sum(lines.widths, Gap.x) > room) lines = FindLines(items, room);
    return WithPadding({Sum(lines.widths, Gap.x), Sum(lines.heights, Gap.y)});
}

void Table::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    const Lines lines = FindLines(items, area.width);
    float top = area.Top();
    for (size_t row = 0; row < lines.heights.size(); ++row) {
        float left = area.x;
        for (size_t column = 0; column < lines.widths.size(); ++column) {
            // There are fewer widths than Columns only when a single row isn't full, so this index
            // matches the one in FindLines.
            const size_t index = row * lines.widths.size() + column;
            if (index >= items.size()) break;
            Place(*items[index], {left, top - lines.heights[row], lines.widths[column], lines.heights[row]});
            left += lines.widths[column] + Gap.x;
        }
        top -= lines.heights[row] + Gap.y;
    }
}

// --- Panel

std::optional<Rectangle> Panel::ClipArea() const {
    if (!Clip) return {};
    // The padding comes off first; the offset then shifts the area without resizing it.
    Rectangle area = Padding.Inside(LocalArea());
    area.x += ClipOffset.x;
    area.y += ClipOffset.y;
    return area;
}

// --- What layouts may set

void Container::ListAttributes(Attributes& has) {
    Widget::ListAttributes(has);
    has("gap", Gap)("padding", Padding)("sorting", Order)("reverseSorting", ReverseSorting);
    has("keepInactive", KeepInactive);
}

void Grid::ListAttributes(Attributes& has) {
    Container::ListAttributes(has);
    has("columns", Columns)("rows", Rows)("cell", Cell);
}

void Table::ListAttributes(Attributes& has) {
    Container::ListAttributes(has);
    has("columns", Columns);
}

void Panel::ListAttributes(Attributes& has) {
    Stack::ListAttributes(has);
    has("clip", Clip)("scene", Scene);
    has.Setter("sortingOrder", [this](int value) { SetSortingOrder(value); });
}

}  // namespace Engine
