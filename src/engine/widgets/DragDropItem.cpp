/*
 * Lets one pointer pick up an object, move it and drop it. The start of a drag claims the pointer
 * and turns the widget's hit box off, and each of the three handlers passes on events that are not
 * for this item.
 */
#include "engine/widgets/DragDropItem.h"

#include "engine/scene/SceneObject.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"

namespace Engine {

void DragDropItem::OnDragStart(const PointerState& state) {
    if (Carried() || !WantsDrag(state)) return PassOn();
    pointer = state.Id;
    if (auto* widget = Host().Get<Widget>()) tookPointer = std::exchange(widget->HitBox, false);
}

void DragDropItem::OnDrag(const PointerState& state, Vector2 movement) {
    if (pointer != state.Id) return PassOn();
    // Both ends of the step are converted, because the parent may be scaled.
    const SceneObject& space = *Host().Parent();
    OnCarried(Interface::PointOn(space, state.Position) - Interface::PointOn(space, state.Position - movement));
}

void DragDropItem::OnDragEnd(const PointerState& state) {
    if (pointer != state.Id) return PassOn();
    // Looked up before Release, which restores the hit box: the item would otherwise find itself.
    SceneObject* surface = Need(Input::Current()).WidgetAt(state.Position);
    Release();
    OnDropped(surface);
}

void DragDropItem::OnCarried(Vector2 movement) {
    Host().SetLocalPosition(Host().LocalPosition() + Vector3{movement.x, movement.y, 0});
}

void DragDropItem::HandOver(Component& receiver) {
    if (!Carried()) return;
    // Release forgets the pointer's number, so the redirection comes first.
    Need(Input::Current()).RedirectDrag(pointer, &receiver);
    Release();
}

void DragDropItem::Release() {
    if (!Carried()) return;
    pointer = -1;
    if (auto* widget = Host().Get<Widget>()) widget->HitBox = tookPointer;
}

}  // namespace Engine
