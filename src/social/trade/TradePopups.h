#pragma once

#include <string>

#include "cards/Card.h"
#include "ui/popups/BackendNotification.h"

// The popups about trade, and what they show.
namespace Verantis::Pavilo {

class CardViewModel;

// One card for another. A text that is empty isn't shown.
struct TradedCards {
    CardPointer Offer, Request;
    std::string LeftSubTitle = {}, RightSubTitle = {};
};

class TradedCardsViewModel : public ViewModelBehavior {
public:
    void SetData(const TradedCards& cards);
    void Bind(Bindings& bind) override;

private:
    Ref<CardViewModel> offeredCard, requestedCard;
    Ref<Label> leftSubTitle, rightSubTitle;
};

class TradeNotificationData : public INotificationData {
public:
    TradedCards Cards;
};

// Asks whether to trade, or tells that it was done.
class TradeNotification : public AbstractNotification<TradeNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(TradeNotificationData& data) override;

private:
    Ref<Label> content;
    Ref<TradedCardsViewModel> cards;
    Ref<CurrencyLabel> price;
    Ref<SceneObject> costs;
    Ref<Button> closeButton;
};

class TradeBackendNotificationData : public BackendNotificationData {
public:
    TradedCards Cards;
};

// What became of the player's offers while others looked at them.
class TradeBackendNotification : public BackendNotification<TradeBackendNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(TradeBackendNotificationData& data) override;

private:
    Ref<Label> content;
    Ref<TradedCardsViewModel> cards;
};

}  // namespace Verantis::Pavilo
