#pragma once

#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

// How many coins or diamonds go into the treasury. Only one of the two inputs holds an amount.
class GuildDonateNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnInputMoney();
    void OnInputPremium();
    void RefreshButtons();
    void AskForMoney();  // Its button was tapped too early.
    void AskForPremium();
    void OnDonateMoney();
    void OnDonatePremium();
    void Donate(int amount, bool premium);

    Ref<TextInput> moneyInput, premiumInput;
    Ref<Button> payMoneyButton, payPremiumButton;
};

}  // namespace Verantis::Pavilo
