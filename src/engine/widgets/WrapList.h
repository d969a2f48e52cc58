#pragma once

#include <vector>

#include "engine/widgets/ScrollView.h"
#include "engine/widgets/View.h"

namespace Engine {

enum class ScrollStep : int { Previous = -1, Next = 1 };

// Shows a long run of items with a few objects: those that leave the view at one end come back at the other and are
// filled anew. It stands on the content of a scroll view; the objects are its children, one behind the other along the
// view's axis. Subclasses say in UpdateItem what an object shows, or replace the wrapping altogether.
class WrapList : public View {
public:
    float ItemSize = 0;        // Between neighbours; 0: the room of the view.
    bool CullsContent = true;  // Switches off what lies outside of the view.
    int MinIndex = 0;          // Items that there are; both 0: no end.
    int MaxIndex = 0;

    std::vector<SceneObject*> Items() const;  // In the order in which they were collected.
    void CollectByPosition();
    void CollectByName();
    void LineUp();  // Puts them one behind the other, from the start of the view.

    void Bind(Bindings& bind) override;
    void OnStarted() override;
    virtual void OnMove() { WrapContent(); }  // The view has moved.
    virtual void WrapContent();
    virtual void UpdateItem(SceneObject& /*item*/, int /*index*/, ScrollStep /*direction*/) {}

protected:
    ScrollView& Around() const { return *view; }
    bool Across() const { return view->Axes == ScrollAxes::Horizontal; }
    float PlaceOf(const SceneObject& item) const;  // Along the axis, growing to the right or down.
    void SetPlace(SceneObject& item, float place) const;
    float ViewCenter() const;                     // In the same measure.
    bool FirstTime() const { return firstTime; }  // During the first wrap.

private:
    int IndexAt(float place) const;
    bool Exists(int index) const;

    Ref<ScrollView> view;
    std::vector<Ref<SceneObject>> items;
    float start = 0;  // Where the first item was lined up.
    bool firstTime = false;
};

}  // namespace Engine
