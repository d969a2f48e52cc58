#pragma once

#include <optional>

#include "ui/parts/ListProvider.h"

namespace Verantis::Core {

// A list of whose items the player chooses one. It stays chosen when they come anew, as long as it is among them. Each
// view shows it with a function SetSelected(bool).
//
//     ChoiceList<ListProvider<LetterRow, LetterPointer>> letters;
//     letters.Choose(letters.ItemOf(control));
//     if (const LetterPointer letter = letters.Chosen()) Read(*letter);
template <class List>
class ChoiceList : public List {
    using Tile = typename List::Tile;
    using Item = typename List::Item;
    static constexpr bool MayBeNull = std::is_constructible_v<bool, Item>;  // Such as a CardPointer or an optional.

public:
    void Choose(const Item* item) {  // Null: none.
        chosen.reset();
        if (item) chosen.emplace(*item);
        for (Tile* tile : this->GetComponents()) tile->SetSelected(IsChosen(this->ItemOf(tile->Host())));
    }
    // As it came last. Null when there is none: items that can be null tell it themselves, of others it is a pointer.
    auto Chosen() const {
        const Item* item = FindChosen();
        if constexpr (MayBeNull) {
            return item ? *item : Item();
        } else {
            return item;
        }
    }
    Tile* ChosenTile() const {  // Null also while its page isn't near.
        const auto tiles = this->GetComponents();
        const auto found =
            std::ranges::find_if(tiles, [&](Tile* tile) { return IsChosen(this->ItemOf(tile->Host())); });
        return found == tiles.end() ? nullptr : *found;
    }

protected:
    void Changed() override {
        if (!FindChosen()) chosen.reset();
        List::Changed();
    }
    void OnShown(Tile& tile, const Item& item) override { tile.SetSelected(IsChosen(&item)); }

private:
    const Item* FindChosen() const {
        const auto& items = this->Items();
        const auto found = std::ranges::find_if(items, [this](const Item& item) { return IsChosen(&item); });
        return found == items.end() ? nullptr : &*found;
    }
    bool IsChosen(const Item* item) const { return item && chosen && IsSame(*chosen, *item); }

    static bool IsSame(const Item& one, const Item& other) {
        if constexpr (requires { one.IsSame(other); }) {
            return one.IsSame(other);
        } else if constexpr (requires { one->Id == other->Id; }) {
            return one && other ? one->Id == other->Id : !one && !other;
        } else {
            return one == other;
        }
    }

    std::optional<Item> chosen;
};

}  // namespace Verantis::Core
