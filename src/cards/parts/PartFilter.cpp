/*
 * Keeps two choices, rarity and card type, and turns them into a list of parts on request. A
 * control changes a choice and goes through Apply, which closes the panel and raises Changed; the
 * owner of the list answers by calling Filter. A choice that is none restricts nothing.
 */
#include "cards/parts/PartFilter.h"

#include "cards/CardFilterList.h"
#include "cards/parts/ICardPartManager.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"

namespace Verantis::Pavilo {

static const Views<PartFilter> knownPartFilter;

void PartFilter::Bind(Bindings& bind) {
    bind("FilterPanel", filterPanel)("CardFilterList", typeFilterList)("RarityFilter", rarityFilters);
    bind("FilterButtonSprite", filterButtonSprite).Optional("AllButton", allButton);
    bind("ShowFilter", &PartFilter::ShowFilter)("FilterCards", &PartFilter::FilterCards);
    bind("ShowAll", &PartFilter::ShowAll)("OnFilterCardsByRarity", &PartFilter::OnFilterCardsByRarity);
}

std::vector<CardPointer> PartFilter::Filter(bool ownedCardsOnly, const std::string& text, bool onlyInTrade) const {
    return Service<ICardPartManager>()->FilterCards(rarityFilter, typeFilter, ownedCardsOnly, text, onlyInTrade);
}

void PartFilter::ShowFilter() { filterPanel->SetActive(!filterPanel->Active()); }

// Resets the controls along with the choices, so that what they show agrees with what Filter uses.
void PartFilter::ShowAll() {
    rarityFilter.reset();
    typeFilter.reset();
    rarityFilters.front()->SetValue(true);
    typeFilterList->ActivateFilterButton(CardFilter());
    filterButtonSprite->SetSpriteName("icon_filter_grey");
    Apply();
}

void PartFilter::FilterCards(SceneObject& control) {
    const CardType wanted = CardFilterList::FilterOf(control).Type;
    typeFilter.reset();
    // Unknown leaves the choice at none, which means any type. Otherwise the list begins with all
    // types and loses those that don't overlap the wanted one; the order that remains is also the
    // order of the filtered parts.
    if (wanted != CardType::Unknown) {
        typeFilter = EnumValues<CardType>();
        std::erase_if(*typeFilter, [wanted](CardType type) { return !Overlaps(type, wanted); });
    }
    filterButtonSprite->SetSpriteName(typeFilterList->GetCurrentSprite());
    Apply();
}

void PartFilter::OnFilterCardsByRarity(SceneObject& /*control*/, const std::string& rarity) {
    rarityFilter = ParseEnum<CardRarity>(rarity);
    Apply();
}

void PartFilter::Apply() {
    filterPanel->SetActive(false);
    // Showing all is of use only while at least one choice restricts the list.
    if (allButton) allButton->SetUsable(rarityFilter || typeFilter);
    Changed();
}

}  // namespace Verantis::Pavilo
