#pragma once

#include <string>
#include <vector>

#include "events/season/SeasonEventNotifications.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardViewModel;
class CollectedParts;
class RewardViewModel;

// A reward, and how the player stands to it.
struct ShownSeasonReward {
    VOSeasonEventReward Reward;
    bool IsChecked = false;  // The player gets it.
    bool IsMarked = false;   // The last one that they could pay for, or the one that they have picked.
    bool IsTooDear = false;
    bool IsRepeated = false;  // The player gets it as often as they pay for it.
};

class SeasonEventRewardViewModel : public ViewModelBehavior {
public:
    void SetData(const ShownSeasonReward& shown);
    void Bind(Bindings& bind) override;

private:
    Ref<RewardViewModel> reward;
    Ref<Label> name, target, tooDear;
    Ref<Image> currencyIcon;
    Ref<CollectedParts> parts;
    Ref<SceneObject> check, mark;
};

// What the popups about the running event have in common. Layouts take of it what they have room for.
class SeasonEventView : public AbstractNotification<SeasonEventNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(SeasonEventNotificationData& data) final;
    void OnTimerTick() override;
    virtual void ShowEvent() = 0;
    virtual TextTokens Tokens() const;  // Of the texts.
    static constexpr CardType AllOfEvents = CardType::Building | CardType::Decoration | CardType::Landmark;
    void OpenShop(CardType types);
    std::string CurrencyName() const { return Loca::Get(event->Currency); }

    std::shared_ptr<VOSeasonEvent> event;
    Ref<Label> text1;

private:
    void ShowPicture(const Ref<Image>& image, const std::string& name) const;

    Ref<Label> text2, text3, remainingTime, currency;
    Ref<Image> currencyIcon, banner, upperLeft, lowerLeft, lowerRight;
};

// An event whose rewards come one after the other, along a bar.
class SeasonEventPopup : public SeasonEventView {
public:
    void Bind(Bindings& bind) override;
    static float CalculateProgressBarValue(const std::vector<VOSeasonEventReward>& rewards, int progress);

protected:
    void Init() override;
    void ShowEvent() override;

private:
    void OpenEventShop() { OpenShop(AllOfEvents); }
    void OnGiftshop();

    std::vector<Ref<SeasonEventRewardViewModel>> steps;
    Ref<ProgressBar> progressBar;
    Ref<Button> giftshopButton;
};

// An event whose rewards the player pays for with its money.
class SeasonEventPopup2 : public SeasonEventView {
public:
    void Bind(Bindings& bind) override;
    static float CalculateProgressBarValue(const std::vector<VOSeasonEventReward>& rewards, int progress);

protected:
    void ShowEvent() override;

private:
    void OpenLandmarks() { OpenShop(CardType::Landmark); }
    void OnRedeemReward();
    void TellWhenItHasAHome(const VOCard& prize);

    ListProvider<SeasonEventRewardViewModel, ShownSeasonReward> rewards;
    Ref<Widget> rewardRow;
    Ref<ProgressBar> progressBar;
    Ref<CardViewModel> rewardPreview;
    Ref<CollectedParts> cardParts;
};

}  // namespace Verantis::Pavilo
