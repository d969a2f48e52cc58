/*
 * Asks the player before a trade or a shorter wait is paid for, then sends the request. In each
 * class OnValidatePriceSuccess shows the question and PerformPurchase sends what was confirmed.
 * The two trades share Question for the texts and GiveAndGet for the cards, and promise their slot
 * to CardPartTradeManager before they send.
 */
#include "social/trade/TradePayments.h"

#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Text.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradeMessages.h"
#include "social/trade/TradePopups.h"

namespace Verantis::Pavilo {

namespace {

// The texts say what a trade costs only if it does.
std::shared_ptr<TradeNotificationData> Question(const std::string& text, const VOPrice& price, TextTokens tokens = {}) {
    // The headline is the same with and without a price. For "trade_accept_offer_confirm" a price
    // of 0 takes the content under that very key; a price of 5 takes
    // "trade_accept_offer_confirm_price" and fills in 5 and the currency.
    auto data = std::make_shared<TradeNotificationData>();
    data->Title = Loca::Get(text + "_headline");
    if (price.Price > 0) {
        data->Price = price;
        tokens.emplace_back("amount", price.Price);
        tokens.emplace_back("currency", Loca::Get(price.GetCurrencyLocaKey()));
    }
    data->Content = Loca::Get(text + (price.Price > 0 ? "_price" : ""), tokens);
    data->Closes = true;
    return data;
}

TradedCards GiveAndGet(const CardPointer& given, const CardPointer& gained) {
    return {given, gained, Loca::Get("trade_friend_requested_card"), Loca::Get("trade_friend_offered_card")};
}

}  // namespace

void InsertTradeOfferRequest::OnValidatePriceSuccess() {
    // A wish that fails without a match trades now or not at all, so it reads like accepting an
    // offer.
    const auto data =
        Question(wish.FailIfNoMatch ? "trade_accept_offer_confirm" : "trade_create_offer_confirm", TotalPrice());
    if (!wish.FriendName.empty()) {
        data->Title = Loca::Get("trade_create_offer_for_headline", {{"friend", WithoutMarkup(wish.FriendName)}});
    }
    data->Cards = GiveAndGet(wish.Offer, wish.Request);
    // The button holds a shared pointer to the request, which would otherwise be gone by the time
    // the player answers.
    const auto accept = [this, self = shared_from_this()](auto&) { OnPopupConfirmation(); };
    Bus->Publish(Popup<TradeNotification>(this, data, {{TextButton("alert_button_accept", accept)}}));
}

void InsertTradeOfferRequest::PerformPurchase() {
    Service<CardPartTradeManager>()->Promise(wish.Slot.Identifier);
    const bool random = wish.Request->IsRandom;
    // A random request goes out as id 0 together with the flag.
    Send(Service<TradePaymentService>()->insertTradeOffer, wish.Offer->Id, random ? 0 : wish.Request->Id,
         wish.Slot.Identifier, random, wish.FriendId, wish.FailIfNoMatch);
}

void AcceptTradeOfferRequest::OnValidatePriceSuccess() {
    const auto data = offer.IsPersonalOffer ? Question("trade_accept_friend_offer_confirm", TotalPrice(),
                                                       {{"friend", NameOfPartner(offer.Username)}})
                                            : Question("trade_accept_offer_confirm", TotalPrice());
    // The offer is seen from the other side: its Request is what this player gives.
    data->Cards = GiveAndGet(offer.Request, offer.Offer);
    const auto accept = [this, self = shared_from_this()](auto&) { OnPopupConfirmation(); };
    Bus->Publish(Popup<TradeNotification>(this, data, {{TextButton("alert_button_accept", accept)}}));
}

void AcceptTradeOfferRequest::PerformPurchase() {
    Service<CardPartTradeManager>()->Promise(slotType);
    Send(Service<TradePaymentService>()->acceptTradeOffer, offer.Id, offer.Offer->Id, offer.Request->Id, slotType);
}

void AcceptTradeOfferRequest::OnFail(PaymentFailure failure, const std::string& detail) {
    // The first invalid answer notes the offer as gone and is handled as usual. If the offer was
    // already known as gone, the failure is only published, and the base class doesn't handle it.
    if (failure == PaymentFailure::Invalid) {
        const Service<CardPartTradeManager> trade;
        if (trade->IsKnownAsGone(offer.Id)) return PublishFail();
        trade->NoteAsGone(offer.Id);
    }
    BasePaymentRequest::OnFail(failure, detail);
}

void FinishTradeslotCooldownRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({.Title = Loca::Get("title_accelerate_trade_slot"),
                           .Content = Loca::Get("text_accelerate_trade_slot"),
                           .Icon = "icon_diamond"});
}

void FinishTradeslotCooldownRequest::PerformPurchase() {
    Send(Service<TradePaymentService>()->accelerateTradeSlot, slotId);
}

}  // namespace Verantis::Pavilo
