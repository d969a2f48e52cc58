#pragma once

#include "cards/CardNotifications.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardViewModel;

// How many of a card the player gives away. Animals can be set free instead, for experience.
class SellCardNotification : public AbstractNotification<SellCardNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(SellCardNotificationData& data) override;

private:
    void OptionSelected();
    void AmountChanged();
    void UpdateReward();
    int64_t Coins() const;
    int64_t Xp() const;

    SellCardNotificationData* data = nullptr;  // Of the current showing; the player's choice goes into it.

    Ref<CardViewModel> cardImage;
    Ref<Label> sellAmountLabel, sliderMaxLabel;
    Ref<SceneObject> sellOptions, babyGrows;
    Ref<Toggle> sellToggle, releaseToggle;
    Ref<Label> selectOptionLabel, selectAmountLabel, rewardTitleLabel;
    Ref<AmountPicker> amount;
    Ref<Label> rewardLabel;
    Ref<Image> rewardMoneyIcon, rewardXpIcon;
};

}  // namespace Verantis::Pavilo
