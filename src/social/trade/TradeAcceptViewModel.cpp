/*
 * Completes an offer that leaves open which part it wants. SetSelectedOffer keeps a copy of the
 * offer and lists the player's parts that fit; a press on a part or a turn of the page then writes
 * that part into the copy's Request. SelectedOffer() gives out the copy with the latest choice, so
 * it is empty until an offer has been set.
 */
#include "social/trade/TradeAcceptViewModel.h"

#include "cards/parts/ICardPartManager.h"
#include "core/ILocalization.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<TradeAcceptViewModel> knownTradeAcceptViewModel;

void TradeAcceptViewModel::Bind(Bindings& bind) {
    bind("TradeCard", tradeCard)("OwnCard", ownCard)("OfferLabel", offerLabel)("RequestLabel", requestLabel);
    bind("Parts", parts)("CardPartSelected", &TradeAcceptViewModel::CardPartSelected);
}

// The first part of each page that the player turns to is chosen.
void TradeAcceptViewModel::OnAwake() {
    parts.OnSubsetChanged.Connect(this, [this] {
        const auto page = parts.GetSubset(parts.CurrentPageIndex());
        // An empty page chooses nothing, and the offer keeps the request it had.
        if (!page.empty()) SelectCard(page.front());
    });
}

void TradeAcceptViewModel::SetSelectedOffer(const VOTradeOffer& offer) {
    // Has to be set before ShowParts, which compares each part with it.
    selectedOffer = offer;
    tradeCard->SetCard(offer.Offer);
    offerLabel->SetText(Loca::Get("trade_partner_card_label", {{"name", NameOfPartner(offer.Username)}}));
    // The text needs a number, so an offer without a rarity is labelled as common.
    const auto rarity = static_cast<int>(offer.Offer->Rarity.value_or(CardRarity::Common));
    requestLabel->SetText(Loca::Get("rarity_parts", {{"stage", rarity}}));
    ShowParts();
}

void TradeAcceptViewModel::ShowParts() {
    std::vector<CardPointer> fitting = Service<ICardPartManager>()->GetUserCardParts();
    // Only parts that may be traded and are exactly as rare as the offered one stay in the list.
    std::erase_if(fitting, [this](const CardPointer& part) {
        return !part->InTrade || part->Rarity != selectedOffer->Offer->Rarity;
    });
    parts.UpdateData(std::move(fitting));
}

void TradeAcceptViewModel::CardPartSelected(SceneObject& control) {
    if (const CardPointer* card = parts.ItemOf(control)) SelectCard(*card);
}

void TradeAcceptViewModel::SelectCard(const CardPointer& card) {
    selectedOffer->Request = card;
    ownCard->SetCard(card);
    parts.Choose(&card);
}

}  // namespace Verantis::Pavilo
