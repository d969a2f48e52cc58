/*
 * Keeps the player's breeding task, moves it between its states and tells the player of its turns.
 * What the back end answers goes through SetupCurrentTask, which stores a copy in task and works
 * out the state from the id and the time left; SetState then publishes the message on which the
 * views redraw. The game tick sends the stored task down the same path, so an elapsed time is
 * noticed here. Only ReceiveEnd, which hears how the task ended, turns the state to success or
 * failure, and ResetFinishedTask leads from there back to choosing.
 */
#include "breeding/tasks/BreedingTaskManager.h"

#include <algorithm>
#include <numeric>

#include "backend/IGameConstants.h"
#include "backend/ILevel.h"
#include "breeding/BreedingWindow.h"
#include "breeding/tasks/BreedingService.h"
#include "breeding/tasks/BreedingTaskMessages.h"
#include "breeding/tasks/BreedingTaskRecords.h"
#include "breeding/tasks/BreedingTaskViews.h"
#include "cards/CardImage.h"
#include "cards/parts/ICardPartManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "store/IPaymentManager.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Offer<BreedingTaskManager> offerBreedingTaskManager;

using enum BreedingTaskManager::BreedingTaskState;

// The task of which the player knows that its time was up.
static constexpr const char* ReadFailure = "breeding_task_failure";

BreedingTaskManager::BreedingTaskManager(IMessageBus* bus, BreedingService* service, IUserLevelProvider* levels,
                                         IBalanceProvider* balances, IPaymentManager* payments, ICardPartManager* parts)
    : InitializableService(bus),
      service(service),
      levels(levels),
      balances(balances),
      payments(payments),
      parts(parts) {}

void BreedingTaskManager::InitializeSelf() {
    Listen<GameTickMessage>(&BreedingTaskManager::OnGameTick);
    Listen(service->getBreedingTask.OnComplete, [this](const VOBreedingTask& answer) {
        if (state != TaskFailed) SetupCurrentTask(answer);  // Otherwise the player has yet to read that.
    });
    Listen(service->startBreedingTask.OnComplete, &BreedingTaskManager::Change);
    // After a refused start the task is fetched again, so that the state follows what the back end
    // holds.
    Listen(service->startBreedingTask.OnError, [this](const WebError& error) {
        bus->Publish(ShowFailure(this, error));
        this->service->getBreedingTask();
    });
    Listen(service->restartBreedingTask.OnComplete, &BreedingTaskManager::ReceiveRestart);
    Listen(service->assumeBreedingTaskFinished.OnComplete, &BreedingTaskManager::ReceiveEnd);
    // The task itself stays untouched here: ResetFinishedTask has already set its id to 0 when it
    // sent the request. Only cards and level are brought up to date.
    Listen(service->finishBreedingTask.OnComplete, [this](const VOBreedingTask& ended) {
        parts->MarkTold(ended.ReceivedRewardCardId);
        parts->RetrieveCardParts();
        levels->RefreshLevel();
        parts->RedeemCard(ended.ReceivedRewardCardId);  // All of its parts are there.
    });
    GetBreedingTask();  // At the first tick the player may have read the news, and begun to tap.
}

// Without a task the next tick asks the back end again, so nothing of the old one survives a new
// start.
void BreedingTaskManager::DeInitializeSelf() {
    task.reset();
    state = TaskInactive;
    knowsTasks = false;
}

// --- The current task

bool BreedingTaskManager::BreedingTaskAvailable() const {
    // The level is asked first, then the park. A park that isn't there yet counts as one without a
    // station, so the task is unavailable until it is loaded.
    if (!Const::HasReachedLevel("breeding_task_min_level")) return false;
    const auto& park = Service<IInstanceManager>()->Own().Park;
    return park && park->HasFinished(BuildingType::Breeding);
}

// SetupCurrentTask assigns its argument to task, so it gets a copy here and not a reference to the
// very object it overwrites. While there is no task, each tick tries to fetch one.
void BreedingTaskManager::OnGameTick() { task ? SetupCurrentTask(VOBreedingTask(*task)) : GetBreedingTask(); }

void BreedingTaskManager::GetBreedingTask() {
    if (!BreedingTaskAvailable()) return SetState(TaskInactive);
    // Ticks come faster than answers may; without this check each of them would send another
    // request.
    if (!service->getBreedingTask.IsUnderWay()) service->getBreedingTask();
}

