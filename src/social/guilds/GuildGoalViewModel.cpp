/*
 * Shows the goal that the guild is collecting for or, when there is none, the choice of the next,
 * and beside it the bonus that is running. Refresh decides between the two by GuildManager's
 * Donation; the timer renews just what counts down. For the choice, ShowChoice filters the goals
 * by currency, the slider's position picks one of them through ChosenGoal, and
 * OnDonationValueChanged derives the texts and the button from it. Starting and finishing first
 * ask the player and then leave the work to GuildManager.
 */
#include "social/guilds/GuildGoalViewModel.h"

#include <algorithm>
#include <cmath>

#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/MathUtil.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Slider.h"
#include "social/guilds/GuildManager.h"
#include "store/IPaymentManager.h"
#include "ui/parts/ProgressBarWithText.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<GuildGoalViewModel, GuildGoalLabel> knownGuildGoalViewModel;

namespace {

constexpr const char* InstantFinish = "guild_donation_instant";

std::string CurrencyName(const VOGuildDonationEntry& goal) { return Loca::Get("currency_" + goal.Currency); }

std::string DurationText(const VOGuildDonationEntry& goal) {
    // Divided as a floating-point number, so that the rounding has a fraction to work on: 100
    // minutes are 1.67 and become 2 hours, where whole numbers would give 1.
    const auto hours = MathUtil::Round(goal.RewardDuration / 60.0);
    return Loca::Get("guild_overview_donation_desc", {{"duration", hours}});
}

bool May(GuildMemberPermissions::Permissions action) { return Service<GuildManager>()->May(action); }

}  // namespace

void GuildGoalLabel::SetData(const GoalAmount& amount) {
    constexpr Color Chosen{0.3F, 0.6F, 0.16F, 1};
    constexpr Color Others{0.42F, 0.29F, 0.17F, 1};
    label->SetText(amount.Text);
    label->SetInk(amount.IsChosen ? Chosen : Others);
}

void GuildGoalViewModel::Bind(Bindings& bind) {
    bind("DonationViewModel", current)("CurrentDonationGoalLabel", goalLabel)("CurrentDonationProgressBar", progress);
    bind("CurrentDonationBonusLabel", goalBonus)("CurrentDonationBonusDurationLabel", goalBonusDuration);
    bind("CurrentDonationRemainingTimeLabel", remainingTime)("InstantFinishDonationButton", finishButton);
    bind("DonationSettingsViewModel", settings)("Currencies", currencies);
    bind("PremiumCurrencyDonationCheck", premiumToggle);
    bind("DonationGoalSlider", slider)("DonationGoalLabels", amounts)("DonationBonusLabel", choiceBonus);
    bind("DonationBonusDurationLabel", choiceBonusDuration)("DonationStartButton", startButton);
    bind("CurrentDonationViewModel", bonus)("CurrentDonationRewardBonusLabel", bonusLabel);
    bind("CurrentDonationRewardBonusDurationLabel", bonusDuration);
    bind("OnDonationValueChanged", &GuildGoalViewModel::OnDonationValueChanged);
    bind("OnAmountClicked", &GuildGoalViewModel::OnAmountClicked);
    bind("OnCurrencyChanged", &GuildGoalViewModel::OnCurrencyChanged);
    bind("OnStartClicked", &GuildGoalViewModel::OnStartClicked);
    bind("OnFinishDonationClicked", &GuildGoalViewModel::OnFinishDonationClicked);
    bind("ExplainFinish", &GuildGoalViewModel::ExplainFinish)("ExplainStart", &GuildGoalViewModel::ExplainStart);
    bind("OnDonationInfoClicked", &GuildGoalViewModel::OnDonationInfoClicked);
}

void GuildGoalViewModel::Init() { StartTimer(1); }

void GuildGoalViewModel::OnTimerTick() {
    ShowTimes();
    Service<GuildManager>()->NoteGoal();
}

void GuildGoalViewModel::Refresh() {
    const VOGuildDonation& donation = Service<GuildManager>()->Donation;
    // A donation can be marked active and still have no current entry. Then the choice is shown,
    // as if none were running.
    const VOGuildDonationEntry* goal = donation.IsActive ? donation.CurrentDonation() : nullptr;
    current->SetActive(goal != nullptr);
    settings->SetActive(goal == nullptr);
    goal ? ShowGoal(*goal) : ShowChoice();
    ShowBonus();
    ShowTimes();
}

// --- The goal that is running

