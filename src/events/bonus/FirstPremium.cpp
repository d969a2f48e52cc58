/*
 * Shows the invitations to a first diamond purchase in the park and leads from them to the premium
 * store. The back end's answer fills bonus, and messages about settings, levels and start-up run
 * Refresh, which works out afresh from the user, the level and bonus what is visible. Clicks open
 * popups, and agreeing there closes the popup before the store opens. Emptying bonus is what takes
 * the package away again.
 */
#include "events/bonus/FirstPremium.h"

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "core/Initializer.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "store/IPremiumStore.h"
#include "store/PaymentMessages.h"

namespace Verantis::Pavilo {

static const Views<FirstPremiumWidget, FirstPremiumPopup> knownFirstPremium;

namespace {

// Saved as whole numbers in the settings, so the values must keep their meaning for settings that
// already exist.
enum PaymentDone { Offered = 0, Chosen = 1, NotOffered = 2 };

void Remember(PaymentDone value) { Application::Current().GetSettings().SetWhole(UserService::FirstPaymentKey, value); }

}  // namespace

void FirstPremiumWidget::Bind(Bindings& bind) {
    bind("Rabbit", rabbit)("StartPackage", startPackage)("OnClickRabbit", &FirstPremiumWidget::OnClickRabbit);
    bind("OnClickStarterGift", &FirstPremiumWidget::OnClickStarterGift);
}

void FirstPremiumWidget::OnAwake() {
    bus->Subscribe<SettingsChangedMessage>(this, &FirstPremiumWidget::Refresh);
    bus->Subscribe<LevelUp>(this, &FirstPremiumWidget::Refresh);
    bus->Subscribe<AllInitializedMessage>(this, &FirstPremiumWidget::Refresh);  // Now the constants are known.
    bus->Subscribe<PremiumPaymentSucceededMessage>(this, &FirstPremiumWidget::Leave);
    const Service<UserService> users;  // The user manager asks; each login brings a first answer.
    if (users) users->getPaymentOnceConfig.OnComplete.Connect(this, &FirstPremiumWidget::SetupPaymentAction);
    Refresh();
}

void FirstPremiumWidget::SetupPaymentAction(const VOBonusAction& data) {
    bonus = data;
    Remember(bonus.Cards.empty() ? NotOffered : Offered);
    Refresh();
}

void FirstPremiumWidget::Refresh() {
    const Service<IUserManager> users;
    const IUser* user = users ? users->User() : nullptr;
    // True only with a user, so the next line can read user without another check.
    const bool isTime = user && Const::HasReachedLevelIfAny("first_purchase_min_level");
    rabbit->SetActive(isTime && !user->HasPaidPremium);
    startPackage->SetActive(isTime && !bonus.Cards.empty());
    // A player who has paid but still has cards on offer sees the package without the rabbit, so
    // either one keeps the host visible.
    Host().SetActive(rabbit->Active() || startPackage->Active());
}

void FirstPremiumWidget::Leave() {
    bonus = {};
    Host().SetActive(false);
}

void FirstPremiumWidget::OnClickRabbit() {
    bus->Publish(Popup<FirstPremiumPopup>(this, std::make_shared<FirstPremiumNotificationData>()));
}

void FirstPremiumWidget::OnClickStarterGift() {
    auto data = std::make_shared<BonusActionNotificationData>();
    // A copy, as OnBuyPremium and Leave empty the widget's own bonus while the popup may still be
    // using it.
    data->Bonus = bonus;
    data->TenthsOfDiamonds = 110;
    data->ClickDelegate = [this](INotification& popup) {
        popup.CloseInstant();
        OnBuyPremium();
    };
    bus->Publish(Popup<BonusActionNotification>(this, data));
}

// Who leaves the store without buying finds the package again a little later.
void FirstPremiumWidget::OnBuyPremium() {
    bonus = {};
    Refresh();
    Remember(Chosen);
    OpenPremiumStore();
}

void FirstPremiumPopup::Bind(Bindings& bind) { bind("OnOkay", &FirstPremiumPopup::OnOkay); }

void FirstPremiumPopup::OnOkay() {
    CloseInstant();
    OpenPremiumStore();
}

}  // namespace Verantis::Pavilo
