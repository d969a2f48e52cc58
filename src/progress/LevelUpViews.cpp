/*
 * Fills the popups for a level just reached and for the next one. Both ProcessData methods turn
 * their data into a list of new cards and a flat list of rewards, with money as further entries,
 * and pass them to the LevelUpContents they have in common. That lays out the tiles and, for a
 * level just reached, lets them fly in; a tap on a card then closes the popup and opens the shop.
 * RewardViewModel draws a single reward, either as a card or as an icon with a text.
 */
#include "progress/LevelUpViews.h"

#include <array>
#include <utility>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "core/StringUtils.h"
#include "engine/app/Application.h"
#include "engine/layout/Views.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "services/IGooglePlayGamesManager.h"
#include "tasks/story/StoryTaskManager.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/parts/Fireworks.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/NotificationButton.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Views<RewardViewModel, LevelUpCardViewModel, LevelUpContents, LevelUpNotification,
                   LevelUpPreviewNotification>
    knownLevelUpViews;

class ShopWindow;

// --- A reward

void RewardViewModel::Bind(Bindings& bind) {
    bind("Background", background)("Icon", icon)("Picture", picture)("Value", value);
}

// Picture and icon exclude each other, and both are switched on every call, so a tile that showed
// another kind of reward before keeps nothing of it.
void RewardViewModel::SetData(const VOReward& reward) {
    const bool isCard = reward.IsCard();
    background->SetSpriteName(isCard ? "panel_paper" : "panel_inset");
    picture->Host().SetActive(isCard);
    icon->SetShown(!isCard);
    isCard ? ShowCard(reward.FindCard(), reward.Amount) : ShowValue(reward);
}

void RewardViewModel::ShowCaption(const std::string& text) { value->SetText(text); }

void RewardViewModel::ShowCard(const CardPointer& card, int amount) {
    picture->SetCard(card);
    // Three of a card read "3x", a single one shows its name. Without a card there is no name to
    // show, so even one reads "1x".
    value->SetText(amount > 1 || !card ? StringUtils::FormatNumber(amount) + "x" : card->Translation());
    auto& explanation = ToolTip::FindOrCreateToolTip(Host());
    // Assigned even when there is no card, since the tool tip may exist already and would go on
    // explaining the former reward.
    explanation.Text = card ? card->Translation() + ToolTip::ToolTipBodyKeyword + card->Description() : "";
}

static const char* IconFor(const VOReward& reward) {
    static constexpr std::array Boosters{"bronze_booster", "silver_booster", "gold_booster"};
    switch (reward.Type) {
        case RewardType::Money:
            return "icon_coins";
        case RewardType::StoredMoney:
            return "cash_register";
        case RewardType::Premium:
            return "icon_diamond";
        case RewardType::Xp:
            return "xp_full";
        case RewardType::UserTask:
            return "icon_tasks";
        case RewardType::Booster:
            // Value is the kind of booster here, not a quantity: 1 is bronze, 2 silver, 3 gold.
            // The range is checked before the subtraction, so at() can't throw; other values give
            // an empty name.
            return reward.Value >= 1 && reward.Value <= 3 ? Boosters.at(static_cast<size_t>(reward.Value - 1)) : "";
        case RewardType::GiftCard:
            return "icon_gift";
        default:
            return "icon_question_card";
    }
}

// The amount arrives already formatted, and is empty for types without one; only the cases for
// money, premium and XP use it. Types without a case get an empty explanation.
static std::string ExplanationFor(const VOReward& reward, const std::string& amount) {
    switch (reward.Type) {
        case RewardType::Money:
        case RewardType::StoredMoney:
            return amount + " " + Loca::Get("currency_default");
        case RewardType::Premium:
            return amount + " " + Loca::Get("currency_premium");
        case RewardType::Xp:
            return Loca::Get("xp_display", {{"xp", amount}});
        case RewardType::RandomCard:
        case RewardType::RandomCardLevel:
            return Loca::Get("random_card");
        case RewardType::UserTask:
            return Loca::Get("popup_new_story_task_title");
        default:
            return "";
    }
}

