#include "store/PaymentGUI.h"

#include "backend/IUserManager.h"
#include "engine/widgets/ScrollView.h"
#include "services/IAdsManager.h"
#include "store/StorePaymentManager.h"

namespace Verantis::Pavilo {

static const Views<PaymentGUI> known;

void PaymentGUI::Bind(Bindings& bind) {
    bind("Packages", packages)("Item", items)("Flatrate", flatrateItem)("Action", actionItem);
    bind("VideoItem", videoItem)("Rabbit", rabbit)("Diamond", diamond);
}

// What an offer promises must not stand there any longer than it lasts.
void PaymentGUI::Init() {
    Listen(Service<StorePaymentManager>()->OnPaymentActionChanged, &PaymentGUI::ShowPackages);
    ShowPackages();
    packages->LayoutNow();
    packages->SetOffset(packages->Farthest());  // There the largest packages stand.
}

void PaymentGUI::ShowPackages() {
    const ISettings* settings = Service<IUserManager>()->User();
    const bool hasPaidBefore = settings && settings->HasPaidPremium;
    rabbit->SetActive(!hasPaidBefore);
    diamond->SetActive(hasPaidBefore);
    for (const Ref<PaymentItem>& item : items) item->Setup(hasPaidBefore);
    ShowOffer(hasPaidBefore);
    videoItem->SetActive(ServiceLocator::Get<IAdsManager>() != nullptr);
}

void PaymentGUI::ShowOffer(bool hasPaidBefore) {
    using enum Tessaly::PaymentEventType;
    const Service<StorePaymentManager> store;
    const Tessaly::PaymentEventType offer = store->CurrentPaymentAction().Type;
    const bool isFirst = (offer == firstPay || offer == loyalty) && !hasPaidBefore;
    flatrateItem->Host().SetActive(offer == flatrate);
    actionItem->Host().SetActive(isFirst);
    if (offer == flatrate) flatrateItem->Setup(*store->CurrentActionPaymentEntry());
    if (isFirst) actionItem->Setup(*store->CurrentActionPaymentEntry());
}

}  // namespace Verantis::Pavilo
