/*
 * Keeps a run of evenly spaced children around the middle of a scroll view: a child that falls too
 * far behind jumps to the other end and is filled for its new index. OnStarted settles the item
 * size, sorts the children by their present positions before LineUp overwrites these, and wraps
 * once; after that, moves of the view lead to WrapContent. Indexes count from start, so LineUp
 * must run before any wrapping.
 */
#include "engine/widgets/WrapList.h"

#include <algorithm>
#include <cmath>

#include "engine/layout/Bindings.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

void WrapList::Bind(Bindings& bind) {
    View::Bind(bind);
    bind.Setting("itemSize", ItemSize).Setting("cullsContent", CullsContent);
}

void WrapList::OnStarted() {
    view = &Need(Host().GetInParents<ScrollView>());
    view->LayoutNow();  // The room of the view must be known.
    if (ItemSize <= 0) ItemSize = Across() ? view->ViewArea().width : view->ViewArea().height;
    CollectByPosition();
    LineUp();
    view->Moved.Connect(this, [this] { OnMove(); });
    firstTime = true;
    WrapContent();
    firstTime = false;
}

// --- Places

float WrapList::PlaceOf(const SceneObject& item) const {
    return Across() ? item.LocalPosition().x : -item.LocalPosition().y;
}

void WrapList::SetPlace(SceneObject& item, float place) const {
    const Vector3 position = item.LocalPosition();
    item.SetLocalPosition(Across() ? Vector3{place, position.y, position.z} : Vector3{position.x, -place, position.z});
}

float WrapList::ViewCenter() const {
    const Vector2 middle = view->ViewArea().Center();
    // The middle goes from the view's space through the world into this list's own, so it shifts
    // as the content scrolls under the view.
    const Vector3 local = Host().WorldToLocal(view->Host().ToWorld().Point({middle.x, middle.y, 0}));
    return Across() ? local.x : -local.y;
}

std::vector<SceneObject*> WrapList::Items() const {
    std::vector<SceneObject*> living;
    for (const Ref<SceneObject>& item : items) {
        if (item) living.push_back(item.Get());
    }
    return living;
}

void WrapList::CollectByPosition() {
    std::vector<SceneObject*> children = Host().Children();
    std::ranges::stable_sort(children, {}, [this](const SceneObject* child) { return PlaceOf(*child); });
    items.assign(children.begin(), children.end());
}

void WrapList::CollectByName() {
    std::vector<SceneObject*> children = Host().Children();
    std::ranges::stable_sort(children, {}, &SceneObject::Name);
    items.assign(children.begin(), children.end());
}

void WrapList::LineUp() {
    const float room = Across() ? view->ViewArea().width : view->ViewArea().height;
    // Half an item inside the near edge: with a room of 400, items of 100 and the middle at 0,
    // start is -150.
    start = ViewCenter() + (ItemSize - room) / 2;
    float place = start;
    for (SceneObject* item : Items()) {
        if (auto* widget = item->Get<Widget>()) widget->Hints.Floating = true;
        SetPlace(*item, std::exchange(place, place + ItemSize));
    }
}

// --- Wrapping

int WrapList::IndexAt(float place) const { return static_cast<int>(std::lround((place - start) / ItemSize)); }

bool WrapList::Exists(int index) const {
    const bool endless = MinIndex == 0 && MaxIndex == 0;
    return endless || (index >= MinIndex && index <= MaxIndex);
}

void WrapList::WrapContent() {
    const std::vector<SceneObject*> living = Items();
    const float extent = ItemSize * static_cast<float>(living.size()) / 2;
    const float center = ViewCenter();
    const float room = Across() ? view->ViewArea().width : view->ViewArea().height;
    bool atAnEnd = false;
    for (SceneObject* item : living) {
        const float before = PlaceOf(*item);
        // Distance in whole runs: five items of 100 make a run of 500, so one lying 400 behind
        // gives 0.8, rounds to 1 and moves 500 ahead; one lying 200 behind gives 0.4 and stays.
        const float turns = std::round((center - before) / (2 * extent));  // Fast swipes may pass several rounds.
        const float place = before + turns * 2 * extent;
        const bool wraps = turns != 0 && Exists(IndexAt(place));
        atAnEnd |= turns != 0 && !wraps;
        if (wraps) SetPlace(*item, place);
        const int index = IndexAt(PlaceOf(*item));
        // The first pass also fills objects that stay where they are; later passes fill only those
        // that have wrapped.
        if ((wraps || firstTime) && Exists(index)) {
            UpdateItem(*item, index, turns < 0 ? ScrollStep::Previous : ScrollStep::Next);
        }
        if (CullsContent) item->SetActive(std::abs(PlaceOf(*item) - center) < (room + ItemSize) / 2);
    }
    // Set when at least one object stays back because its new index does not exist, and cleared by
    // the next pass without such a case.
    view->StaysInside = atAnEnd;
}

}  // namespace Engine
