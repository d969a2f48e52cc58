#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/Balance.h"
#include "backend/JsonCall.h"
#include "core/Initializer.h"
#include "park/model/DeltaTime.h"

namespace Verantis::Core {
class IUserLevelProvider;
}

namespace Verantis::Pavilo {

class ICardPartManager;
class IPaymentManager;

struct VOBreedingSubTask {
    int CardId = 0;  // Of the species.
    int Amount = 0;
    int Progress = 0;
    int AnimalId = 0;
    std::string AnimalName;
    void Fields(JsonFields& json) {
        json("card_id", CardId)("amount", Amount)("progress", Progress);
        json("animal_id", AnimalId)("game_object_type", AnimalName);
    }
};

// Asks for young of certain species within some days. Whoever makes it gets the parts of a card.
struct VOBreedingTask {
    int Id = 0;          // Below 1: there is none.
    int Difficulty = 0;  // 1 to 3.
    std::optional<DeltaTime> Expiry;
    std::vector<VOBreedingSubTask> SubTasks;
    int RewardXp = 0;
    std::vector<std::string> Rewards;  // Names of parts: one of them is the prize.
    std::optional<int> SuccessCardId;  // That one, once the task is done.
    int ReceivedRewardCardId = 0;
    int RestartCounter = 0;
    bool Success = false;

    int ExpireDeltaTime() const { return Expiry ? Expiry->GetRemainingSeconds() : 0; }
    void Fields(JsonFields& json);
};

struct RestartBreedingTaskResponse {
    std::optional<Pavilo::Balance> Balance;
    std::optional<VOBreedingTask> Task;
    void Fields(JsonFields& json) { json("balance", Balance)("data", Task); }
};
struct ChangeRewardResponse {
    std::optional<Pavilo::Balance> Balance;
    void Fields(JsonFields& json) { json("balance", Balance); }
};

class BreedingService : public BaseService {
public:
    explicit BreedingService(IRemoteServices* remoting);
    ~BreedingService() override;
    TsJsonCall<VOBreedingTask()> getBreedingTask{*this, "getBreedingTask"};
    TsJsonCall<VOBreedingTask(int difficulty)> startBreedingTask{*this, "startBreedingTask"};
    TsJsonCall<RestartBreedingTaskResponse()> restartBreedingTask{*this, "restartBreedingTask"};
    TsJsonCall<VOBreedingTask()> assumeBreedingTaskFinished{*this, "assumeBreedingTaskFinished"};
    TsJsonCall<VOBreedingTask()> finishBreedingTask{*this, "finishBreedingTask"};
    TsJsonCall<ChangeRewardResponse(int cardId)> changeBreedingTaskReward{*this, "changeBreedingTaskReward"};
};

struct BreedingTaskChangedMessage : MessageBase {};

// The back end counts the young. Here the time runs, and the player chooses.
class BreedingTaskManager : public InitializableService {
public:
    enum class BreedingTaskState { ChooseTask, CurrentTask, TaskSuccessful, TaskFailed, TaskInactive };

    BreedingTaskManager(IMessageBus* bus, BreedingService* service, IUserLevelProvider* levels,
                        IBalanceProvider* balances, IPaymentManager* payments, ICardPartManager* parts);
    InitPriority Priority() const override { return InitPriority::Done; }

    const std::optional<VOBreedingTask>& CurrentTask() const { return task; }  // None until the back end has told.
    BreedingTaskState CurrentTaskState() const { return state; }
    int CurrentAmountSum() const;  // Young of all species.
    int CurrentProgressSum() const;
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
    bool BreedingTaskAvailable() const;
    void OnGameTick();
    void GetBreedingTask();
    void SetupCurrentTask(const VOBreedingTask& current);
    void SetState(BreedingTaskState value);
    void ReceiveEnd(const VOBreedingTask& answer);
    void ReceiveRestart(const RestartBreedingTaskResponse& answer);
    void RestartBreedingTaskConfirmed();

    BreedingService* service;
    IUserLevelProvider* levels;
    IBalanceProvider* balances;
    IPaymentManager* payments;
    ICardPartManager* parts;
    std::optional<VOBreedingTask> task;
    BreedingTaskState state = {};
    bool asking = false;            // For the current task.
    bool finishInProgress = false;  // The back end is asked how it ended.
};

}  // namespace Verantis::Pavilo
