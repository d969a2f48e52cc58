#pragma once

#include "store/PaymentCards.h"
#include "ui/parts/SwipeList.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

// Diamonds have arrived, and maybe cards with them.
class PaymentSuccessfulNotification : public BackendNotification<PaymentSuccessfulNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(PaymentSuccessfulNotificationData& data) override;

private:
    Ref<Image> image;
    Ref<Label> text;
    Ref<Label> cardsTitle;
    SwipeListContentProvider<PaymentCardReward, RewardCards> cards;
};

// One of the packages that the player can choose, with all that is in it.
class PaymentSelectionEntry : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Stack";
    void SetData(const PaymentSelectionEntryData& data);
    void Bind(Bindings& bind) override;

private:
    void ShowPicture(const PaymentSelectionEntryData& data);

    Ref<Toggle> toggle;
    Ref<PaymentInfoEntry> package;
    Ref<SceneObject> wholePackage;  // In place of its single cards.
    Ref<Image> picture;
    Ref<Label> text;
};

// Nothing but its own button closes it for good: the player has paid for the choice.
class PaymentSelectionNotification : public BackendNotification<PaymentSelectionNotificationData> {
public:
    void Bind(Bindings& bind) override;
    bool CanBeDismissed() const override { return false; }

protected:
    void ProcessData(PaymentSelectionNotificationData& data) override;
    void SetFetched() override;

private:
    void OnClick(SceneObject& control);

    Ref<Label> text;
    Ref<Button> okayButton;
    ListProvider<PaymentSelectionEntry, PaymentSelectionEntryData> entries;
    std::optional<PaymentSelectionEntryData> choice;
};

class PaymentSelectionInfoNotification : public AbstractNotification<PaymentSelectionInfoNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(PaymentSelectionInfoNotificationData& data) override;

private:
    ListProvider<PaymentInfoEntry, PaymentSelectionEntryData> entries;
};

}  // namespace Verantis::Pavilo