void RewardViewModel::ShowValue(const VOReward& reward) {
    using enum RewardType;
    // Only for these four is Value a quantity to print. A booster with Value 2 therefore shows the
    // silver icon and "1x", not "2".
    const bool hasAmount =
        reward.Type == Money || reward.Type == StoredMoney || reward.Type == Premium || reward.Type == Xp;
    const std::string amount = hasAmount ? StringUtils::FormatNumber(reward.Value) : "";
    icon->SetSpriteName(IconFor(reward));
    const bool isNamed = reward.Type == UserTask && !reward.Text.empty();
    // A task with a text shows that as its title; without one it falls back to "1x" like the rest.
    value->SetText(hasAmount ? amount : isNamed ? reward.Text : "1x");
    ToolTip::FindOrCreateToolTip(Host()).Text = ExplanationFor(reward, amount);
}

// --- What a level brings

void LevelUpContents::Bind(Bindings& bind) {
    // Both members are bound to the same name: cards fills the list with data, cardList lays it
    // out.
    bind("Cards", cards)("Cards", cardList)("Rewards", rewardGroup)("RewardsLabel", rewardsLabel);
    bind("ShowInShop", &LevelUpContents::ShowInShop);
    bind.Setting("spawnDelay", spawnDelay);
}

// The tiles must be filled before FlyIn, which goes through those that exist at that moment. An
// empty list of rewards hides the heading as well.
void LevelUpContents::Show(const std::vector<CardPointer>& newCards, const std::vector<VOReward>& rewards,
                           const char* rewardsText, bool animated) {
    rewardsLabel->SetText(Loca::Get(rewardsText));
    rewardsLabel->SetShown(!rewards.empty());
    ShowCards(newCards);
    rewardGroup.UpdateData(rewards);
    if (animated) FlyIn();
}

void LevelUpContents::ShowCards(const std::vector<CardPointer>& newCards) {
    cards.UpdateData(newCards);
    cardList->LayoutNow();
}

// The tiles start one after the other, spawnDelay apart, and the rewards continue the count of the
// cards. With five tiles and a spawnDelay of 0.5 the last starts at 2.5 seconds and lands at 2.85,
// which is when taps begin to count; with fewer or faster tiles it is after 2 seconds.
void LevelUpContents::FlyIn() {
    constexpr float SecondsOfFlight = 0.35F;
    float delay = 0;
    const auto fly = [&](SceneObject& tile) {
        delay += spawnDelay;
        // Shrunk at once rather than when its tween begins, so that the tile stays unseen during
        // its delay.
        tile.SetLocalScale({0, 0, 1});
        TweenTo(tile, TweenProperty::Scale, {1, 1, 1},
                {.Duration = SecondsOfFlight, .Delay = delay, .Shape = Ease::CubicOut});  // No larger than its page.
        BurstStars(tile, {.Delay = delay + SecondsOfFlight});
    };
    // Only the cards of the current page fly; those of other pages would add to the delay without
    // being seen.
    for (LevelUpCardViewModel* card : cards.GetComponentsForCurrentPage()) fly(card->Host());
    for (RewardViewModel* reward : rewardGroup.GetComponents()) fly(reward->Host());
    constexpr double TimeToSee = 2;  // The player may be tapping one sign after the other.
    haveArrivedAt = RealTime() + std::max<double>(delay + SecondsOfFlight, TimeToSee);
}

void LevelUpContents::ShowInShop(SceneObject& control) {
    const CardPointer* card = cards.ItemOf(control);
    // A tap does nothing when the control belongs to no card, during the tutorial, or before the
    // tiles have arrived.
    if (!card || InTutorial() || RealTime() < haveArrivedAt) return;
    const auto action = std::make_shared<ShopWindowAction>(*card);
    bus->Publish(CloseCurrentPopupMessage(this));
    bus->Publish(OpenWindow<ShopWindow>(this, action));
}

// An amount of zero or less adds no tile, so callers can pass what they have without checking.
static void AddMoney(std::vector<VOReward>& rewards, RewardType type, int amount) {
    if (amount > 0) rewards.push_back({.Type = type, .Value = amount});
}

// What the player has paid for before its level is nothing new.
static std::vector<CardPointer> NewAmong(std::vector<CardPointer> cards) {
    // Works on its own copy, so the list in the data stays complete. Each pointer is followed, so
    // none may be null.
    std::erase_if(cards, [](const CardPointer& card) { return card->ManuallyUnlocked; });
    return cards;
}

// --- A new level

void LevelUpNotification::Bind(Bindings& bind) {
    bind("NextLevel", nextLevel)("Content", content)("Contents", contents);
}

