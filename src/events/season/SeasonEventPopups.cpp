/*
 * Fills the two popups about the running season event and leads on from them to the shop, the
 * friends or the choice of rewards. SeasonEventView takes the event from the notification data,
 * writes what the layouts share, and then has the popup's own ShowEvent fill in the rest. Progress
 * is measured against the reward targets, which must be sorted with the lowest first. A way out to
 * another window closes the popup before the message goes to the bus, and the base class closes it
 * once the manager holds another event or none.
 */
#include "events/season/SeasonEventPopups.h"

#include <algorithm>
#include <array>

#include "cards/CardUtils.h"
#include "cards/CardViewModel.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "cards/parts/CollectedParts.h"
#include "core/DateUtils.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "events/season/SeasonEventManager.h"
#include "events/season/SeasonEventMessages.h"
#include "progress/LevelUpViews.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendsWindowAction.h"
#include "social/friends/IFriendsManager.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<SeasonEventRewardViewModel, SeasonEventPopup, SeasonEventPopup2> knownSeasonEventPopups;

class FriendsWindow;
class SeasonEventChooseRewardPopup;
class ShopWindow;

// --- A reward

void SeasonEventRewardViewModel::Bind(Bindings& bind) {
    // Name is the one widget here that a layout may lack, so SetData checks it and puts the
    // wording into the caption instead.
    bind("Reward", reward)("Target", target)("TooDear", tooDear)("CurrencyIcon", currencyIcon);
    bind("Parts", parts)("Check", check)("Mark", mark).Optional("Name", name);
}

void SeasonEventRewardViewModel::SetData(const ShownSeasonReward& shown) {
    // Comes before the ShowCaption calls, which replace the caption that a card gets here.
    reward->SetData(shown.Reward.AsReward());
    const CardPointer card = shown.Reward.FindCard();
    const bool isPart = card && Overlaps(card->Type, CardType::Part);
    parts->SetPart(isPart ? card : nullptr);
    if (name) name->SetText(shown.Reward.Name());
    if (card && name) reward->ShowCaption(isPart ? "" : "1x");                     // In place of the card's name.
    if (isPart && !name) reward->ShowCaption(Loca::Get("season_event_one_part"));  // The picture says of what.
    // A card that can be paid for repeatedly has its price set into a sentence, say 50 into
    // repeat_event_reward_part; a booster or money shows the bare 50. The label tooDear gets the
    // bare price in either case, and just one of the two labels is shown.
    const bool hasPriceEach = shown.IsRepeated && shown.Reward.Type == RewardType::Card;
    const std::string price = StringUtils::FormatNumber(shown.Reward.Target);
    target->SetText(hasPriceEach ? Loca::Get("repeat_event_reward_part", {{"value", price}}) : price);
    tooDear->SetText(price);
    target->SetShown(!shown.IsTooDear);
    tooDear->SetShown(shown.IsTooDear);
    currencyIcon->SetSprite(Service<SeasonEventManager>()->CurrencySprite());
    check->SetActive(shown.IsChecked);
    mark->SetActive(shown.IsMarked);
}

// --- All of them

void SeasonEventView::Bind(Bindings& bind) {
    bind.Optional("Text1", text1).Optional("Text2", text2).Optional("Text3", text3);
    bind.Optional("RemainingTime", remainingTime).Optional("Currency", currency);
    bind.Optional("OwnCurrencyIcon", currencyIcon).Optional("Banner", banner);
    bind.Optional("UpperLeft", upperLeft).Optional("LowerLeft", lowerLeft).Optional("LowerRight", lowerRight);
}

// What the next event has put an end to is not on offer any longer.
void SeasonEventView::Init() {
    // With the same Id only progress or pictures have changed, and the popup stays open. Without
    // data ProcessData has not set event yet, and there would be no Id to compare.
    Listen<SeasonEventChangedMessage>([this] {
        const auto& current = Service<SeasonEventManager>()->GetEvent();
        if (GetData() && !Closing() && (!current || current->Id != event->Id)) SeasonEventView::Close();
    });
}