void GuildGoalViewModel::ShowGoal(const VOGuildDonationEntry& goal) {
    const VOGuildDonation& donation = Service<GuildManager>()->Donation;
    const int collected = donation.DonationAmount;
    const auto amount = [&](const char* key, int value) {
        return Loca::Get(key, {{"amount", value}, {"currency", CurrencyName(goal)}});
    };
    goalLabel->SetText(amount("guild_overview_donation_goal2", goal.Amount));
    progress->SetText(amount("guild_overview_donation_progress2", collected));
    // A goal of 0 would mean a division by zero, so its bar stays empty. 250 of 1000 give 0.25.
    progress->SetProgress(goal.Amount == 0 ? 0 : static_cast<float>(collected) / static_cast<float>(goal.Amount));
    goalBonus->SetText(GuildManager::BonusText(goal.RewardFactor));
    const bool reached = donation.IsReached();
    goalBonusDuration->SetText(reached ? Loca::Get("guild_overview_donation_reached") : DurationText(goal));
    finishButton->SetUsable(reached && !GuildManager::CurrentBonus() &&
                            May(GuildMemberPermissions::AccelerateDonation));
}

// The price grows more slowly than the time left. 1000 minutes to the power of 0.666 are about
// 99.5, times 0.3 about 29.9, rounded up 30, and that many times the price of the buy option is
// due. One minute still costs it once, because 0.3 is rounded up to 1; no time left costs nothing.
// The time is kept from going below 0, since a negative base has no such power.
int64_t GuildGoalViewModel::PriceOfEnd() const {
    const double minutes = std::max(0.0F, Service<GuildManager>()->Donation.DonationDeltaExpire()) / 60;
    return static_cast<int64_t>(std::ceil(std::pow(minutes, 0.666) * 0.3)) *
           Service<IPaymentManager>()->GetBuyOption(InstantFinish).Price;
}

void GuildGoalViewModel::OnFinishDonationClicked() {
    Service<GuildManager> guilds;
    const bool possible =
        guilds->Donation.IsActive && guilds->Donation.CurrentDonation() && !GuildManager::CurrentBonus();
    // Asked again at the tap, because a bonus may have begun or the right may have gone since
    // ShowGoal set the button.
    if (!possible || !May(GuildMemberPermissions::AccelerateDonation)) return;
    // Worked out once and passed on. It falls as time passes, so a second calculation could put
    // another sum into the question than the one asked of the treasury.
    const int64_t price = PriceOfEnd();
    // The view may be gone when the treasury answers, hence the check of self.
    guilds->SpendTreasury({.Price = price, .Kind = Currency::Premium}, [self = Ref(this), price] {
        if (self) self->ConfirmEnd(price);
    });
}

void GuildGoalViewModel::ExplainFinish() {
    // Names the first obstacle in the order in which ShowGoal tests them: not reached, a bonus
    // still running, no permission. A new condition for the button needs its reason here too, or
    // the last one is shown for it.
    const char* reason = !Service<GuildManager>()->Donation.IsReached() ? "guild_overview_finish_unreached"
                         : GuildManager::CurrentBonus()                 ? "guild_overview_finish_running"
                                                                        : "generic_action_error_no_permission";
    bus->Publish(
        ShowTextMessage(this, Loca::Get(reason), Loca::Get("guild_overview_finish"), NotificationIcons::AdvisorRanger));
}

void GuildGoalViewModel::ExplainStart() {
    bus->Publish(ShowTextMessage(this, Loca::Get("generic_action_error_no_permission"),
                                 Loca::Get("guild_overview_start"), NotificationIcons::AdvisorRanger));
}

// The price is there for the question alone; GuildManager gets none with the request.
void GuildGoalViewModel::ConfirmEnd(int64_t price) {
    const auto finish = [](auto&) { Service<GuildManager>()->InstantFinishCurrentDonation(); };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("instant_finish_donation_title"),
                        .Content = Loca::Get("instant_finish_donation_text", {{"value", price}}),
                        .Icon = NotificationIcons::Diamond},
                       {TextButton("alert_button_yes", finish), TextButton("alert_button_no")}));
}

// --- The choice of the next

void GuildGoalViewModel::ShowChoice() {
    const auto& all = Service<GuildManager>()->Donation.DonationEntries;
    // A copy, because the filter below erases from it and the manager's list has to stay whole.
    // Entries that haven't been set count as none.
    goals = all.value_or(std::vector<VOGuildDonationEntry>());
    const auto isPremium = [](const VOGuildDonationEntry& goal) { return goal.Currency == "premium"; };
    const bool hasPremium = std::ranges::any_of(goals, isPremium);
    currencies->SetActive(hasPremium);
    // The toggle counts only when there are premium goals. Left on without them, it would filter
    // out all the others while its control is hidden.
    const bool wantsPremium = hasPremium && premiumToggle->Value();
    std::erase_if(goals, [&](const auto& goal) { return isPremium(goal) != wantsPremium; });
    // Taken after the filter, so that the steps match the goals that can be chosen.
    slider->Steps = static_cast<int>(goals.size());
    OnDonationValueChanged();
}

