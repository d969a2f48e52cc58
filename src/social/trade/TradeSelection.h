#pragma once

#include "cards/CardViewModel.h"
#include "social/trade/TradeRecords.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

class PartFilter;

// Parts that can be traded, of which the player chooses one.
class TradePartList : public ViewModelBehavior {
public:
    Event<> Changed;  // Another choice, or none.
    CardPointer Selected() const { return cards.Chosen(); }
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowCards();
    void CardPartSelected(SceneObject& control);

    bool owned = false;  // Only those that the player has.
    Ref<PartFilter> filter;
    ChoiceList<SwipeListContentProvider<CardViewModel, CardPointer>> cards;
    Ref<SceneObject> emptyState;
};

// A new offer: what the player gives, and what they want for it.
class TradeSelection : public ViewModelBehavior {
public:
    VOTradeSlot Slot;  // For which it is.
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void CheckButton();
    void OnStartTrade();

    Ref<TradePartList> ownCards, requestedCards;
    Ref<Button> tradeButton;
};

}  // namespace Verantis::Pavilo
