/*
 * Passes a bonus offer from the code that publishes the popup to the popup that shows it. The
 * sender fills the data object, ProcessData receives it for the showing, and ClickDelegate lets
 * the sender decide what a click leads to.
 */
#pragma once

#include "backend/UserRecords.h"
#include "store/PaymentCards.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class BonusActionNotificationData : public INotificationData {
public:
    VOBonusAction Bonus;
    int TenthsOfDiamonds = 0;  // What is to be bought.
    NotificationDelegate ClickDelegate;
};

class BonusActionNotification : public AbstractNotification<BonusActionNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(BonusActionNotificationData& data) override;

private:
    void OnClick();

    // Not owned, and null by default.
    BonusActionNotificationData* data = nullptr;  // Of the current showing.
    Ref<Label> textLabel, contentLabel;
    ListProvider<PaymentCardReward, RewardCards> cards;
    Ref<CurrencyLabel> coins;
};

}  // namespace Verantis::Pavilo
