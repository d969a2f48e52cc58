#pragma once

#include "core/PagedList.h"
#include "engine/base/Log.h"
#include "engine/layout/Bindings.h"
#include "engine/widgets/Containers.h"

namespace Verantis::Core {

// What all lists of the interface have in common: items, a template for one of them, and views of it that show them in
// turn. Whatever changes the items (see PagedList.h) is to be seen at once.
template <class Comp, class Type, template <class> class List>
class ItemViews : public List<Type> {
public:
    using Tile = Comp;
    using Item = Type;
    ItemViews() = default;
    ItemViews(const ItemViews&) = delete;

    // Shows an item in a view that may have shown another one before: set everything, and connect nothing here.
    // Views with a function SetData(item) need no delegate.
    std::function<void(Comp& view, const Type& item, int index)> UpdateDelegate = CallSetData();

protected:
    struct Part {
        std::vector<Ref<Comp>> views;
        size_t first = 0;  // The item in the first of them.
    };

    // Makes views until there are so many, and gives each its item. What has none is left to the caller.
    void Show(Part& part, SceneObject& place, size_t first, size_t count) {
        const std::vector<Type>& items = this->Items();
        part.first = first;
        while (part.views.size() < count) part.views.emplace_back(&piece.template Instantiate<Comp>(place));
        for (size_t index = 0; index < part.views.size(); ++index) {
            Comp& view = *part.views[index];
            const bool hasItem = index < count && first + index < items.size();
            view.Host().SetActive(hasItem);
            if (!hasItem || !UpdateDelegate) continue;
            try {
                UpdateDelegate(view, items[first + index], static_cast<int>(index));
                OnShown(view, items[first + index]);
            } catch (...) {  // An item whose looks are broken costs none of the others.
                LogException(view.Host().Name());
                view.Host().SetActive(false);
            }
        }
    }
    std::vector<Comp*> ViewsWithItem(const Part& part) const {
        std::vector<Comp*> found;
        for (const Ref<Comp>& view : part.views) {
            if (view && view->Host().Active()) found.push_back(view.Get());
        }
        return found;
    }
    const Type* ItemIn(const Part& part, const SceneObject& control) const {
        const std::vector<Type>& items = this->Items();
        for (size_t index = 0; index < part.views.size() && part.first + index < items.size(); ++index) {
            if (part.views[index] && control.IsBelow(&part.views[index]->Host())) return &items[part.first + index];
        }
        return nullptr;
    }

    virtual void OnShown(Comp& /*view*/, const Type& /*item*/) {}  // For what a kind of list adds to each view.

    Template piece;

private:
    static std::function<void(Comp&, const Type&, int)> CallSetData() {
        if constexpr (requires(Comp& view, const Type& item) { view.SetData(item); }) {
            return [](Comp& view, const Type& item, int) { view.SetData(item); };
        } else {
            return {};
        }
    }
};

// Shows one view for each item, in any container of a layout:
//
//     <Column name="Tips"><Template samples="6"><TipSelectionViewModel/></Template></Column>
//
//     ListProvider<TipSelectionViewModel, Tip> tips;  // A member of the window…
//     bind("Tips", tips);                             // …bound like its controls…
//     tips.UpdateData(manager->GetTips());            // …and filled whenever there is something new.
template <class Comp, class Type>
class ListProvider : public ItemViews<Comp, Type, ObservableList> {
public:
    void Bind(const char* name, Bindings& bind) {
        bind(name, container, this->piece);
        this->OnChanged.Connect(this, [this] { this->Show(part, container->Host(), 0, this->Items().size()); });
    }
    std::vector<Comp*> GetComponents() const { return this->ViewsWithItem(part); }
    // The item whose view this control belongs to: for operations that a tile's buttons call.
    const Type* ItemOf(const SceneObject& control) const { return this->ItemIn(part, control); }

private:
    Ref<Container> container;
    typename ItemViews<Comp, Type, ObservableList>::Part part;
};

}  // namespace Verantis::Core
