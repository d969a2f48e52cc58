/*
 * Buys cards for a friend and tells the player when that has worked. PerformPurchase sends the
 * friend's id along with card and amount. The result goes through the base class first, whatever
 * it is; only a success goes on to the popup, which also names the event money if the purchase
 * brings any.
 */
#include "cards/shop/BuyGiftCardRequest.h"

#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Text.h"
#include "events/ISeasonEventManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

void BuyGiftCardRequest::PerformPurchase() {
    Send(Service<CardPaymentService>()->buyGiftCardForFriend, Card->Id, Friend.UserId, static_cast<int>(Amount()));
}

void BuyGiftCardRequest::OnPerformPurchaseResult(BuyCardResponse response) {
    BuyCardRequest::OnPerformPurchaseResult(response);
    if (response.Result != PaymentResultIdent::Success) return;
    const TextTokens tokens{
        {"friend", WithoutMarkup(Friend.Name)}, {"amount", Amount()}, {"card", Card->Translation()}};
    std::string content = Loca::Get("friends_gift_notification_text2", tokens);
    const Service<ISeasonEventManager> events;
    // 3 cards at 5 each make 15. Without an event manager this is 0, so the block below, which
    // uses the manager unchecked, isn't entered.
    const int eventMoney = events ? Amount() * events->GetEventCurrencyForCard(Card->Id) : 0;
    if (eventMoney > 0) {
        const std::string currency = Loca::Get(events->GetEventCurrency());
        content += " " + Loca::Get("giftshop_event_money", {{"amount", eventMoney}, {"currency", currency}});
    }
    Bus->Publish(Popup(this, {.Title = Loca::Get("friends_gift_notification_title2"),
                              .Content = content,
                              .Picture = CardImage::Of(Card),
                              .ShowInForeignPark = true}));
}

}  // namespace Verantis::Pavilo
