#pragma once

#include "engine/base/Event.h"
#include "engine/widgets/View.h"

namespace Engine {

class ScrollView;

// Keeps one child of a scroll view's content in the middle: after each drag the nearest one springs there.
class CenterOnChild : public View {
public:
    bool SnapsBack = true;
    Event<> Recentered;  // After each drag, when the nearest child has been chosen: to choose another one.
    Event<> Finished;    // The child is in the middle.

    // The child that the view would come to rest on. Stops its momentum. Null when no child is active.
    SceneObject* GetClosestChild();
    void CenterOn(const SceneObject& child);

    void Bind(Bindings& bind) override;
    void OnStarted() override;

private:
    void AfterDrag();
    Ref<ScrollView> FindView() const;

    bool centering = false;
};

}  // namespace Engine
