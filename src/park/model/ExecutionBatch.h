#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/Namespace.h"
#include "engine/base/Event.h"
#include "engine/base/Object.h"
#include "engine/data/Json.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class CellSet;
struct ExecutionBatchResult;
struct VOParkObject;

// Whoever queues an action and wants to hear what became of it.
class IExecutionBatchTarget {
public:
    virtual ~IExecutionBatchTarget() = default;
    // What the action is about. With null nobody hears of the result, as when the object is gone by then.
    virtual GameEntityPointer GetEntity() = 0;
    virtual void ActionDone(const ExecutionBatchResult& result) = 0;
    virtual void ActionFailed(const ExecutionBatchResult& result) = 0;  // The back end refused it.
};

// The player is placing something and waits for the back end's consent.
class IPlacementInputMode {
public:
    virtual ~IPlacementInputMode() = default;
    virtual const CellSet& OccupiedCells() const = 0;
    virtual void Flip() = 0;
    virtual void ServerConfirmed() = 0;
    virtual void ServerCanceled() = 0;
};

// One thing that the player does: what the back end calls it and must know about it, and what follows from its answer.
//
//     batches->LazyBatch.Add(this, {"collectPark", {{"id", parkId}}, [this](const auto& result) { Celebrate(); }});
//
// What follows is left out when the target is gone by then.
struct PlayerAction {
    using Consequence = std::function<void(const ExecutionBatchResult&)>;

    std::string Name;
    std::vector<Json::Member> Data = {};
    Consequence Done = {};
    Consequence Failed = {};
    Ref<IPlacementInputMode> Placement = {};
    bool ByItself = false;  // The player has done nothing, and need not hear of a refusal.
    // What it is about. Its id may become known only by the answer that the action waits for.
    std::shared_ptr<const VOParkObject> Subject = {};
};

struct ExecutionBatchEntry {
    struct Undo {
        Ref<IExecutionBatchTarget> Target;
        std::function<void()> Run;
    };
    Ref<IExecutionBatchTarget> Target;
    PlayerAction Action;
    std::vector<Json> Instances;  // Of an action on many objects.
    std::vector<Undo> Undos;      // What each of them does when the back end refuses.
    std::shared_ptr<const void> Unanswered = std::make_shared<char>();  // Null as soon as the answer counts.

    Json Wire() const;
};
using ExecutionBatchEntries = std::vector<std::shared_ptr<ExecutionBatchEntry>>;
std::vector<Json> ActionsOf(const ExecutionBatchEntries& entries);

// Actions of the player on their way to the back end. One call at a time is under way; what is added meanwhile waits.
class ExecutionBatch {
public:
    using Send = std::function<void(ExecutionBatch& batch, const ExecutionBatchEntries& entries)>;
    // Sends by itself as soon as that many actions wait.
    ExecutionBatch(size_t size, std::string id, Send send) : Id(std::move(id)), size(size), send(std::move(send)) {}
    ExecutionBatch(const ExecutionBatch&) = delete;

    const std::string Id;
    Event<IExecutionBatchTarget*> Added;  // Something to do for this target.

    // Returns what lives until the answer.
    using Unanswered = std::weak_ptr<const void>;
    Unanswered Add(IExecutionBatchTarget* target, PlayerAction action);
    // The same done to many objects travels as one action. The first target hears the result of all; when the back end
    // refuses, each undoes what it has done.
    Unanswered AddToMany(IExecutionBatchTarget* target, const std::string& action, int id, Json data = {},
                         std::function<void()> undo = {});

    void Execute();  // Sends what waits, whatever its number.
    void Flush();    // Likewise, and without waiting for a call that is under way.
    void Pause() { paused = true; }
    void Resume();  // What was queued since the pause leaves as one call.
    void Reset();   // A call has ended.
    bool IsUnderWay() const { return callsUnderWay > 0; }
    bool IsEmpty() const { return queued.empty(); }  // Nothing waits.
    ExecutionBatchEntries TakeWaiting();             // To be sent by others.
    ExecutionBatchEntries DeInitialize();            // Forgets everything. Gives what still waited.

    // How often the player has done that without an answer so far.
    int CountUnanswered(std::string_view action) const;

private:
    std::shared_ptr<ExecutionBatchEntry> Enqueue(IExecutionBatchTarget* target, PlayerAction action);
    Unanswered Tell(IExecutionBatchTarget* target, const ExecutionBatchEntry& entry);
    void SendWhenFull();

    size_t size;
    Send send;
    ExecutionBatchEntries queued;
    std::vector<std::weak_ptr<ExecutionBatchEntry>> unanswered;
    int callsUnderWay = 0;
    bool paused = false;
};

// What is queued while it lives leaves as one call, whatever fails meanwhile.
class OneBatchCall {
public:
    explicit OneBatchCall(ExecutionBatch& batch) : batch(batch) { batch.Pause(); }
    ~OneBatchCall() { batch.Resume(); }
    OneBatchCall(const OneBatchCall&) = delete;

private:
    ExecutionBatch& batch;
};

}  // namespace Verantis::Pavilo
