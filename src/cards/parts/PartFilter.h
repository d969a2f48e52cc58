#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cards/Card.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class CardFilterList;

// Frames a list of parts, and lets the player choose which it shows: by rarity, and by the kind of the whole card.
class PartFilter : public ViewModelBehavior {
public:
    Event<> Changed;
    void ShowAll();
    std::vector<CardPointer> Filter(bool ownedCardsOnly, const std::string& text, bool onlyInTrade) const;
    void Bind(Bindings& bind) override;

private:
    void ShowFilter();
    void FilterCards(SceneObject& control);
    void OnFilterCardsByRarity(SceneObject& control, const std::string& rarity);  // An empty one means all.
    void Apply();

    std::vector<Ref<Toggle>> rarityFilters;  // The first one shows all.
    Ref<CardFilterList> typeFilterList;
    Ref<SceneObject> filterPanel;
    Ref<Image> filterButtonSprite;
    Ref<Button> allButton;

    std::optional<CardRarity> rarityFilter;
    std::optional<std::vector<CardType>> typeFilter;
};

}  // namespace Verantis::Pavilo
