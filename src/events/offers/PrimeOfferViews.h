/*
 * Declares the views for special offers. The button and the offer popup both react to
 * PrimeOffersChangedMessage, and the offer popup and the popup after a purchase both list their
 * things with PrimeOfferEntry.
 */
#pragma once

#include "events/offers/PrimeOfferMessages.h"
#include "events/offers/PrimeOfferService.h"
#include "progress/LevelUpViews.h"
#include "ui/hud/LiveButton.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

// In the park: leads to the special offers.
class PrimeOfferButton : public LiveButton<PrimeOffersChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Refresh() override;

private:
    void OnClick();
    Ref<Label> timer;
};

// One thing of an offer.
class PrimeOfferEntry : public RewardViewModel {
public:
    // Not an override: it calls the base's method of the same name and then writes the amount.
    void SetData(const VOReward& reward);
    void Setup(const VOReward& reward, int index);  // Likewise; the amounts swell one after the other.
    void Bind(Bindings& bind) override;

private:
    Ref<Label> amount;
};

// The offers, one on each page.
class PrimeOfferPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(INotificationData& data) override;
    void OnTimerTick() override;

private:
    void Follow();
    void SetupData();
    void UpdateLabels();
    void ShowPayout();
    void OnPrevOfferClicked() { Turn(-1); }
    void OnNextOfferClicked() { Turn(1); }
    void Turn(int pages);
    void OnBuyOfferClicked();

    // A position in the manager's list, which can shrink or be replaced; SetupData brings it back
    // into range before use.
    size_t currentIndex = 0;
    // What the player sees and agrees to. It serves to find the offer again in a new list and goes
    // to BuyOffer unchanged.
    VOPrimeOffer shown;
    ListProvider<PrimeOfferEntry, VOReward> payout;
    Ref<CurrencyLabel> price;
    Ref<Label> originalPrice, description, discount, timer;
    Ref<SceneObject> discountBadge, previous, next;
};

// Things holds the parsed payout of the offer, so the popup doesn't need the manager's list.
class PrimeOfferBoughtData : public INotificationData {
public:
    std::vector<VOReward> Things;
};

// Unlike PrimeOfferPopup it passes on the whole list, without a limit on the entries, and it
// doesn't listen for changes.
class PrimeOfferBoughtPopup : public AbstractNotification<PrimeOfferBoughtData> {
public:
    void Bind(Bindings& bind) override { bind("Things", things); }
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(PrimeOfferBoughtData& data) override { things.UpdateData(data.Things); }

private:
    ListProvider<PrimeOfferEntry, VOReward> things;
};

}  // namespace Verantis::Pavilo