// The event has to be set first, as the tokens, the timer, the pictures and ShowEvent read it.
// ShowEvent comes last because it may add to what text1 is given here.
void SeasonEventView::ProcessData(SeasonEventNotificationData& data) {
    event = data.Event;
    const TextTokens tokens = Tokens();
    if (text1) text1->SetText(Loca::Get(event->TextKey("popuptext1"), tokens));
    if (text2) text2->SetText(Loca::Get(event->TextKey("popuptext2"), tokens));
    if (text3) text3->SetText(Loca::Get(event->TextKey("popuptext3"), tokens));
    // Called directly so that the time is there before the first tick of the timer.
    SeasonEventView::OnTimerTick();
    StartTimer(1);
    if (currency) currency->SetText(StringUtils::FormatNumber(event->Progress));
    if (currencyIcon) currencyIcon->SetSprite(Service<SeasonEventManager>()->CurrencySprite());
    ShowPicture(banner, "background");
    ShowPicture(upperLeft, "upperleft");
    ShowPicture(lowerLeft, "lowerleft");
    ShowPicture(lowerRight, "lowerright");
    ShowEvent();
}

void SeasonEventView::OnTimerTick() {
    // Stays at zero after the end, since the popup may remain open until the manager has another
    // event or none.
    if (remainingTime) remainingTime->SetText(DateUtils::TimeSpanString(std::max(0, event->End.GetRemainingSeconds())));
}

TextTokens SeasonEventView::Tokens() const { return {{"endDate", event->LastDay()}}; }

void SeasonEventView::ShowPicture(const Ref<Image>& image, const std::string& name) const {
    if (image) RemoteImage::Show(*image, event->Skin.empty() ? "" : event->Picture(name));
}

// Where nothing of the kind was made for the event, everything that was is shown, or the whole shop: many cards bring
// its money.
void SeasonEventView::OpenShop(CardType types) {
    auto action = std::make_shared<ShopWindowAction>();
    const std::vector<CardPointer> cards = Service<ICardManager>()->GetShopCards();
    // The kinds asked for are tried first, then all of them, and the first filter that fits a
    // temporary card in the shop wins. So OpenLandmarks leads to buildings and decorations only if
    // no such landmark is sold. Without any match the filter keeps its default.
    for (const CardType kinds : {types, AllOfEvents}) {
        const CardFilter filter(kinds, DecorationsCategory::Temporary);
        const auto isSold = [&](const CardPointer& card) { return card->InShop && filter.FilterCard(*card); };
        // A filter that still equals the default one tells that the round before found nothing.
        if (action->Filter == CardFilter() && std::ranges::any_of(cards, isSold)) action->Filter = filter;
    }
    Close();
    bus->Publish(OpenWindow<ShopWindow>(this, action));
}

// --- Steps

void SeasonEventPopup::Bind(Bindings& bind) {
    SeasonEventView::Bind(bind);
    bind("Step", steps)("ProgressBar", progressBar)("GiftshopButton", giftshopButton);
    bind("OpenShop", &SeasonEventPopup::OpenEventShop)("OnGiftshop", &SeasonEventPopup::OnGiftshop);
}

// Presents are for friends.
void SeasonEventPopup::Init() {
    SeasonEventView::Init();
    Listen<BuddiesChangedMessage>([this](const auto& message) {
        const bool isOffered = Service<SeasonEventManager>()->IsEventDecorationInGiftshop();
        giftshopButton->SetShown(isOffered && !message.Friends.empty());
    });
}

void SeasonEventPopup::ShowEvent() {
    // The layout decides how many steps there are: surplus ones are hidden, and rewards beyond
    // them are not shown.
    for (size_t index = 0; index < steps.size(); ++index) {
        const bool exists = index < event->Rewards.size();
        steps[index]->Host().SetActive(exists);
        if (!exists) continue;
        const VOSeasonEventReward& reward = event->Rewards[index];
        steps[index]->SetData({.Reward = reward, .IsChecked = event->Progress >= reward.Target});
    }
    progressBar->SetValue(CalculateProgressBarValue(event->Rewards, event->Progress));
    // Hidden before the friends are asked for, so that an answer coming at once is not undone. The
    // listener in Init shows it again if there is a friend and the giftshop has the decoration.
    giftshopButton->SetShown(false);
    if (Service<SeasonEventManager>()->IsEventDecorationInGiftshop()) Service<IFriendsManager>()->RefreshBuddies();
}

