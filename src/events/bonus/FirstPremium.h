#pragma once

#include "events/bonus/BonusActionNotification.h"
#include "ui/popups/AbstractNotification.h"

// Invites players who have never bought diamonds to do so once.
namespace Verantis::Pavilo {

// In the park: a rabbit that explains diamonds and, while the back end offers one, the package that comes with the
// first of them.
class FirstPremiumWidget : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void SetupPaymentAction(const VOBonusAction& data);
    void Refresh();
    void Leave();  // Somebody has bought diamonds.
    void OnClickRabbit();
    void OnClickStarterGift();
    void OnBuyPremium();

    Ref<SceneObject> rabbit, startPackage;
    VOBonusAction bonus;
};

class FirstPremiumNotificationData : public INotificationData {
public:
    FirstPremiumNotificationData() { ShowInForeignPark = true; }
    bool ShowWhenWindowOpen() const override { return false; }
};

// What diamonds are good for.
class FirstPremiumPopup : public AbstractNotification<FirstPremiumNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(FirstPremiumNotificationData&) override {}

private:
    void OnOkay();
};

}  // namespace Verantis::Pavilo
