#include "cards/shop/BuyGiftCardRequest.h"

#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Core {
class StandardNotification;
}

namespace Verantis::Pavilo {

void BuyGiftCardRequest::PerformPurchase() {
    Send(Service<CardPaymentService>()->buyGiftCardForFriend, Card->Id, Friend.UserId, static_cast<int>(Amount()));
}

void BuyGiftCardRequest::OnPerformPurchaseResult(BuyCardResponse response) {
    BuyCardRequest::OnPerformPurchaseResult(response);
    if (response.Result != PaymentResultIdent::Success) return;
    auto data = std::make_shared<StandardNotificationData>();
    data->Title = Loca::Get("friends_gift_notification_title2");
    data->Content = Loca::Get(
        "friends_gift_notification_text2",
        {{"friend", WithoutMarkup(Friend.Name)}, {"amount", std::to_string(Amount())}, {"card", Card->Translation()}});
    data->Priority = PopupPriority::PriorityExternal;
    data->Picture = [card = Card](Image& image) { CardImage::Show(image, card); };
    data->ShowInForeignPark = true;
    Bus->Publish(Popup<StandardNotification>(this, data, {{TextButton("alert_button_ok")}}));
}

}  // namespace Verantis::Pavilo