// The layout places the steps here, the last one at the end of the bar.
float SeasonEventPopup::CalculateProgressBarValue(const std::vector<VOSeasonEventReward>& rewards, int progress) {
    static constexpr std::array Offsets{0.0F, 0.08F, 0.28F, 0.48F, 0.78F, 1.0F};
    // Finds the first target above progress, so one that is met exactly counts as reached. With
    // targets 100, 200, 300, 400 and 500 and a progress of 250 this is 300, at index 2. Halfway
    // from 200 to 300 becomes halfway from 0.28 to 0.48, which gives 0.38.
    const auto next = std::ranges::upper_bound(rewards, progress, {}, &VOSeasonEventReward::Target);
    const auto index = static_cast<size_t>(next - rewards.begin());
    // Full when the last reward is reached, when there are no rewards, and from the fifth target
    // on, as six offsets enclose only five stretches.
    if (next == rewards.end() || index + 1 >= Offsets.size()) return 1;
    const int before = index > 0 ? rewards[index - 1].Target : 0;
    const float share = static_cast<float>(progress - before) / static_cast<float>(next->Target - before);
    return std::clamp(Lerp(Offsets.at(index), Offsets.at(index + 1), share), 0.0F, 1.0F);
}

void SeasonEventPopup::OnGiftshop() {
    const auto action = std::make_shared<FriendsWindowAction>();
    action->Shown = FriendsWindowAction::Friend::First;  // From there presents are sent.
    Close();
    bus->Publish(OpenWindow<FriendsWindow>(this, action));
}

// --- Rewards to choose from

void SeasonEventPopup2::Bind(Bindings& bind) {
    SeasonEventView::Bind(bind);
    // The same name is bound twice: as the list that fills the row, and as the widget whose Grow
    // hint ShowEvent sets.
    bind("Rewards", rewards)("Rewards", rewardRow)("ProgressBar", progressBar);
    bind("RewardPreview", rewardPreview)("CardParts", cardParts);
    bind("OpenShop", &SeasonEventPopup2::OpenLandmarks)("OnRedeemReward", &SeasonEventPopup2::OnRedeemReward);
}

void SeasonEventPopup2::ShowEvent() {
    std::vector<ShownSeasonReward> shown;
    for (const VOSeasonEventReward& reward : event->Rewards) {
        const bool isReached = event->Progress >= reward.Target;
        // Rewards come in ascending order, so each one reached takes the mark from the one before.
        // With targets 50, 100 and 200 and a progress of 120 the mark passes from 50 to 100 and
        // stays there.
        if (isReached && !shown.empty()) shown.back().IsMarked = false;
        shown.push_back({.Reward = reward, .IsMarked = isReached, .IsRepeated = true});
    }
    // The count is read before shown is moved into the list below.
    rewardRow->Hints.Grow = static_cast<float>(shown.size());  // Each stands at its place of the bar.
    rewardRow->MarkChanged();
    rewards.UpdateData(std::move(shown));
    progressBar->SetValue(CalculateProgressBarValue(event->Rewards, event->Progress));
    const CardPointer mainReward = Service<ICardManager>()->GetCard(event->RewardCardId);
    if (mainReward) rewardPreview->SetCard(mainReward);
    const CardPointer prize = mainReward ? CardUtils::WholeCard(mainReward) : nullptr;
    if (prize) TellWhenItHasAHome(*prize);
    cardParts->SetPart(mainReward);
}

// Before the player collects for it.
void SeasonEventPopup2::TellWhenItHasAHome(const VOCard& prize) {
    const std::string later = CardUtils::LaterHomeText(prize);
    if (!later.empty()) text1->SetText(text1->Text() + "\n" + prize.Translation() + ": " + later);
}

// The steps are equally long, and one more leads beyond the last reward.
float SeasonEventPopup2::CalculateProgressBarValue(const std::vector<VOSeasonEventReward>& rewards, int progress) {
    if (rewards.empty()) return 0;
    // With targets 50, 100 and 200 and a progress of 150 the next target is 200 and two are
    // reached. Half of the way from 100 is done, so the bar stands at 2.5 of 4 lengths, 0.625.
    // Just below 200 it is near 0.75, and at 200 the return below fills it.
    const auto next = std::ranges::upper_bound(rewards, progress, {}, &VOSeasonEventReward::Target);
    if (next == rewards.end()) return 1;
    const auto reached = static_cast<float>(next - rewards.begin());
    const int before = next == rewards.begin() ? 0 : std::prev(next)->Target;
    const float share = static_cast<float>(progress - before) / static_cast<float>(next->Target - before);
    return std::clamp((reached + share) / static_cast<float>(rewards.size() + 1), 0.0F, 1.0F);
}

void SeasonEventPopup2::OnRedeemReward() {
    // Shares the event held here, so the next popup offers the rewards of the very event that this
    // one showed.
    const auto data = std::make_shared<SeasonEventNotificationData>(event);
    Close();
    bus->Publish(Popup<SeasonEventChooseRewardPopup>(this, data, NoButtons));
}

}  // namespace Verantis::Pavilo
