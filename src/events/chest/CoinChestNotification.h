#pragma once

#include "events/chest/CoinChestMessages.h"
#include "ui/hud/LiveButton.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

// A chest that springs open and throws coins about.
class CoinChestAnimation : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void Play() { time = 0; }
    void OnFrame(float gameSeconds) override;

private:
    float time = 0;  // Since it began to shake.
    Ref<SceneObject> closed, open, shine;
    std::vector<Ref<SceneObject>> coins;
};

// What the chest costs, and what is in it.
class CoinChestNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnBuyButtonClicked();
    void OnShopButtonClicked();

    Ref<Label> descriptionText;
    Ref<CurrencyLabel> buyPriceAmount, rewardPriceAmount;
    Ref<CoinChestAnimation> chest;
};

class CoinChestRewardNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    Ref<Label> descriptionText;
    Ref<CoinChestAnimation> chest;
};

// In the park, while the chest is there.
class CoinChestButton : public LiveButton<CoinChestChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Refresh() override;

private:
    void OnClick();

    Ref<Label> timer;
};

}  // namespace Verantis::Pavilo
