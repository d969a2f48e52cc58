/*
 * Shows the packages of diamonds with a greeting, a special offer if one is running, and a panel
 * for messages. Init fills the window, and a change of the payment action runs ShowPackages again,
 * but not Greet. The panel is reached through one shared reference that its OnAwake sets, so it
 * has to be awake before the window is closed.
 */
#include "store/PaymentGUI.h"

#include "backend/IUserManager.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "services/IAdsManager.h"
#include "store/StorePaymentManager.h"

namespace Verantis::Pavilo {

static const Views<PaymentGUI, PaymentInfoGUI> knownPaymentGUI;

// --- Messages

static Ref<PaymentInfoGUI> info;

PaymentInfoGUI* PaymentInfoGUI::Instance() { return info.Get(); }

void PaymentInfoGUI::Bind(Bindings& bind) {
    bind("Background", background)("Text", textLabel)("ButtonLabel", buttonLabel)("OnClose", &PaymentInfoGUI::OnClose);
}

void PaymentInfoGUI::OnAwake() {
    info = this;
    background->SetActive(false);
}

void PaymentInfoGUI::Setup(const std::string& text, const std::string& buttonText, std::function<void()> onClose) {
    textLabel->SetText(text);
    buttonLabel->SetText(buttonText);
    // Replaces the callback of a message that is still open; that one is then not called any more.
    callback = std::move(onClose);
    background->SetActive(true);
}

void PaymentInfoGUI::OnClose() {
    background->SetActive(false);
    // Emptied before the call, so that the callback can set up the next message with a callback of
    // its own, and a second closing calls nothing.
    if (const auto call = std::exchange(callback, nullptr)) call();
}

// --- Packages

void PaymentGUI::Bind(Bindings& bind) {
    bind("Packages", packages)("Item", items)("Flatrate", flatrateItem)("Action", actionItem);
    bind("VideoItem", videoItem)("Rabbit", rabbit)("Diamond", diamond);
    bind("Greeting", greeting)("Welcome", welcome);
}

// What an offer promises must not stand there any longer than it lasts.
void PaymentGUI::Init() {
    Listen(Service<StorePaymentManager>()->OnPaymentActionChanged, &PaymentGUI::ShowPackages);
    Greet();
    ShowPackages();
}

// First what lies before the packages.
void PaymentGUI::OnCloseClicked() {
    auto& message = Need(PaymentInfoGUI::Instance());
    // An open message is closed as if by its own button, callback included; the window itself
    // stays until the next time.
    message.IsOpen() ? message.OnClose() : CoveringWindow::OnCloseClicked();
}

// Whoever wanted to buy something reads why they are here.
void PaymentGUI::Greet() {
    const int64_t missing = Service<StorePaymentManager>()->MissingDiamonds();
    const std::string shortage = Loca::Get("payment_missing", {{"amount", missing}});
    greeting->SetText(missing > 0 ? shortage : Loca::Get("label_firstpaymentitemdesc"));
    welcome->SetText(missing > 0 ? shortage : Loca::Get("payment_welcome"));
}

void PaymentGUI::ShowPackages() {
    const ISettings* settings = Service<IUserManager>()->User();
    // As long as there is no user, the player counts as one who has never paid.
    const bool hasPaidBefore = settings && settings->HasPaidPremium;
    rabbit->SetActive(!hasPaidBefore);
    diamond->SetActive(hasPaidBefore);
    for (const Ref<PaymentItem>& item : items) item->Setup(hasPaidBefore);
    ShowOffer(hasPaidBefore);
    // The item for videos appears only if there is a service for ads.
    videoItem->SetActive(Service<IAdsManager>() != nullptr);
}

void PaymentGUI::ShowOffer(bool hasPaidBefore) {
    using enum Tessaly::PaymentEventType;
    const Service<StorePaymentManager> store;
    const Tessaly::PaymentEventType offer = store->CurrentPaymentAction().Type;
    // Both kinds share one item and are shown only to those who have never paid. With loyalty
    // running and a player who has paid, neither special item appears, while a flatrate is shown
    // to both groups.
    const bool isFirst = (offer == firstPay || offer == loyalty) && !hasPaidBefore;
    flatrateItem->Host().SetActive(offer == flatrate);
    actionItem->Host().SetActive(isFirst);
    // The entry is asked for only while its offer is running, and has to exist then.
    if (offer == flatrate) flatrateItem->Setup(*store->CurrentActionPaymentEntry());
    if (isFirst) actionItem->Setup(*store->CurrentActionPaymentEntry());
}

}  // namespace Verantis::Pavilo
