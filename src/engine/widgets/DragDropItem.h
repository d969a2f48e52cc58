#pragma once

#include "engine/widgets/Pointer.h"
#include "engine/widgets/View.h"

namespace Engine {

// A part of the interface that the player can pick up, carry about and drop. Subclasses replace the steps.
class DragDropItem : public View, public IPointerReceiver {
public:
    Event<SceneObject*> Dropped;  // On the topmost object with a hit box below the pointer, or null.

    bool Carried() const { return pointer >= 0; }
    // The rest of the drag belongs to another object, like the park: this one gets neither a step nor a drop any more.
    void HandOver(Component& receiver);

    void OnDragStart(const PointerState& state) override;
    void OnDrag(const PointerState& state, Vector2 movement) override;
    void OnDragEnd(const PointerState& state) override;
    void OnDisabled() override { Release(); }

protected:
    // Whether the drag is for the item. If not, it goes to what lies around it, like a list that scrolls.
    virtual bool WantsDrag(const PointerState& /*state*/) { return true; }
    virtual void OnCarried(Vector2 movement);  // In the units of its parent.
    virtual void OnDropped(SceneObject* surface) { Dropped(surface); }
    void Release();  // Without a drop.

private:
    int pointer = -1;
    bool tookPointer = false;  // Whether its widget had a hit box: while it is carried, what lies below is looked for.
};

}  // namespace Engine