// The order of the checks matters: availability comes before the id, and the id before the time.
// Id 0 leads to ChooseTask whatever the expiry says, id 7 with 1 second left is running, and id 7
// with 0 seconds left has to be ended.
void BreedingTaskManager::SetupCurrentTask(const VOBreedingTask& current) {
    task = current;
    if (!BreedingTaskAvailable()) return SetState(TaskInactive);
    // A failure which the player has acknowledged counts as no task, even if the back end still
    // sends it.
    if (task->Id < 1 || WasAnnounced(ReadFailure, std::to_string(task->Id))) {
        SetState(ChooseTask);
        return OfferTreasure();
    }
    if (task->ExpireDeltaTime() >= 1) {
        // Written out in full, because inside this class the bare name CurrentTask finds the
        // method.
        SetState(BreedingTaskState::CurrentTask);
        return RemindOfTheEnd();
    }
    auto& end = service->assumeBreedingTaskFinished;
    // The time is up, but only the back end knows the result. Until ReceiveEnd brings it, the
    // state stays as it was and no second request goes out. Once the end is known, later ticks
    // must not ask for it again.
    if (!end.IsUnderWay() && state != TaskSuccessful && state != TaskFailed) end();
    SetState(state);
}

// Answers on their way tell of the task or the prize before, which the player may have paid to be rid of.
void BreedingTaskManager::Change(const VOBreedingTask& next) {
    service->getBreedingTask.Outdate();
    SetupCurrentTask(next);
}

// Publishes even if the value is the same as before: the window's timer and the progress on the
// button are refreshed by this message at each tick.
void BreedingTaskManager::SetState(BreedingTaskState value) {
    state = value;
    bus->Publish(BreedingTaskChangedMessage(this));
}

// Once, with the button that leads there, unless the player has found it by themselves.
void BreedingTaskManager::OfferTreasure() {
    constexpr const char* Seen = "tamb_treasure_chest_popup";
    if (!Const::HasReachedLevel("treasure_chest_min_level")) return;
    // Reads the state when it is asked, not when the popup is made. A task chosen or a window
    // opened in the meantime makes the teaser pointless.
    const auto isOver = [this] { return state != ChooseTask || knowsTasks; };
    const auto data = std::make_shared<INotificationData>(PopupData{.Title = Loca::Get("treasure_teaser_title"),
                                                                    .Content = Loca::Get("treasure_teaser_in_short"),
                                                                    .Icon = "treasure_chest",
                                                                    .Priority = PopupPriority::PriorityNewTasks,
                                                                    .IsPraise = true,
                                                                    .CanWait = true,
                                                                    .IsOver = isOver});
    // Every tick in ChooseTask comes by here. The fixed "1" makes it one teaser in all, where
    // TellOfTask uses the task's id to tell once for each task.
    TellOnce(Seen, "1", Popup<TreasureTeaserPopup>(this, data));
}

// Takes the field as a pointer to member, so that one loop serves both sums. Amounts of 3 and 2
// give 5; no task gives 0.
template <class Member>
static int SumOf(const std::optional<VOBreedingTask>& task, Member member) {
    if (!task) return 0;
    return std::accumulate(task->SubTasks.begin(), task->SubTasks.end(), 0,
                           [member](int sum, const VOBreedingSubTask& each) { return sum + each.*member; });
}
int BreedingTaskManager::CurrentAmountSum() const { return SumOf(task, &VOBreedingSubTask::Amount); }
int BreedingTaskManager::CurrentProgressSum() const { return SumOf(task, &VOBreedingSubTask::Progress); }

std::optional<VOBreedingSubTask> BreedingTaskManager::Wanted(int species) const {
    // In this state task has a value, since SetupCurrentTask stores it before setting the state
    // and DeInitializeSelf clears both.
    if (state != BreedingTaskState::CurrentTask) return {};
    const auto found = std::ranges::find(task->SubTasks, species, &VOBreedingSubTask::CardId);
    // Returns a copy, because the next tick replaces the list in which it was found. With 3 of 3
    // bred, Missing is 0 and the species is no longer wanted.
    return found == task->SubTasks.end() || found->Missing() < 1 ? std::nullopt : std::optional(*found);
}

