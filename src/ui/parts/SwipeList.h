#pragma once

#include <algorithm>
#include <map>
#include <span>

#include "engine/widgets/PageView.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Core {

class Pager2;

// The part of a swipe list that a layout sets: <SwipeList name="Cards" columns="4" rows="2">. It keeps the pages and
// their pager in step.
class SwipeListConfig : public View {
public:
    int Columns = 4;  // With a room for each item, as many as fit.
    int Rows = 1;
    float ItemRoom = 0;        // The width of an item, with the gap beside it. 0: the columns are given.
    int MostColumns = 0;       // For a list in the middle: fewer items stand there without the room for others.
    Event<> OnColumnsChanged;  // The screen has another width.
    int ItemsPerPage() const { return std::max(1, Columns * Rows); }
    Ref<PageView> Pages;

    void SetPages(int count, int page);
    void FitTo(int items);  // With MostColumns only.
    SceneObject* GetCurrentVisiblePage() const { return Pages->Shown(); }

    void Bind(Bindings& bind) override;

private:
    void FitColumns();

    Ref<Pager2> pager;
};

// Shows a long run of items as pages that the player swipes through:
//
//     <SwipeList name="Cards" columns="4" rows="2"><Template samples="8"><CardTile/></Template></SwipeList>
//
//     SwipeListContentProvider<CardTile, ShopCard> Cards;  // A member of the window…
//     bind("Cards", Cards);                                // …bound like its controls…
//     Cards.UpdateData(cards);                             // …and filled whenever there is something new.
//
// Pages count from 0. Only the pages near the open one have views; they are filled anew as they come into view.
template <class Comp, class Type>
class SwipeListContentProvider : public ItemViews<Comp, Type> {
public:
    // Empties a view that has no item. Without it such views are hidden; their places stay free.
    std::function<void(Comp& view, int slot)> ResetDelegate;

    void Bind(const char* name, Bindings& bind) {
        bind(name, config, this->piece);
        if (!config || !config->Pages) return;
        config->Pages->Filled.Connect(this, [this](SceneObject& page, int index) { Fill(page, index); });
        config->Pages->Turned.Connect(this, &SwipeListContentProvider::Announce);
        config->OnColumnsChanged.Connect(this, &SwipeListContentProvider::KeepPlace);
    }

    void UpdateData(std::vector<Type> data, int page = 0) {
        this->items = std::move(data);
        config->FitTo(static_cast<int>(this->items.size()));
        config->SetPages(PageCount(), page);
        Announce();
    }
    int PerPage() const { return config->ItemsPerPage(); }
    int PageCount() const { return (static_cast<int>(this->items.size()) + PerPage() - 1) / PerPage(); }
    int CurrentPageIndex() const { return config->Pages->Page(); }
    void JumpToPage(int index) { config->Pages->TurnTo(index); }
    // To the first item that the function accepts. Null, and no jump, when there is none.
    const Type* JumpToItem(const std::function<bool(const Type&)>& find) {
        const auto found = std::ranges::find_if(this->items, find);
        if (found == this->items.end()) return nullptr;
        JumpToPage(static_cast<int>(found - this->items.begin()) / PerPage());
        return &*found;
    }
    Event<> OnSubsetChanged;  // New data, or another page.

    std::span<const Type> GetSubset(int index) const {  // The items of a page.
        const size_t first = std::min(this->items.size(), static_cast<size_t>(std::max(0, index) * PerPage()));
        return std::span(this->items).subspan(first, std::min<size_t>(PerPage(), this->items.size() - first));
    }
    std::vector<Comp*> GetComponentsForCurrentPage() const {
        const auto part = parts.find(config->GetCurrentVisiblePage());
        return part == parts.end() ? std::vector<Comp*>() : this->ViewsWithItem(part->second);
    }
    std::vector<Comp*> GetComponents() const {  // Also those of the pages beside it.
        std::vector<Comp*> all;
        for (const auto& [page, part] : parts) {
            if (!page->Active()) continue;  // There were more items before.
            std::ranges::copy(this->ViewsWithItem(part), std::back_inserter(all));
        }
        return all;
    }
    // The item whose view this control belongs to: for operations that a tile's buttons call.
    const Type* ItemOf(const SceneObject& control) const {
        for (const auto& [page, part] : parts) {
            if (const Type* item = this->ItemIn(part, control)) return item;
        }
        return nullptr;
    }

private:
    // The first item of the open page stays on it.
    void KeepPlace() { UpdateData(std::move(this->items), firstShown / PerPage()); }
    void Announce() {
        firstShown = CurrentPageIndex() * PerPage();
        OnSubsetChanged();
    }

    void Fill(SceneObject& page, int index) {
        auto& part = parts[&page];
        while (std::ssize(part.views) > PerPage()) {  // The screen has become narrower.
            part.views.back()->Host().Destroy();
            part.views.pop_back();
        }
        this->Show(part, page, static_cast<size_t>(index) * PerPage(), PerPage());
        if (!ResetDelegate) return;
        for (size_t slot = GetSubset(index).size(); slot < part.views.size(); ++slot) {
            part.views[slot]->Host().SetActive(true);
            ResetDelegate(*part.views[slot], static_cast<int>(slot));
        }
    }

    Ref<SwipeListConfig> config;
    int firstShown = 0;                                                        // The first item of the open page.
    std::map<const SceneObject*, typename ItemViews<Comp, Type>::Part> parts;  // By the object of a page.
};

}  // namespace Verantis::Core
