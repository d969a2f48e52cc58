#pragma once

#include "events/bargain/BargainMessages.h"
#include "events/bargain/BargainRecords.h"
#include "ui/hud/LiveButton.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardImage;
class CardViewModel;

class BargainNotificationData : public INotificationData {
public:
    VOBargain Bargain;
};

// The card with its old and its new price. It closes when the bargain is over.
class BargainNotification : public AbstractNotification<BargainNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;
    void OnFrame(float gameSeconds) override;

protected:
    void ProcessData(BargainNotificationData& data) override;

private:
    void CloseWhenOver();
    void OnBuy();

    VOBargain bargain;
    Ref<CardViewModel> card;
    Ref<Label> contentText, bonus, remainingTime;
    Ref<CurrencyLabel> oldPrice, newPrice;
};

// In the park: leads to the bargain, and tells how long it lasts.
class BargainButton : public LiveButton<BargainChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Refresh() override;

private:
    void OnClick();

    Ref<CardImage> cardImageSprite;
    Ref<Label> timerLabel;
};

}  // namespace Verantis::Pavilo
