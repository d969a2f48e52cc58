/*
 * Leads through a tutorial step by step. LoadNextStep takes the first open step and starts its
 * conditions and actions; their progress comes back through OnCondition, and once all are met,
 * Fulfil marks the step, reports it and loads the next. A step that is met at once is fulfilled
 * while it is still loading, so these calls may nest over several steps.
 */
#include "tasks/tutorial/Tutorial.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "tasks/tutorial/TutorialActions.h"

namespace Verantis::Pavilo {

// --- A step

bool TutorialStep::ConditionsAreMet() const {
    // A step without conditions is met at once, so it runs its actions and passes on.
    return std::ranges::all_of(Conditions, [](const auto& condition) { return condition->Fulfilled(); });
}

void TutorialStep::RestoreProgress(const ProgressEntry& entry) {
    Fulfilled = entry.Fulfilled;
    for (const auto& condition : Conditions) {
        const auto stored = std::ranges::find(entry.ConditionsProgress, condition->Id, &ConditionProgress::Id);
        // Conditions without a stored entry keep what they have; a stored -1 becomes 0.
        if (stored != entry.ConditionsProgress.end()) condition->SetProgress(std::max(0, stored->Progress));
    }
}

ProgressEntry TutorialStep::CurrentProgress(TutorialType type) const {
    ProgressEntry entry{.Type = LowerCase(EnumName(type)), .StepId = StepId, .Fulfilled = Fulfilled};
    for (const auto& condition : Conditions) {
        entry.ConditionsProgress.push_back({.Id = condition->Id, .Progress = condition->Progress()});
    }
    return entry;
}

// --- All of them

Tutorial::Tutorial(IMessageBus* bus, TutorialType type, TutorialSteps steps,
                   std::vector<TutorialFulfilledAction> actions)
    : Type(type), FulfilledActions(std::move(actions)), bus(bus), steps(std::move(steps)) {
    // Connected for all steps from the start; OnCondition drops what doesn't come from the current
    // one.
    for (const auto& step : this->steps) {
        for (const auto& condition : step->Conditions) {
            condition->OnProgress.Connect(this, [this, &step = *step] { OnCondition(step); });
        }
    }
}

void Tutorial::Activate() {
    // Works once: after DeActivate, another call doesn't start it again.
    if (!std::exchange(activated, true)) LoadNextStep();
}

void Tutorial::DeActivate() {
    if (!current) return;
    for (const auto& condition : current->Conditions) condition->DeActivate();
    current = nullptr;
}

// The conditions listen before the actions run, so that they see what these cause. Only then they look whether they are
// met anyway: a window that an action opens has to be closed.
void Tutorial::LoadNextStep() {
    const auto next = std::ranges::find(steps, false, [](const auto& step) { return step->Fulfilled; });
    current = next == steps.end() ? nullptr : next->get();
    if (!current) {
        OnFinish();
        return OnProgress();
    }
    TutorialStep& step = *current;
    OnProgress();
    for (const auto& condition : step.Conditions) condition->Activate();
    for (const TutorialStepAction& action : step.Actions) RunTutorialAction(bus, this, action);
    for (const auto& condition : step.Conditions) condition->Check();
    // An action or a check may already have fulfilled this step and loaded another; without the
    // comparison it would be fulfilled twice.
    if (current == &step && step.ConditionsAreMet()) Fulfil(step);  // Nothing is left to wait for.
}

void Tutorial::OnCondition(TutorialStep& step) {
    if (&step != current) return;
    if (step.ConditionsAreMet()) return Fulfil(step);
    if (step.Group == 0) OnStepProgressed(step);
}

void Tutorial::Fulfil(TutorialStep& step) {
    // Marked before the two calls: Report looks for open steps of the group, and LoadNextStep
    // would pick this one again.
    step.Fulfilled = true;
    Report(step);
    LoadNextStep();
}

// With two steps in group 2, the first to be done reports nothing; the second then reports both,
// in their order in the tutorial.
void Tutorial::Report(const TutorialStep& step) {
    if (step.Group == 0) return OnStepProgressed(step);
    const auto isOpen = [&step](const auto& each) { return each->Group == step.Group && !each->Fulfilled; };
    if (std::ranges::any_of(steps, isOpen)) return;
    for (const auto& each : steps) {
        if (each->Group == step.Group) OnStepProgressed(*each);
    }
}

}  // namespace Verantis::Pavilo
