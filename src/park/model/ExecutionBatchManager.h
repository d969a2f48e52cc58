#pragma once

#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "backend/UnbookedGains.h"
#include "core/Initializer.h"
#include "park/model/ExecutionBatch.h"

namespace Verantis::Pavilo {

class IBalanceProvider;
class ICardManager;
class VOCard;
class ParkService;
struct ShowEffectMessage;
struct ExecuteBatchResponse;

// Brings what the player does in the own park to the back end, and its answers to those whom they concern.
class ExecutionBatchManager : public InitializableService, public IUpdatable {
public:
    static constexpr float BatchTimerDelay = 5;  // Seconds

    ExecutionBatchManager(IMessageBus* bus, ParkService* parkService, ICardManager* cardManager,
                          IBalanceProvider* balanceProvider, IUserLevelProvider* userLevelProvider);

    ExecutionBatch ImmediateBatch;  // For placing, moving and removing: sent at once, with what the other one holds.
    ExecutionBatch LazyBatch;       // For the many small things: sent in the player's pauses, or every few seconds.
    void SendLazyBatch();           // Now. The next ones wait for the usual time.
    ILevel ShownLevel();            // With the stars that the player has seen fly in, booked or not.
    void Hurry() { isHurried = true; }  // A praise is due: the small things don't wait for a pause.

    InitPriority Priority() const override { return InitPriority::PreInit; }
    void SetUpdater(IUpdater* updater) override { updater->AddUpdatable(this); }
    bool TimedUpdate(float seconds) override;

protected:
    void InitializeSelf() override;

private:
    void SendRest();
    void ExpectLevel(const ShowEffectMessage& gain);
    void ExecuteBatch(ExecutionBatch& batch, const ExecutionBatchEntries& entries);
    void HandleAnswer(ExecutionBatch& batch, const ExecutionBatchEntries& entries,
                      const ExecuteBatchResponse& response);
    void HandleResults(ExecutionBatch& batch, const ExecutionBatchEntries& entries,
                       const std::vector<ExecutionBatchResult>& results);
    void HandleResult(ExecutionBatchEntry& entry, const ExecutionBatchResult& result);
    void GrantExperience(const ExecutionBatchResult& result);
    void UpdateCards(const ExecutionBatchResult& result);
    void UpdateEntitiesWithData(const Json& objects);
    void UpdateTargetEntity(const ExecutionBatchEntry& entry, const ExecutionBatchResult& result);
    void UndoAll(const ExecutionBatchEntry& entry, const ExecutionBatchResult& result);
    void UpdateBalance(const ExecutionBatchResult& result);
    void EndPlacement(const ExecutionBatchEntry& entry, const ExecutionBatchResult& result);
    std::shared_ptr<VOCard> CardOf(const GameEntity& entity, const ExecutionBatchResult& result) const;
    void PublishDone(const GameEntityPointer& entity, const ExecutionBatchResult& result);

    ParkService* parkService;
    ICardManager* cardManager;
    IBalanceProvider* balanceProvider;
    IUserLevelProvider* userLevelProvider;
    UnbookedGains experience;
    bool isHurried = false;
    float lazyBatchTimer = 0;  // Since the last call with small things,
    float waitTimer = 0;       // the first of those that wait now,
    float restTimer = 0;       // and the last one.
};

}  // namespace Verantis::Pavilo
