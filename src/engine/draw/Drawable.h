#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

class Canvas;

// A component that can be seen. Order of drawing, without a depth buffer:
//   park: queues below 2500 first, then sorting order, queue, distance along the camera's view (far first), age;
//   interface: panels by sorting order and depth, inside a panel by queue, depth and place in the hierarchy.
class Drawable : public Component {
public:
    enum Queue { Ground = 2000, GroundBorder = 2001, Overlay = 2500, Transparent = 3000 };

    int SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int value);
    int RenderQueue() const { return queue; }
    void SetRenderQueue(int value);
    int Depth = 0;  // In the interface: above siblings of lower depth; else the later one is above. Rarely needed.

    virtual Bounds WorldBounds() const = 0;
    virtual Vector3 WorldPosition() const;  // By which it is sorted.
    virtual void Draw(Canvas& canvas) const = 0;

    // Whether a camera saw it in the last frame: worked out in the park also without a window, as taps depend on it.
    bool Visible() const { return Running() && seenInFrame == lastFrame; }
    static unsigned LastFrame() { return lastFrame; }

    void OnEnabled() override;  // Subclasses that override these call them first.
    void OnDisabled() override;
    void OnPlaceChanged() override { MarkReshaped(); }

protected:
    // Call it when the bounds change by something else than a movement of the object.
    void MarkReshaped();

private:
    friend class Stage;
    friend class Renderer;
    static inline unsigned lastFrame = 1;
    static inline unsigned made = 0;

    int sortingOrder = 0;
    int queue = Transparent;
    unsigned age = ++made;
    unsigned slot = 0;                 // The stage's bookkeeping.
    mutable unsigned seenInFrame = 0;  // 0: in none.
    bool onStage = false;
};

}  // namespace Engine
