/*
 * Queues the player's actions and passes them on in calls through send. Add and AddToMany both
 * enter through Enqueue and end in Tell, which sends once enough entries wait and no call is under
 * way. Whoever handles send must call Reset when its call has ended, or Execute sends nothing
 * more.
 */
#include "park/model/ExecutionBatch.h"

#include <algorithm>

#include "engine/widgets/Input.h"
#include "park/model/ParkRecords.h"

namespace Verantis::Pavilo {

std::vector<Json> ActionsOf(const ExecutionBatchEntries& entries) {
    std::vector<Json> actions;
    actions.reserve(entries.size());
    for (const auto& entry : entries) actions.push_back(entry->Wire());
    return actions;
}

// Called when the batch is sent, so an id that the subject has got from an earlier answer
// meanwhile is included.
Json ExecutionBatchEntry::Wire() const {
    Json wire = Json::Object({{"action", Action.Name}});
    if (Action.Subject && Action.Subject->Id > 0) wire.Set("id", Action.Subject->Id);
    for (const auto& [key, value] : Action.Data) wire.Set(key, value);
    if (!Instances.empty()) wire.Set("instances", Json::List(Instances));
    return wire;
}

ExecutionBatch::Unanswered ExecutionBatch::Add(IExecutionBatchTarget* target, PlayerAction action) {
    return Tell(target, *Enqueue(target, std::move(action)));
}

ExecutionBatch::Unanswered ExecutionBatch::AddToMany(IExecutionBatchTarget* target, const std::string& action, int id,
                                                     Json data, std::function<void()> undo) {
    data.Set("id", id);
    // Only an entry that still waits and has instances is joined: ids 4, 7 and 9 under one name
    // give a single entry with three instances, which counts as one towards size.
    const auto found = std::ranges::find_if(
        queued, [&](const auto& waiting) { return !waiting->Instances.empty() && waiting->Action.Name == action; });
    const auto entry = found == queued.end() ? Enqueue(target, {action}) : *found;
    entry->Instances.push_back(data);
    if (undo) entry->Undos.push_back({target, std::move(undo)});
    return Tell(target, *entry);
}

std::shared_ptr<ExecutionBatchEntry> ExecutionBatch::Enqueue(IExecutionBatchTarget* target, PlayerAction action) {
    std::erase_if(unanswered, [](const auto& entry) { return entry.expired() || !entry.lock()->Unanswered; });
    const auto entry = std::make_shared<ExecutionBatchEntry>(target, std::move(action));
    unanswered.push_back(entry);
    Input::NoteDeed();
    return queued.emplace_back(entry);
}

ExecutionBatch::Unanswered ExecutionBatch::Tell(IExecutionBatchTarget* target, const ExecutionBatchEntry& entry) {
    Unanswered answer = entry.Unanswered;  // It may come at once.
    if (target) Added(target);
    SendWhenFull();
    return answer;
}

int ExecutionBatch::CountUnanswered(std::string_view action) const {
    size_t count = 0;
    for (const auto& each : unanswered) {
        const auto entry = each.lock();
        if (entry && entry->Unanswered && entry->Action.Name == action) {
            // A single action has no instances and counts as one; together with an entry of the
            // same name for three objects that makes 4.
            count += std::max<size_t>(1, entry->Instances.size());
        }
    }
    return static_cast<int>(count);
}

void ExecutionBatch::Execute() {
    if (callsUnderWay == 0) Flush();
}

void ExecutionBatch::Flush() {
    if (queued.empty()) return;
    // Raised before send, as the answer may come within it: Reset would then find 0 and leave 0,
    // and the count raised afterwards would block Execute with no call under way.
    ++callsUnderWay;
    send(*this, TakeWaiting());
}

void ExecutionBatch::Resume() {
    paused = false;
    SendWhenFull();
}

void ExecutionBatch::Reset() {
    // An answer may still arrive after DeInitialize has set the count to 0, hence the lower bound.
    callsUnderWay = std::max(0, callsUnderWay - 1);
    SendWhenFull();
}

ExecutionBatchEntries ExecutionBatch::TakeWaiting() { return std::exchange(queued, {}); }

ExecutionBatchEntries ExecutionBatch::DeInitialize() {
    callsUnderWay = 0;
    for (const auto& entry : std::exchange(unanswered, {})) {
        if (!entry.expired()) entry.lock()->Unanswered = nullptr;
    }
    return TakeWaiting();
}

void ExecutionBatch::SendWhenFull() {
    if (!paused && queued.size() >= size) Execute();
}

}  // namespace Verantis::Pavilo
