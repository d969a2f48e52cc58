/*
 * Declares the page for a guild's donation goals. Its widget references come in three groups: the
 * running goal, the choice of a next one, and the bonus. The choice keeps its goals in a vector
 * and shows amounts through a list, whose rows are the small label class declared first.
 */
#pragma once

#include <string>
#include <vector>

#include "social/guilds/GuildRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Pavilo {

// What one row of the amounts is given to show. It counts as not chosen unless that is set.
struct GoalAmount {
    std::string Text;
    bool IsChosen = false;
};
class GuildGoalLabel : public ViewModelBehavior {
public:
    void SetData(const GoalAmount& amount);
    void Bind(Bindings& bind) override { bind("Amount", label); }

private:
    Ref<Label> label;
};

// The goal that is running, or the choice of the next, and below it the bonus that the last one has brought.
class GuildGoalViewModel : public ViewModelBehavior {
public:
    void Refresh();
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void OnTimerTick() override;

private:
    void ShowGoal(const VOGuildDonationEntry& goal);
    void ShowChoice();
    void ShowBonus();
    void ShowTimes();
    void OnDonationValueChanged();
    void OnAmountClicked(SceneObject& control);
    void OnCurrencyChanged();
    void OnStartClicked();
    void OnFinishDonationClicked();
    void ExplainFinish();
    void ExplainStart();
    void ConfirmEnd(int64_t price);
    void OnDonationInfoClicked();
    int64_t PriceOfEnd() const;
    const VOGuildDonationEntry* ChosenGoal() const;

    Ref<SceneObject> current, settings, bonus;
    Ref<Label> goalLabel, goalBonus, goalBonusDuration, remainingTime;
    Ref<ProgressBarWithText> progress;
    Ref<Button> finishButton;

    // Held by value, so a pointer to a goal in this vector can go stale once the vector is
    // refilled.
    std::vector<VOGuildDonationEntry> goals;  // Of the chosen currency.
    Ref<SceneObject> currencies;
    Ref<Toggle> premiumToggle;
    Ref<Slider> slider;
    ListProvider<GuildGoalLabel, GoalAmount> amounts;
    Ref<Label> choiceBonus, choiceBonusDuration;
    Ref<Button> startButton;

    Ref<Label> bonusLabel, bonusDuration;
};

}  // namespace Verantis::Pavilo
