/*
 * Breaks children into lines and stacks these from the top. Measuring and arranging share
 * FindLines, so the height that is asked for matches the lines that are placed.
 */
#include "engine/widgets/Flow.h"

#include <algorithm>

namespace Engine {

std::vector<Flow::Line> Flow::FindLines(const std::vector<Widget*>& items, float room) const {
    std::vector<Line> lines;
    for (Widget* item : items) {
        const Vector2 size = OuterSize(*item, room);
        // With room for 100 and a gap of 10, widths of 40, 40 and 30 give a line of 90 and one of
        // 30. An item wider than the room gets a line of its own.
        if (lines.empty() || lines.back().size.x + Gap.x + size.x > room) {
            lines.push_back({{item}, size});
            continue;
        }
        Line& line = lines.back();
        line.items.push_back(item);
        line.size = {line.size.x + Gap.x + size.x, std::max(line.size.y, size.y)};
    }
    return lines;
}

Vector2 Flow::Measure(float availableWidth) const {
    Vector2 size;
    for (const Line& line : FindLines(Items(), availableWidth - Padding.Across())) {
        size = {std::max(size.x, line.size.x), size.y + (size.y > 0 ? Gap.y : 0) + line.size.y};
    }
    return WithPadding(size);
}

void Flow::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    const Align side = Hints.Horizontal.value_or(Align::Center);
    const float share = side == Align::Start ? 0.0F : side == Align::End ? 1.0F : 0.5F;
    float top = area.Top();
    // Half a unit of slack, so that rounding does not break a line that fitted when measured.
    for (const Line& line : FindLines(items, area.width + 0.5F)) {
        float left = area.x + std::max(0.0F, area.width - line.size.x) * share;
        for (Widget* item : line.items) {
            const float width = std::min(OuterSize(*item, area.width).x, area.width);
            Place(*item, {left, top - line.size.y, width, line.size.y});
            left += width + Gap.x;
        }
        top -= line.size.y + Gap.y;
    }
}

}  // namespace Engine
