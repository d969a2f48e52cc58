/*
 * Drives two popups of the season event, one that sells a card and one that trades the event's
 * money for a reward. Both read the event they were opened with: ShowEvent fills the widgets, and
 * clicks go on to SeasonEventManager, which buys or redeems. The sale popup looks its card up anew
 * each time and closes itself when the offer has run out. The reward popup keeps the index of the
 * chosen row, draws its list again after each choice, and leads back to the event's own popup when
 * it closes.
 */
#include "events/season/SeasonPurchasePopups.h"

#include "cards/CardViewModel.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "events/season/SeasonEventManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

static const Views<SeasonBuyEventPopup, SeasonEventChooseRewardPopup> knownSeasonPurchasePopups;

// --- A card for sale

void SeasonBuyEventPopup::Bind(Bindings& bind) {
    SeasonEventView::Bind(bind);
    bind("Card", card)("TimerLabel", timerLabel)("ButtonLabel", buttonLabel)("CurrencySprite", currencySprite);
    bind("OnClick", &SeasonBuyEventPopup::OnClick);
}

CardPointer SeasonBuyEventPopup::Card() const {
    // HasSale has to be asked first, as front() of an empty list is undefined. Callers must be
    // ready for null.
    return event->HasSale() ? Service<ICardManager>()->GetCard(event->BuyableCards.front().CardId) : nullptr;
}

// A date that can't be parsed is shown as it came, so the text has no gap.
static std::string DayOf(const std::string& date) {
    const auto day = DateTime::Parse(date);
    return day ? DateUtils::DateOnlyString(*day) : date;
}

TextTokens SeasonBuyEventPopup::Tokens() const {
    const CardPointer sold = Card();
    return {{"price", sold ? sold->Price.Price : 0},
            {"startdate", DayOf(event->StartDate)},
            {"enddate", DayOf(event->EndDate)}};
}

void SeasonBuyEventPopup::ShowEvent() {
    const CardPointer sold = Card();
    card->SetCard(sold);
    buttonLabel->SetText(Loca::Get("season_buy_event_button", Tokens()));
    // Without a card the sprite keeps the icon it had.
    if (sold) currencySprite->SetSpriteName(NotificationIcons::SmallIconOf(sold->Price.Kind));
    OnTimerTick();
}

// ShowEvent calls this as well, so the label is right before the first tick. The text stops at
// zero, but the popup closes only below it: at 0 seconds it is still open, at -1 it shows zero and
// closes.
void SeasonBuyEventPopup::OnTimerTick() {
    if (!event->HasSale()) return;
    const int seconds = event->BuyableCards.front().IntervalEnd.GetRemainingSeconds();
    timerLabel->SetText(DateUtils::TimeSpanString(std::max(0, seconds)));
    if (seconds < 0) Close();
}

void SeasonBuyEventPopup::OnClick() {
    // A second click while the popup closes must not buy another part.
    if (Closing()) return;
    if (const CardPointer sold = Card()) Service<SeasonEventManager>()->BuyCardPart(sold->Id, 1);
    Close();
}

// --- Which reward?

void SeasonEventChooseRewardPopup::Bind(Bindings& bind) {
    SeasonEventView::Bind(bind);
    bind("Rewards", rewards)("UpperText", upperText)("LowerText", lowerText)("RedeemButton", redeemButton);
    bind("OnChooseReward", &SeasonEventChooseRewardPopup::OnChooseReward);
    bind("OnRedeemReward", &SeasonEventChooseRewardPopup::OnRedeemReward);
}

// The choice is dropped with each new showing, because its index belongs to the list shown before.
void SeasonEventChooseRewardPopup::ShowEvent() {
    const TextTokens owned{{"amount", event->Progress}, {"currency", CurrencyName()}};
    chosen.reset();
    redeemButton->SetUsable(false);
    upperText->SetText(Loca::Get("label_seasonalevent_choose_upper", owned));
    lowerText->SetText(Loca::Get("label_seasonalevent_choose_lower", owned));
    ShowRewards();
}

void SeasonEventChooseRewardPopup::ShowRewards() {
    std::vector<ShownSeasonReward> shown;
    for (const VOSeasonEventReward& reward : event->Rewards) {
        // The size before the push is the index of this reward, and an empty choice equals no
        // index.
        const bool isChosen = chosen == shown.size();
        shown.push_back({reward, isChosen, isChosen, event->Progress < reward.Target});
    }
    rewards.UpdateData(std::move(shown));
}

void SeasonEventChooseRewardPopup::OnChooseReward(SceneObject& control) {
    const ShownSeasonReward* reward = rewards.ItemOf(control);
    if (!reward) return;
    // With 30 owned and a target of 50, left is -20, and the text for too little gets 20 as
    // "missing".
    const int left = event->Progress - reward->Reward.Target;
    const TextTokens tokens{{"currency", CurrencyName()}, {"amount", left}, {"missing", -left}};
    lowerText->SetText(Loca::Get(
        left < 0 ? "label_seasonalevent_choose_lower_not_enough" : "label_seasonalevent_choose_lower", tokens));
    // The index must be taken before ShowRewards, which replaces the list that the pointer leads
    // into.
    chosen = static_cast<size_t>(reward - rewards.Items().data());
    // Also for a reward that costs too much: OnRedeemReward then tells what is missing.
    redeemButton->SetUsable(true);
    ShowRewards();
}

void SeasonEventChooseRewardPopup::OnRedeemReward() {
    if (!chosen || Closing()) return;
    const VOSeasonEventReward reward = event->Rewards.at(*chosen);
    const int missing = reward.Target - event->Progress;
    if (missing > 0) return TellWhatIsMissing(missing, reward.Name());
    Service<SeasonEventManager>()->RedeemReward(event->Id, reward);
    Close();
}

void SeasonEventChooseRewardPopup::TellWhatIsMissing(int missing, const std::string& reward) {
    const TextTokens tokens{{"currency", CurrencyName()}, {"missing", missing}};
    const auto goBack = [](INotification&) { Service<SeasonEventManager>()->OpenPopup(); };
    // The base's Close, since our own would open the event at once, on top of the message. Here
    // goBack opens it.
    SeasonEventView::Close();
    bus->Publish(ShowTextMessage(this, Loca::Get("label_seasonalevent_choose_not_enough_currency", tokens), reward,
                                 NotificationIcons::AdvisorRanger, {{TextButton("alert_button_ok")}}, goBack));
}

void SeasonEventChooseRewardPopup::Close() {
    // Closing has to be asked before the base closes; a repeated call then doesn't open the event
    // again.
    if (GetData() && !Closing()) Service<SeasonEventManager>()->OpenPopup();
    SeasonEventView::Close();
}

}  // namespace Verantis::Pavilo
