#include "park/model/ExecutionBatch.h"

#include <algorithm>

#include "park/model/ParkRecords.h"

namespace Verantis::Pavilo {

std::vector<Json> ActionsOf(const std::vector<ExecutionBatchEntry>& entries) {
    std::vector<Json> actions;
    actions.reserve(entries.size());
    for (const ExecutionBatchEntry& entry : entries) actions.push_back(entry.Wire());
    return actions;
}

Json ExecutionBatchEntry::Wire() const {
    Json wire = Json::Object({{"action", Action.Name}});
    if (Action.Subject && Action.Subject->Id > 0) wire.Set("id", Action.Subject->Id);
    for (const auto& [key, value] : Action.Data) wire.Set(key, value);
    if (!Instances.empty()) wire.Set("instances", Json::List(Instances));
    return wire;
}

void ExecutionBatch::Add(IExecutionBatchTarget* target, PlayerAction action) {
    queued.push_back({target, std::move(action), {}, {}});
    if (target) Added(target);
    SendWhenFull();
}

void ExecutionBatch::AddToMany(IExecutionBatchTarget* target, const std::string& action, int id, Json data,
                               std::function<void()> undo) {
    data.Set("id", id);
    auto entry = std::ranges::find_if(
        queued, [&](const auto& waiting) { return !waiting.Instances.empty() && waiting.Action.Name == action; });
    if (entry == queued.end()) entry = queued.insert(entry, {target, {action}, {}, {}});
    entry->Instances.push_back(data);
    if (undo) entry->Undos.push_back({target, std::move(undo)});
    if (target) Added(target);
    SendWhenFull();
}

void ExecutionBatch::Execute() {
    if (callsUnderWay == 0) Flush();
}

void ExecutionBatch::Flush() {
    if (queued.empty()) return;
    ++callsUnderWay;
    send(*this, TakeWaiting());
}

void ExecutionBatch::Resume() {
    paused = false;
    SendWhenFull();
}

void ExecutionBatch::Reset() {
    callsUnderWay = std::max(0, callsUnderWay - 1);
    SendWhenFull();
}

std::vector<ExecutionBatchEntry> ExecutionBatch::TakeWaiting() { return std::exchange(queued, {}); }

std::vector<ExecutionBatchEntry> ExecutionBatch::DeInitialize() {
    callsUnderWay = 0;
    return TakeWaiting();
}

void ExecutionBatch::SendWhenFull() {
    if (!paused && queued.size() >= size) Execute();
}

}  // namespace Verantis::Pavilo
