#include "cards/shop/BuyGiftCardRequest.h"

#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Text.h"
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
    Bus->Publish(Popup(this, {.Title = Loca::Get("friends_gift_notification_title2"),
                              .Content = Loca::Get("friends_gift_notification_text2", tokens),
                              .Picture = CardImage::Of(Card),
                              .ShowInForeignPark = true}));
}

}  // namespace Verantis::Pavilo
