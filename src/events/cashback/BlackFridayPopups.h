#pragma once

#include "events/cashback/BlackFridayManager.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

class BlackFridayNotificationData : public INotificationData {
public:
    BlackFridayManager::State CurrentState = BlackFridayManager::State::Payout;
    VOBlackFriday BlackFriday;
};

class BlackFridayCreditNotificationData : public BackendNotificationData {
public:
    int64_t Amount = 0;
    std::string Type;
};

// A picture of the theme, by the name of its file: <Image view="SalePicture" file="upperleft"/>
class SalePicture : public View {
public:
    void Show(const VOBlackFriday& sale);
    void Bind(Bindings& bind) override { bind.Setting("file", file); }

private:
    std::string file;
};

// What the popups about shop days have in common: they follow the days while they are open, and close when there is
// nothing more to tell.
class SaleView : public AbstractNotification<BlackFridayNotificationData> {
protected:
    void Init() override;
    void OnTimerTick() override { Refresh(); }
    void ProcessData(BlackFridayNotificationData& data) override;
    virtual bool IsOver(BlackFridayManager::State state) const;
    virtual void Show() = 0;  // Each second.

    VOBlackFriday sale;

private:
    void Follow();
    void Refresh();
};

// Everybody gets the same part back.
class BlackFridayNotification : public SaleView {
public:
    void Bind(Bindings& bind) override;

protected:
    void Show() override;

private:
    void OnClickOpenPayment();

    Ref<Label> contentText, cashBackText, coins, timer;
    Ref<SceneObject> cashBack, preview;
};

// A step of the part that comes back, along the bar.
class SalesPaybackEntry : public ViewModelBehavior {
public:
    void SetData(const VOBlackFriday::PaybackEntry& entry);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> amount, payback;
};

// Who spends more gets a larger part back.
class SaleNotification : public SaleView {
public:
    void Bind(Bindings& bind) override;
    // Each step takes the same room; the last one ends at twice its amount.
    static float CalculateProgressBarValue(const std::vector<VOBlackFriday::PaybackEntry>& steps, int64_t amount);

protected:
    void Show() override;

private:
    void ShowCashBack();

    std::vector<Ref<SalePicture>> pictures;
    Ref<Label> description, timer, paybackDate;
    Ref<SceneObject> activeState;
    Ref<Label> lowerTitle, paybackAmount, paybackDuration, currentAmount;
    Ref<ProgressBar> progressBar;
    ListProvider<SalesPaybackEntry, VOBlackFriday::PaybackEntry> steps;
};

// The days are over, and what comes back is on its way.
class BlackFridayInfoNotification : public SaleView {
public:
    void Bind(Bindings& bind) override;

protected:
    bool IsOver(BlackFridayManager::State state) const override;
    void Show() override;

private:
    std::vector<Ref<SalePicture>> pictures;
    Ref<Label> description, amount, timer;
};

// It has come back.
class BlackFridayCreditNotification : public BackendNotification<BlackFridayCreditNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(BlackFridayCreditNotificationData& data) override;

private:
    std::vector<Ref<SalePicture>> pictures;
    Ref<Label> contentText, coins;
};

}  // namespace Verantis::Pavilo