void BreedingTaskManager::OnOpenWindow() {
    // Set before the window opens, so that a teaser still waiting is over.
    knowsTasks = true;
    // While the end is being asked for, its answer will bring the task anyway.
    if (!service->assumeBreedingTaskFinished.IsUnderWay()) GetBreedingTask();
    bus->Publish(OpenWindow<BreedingTaskWindow>(this, nullptr, false));
}

void BreedingTaskManager::StartBreedingTask(int difficulty) {
    if (BreedingTaskAvailable()) service->startBreedingTask(difficulty);
}

// --- Another task

void BreedingTaskManager::RestartBreedingTask() {
    // Only the question is asked here. The check of the balance and the request wait for the
    // confirmation.
    const auto restart = [this](auto&) { RestartBreedingTaskConfirmed(); };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("notification_reset_breeding_task_title"),
                        .Content = Loca::Get("notification_reset_breeding_task_text"),
                        .Icon = NotificationIcons::Success,
                        .Price = payments->GetBuyOption(BuyOption::ResetBreedingTask)},
                       {TextButton("alert_button_ok", restart), TextButton("alert_button_cancel")}));
}

// The task may have ended while the question was open.
void BreedingTaskManager::RestartBreedingTaskConfirmed() {
    const VOPrice& price = payments->GetBuyOption(BuyOption::ResetBreedingTask);
    auto& restart = service->restartBreedingTask;
    // These checks come before the one of the balance, since that one may open a popup: nobody
    // should be asked for diamonds for a task that is over or already being replaced.
    if (restart.IsUnderWay() || state != BreedingTaskState::CurrentTask) return;
    if (balances->IsSufficientCheckWithPopup(price)) restart();
}

void BreedingTaskManager::ReceiveRestart(const RestartBreedingTaskResponse& answer) {
    ReceiveBalance(answer.Balance);
    // An answer without a task doesn't tell what is running now, so that is fetched.
    answer.Task ? Change(*answer.Task) : service->getBreedingTask();
}

// What was paid shows also when the answer doesn't say what is left.
void BreedingTaskManager::ReceiveBalance(const std::optional<Balance>& balance) {
    balance ? balances->SetBalance(*balance) : balances->RefreshBalance();
}

// --- The end

void BreedingTaskManager::ReceiveEnd(const VOBreedingTask& answer) {
    VOBreedingTask ended = answer;
    // The prize may come in either field. With no SuccessCardId and a ReceivedRewardCardId of 12,
    // both become 12 and the task counts as done; with none and 0 it has failed. The rest of the
    // code reads SuccessCardId alone.
    if (!ended.SuccessCardId && ended.ReceivedRewardCardId > 0) ended.SuccessCardId = ended.ReceivedRewardCardId;
    state = ended.SuccessCardId ? TaskSuccessful : TaskFailed;
    // The state has to be set before this call: SetupCurrentTask keeps an ended state, but would
    // ask for the end once more in any other. It may also choose another state, by id or time, so
    // the state is tested anew below.
    Change(ended);
    if (state == TaskSuccessful) TellOfSuccess();
    if (state != TaskFailed) return;
    levels->RefreshLevel();  // The young that are there bring experience.
    // The id is captured by value, because task may hold another one by the time the news is
    // shown.
    TellOfTask("breeding_task_end", "breedingtask_over_title", "breedingtask_failed", {},
               [id = std::to_string(task->Id)] { return WasAnnounced(ReadFailure, id); });
}

// Once, when the player can still do something about it.
void BreedingTaskManager::RemindOfTheEnd() {
    constexpr int Hour = static_cast<int>(SecondsOfHour);
    // Called at each tick while the task runs. With 3 of 5 bred, 2 are missing, and the reminder
    // goes out between 16 hours and 1 hour before the end, both included. Earlier it would be no
    // news, later there is little left to do.
    const int missing = CurrentAmountSum() - CurrentProgressSum();
    if (missing < 1 || task->ExpireDeltaTime() > 16 * Hour || task->ExpireDeltaTime() < Hour) return;
    TellOfTask("breeding_task_reminder", "breedingtask_reminder_title", "breedingtask_reminder_text",
               {{"time", DateUtils::TimeSpanString(task->ExpireDeltaTime())}, {"amount", missing}},
               [this] { return !task || CurrentProgressSum() >= CurrentAmountSum(); });
}