void LevelUpNotification::ProcessData(LevelUpNotificationData& data) {
    BackendNotification::ProcessData(data);
    const Service<IStoryTaskManager> advisor;
    // The exchange stands first so that Shown is set even without an advisor. The tasks are
    // announced on the first call only; later calls for the same data show the titles kept in
    // Tasks.
    if (!std::exchange(data.Shown, true) && advisor) data.Tasks = advisor->AnnounceWithLevel();
    const LevelUpInfo& info = data.LevelRewards;
    nextLevel->SetText(Loca::Get("level_up_popup_new_level_title") + " " + std::to_string(info.NewLevel));
    const std::vector<CardPointer> newCards = NewAmong(info.Cards);
    content->SetText(Loca::Get(newCards.empty() ? "level_up_popup_no_new_cards_msg" : "level_up_popup_new_cards_msg"));
    // A copy, because money and tasks are appended below; appending to the data itself would
    // double them when it is processed again.
    std::vector<VOReward> rewards = info.Rewards;
    AddMoney(rewards, RewardType::Money, info.Money);
    AddMoney(rewards, RewardType::Premium, info.Premium);
    for (const std::string& task : data.Tasks) rewards.push_back({.Type = RewardType::UserTask, .Text = task});
    contents->Show(newCards, rewards, "level_up_popup_gratification", true);
}

// The achievement is asked for once per closing, since a call while the popup is closing already
// skips it. Comparing with >= also covers a player who passes level 5 without a popup of its own,
// for instance from 4 to 6.
void LevelUpNotification::Close() {
    const auto* data = dynamic_cast<const LevelUpNotificationData*>(GetData());
    if (data && !Closing()) {
        const Service<IGooglePlayGamesManager> games;
        if (games && data->LevelRewards.NewLevel >= 5) games->UnLockAchievement("level_5", 100);
    }
    BackendNotification::Close();
}

void LevelUpNotification::SetFetched() {
    // A cast to a reference throws if the data is of another type, whereas Close uses a pointer
    // and merely skips its part.
    const auto& data = dynamic_cast<const LevelUpNotificationData&>(*GetData());
    // One popup can stand for several levels, so the notifications of the earlier ones are marked
    // along with its own; otherwise they would remain unfetched.
    for (const int earlier : data.EarlierIds) Service<IBackendNotificationManager>()->SetNotificationFetched(earlier);
    BackendNotification::SetFetched();
}

std::shared_ptr<INotificationData> LevelUpNotification::ExampleData() const {
    auto data = std::make_shared<LevelUpNotificationData>();
    data->LevelRewards = {.NewLevel = 7, .Money = 700, .Premium = 5, .Cards = {}, .Rewards = {}};
    const auto cards = Service<ICardManager>()->GetShopCards();
    // Takes six cards at most, and fewer when the shop has fewer, so that the end of the range
    // stays inside the list.
    data->LevelRewards.Cards.assign(cards.begin(), cards.begin() + std::min<size_t>(6, cards.size()));
    data->LevelRewards.Rewards = VOReward::ParseList("booster:2;card:101;xp:50");
    data->ShowFireworks = true;
    return data;
}

// --- The next one

void LevelUpPreviewNotification::Bind(Bindings& bind) {
    bind("NextLevel", nextLevel)("Content", content)("Contents", contents);
}

void LevelUpPreviewNotification::ProcessData(LevelUpPreviewNotificationData& data) {
    const GetLevelUnlockRewardsResponse& next = data.PreviewRewards;
    const ILevel& level = data.LevelInfo;
    // The XP still needed are a difference: with 180 now and the next level at 250, the text gets
    // 70.
    nextLevel->SetText(Loca::Get("level_up_preview_title", {{"current_level", level.Level},
                                                            {"current_xp", level.Xp},
                                                            {"new_level", next.NewLevel},
                                                            {"needed_xp", level.NextLevelXp - level.Xp}}));
    const std::vector<CardPointer> newCards = NewAmong(next.UnlockedCards);
    content->SetText(Loca::Get(newCards.empty() ? "level_up_preview_no_new_cards" : "level_up_preview_new_cards_msg"));
    std::vector<VOReward> rewards;
    // The rows are flattened in their order, each one's rewards followed by its money. Money isn't
    // summed: two rows with 100 and 200 give two tiles.
    for (const LevelupRewardData& row : next.Rewards) {
        rewards.insert(rewards.end(), row.Rewards.begin(), row.Rewards.end());
        AddMoney(rewards, RewardType::Money, row.Money);
    }
    // Without the flight the tiles stand at full size from the start.
    contents->Show(newCards, rewards, "level_up_preview_gratification", false);
}

}  // namespace Verantis::Pavilo
