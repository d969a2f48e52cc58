#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cards/parts/CardPartDetailViewModel.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Pavilo {

class CardFilterList;
struct ToggleWaitingForResponseMessage;

// The parts that the player has, the fullest sets first. A full one becomes the card, the missing parts of others are
// for sale, and what nobody wants goes into the bin.
class PartsOverviewViewModel : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowFilter();
    void ShowAllCardParts();
    void FilterCards(SceneObject& control);
    void OnFilterCardsByRarity(SceneObject& control, const std::string& rarity);  // An empty one means all.
    void ShowCards();
    void CardPartSelected(SceneObject& control);
    void SelectCard(const CardPointer& card);
    void CheckButtonsEnabled();

    void RedeemCard();
    void CompleteCard();
    void OnTrashCard();
    void OnWaiting(const ToggleWaitingForResponseMessage& message);
    void OnPurchaseFailed();

    ListProvider<CardPartDetailViewModel, CardPointer> cards;
    std::vector<Ref<Toggle>> rarityFilters;  // The first one shows all.
    Ref<Button> redeemButton, completeButton, deleteButton;
    Ref<SceneObject> emptyState;
    Ref<CardFilterList> typeFilterList;
    Ref<SceneObject> filterPanel;
    Ref<Image> filterButtonSprite;

    std::optional<CardRarity> rarityFilter;
    std::optional<std::vector<CardType>> typeFilter;
    CardPointer selectedCard;
    bool isWaiting = false;  // For the answer of the back end.
    bool hasRetried = false;
};

}  // namespace Verantis::Pavilo
