/*
 * Declares the button, the window and the popups of the breeding task. The window holds one scene
 * object for each state, and those that show a task have a view model derived from
 * IBreedingTaskViewModel, whose Setup receives the current task. Species and prizes are drawn by
 * small view models, which lists fill through SetData. Bind connects the Ref members with the
 * scene and has to run before they are used.
 */
#pragma once

#include <array>

#include "breeding/tasks/BreedingTaskManager.h"
#include "breeding/tasks/BreedingTaskMessages.h"
#include "breeding/tasks/BreedingTaskRecords.h"
#include "cards/Card.h"
#include "ui/hud/LiveButton.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class CardImage;

// In the park: leads to the task, and tells how far it is.
class BreedingTaskButton : public LiveButton<BreedingTaskChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Refresh() override;

private:
    void OnClick();
    Ref<SceneObject> progress;
    Ref<Label> progressLabel;
};

// --- Parts of the window

// A species that is to be bred.
class BreedingSubtaskViewModel : public ViewModelBehavior {
public:
    void SetData(const VOBreedingSubTask& subTask);
    void Bind(Bindings& bind) override;

private:
    void OnClick();

    // Set by SetData for the tap that follows; null if the species has no known card.
    CardPointer card;
    Ref<CardImage> cardImage;
    Ref<Label> animalName;
    Ref<ProgressBarWithText> progressBar;
    Ref<SceneObject> checkIcon;
};

// What one entry in a list of prizes needs. The difficulty only decides the colour behind it.
struct BreedingTaskPrize {
    CardPointer Card;  // The part.
    int Difficulty = 0;
    bool IsChosen = false;
};
class BreedingTaskPrizeViewModel : public ViewModelBehavior {
public:
    void SetData(const BreedingTaskPrize& prize);
    void Bind(Bindings& bind) override;

private:
    Ref<CardImage> picture;
    // The name may be missing from the layout and is then null, unlike the others here.
    Ref<Label> pieces, name;
    Ref<Image> background;
    Ref<SceneObject> checkIcon, selectedSprite;
};

// What the window shows in one state of the task.
class IBreedingTaskViewModel : public ViewModelBehavior {
public:
    // Called again with each change while the state is shown, so it must replace what it set
    // before and not add to it.
    virtual void Setup(const VOBreedingTask& task) = 0;
};

class ChooseBreedingTaskViewModel : public IBreedingTaskViewModel {
public:
    // The choice depends on nothing in the task, so there is nothing to fill.
    void Setup(const VOBreedingTask&) override {}
    void Bind(Bindings& bind) override;

private:
    template <int Difficulty>
    void OnClick() {
        Service<BreedingTaskManager>()->StartBreedingTask(Difficulty);
    }
};

class CurrentBreedingTaskViewModel : public IBreedingTaskViewModel {
public:
    void Setup(const VOBreedingTask& task) override;
    void Bind(Bindings& bind) override;

private:
    void OnClickChange() { Service<BreedingTaskManager>()->RestartBreedingTask(); }
    Ref<Label> title, xpReward, timer;
    Ref<Button> resetButton;
    Ref<CurrencyLabel> changePrice;
    ListProvider<BreedingSubtaskViewModel, VOBreedingSubTask> subTasks;
    ListProvider<BreedingTaskPrizeViewModel, BreedingTaskPrize> prizes;
};

// What success and failure have in common: the species, the experience and the button that resets
// the task. These members are private, so a derived class must call Setup and Bind of this one to
// have them filled and connected.
class EndedBreedingTaskViewModel : public IBreedingTaskViewModel {
public:
    void Setup(const VOBreedingTask& task) override;
    void Bind(Bindings& bind) override;

private:
    void OnOkay();
    ListProvider<BreedingSubtaskViewModel, VOBreedingSubTask> subTasks;
    Ref<Label> xpReward;
};

class BreedingTaskFailedViewModel : public EndedBreedingTaskViewModel {
public:
    void Setup(const VOBreedingTask& task) override;
    void Bind(Bindings& bind) override;

private:
    Ref<SceneObject> consolation;
};

class BreedingTaskSuccessfulViewModel : public EndedBreedingTaskViewModel {
public:
    void Setup(const VOBreedingTask& task) override;
    void Bind(Bindings& bind) override;

private:
    // Opens only the choice of another prize; the payment follows when that popup is confirmed.
    void OnChangeReward() { Service<BreedingTaskManager>()->OnChangeRewardPopup(); }
    Ref<CurrencyLabel> changePrice;
    ListProvider<BreedingTaskPrizeViewModel, BreedingTaskPrize> prizes;
};

class BreedingTaskWindow : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void UpdateWindow();
    // The index is the numeric value of the state. A new state needs a larger array here and its
    // name in Bind at the same place.
    std::array<Ref<SceneObject>, 5> subViews;  // One for each state of the task.
};

// Once, when there is the first task to be chosen.
class TreasureTeaserPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    // Adds nothing to the popup's data, as the teaser differs only by its button.
    void ProcessData(INotificationData&) override {}

private:
    void ShowTasks();
};

// --- Another prize

class ChangeRewardNotificationData : public INotificationData {
public:
    VOBreedingTask Task;
};

class ChangeRewardNotification : public AbstractNotification<ChangeRewardNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(ChangeRewardNotificationData& data) override;

private:
    void OnPrizeClicked(SceneObject& control);
    void OnClickOkay();
    Ref<CurrencyLabel> price;
    ListProvider<BreedingTaskPrizeViewModel, BreedingTaskPrize> prizes;
    // The copy from which the prizes are redrawn at each tap. Changes the manager makes while the
    // popup is open don't reach it.
    VOBreedingTask task;
    int successCardId = 0;  // 0: none is chosen.
};

}  // namespace Verantis::Pavilo
