#pragma once

#include <optional>

#include "backend/Balance.h"
#include "breeding/tasks/BreedingTaskRecords.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"

namespace Verantis::Core {
class IUserLevelProvider;
}

namespace Verantis::Pavilo {

class BreedingService;
class ICardPartManager;
class IPaymentManager;

// The back end counts the young. Here the time runs, and the player chooses.
class BreedingTaskManager : public InitializableService {
public:
    enum class BreedingTaskState { ChooseTask, CurrentTask, TaskSuccessful, TaskFailed, TaskInactive };

    BreedingTaskManager(IMessageBus* bus, BreedingService* service, IUserLevelProvider* levels,
                        IBalanceProvider* balances, IPaymentManager* payments, ICardPartManager* parts);
    InitPriority Priority() const override { return InitPriority::Done; }

    bool BreedingTaskAvailable() const;                                        // At such a level, and with a station.
    const std::optional<VOBreedingTask>& CurrentTask() const { return task; }  // None until the back end has told.
    BreedingTaskState CurrentTaskState() const { return state; }
    int CurrentAmountSum() const;  // Young of all species.
    int CurrentProgressSum() const;
    // What it still asks for of a species, by its card. None: nothing, or no task is running.
    std::optional<VOBreedingSubTask> Wanted(int species) const;
    static VOPrice ChangeRewardPrice(int difficulty);

    void OnOpenWindow();
    void StartBreedingTask(int difficulty);
    void RestartBreedingTask();  // Another one, for diamonds and after a question.
    void ResetFinishedTask();    // The player has seen how it ended, and takes the prize.
    void OnChangeRewardPopup();
    void OnChangeReward(int cardId);

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void OnGameTick();
    void GetBreedingTask();
    void SetupCurrentTask(const VOBreedingTask& current);
    void Change(const VOBreedingTask& next);
    void SetState(BreedingTaskState value);
    void OfferTreasure();
    void ReceiveEnd(const VOBreedingTask& answer);
    void TellOfSuccess();
    void RemindOfTheEnd();
    void TellOfTask(const char* setting, const char* title, const char* text, const TextTokens& tokens = {},
                    std::function<bool()> isOver = {});
    void ReceiveRestart(const RestartBreedingTaskResponse& answer);
    void ReceiveBalance(const std::optional<Balance>& balance);
    void RestartBreedingTaskConfirmed();

    BreedingService* service;
    IUserLevelProvider* levels;
    IBalanceProvider* balances;
    IPaymentManager* payments;
    ICardPartManager* parts;
    std::optional<VOBreedingTask> task;
    BreedingTaskState state = BreedingTaskState::TaskInactive;
    bool knowsTasks = false;  // The player has opened their window since the start.
};

}  // namespace Verantis::Pavilo
