/*
 * Draws the breeding task as a button in the park, a window with one sub view for each state, and
 * two popups. The manager's change message makes the window activate the sub view whose index
 * equals the state and hand it the current task. That view fills its labels and its lists of
 * species and prizes from it. Taps go back to the manager, and what they change returns by the
 * next message, so the views hardly keep anything themselves. The popup for another prize is the
 * exception: it works on its own copy of the task until the player confirms.
 */
#include "breeding/tasks/BreedingTaskViews.h"

#include <algorithm>

#include "breeding/BreedingWindowAction.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "store/IPaymentManager.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ProgressBarWithText.h"

namespace Verantis::Pavilo {

static const Views<BreedingTaskButton, BreedingSubtaskViewModel, BreedingTaskPrizeViewModel,
                   ChooseBreedingTaskViewModel, CurrentBreedingTaskViewModel, BreedingTaskFailedViewModel,
                   BreedingTaskSuccessfulViewModel, BreedingTaskWindow, TreasureTeaserPopup, ChangeRewardNotification>
    knownBreedingTaskViews;

using enum BreedingTaskManager::BreedingTaskState;

// --- The button

void BreedingTaskButton::Bind(Bindings& bind) {
    bind("Progress", progress)("ProgressLabel", progressLabel)("OnClick", &BreedingTaskButton::OnClick);
}

void BreedingTaskButton::Refresh() {
    const Service<BreedingTaskManager> manager;
    const auto state = manager->CurrentTaskState();
    // Without an available task the whole button disappears, and nothing else needs to be filled.
    Host().SetActive(state != TaskInactive);
    if (state == TaskInactive) return;
    // While the player has yet to choose, there is no progress to show.
    progress->SetActive(state != ChooseTask);
    const bool isRunning = state == BreedingTaskManager::BreedingTaskState::CurrentTask;
    SetWaits(!isRunning);
    const char* end = state == TaskFailed ? "breedingtask_button_over" : "breedingtask_button_done";
    // With 3 of 5 young bred, the text gets 3 as progress and 5 as amount, both summed over all
    // species.
    progressLabel->SetText(isRunning
                               ? Loca::Get("breedingtask_button_progress", {{"progress", manager->CurrentProgressSum()},
                                                                            {"amount", manager->CurrentAmountSum()}})
                               : Loca::Get(end));
}

void BreedingTaskButton::OnClick() { Service<BreedingTaskManager>()->OnOpenWindow(); }

// --- A species

void BreedingSubtaskViewModel::Bind(Bindings& bind) {
    bind("CardImage", cardImage)("AnimalName", animalName)("ProgressBar", progressBar)("CheckIcon", checkIcon);
    bind("OnClick", &BreedingSubtaskViewModel::OnClick);
}

void BreedingSubtaskViewModel::SetData(const VOBreedingSubTask& subTask) {
    // Kept for OnClick. If the card isn't found, the name stays blank and a tap leads nowhere.
    card = Service<ICardManager>()->GetCard(subTask.CardId);
    cardImage->SetCard(card);
    animalName->SetText(card ? card->Translation() : "");
    // The casts keep the fraction: 1 of 3 gives about 0.33, where whole numbers would give 0. An
    // amount of 0 counts as complete and isn't divided by. The check mark appears from 1 on, so at
    // 3 of 3.
    const float share =
        subTask.Amount > 0 ? static_cast<float>(subTask.Progress) / static_cast<float>(subTask.Amount) : 1;
    progressBar->SetProgress(share);
    progressBar->SetText(subTask.ProgressText());
    checkIcon->SetActive(share >= 1);
}

void BreedingSubtaskViewModel::OnClick() {
    if (card) LeadToBreeding(this, card);
}

// --- The prizes

// A breath of bronze, silver or gold.
static Color ColorOfDifficulty(int difficulty) {
    constexpr float Share = 0.4F;
    // Channels run from 0 to 1, hence the divisions. Whatever is neither 1 nor 2 gets the last
    // colour.
    return difficulty == 1   ? Color{220 / 255.0F, 100 / 255.0F, 25 / 255.0F, Share}
           : difficulty == 2 ? Color{230 / 255.0F, 1, 1, Share}
                             : Color{1, 211 / 255.0F, 0, Share};
}

void BreedingTaskPrizeViewModel::Bind(Bindings& bind) {
    bind("Picture", picture)("Pieces", pieces)("CheckIcon", checkIcon)("Background", background);
    // The name is optional, so a layout may do without it; SetData therefore tests it before use.
    bind("SelectedSprite", selectedSprite).Optional("Name", name);
}

// Expects a card that isn't null. PrizesOf sees to that, and any other source of prizes has to do
// the same.
void BreedingTaskPrizeViewModel::SetData(const BreedingTaskPrize& prize) {
    picture->SetCard(prize.Card);
    if (name) name->SetText(Loca::Get(prize.Card->Name + "_name"));
    background->Tint = ColorOfDifficulty(prize.Difficulty);
    // Parts may have no value, and then the number stays blank.
    pieces->SetText(prize.Card->Parts ? std::to_string(*prize.Card->Parts) : "");
    checkIcon->SetActive(prize.IsChosen);
    selectedSprite->SetActive(prize.IsChosen);
}

// Turns the names of the rewards into cards, in their order. Names without a part card are skipped
// and take no place: of six names with two unknown, the other four are shown. A chosen of 0 is how
// callers say that no prize is marked.
static std::vector<BreedingTaskPrize> PrizesOf(const VOBreedingTask& task, int chosen) {
    constexpr size_t MostPrizes = 4;
    std::vector<BreedingTaskPrize> prizes;
    for (const std::string& name : task.Rewards) {
        const CardPointer card = Service<ICardManager>()->GetCardByNameAndType(name, CardType::Part);
        if (card && prizes.size() < MostPrizes) prizes.push_back({card, task.Difficulty, card->Id == chosen});
    }
    return prizes;
}

// --- The states of the task

void ChooseBreedingTaskViewModel::Bind(Bindings& bind) {
    // The handlers take no argument, so each button gets its own instance with the difficulty
    // built in.
    bind("OnClick1", &ChooseBreedingTaskViewModel::OnClick<1>)("OnClick2", &ChooseBreedingTaskViewModel::OnClick<2>);
    bind("OnClick3", &ChooseBreedingTaskViewModel::OnClick<3>);
}

void CurrentBreedingTaskViewModel::Bind(Bindings& bind) {
    bind("Title", title)("XpReward", xpReward)("Timer", timer)("ResetButton", resetButton)("ChangePrice", changePrice);
    bind("SubTasks", subTasks)("Prizes", prizes)("OnClickChange", &CurrentBreedingTaskViewModel::OnClickChange);
}

// Runs again at each change message, and so at each tick, which is what makes the timer count
// down.
void CurrentBreedingTaskViewModel::Setup(const VOBreedingTask& task) {
    const Service<BreedingTaskManager> manager;
    title->SetText(Loca::Get("breedingtask_current_title_" + std::to_string(task.Difficulty)));
    // At 3 of 5 the task may still be exchanged; at 5 of 5 it is fulfilled, and paying for another
    // would throw the prize away.
    resetButton->SetUsable(manager->CurrentProgressSum() < manager->CurrentAmountSum());
    changePrice->SetPrice(Service<IPaymentManager>()->GetBuyOption(BuyOption::ResetBreedingTask));
    xpReward->SetText(StringUtils::FormatNumber(task.RewardXp));
    timer->SetText(DateUtils::TimeSpanString(task.ExpireDeltaTime()));
    subTasks.UpdateData(task.SubTasks);
    // No prize is marked, since which one it will be is known only after the end.
    prizes.UpdateData(PrizesOf(task, 0));
}

void EndedBreedingTaskViewModel::Bind(Bindings& bind) {
    bind("SubTasks", subTasks)("XpReward", xpReward)("OnOkay", &EndedBreedingTaskViewModel::OnOkay);
}

void EndedBreedingTaskViewModel::Setup(const VOBreedingTask& task) {
    subTasks.UpdateData(task.SubTasks);
    xpReward->SetText(StringUtils::FormatNumber(task.RewardXp));
}

void EndedBreedingTaskViewModel::OnOkay() {
    // Closing comes first, because the reset publishes a change that would switch a window still
    // open to the choice of a task.
    bus->Publish(CloseWindow<BreedingTaskWindow>(this));
    Service<BreedingTaskManager>()->ResetFinishedTask();
}

void BreedingTaskFailedViewModel::Bind(Bindings& bind) {
    // The base binds the species, the experience and the button to close; without this call they
    // would stay unconnected.
    EndedBreedingTaskViewModel::Bind(bind);
    bind("Consolation", consolation);
}

void BreedingTaskFailedViewModel::Setup(const VOBreedingTask& task) {
    EndedBreedingTaskViewModel::Setup(task);
    // A failed task without experience has nothing to console with.
    consolation->SetActive(task.RewardXp > 0);
}

void BreedingTaskSuccessfulViewModel::Bind(Bindings& bind) {
    EndedBreedingTaskViewModel::Bind(bind);
    bind("Prizes", prizes)("ChangePrice", changePrice);
    bind("OnChangeReward", &BreedingTaskSuccessfulViewModel::OnChangeReward);
}

void BreedingTaskSuccessfulViewModel::Setup(const VOBreedingTask& task) {
    EndedBreedingTaskViewModel::Setup(task);
    // A task without a prize id gives 0, and no prize is marked.
    prizes.UpdateData(PrizesOf(task, task.SuccessCardId.value_or(0)));
    changePrice->SetPrice(BreedingTaskManager::ChangeRewardPrice(task.Difficulty));
}

// --- The window

void BreedingTaskWindow::Bind(Bindings& bind) {
    // Has to follow the order of BreedingTaskState, because UpdateWindow uses the number of the
    // state as index. TaskSuccessful is 2, and so is its name here.
    const char* const names[] = {"ChooseTask", "CurrentTask", "TaskSuccessful", "TaskFailed", "TaskInactive"};
    for (size_t state = 0; state < subViews.size(); ++state) bind(names[state], subViews[state]);
}

void BreedingTaskWindow::Init() {
    Listen<BreedingTaskChangedMessage>(&BreedingTaskWindow::UpdateWindow);
    // The message tells only of later changes, so the first picture has to be drawn here.
    UpdateWindow();
}

void BreedingTaskWindow::UpdateWindow() {
    const Service<BreedingTaskManager> manager;
    const auto current = static_cast<size_t>(manager->CurrentTaskState());
    for (size_t index = 0; index < subViews.size(); ++index) subViews[index]->SetActive(index == current);
    auto* view = subViews.at(current)->Get<IBreedingTaskViewModel>();
    // A sub view may have no view model, and before the first answer there is no task. In both
    // cases it is only switched on.
    if (view && manager->CurrentTask()) view->Setup(*manager->CurrentTask());
}

// --- The first one

void TreasureTeaserPopup::Bind(Bindings& bind) {
    AbstractNotification::Bind(bind);
    bind("ShowTasks", &TreasureTeaserPopup::ShowTasks);
}

void TreasureTeaserPopup::ShowTasks() {
    Close();
    Service<BreedingTaskManager>()->OnOpenWindow();
}

// --- Another prize

void ChangeRewardNotification::Bind(Bindings& bind) {
    bind("Price", price)("Prizes", prizes)("OnPrizeClicked", &ChangeRewardNotification::OnPrizeClicked);
    bind("OnClickOkay", &ChangeRewardNotification::OnClickOkay);
}

std::shared_ptr<INotificationData> ChangeRewardNotification::ExampleData() const {
    auto data = std::make_shared<ChangeRewardNotificationData>();
    // A difficulty within 1 to 3, so that ChangeRewardPrice finds an option. All part cards may go
    // in as rewards, since PrizesOf stops at four.
    data->Task.Difficulty = 1;
    for (const CardPointer& card : Service<ICardManager>()->GetCards()) {
        if (card->Type == CardType::Part) data->Task.Rewards.push_back(card->Name);
    }
    return data;
}

void ChangeRewardNotification::ProcessData(ChangeRewardNotificationData& data) {
    task = data.Task;
    // Starts with the present prize marked. Confirming without another tap then changes nothing,
    // as OnChangeReward turns down the same card.
    successCardId = task.SuccessCardId.value_or(0);
    price->SetPrice(BreedingTaskManager::ChangeRewardPrice(task.Difficulty));
    prizes.UpdateData(PrizesOf(task, successCardId));
}

// Only moves the mark. Nothing is paid or sent before OnClickOkay. A control that belongs to no
// prize is ignored.
void ChangeRewardNotification::OnPrizeClicked(SceneObject& control) {
    const BreedingTaskPrize* prize = prizes.ItemOf(control);
    if (!prize) return;
    successCardId = prize->Card->Id;
    prizes.UpdateData(PrizesOf(task, successCardId));
}

void ChangeRewardNotification::OnClickOkay() {
    Service<BreedingTaskManager>()->OnChangeReward(successCardId);
    Close();
}

}  // namespace Verantis::Pavilo
