/*
 * Brings a scroll view to rest on one of this object's children. When a drag ends, it looks for
 * the child nearest to where the view would coast to and asks the view to centre it; once the view
 * reports that it has finished, Finished is passed on.
 */
#include "engine/widgets/CenterOnChild.h"

#include <algorithm>

#include "engine/layout/Bindings.h"
#include "engine/widgets/ScrollView.h"

namespace Engine {

void CenterOnChild::Bind(Bindings& bind) {
    View::Bind(bind);
    bind.Setting("snapsBack", SnapsBack);
}

Ref<ScrollView> CenterOnChild::FindView() const { return Host().GetInParents<ScrollView>(); }

void CenterOnChild::OnStarted() {
    const Ref<ScrollView> view = FindView();
    view->DragFinished.Connect(this, [this] { AfterDrag(); });
    view->Finished.Connect(this, [this] {
        // Movements that CenterOn didn't ask for are ignored. The flag is cleared first, so a
        // handler may call CenterOn again.
        if (std::exchange(centering, false)) Finished();
    });
}

void CenterOnChild::AfterDrag() {
    if (!Enabled()) return;
    const SceneObject* closest = SnapsBack ? GetClosestChild() : nullptr;
    if (closest) CenterOn(*closest);
    Recentered();
}

SceneObject* CenterOnChild::GetClosestChild() {
    const Ref<ScrollView> view = FindView();
    // Read before StopMomentum, which would take the coasting away.
    const Vector2 rest = view->Offset() + view->Coasting();
    view->StopMomentum();
    std::vector<SceneObject*> children = Host().Children();
    std::erase_if(children,
                  [](const SceneObject* child) { return !child->ActiveInHierarchy() || !child->Get<Widget>(); });
    const auto nearest = std::ranges::min_element(
        children, {}, [&](const SceneObject* child) { return (view->OffsetToCenter(*child) - rest).Length(); });
    return nearest == children.end() ? nullptr : *nearest;
}

void CenterOnChild::CenterOn(const SceneObject& child) {
    centering = true;
    FindView()->Center(child);
}

}  // namespace Engine