void BreedingTaskManager::TellOfTask(const char* setting, const char* title, const char* text, const TextTokens& tokens,
                                     std::function<bool()> isOver) {
    // Setting and id together mark what was told: a reminder for task 7 holds back neither its end
    // nor the reminder for task 8.
    TellOnce(setting, std::to_string(task->Id),
             ClientNews(this, {.Title = Loca::Get(title),
                               .Content = Loca::Get(text, tokens),
                               .Icon = "icon_baby",
                               .Priority = PopupPriority::PriorityBreedingTask,
                               .IsOver = std::move(isOver)}));
}

void BreedingTaskManager::TellOfSuccess() {
    // An open window already shows the success, since SetState has made it switch.
    if (Navigator::IsOpen(TypeId::Of<BreedingTaskWindow>())) return;
    // SuccessCardId has a value here, because ReceiveEnd calls this only in TaskSuccessful, which
    // it sets for a task with such a card.
    const CardPointer part = parts->GetCard(*task->SuccessCardId);
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("breedingtask_won_title"),
                        .Content = Loca::Get("breedingtask_won_text"),
                        .Picture = CardImage::Of(part),
                        .Closes = true,
                        .Priority = PopupPriority::PriorityBreedingTask,
                        .IsPraise = !Navigator::IsOpen(TypeId::Of<BreedingWindow>()),  // It answers there.
                        .IsOver = [this] { return state != TaskSuccessful; },
                        .Window = TypeId::Of<BreedingWindow>(),
                        .ShowFireworks = true},
                       {TextButton("breedingtask_see_prize", [this](auto&) { OnOpenWindow(); })}));
}

void BreedingTaskManager::ResetFinishedTask() {
    // A success is settled with the back end, which hands out the prize. A failure is only
    // remembered here, so that SetupCurrentTask passes over it from now on.
    if (state == TaskSuccessful) service->finishBreedingTask();
    if (state == TaskFailed && task) RememberAnnounced(ReadFailure, std::to_string(task->Id));
    // Must follow the line above, which still needs the id. With 0 the next ticks stay at
    // ChooseTask and don't bring the ended task back.
    if (task) task->Id = 0;
    SetState(ChooseTask);
}

// --- The prize

VOPrice BreedingTaskManager::ChangeRewardPrice(int difficulty) {
    // Ordered by difficulty, counted from 1: difficulty 2 takes the entry at index 1, the medium
    // one.
    const char* const options[] = {BuyOption::ChangeBreedingTaskRewardEasy, BuyOption::ChangeBreedingTaskRewardMedium,
                                   BuyOption::ChangeBreedingTaskRewardHard};
    // Outside of 1 to 3 there is no such option, and the index would leave the array.
    if (difficulty < 1 || difficulty > 3) return {.Kind = Currency::Premium};
    return Service<IPaymentManager>()->GetBuyOption(options[difficulty - 1]);
}

void BreedingTaskManager::OnChangeRewardPopup() {
    if (!task) return;
    auto data = std::make_shared<ChangeRewardNotificationData>();
    // The popup gets a copy, so ticks that replace the task don't change what it shows.
    data->Task = *task;
    bus->Publish(Popup<ChangeRewardNotification>(this, data));
}

void BreedingTaskManager::OnChangeReward(int cardId) {
    // Also keeps the player from paying for the prize they already have, and turns away 0, which
    // the popup sends when none is chosen.
    if (!task || cardId < 1 || task->SuccessCardId == cardId) return;
    if (!balances->IsSufficientCheckWithPopup(ChangeRewardPrice(task->Difficulty))) return;
    // The answer brings only the balance, so the new prize is entered here into a copy of the
    // task. The task is tested again, as it may have been cleared while the request ran.
    const auto change = [this, cardId](const ChangeRewardResponse& answer) {
        ReceiveBalance(answer.Balance);
        if (!task) return;
        VOBreedingTask changed = *task;
        changed.SuccessCardId = cardId;
        Change(changed);
    };
    service->changeBreedingTaskReward.Call(this, change, {}, cardId);
}

}  // namespace Verantis::Pavilo
