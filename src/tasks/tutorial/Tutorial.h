#pragma once

#include <memory>
#include <string>
#include <vector>

#include "tasks/tutorial/ITutorialManager.h"
#include "tasks/tutorial/TutorialCondition.h"
#include "tasks/tutorial/TutorialRecords.h"

namespace Verantis::Pavilo {

// What the player is to do next, and all that helps them.
class TutorialStep {
public:
    std::string StepId;  // For the back end.
    int Group = 0;       // Steps of one group count as done together: who stops in between begins it anew. 0: none.
    std::string Headline, Text;  // Keys. Without a text the advisor keeps silent.
    std::vector<TutorialActiveButton> TutorialButtons;
    std::vector<TutorialStepAction> Actions;
    std::vector<std::unique_ptr<TutorialCondition>> Conditions;  // All of them.
    bool Fulfilled = false;

    void RestoreProgress(const ProgressEntry& entry);
    ProgressEntry CurrentProgress(TutorialType type) const;
    bool ConditionsAreMet() const;
};
using TutorialSteps = std::vector<std::unique_ptr<TutorialStep>>;

// Leads the player through its steps, one after the other.
class Tutorial : public Object {
public:
    Tutorial(IMessageBus* bus, TutorialType type, TutorialSteps steps, std::vector<TutorialFulfilledAction> actions);

    const TutorialType Type;
    const std::vector<TutorialFulfilledAction> FulfilledActions;

    Event<> OnProgress;                           // Something else is to be shown.
    Event<const TutorialStep&> OnStepProgressed;  // To be kept. A group's steps follow each other at its end.
    Event<> OnFinish;

    void Activate();                                             // At its first open step.
    void DeActivate();                                           // For good.
    const TutorialStep* CurrentStep() const { return current; }  // Null before and after.
    bool Fulfilled() const { return activated && !current; }
    bool Paused() const { return !current || current->Text.empty(); }

private:
    void LoadNextStep();
    void OnCondition(TutorialStep& step);
    void Fulfil(TutorialStep& step);
    void Report(const TutorialStep& step);

    IMessageBus* bus;
    const TutorialSteps steps;
    TutorialStep* current = nullptr;
    bool activated = false;
};

}  // namespace Verantis::Pavilo