// Spreads the slider's 0 to 1 over the goals: with five of them, 0.5 times 4 is 2, the third. A
// value outside that range would reach past the vector. The pointer is good until ShowChoice fills
// goals again.
const VOGuildDonationEntry* GuildGoalViewModel::ChosenGoal() const {
    if (goals.empty()) return nullptr;
    return &goals[static_cast<size_t>(std::nearbyint(slider->Value() * static_cast<float>(goals.size() - 1)))];
}

void GuildGoalViewModel::OnDonationValueChanged() {
    const VOGuildDonationEntry* chosen = ChosenGoal();
    std::vector<GoalAmount> texts;
    texts.reserve(goals.size());
    for (const VOGuildDonationEntry& goal : goals) {
        // Compared by address, as two goals may have the same amount. That works because chosen
        // points into the very vector the loop walks by reference.
        texts.push_back({StringUtils::FormatNumber(goal.Amount), &goal == chosen});
    }
    amounts.UpdateData(std::move(texts));
    choiceBonus->SetText(chosen ? GuildManager::BonusText(chosen->RewardFactor) : "");
    choiceBonusDuration->SetText(chosen ? DurationText(*chosen) : "");
    startButton->SetUsable(chosen && May(GuildMemberPermissions::ActionChangeDonation));
}

void GuildGoalViewModel::OnAmountClicked(SceneObject& control) {
    const GoalAmount* amount = amounts.ItemOf(control);
    // With a single amount there is nothing to choose, and the division below would be by zero.
    if (!amount || amounts.Items().size() < 2) return;
    // ItemOf points into the list's items, so the distance from the first is the place. The third
    // of five gives 2 / 4 = 0.5, which ChosenGoal turns back into 2.
    const auto place = static_cast<float>(amount - amounts.Items().data());
    slider->SetValue(place / static_cast<float>(amounts.Items().size() - 1));
}

void GuildGoalViewModel::OnCurrencyChanged() {
    // Goes first, because ShowChoice reads the slider: the goals of the other currency begin with
    // their first.
    slider->SetValue(0);
    ShowChoice();
}

void GuildGoalViewModel::OnStartClicked() {
    const VOGuildDonationEntry* chosen = ChosenGoal();
    if (!chosen || !May(GuildMemberPermissions::ActionChangeDonation)) return;
    // Holds a copy of the goal, since goals may be filled anew while the question is open.
    const auto start = [goal = *chosen](auto&) { Service<GuildManager>()->StartDonation(goal); };
    const TextTokens tokens{
        {"amount", chosen->Amount}, {"duration", chosen->Duration}, {"currency", CurrencyName(*chosen)}};
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("guild_donation_goal_confirm_title"),
                        .Content = Loca::Get("guild_donation_goal_confirm_content2", tokens),
                        .Icon = NotificationIcons::Success},
                       {TextButton("alert_button_yes", start), TextButton("alert_button_no")}));
}

void GuildGoalViewModel::OnDonationInfoClicked() {
    bus->Publish(Popup(this, {.Title = Loca::Get("guild_overview_donation_info_title"),
                              .Content = Loca::Get("guild_overview_donation_info_content"),
                              .Icon = NotificationIcons::AdvisorDirector}));
}

// --- The bonus, and what counts down

void GuildGoalViewModel::ShowBonus() {
    // Sets the factor, which stays the same while a bonus runs; the time it has left is written by
    // ShowTimes.
    const auto buff = GuildManager::CurrentBonus();
    bonus->SetActive(buff.has_value());
    if (buff) bonusLabel->SetText(GuildManager::BonusText(buff->Factor));
}

void GuildGoalViewModel::ShowTimes() {
    const VOGuildDonation& donation = Service<GuildManager>()->Donation;
    // Stops at 0 when the end has passed but the donation hasn't been updated yet.
    remainingTime->SetText(DateUtils::TimeSpanString(std::max(0.0F, donation.DonationDeltaExpire())));
    const auto buff = GuildManager::CurrentBonus();
    // Hides a bonus that ran out between two calls of Refresh. One that begins appears with the
    // next Refresh, since ShowBonus alone makes it visible.
    if (!buff) return bonus->SetActive(false);
    bonusDuration->SetText(
        Loca::Get("guild_overview_buff_duration", {{"value", DateUtils::TimeSpanString(buff->ExpireDelta())}}));
}

}  // namespace Verantis::Pavilo
