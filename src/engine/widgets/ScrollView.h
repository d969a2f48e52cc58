#pragma once

#include <optional>

#include "engine/widgets/Containers.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/Slider.h"

namespace Engine {

enum class ScrollAxes : unsigned char { Vertical, Horizontal, Both };
ENUM_NAMES(ScrollAxes, Vertical, Horizontal, Both)

// A window onto content that may be larger. What lies in it is the content; scroll bars in it stand at its edges and
// follow by themselves:
//
//     <ScrollView name="Friends"><Column name="Entries"/><ScrollBar/></ScrollView>
//
// Fingers and the mouse drag it, wherever they begin; it coasts after the release, and springs back from beyond its
// ends. Offsets tell how far it is scrolled to the right and down.
class ScrollView : public Panel, public IPointerReceiver {
public:
    ScrollAxes Axes = ScrollAxes::Vertical;
    bool StaysInside = true;  // Springs back when it is dragged beyond the content.

    Vector2 Offset() const { return offset; }
    Vector2 Farthest() const;                // The offset at the end of the content.
    void SetOffset(Vector2 value);           // At once, within the ends.
    void ScrollTo(Vector2 value);            // Springs there.
    void ScrollTo(const SceneObject& item);  // As far as it takes to see all of it.
    void Scroll(float wheel);                // As a turn of the mouse wheel does: 1 is a notch towards the start.
    Vector2 OffsetToCenter(const SceneObject& item) const;

    bool Dragged() const { return dragged; }
    bool CanMove() const;  // There is more content than room.

    Event<> Moved;
    Event<> Finished;  // It has come to rest after a spring.

    void ListAttributes(Attributes& has) override;
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;
    void OnDisabled() override;
    void OnDragStart(const PointerState& pointer) override;
    void OnDrag(const PointerState& pointer, Vector2 movement) override;
    void OnDragEnd(const PointerState& pointer) override;
    void OnScroll(const PointerState& pointer, float wheel) override;

protected:
    Vector2 Measure(float availableWidth) const override;
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;
    virtual void UpdateScrollBars();

private:
    Vector2 Inside(Vector2 value) const;
    bool IsOutside(Vector2 value) const;
    Rectangle AreaOf(const SceneObject& item) const;  // In the space of this view, as it is now.
    bool Scrolls(Direction direction) const;
    Vector2 AlongAxes(Vector2 way) const;
    bool IsHeld() const;
    void Coast(float seconds);
    void SpringTo(Vector2 end, float seconds);
    void PlaceContent();
    void MoveTo(Vector2 value);
    void ArrangeBar(ScrollBar& bar, Rectangle area);
    void FollowBar(const ScrollBar& bar);

    Ref<SceneObject> content;
    std::vector<Ref<ScrollBar>> bars;
    Rectangle view;  // Without the scroll bars.
    Vector2 contentSize;
    Vector2 offset;
    Vector2 momentum;    // Units per second.
    Vector2 draggedNow;  // Since the last frame.
    std::optional<Vector2> target;
    bool dragged = false;
    bool updatingBars = false;
};

}  // namespace Engine
