#pragma once

#include <map>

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
    float Largest = 1;         // So much larger may the items of a single row be, which then stands in the middle.
    Event<> OnColumnsChanged;  // The screen has another width.
    int ItemsPerPage() const { return std::max(1, Columns * Rows); }
    Ref<PageView> Pages;

    void SetPages(int count, int page);
    void FitTo(int items);    // With MostColumns only.
    void Enlarge(int items);  // With Largest only.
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
// Only the pages near the open one have views; they are filled anew as they come into view.
template <class Comp, class Type>
class SwipeListContentProvider : public ItemViews<Comp, Type, PagedList> {
public:
    // Empties a view that has no item. Without it such views are hidden; their places stay free.
    std::function<void(Comp& view, int slot)> ResetDelegate;

    void Bind(const char* name, Bindings& bind) {
        bind(name, config, this->piece);
        if (!config || !config->Pages) return;
        const auto fit = [this] { this->SetItemsPerPage(config->ItemsPerPage()); };
        fit();
        config->OnColumnsChanged.Connect(this, fit);
        config->Pages->Filled.Connect(this, [this](SceneObject& page, int index) { Fill(page, index); });
        config->Pages->Turned.Connect(this, [this] { this->JumpToPage(config->Pages->Page()); });
        this->OnSubsetChanged.Connect(this, [this] { config->Pages->TurnTo(this->CurrentPageIndex()); });
        this->OnChanged.Connect(this, [this] {
            config->FitTo(static_cast<int>(this->Items().size()));
            config->Enlarge(static_cast<int>(this->Items().size()));
            config->SetPages(this->PageCount(), this->CurrentPageIndex());
        });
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
    void Fill(SceneObject& page, int index) {
        auto& part = parts[&page];
        const int places = this->ItemsPerPage();
        while (std::ssize(part.views) > places) {  // The screen has become narrower.
            part.views.back()->Host().Destroy();
            part.views.pop_back();
        }
        this->Show(part, page, static_cast<size_t>(index) * places, places);
        if (!ResetDelegate) return;
        for (size_t slot = this->GetSubset(index).size(); slot < part.views.size(); ++slot) {
            part.views[slot]->Host().SetActive(true);
            ResetDelegate(*part.views[slot], static_cast<int>(slot));
        }
    }

    Ref<SwipeListConfig> config;
    std::map<const SceneObject*, typename ItemViews<Comp, Type, PagedList>::Part> parts;  // By the object of a page.
};

}  // namespace Verantis::Core
