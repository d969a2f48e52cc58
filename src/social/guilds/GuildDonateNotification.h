#pragma once

#include "backend/Price.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

// How many coins or diamonds go into the treasury. Only one of the two inputs holds an amount.
struct GuildDonationData : INotificationData {
    explicit GuildDonationData(const VOPrice& missing = {}) : Missing(missing) {}
    const VOPrice Missing;  // In the treasury, for what the player wants to buy there; 0: nothing.
};

class GuildDonateNotification : public AbstractNotification<GuildDonationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(GuildDonationData& data) override;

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
