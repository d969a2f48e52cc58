#pragma once

#include <optional>

#include "cards/CardViewModel.h"
#include "social/trade/TradeRecords.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

// For an offer that takes any part as rare: the player chooses which one to give. It becomes what the offer requests.
class TradeAcceptViewModel : public ViewModelBehavior {
public:
    void SetSelectedOffer(const VOTradeOffer& offer);
    const std::optional<VOTradeOffer>& SelectedOffer() const { return selectedOffer; }
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void ShowParts();
    void CardPartSelected(SceneObject& control);
    void SelectCard(const CardPointer& card);

    std::optional<VOTradeOffer> selectedOffer;
    Ref<CardViewModel> tradeCard, ownCard;
    Ref<Label> offerLabel, requestLabel;
    ChoiceList<SwipeListContentProvider<CardViewModel, CardPointer>> parts;
};

}  // namespace Verantis::Pavilo
