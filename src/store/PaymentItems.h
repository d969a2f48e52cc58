#pragma once

#include "store/PaymentCards.h"
#include "store/PaymentRecords.h"

namespace Verantis::Pavilo {

// What the tiles of the store have in common: a price, and one tap that buys.
class PaymentPackage : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Stack";
    void Bind(Bindings& bind) override;

protected:
    void Show(const VOPaymentConfig& config, const std::string& option);
    void SetBonus(int percent);

    VOPaymentConfig Config;

private:
    void OnPurchase();
    void OnInfo();

    Ref<Label> price;
    Ref<Button> buyButton;
    Ref<SceneObject> infoButton;
    Ref<SceneObject> bonus;
    Ref<Label> bonusLabel;
    std::string option;  // The offer that the package is bought with.
    bool ready = false;
};

// <PaymentItem identifier="coins_100" picture="diamonds_1"/>
class PaymentItem : public PaymentPackage {
public:
    void Setup(bool hasPaidBefore);
    void Bind(Bindings& bind) override;

private:
    void ShowCards(const VOPaymentConfig& config);

    std::string identifier;
    Ref<Label> title;
    Ref<SceneObject> bestPrice;
    Ref<SceneObject> firstPayment;
    Ref<SceneObject> coinsOnTop;
    Ref<Label> coinsOnTopLabel;
    ListProvider<PaymentCardReward, RewardCards> cards;
    Ref<Label> cardsLabel;
};

// Diamonds for every day.
class PaymentItemFlatrate : public PaymentPackage {
public:
    void Setup(const VOPaymentConfig& config);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> amount;
    Ref<Label> duration;
    Ref<Label> perDay;
};

// For the first purchase, or for somebody who comes back.
class PaymentItemAction : public PaymentPackage {
public:
    void Setup(const VOPaymentConfig& config);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> amount;
    Ref<Label> description;
};

// Parts of a card for watching films.
class PaymentVideoItem : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Stack";
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void OnInfo();
    void OnPlayButtonPressed();
    void OnReedemCardsPressed();

    Ref<Label> videosLeft;
    Ref<Label> progressLabel;
    Ref<ProgressBar> progress;
    Ref<SceneObject> lock;
    CardPointer card;
};

}  // namespace Verantis::Pavilo
