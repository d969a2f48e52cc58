#pragma once

#include "engine/widgets/Containers.h"

namespace Engine {

// Children side by side in their own widths; what one line has no room for stands in the next. Lines lie to the
// side that the flow itself is aligned to, or in the middle.
class Flow : public Container {
protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;

private:
    struct Line {
        std::vector<Widget*> items;
        Vector2 size;
    };
    std::vector<Line> FindLines(const std::vector<Widget*>& items, float room) const;
};

}  // namespace Engine
