#pragma once

#include <optional>

#include "events/season/SeasonEventPopups.h"

namespace Verantis::Pavilo {

// A card that is for sale for some hours.
class SeasonBuyEventPopup : public SeasonEventView {
public:
    void Bind(Bindings& bind) override;

protected:
    void ShowEvent() override;
    TextTokens Tokens() const override;
    void OnTimerTick() override;

private:
    CardPointer Card() const;
    void OnClick();

    Ref<CardViewModel> card;
    Ref<Label> timerLabel, buttonLabel;
    Ref<Image> currencySprite;
};

// Which reward shall the event's money buy? The way back leads to the event.
class SeasonEventChooseRewardPopup : public SeasonEventView {
public:
    void Bind(Bindings& bind) override;
    void Close() override;

protected:
    void ShowEvent() override;
    void OnCloseMessage() override { Close(); }  // The back key leads there, too.

private:
    void ShowRewards();
    void OnChooseReward(SceneObject& control);
    void OnRedeemReward();
    void TellWhatIsMissing(int missing, const std::string& reward);

    ListProvider<SeasonEventRewardViewModel, ShownSeasonReward> rewards;
    std::optional<size_t> chosen;
    Ref<Label> upperText, lowerText;
    Ref<Button> redeemButton;
};

}  // namespace Verantis::Pavilo
