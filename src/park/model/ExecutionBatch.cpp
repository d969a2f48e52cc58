#include "park/model/ExecutionBatch.h"

#include <algorithm>

namespace Verantis::Pavilo {

using Engine::Json;

namespace {

std::vector<Json> ActionsOf(const std::vector<ExecutionBatchEntry>& entries) {
    std::vector<Json> actions;
    actions.reserve(entries.size());
    for (const ExecutionBatchEntry& entry : entries) actions.push_back(entry.Data);
    return actions;
}

}  // namespace

void ExecutionBatch::AddBatchActionForEntity(IExecutionBatchTarget* target, const Json& data,
                                             IPlacementInputMode* placement) {
    queued.push_back({target, data, "", placement});
    SendWhenFull();
}

void ExecutionBatch::AddEntityToMultiBatchAction(IExecutionBatchTarget* target, const std::string& action, int id,
                                                 Json data) {
    data.Set("id", id);
    auto entry = std::ranges::find(queued, action, &ExecutionBatchEntry::MultiInstanceAction);
    if (entry == queued.end()) {
        entry = queued.insert(entry, {target, Json::Object({{"action", action}}), action, nullptr});
    }
    Json instances = entry->Data["instances"];
    entry->Data.Set("instances", instances.Append(data));
    SendWhenFull();
}

void ExecutionBatch::Execute() {
    if (underWay || queued.empty()) return;
    underWay = true;
    executing = std::exchange(queued, {});
    send(*this, ActionsOf(executing));
}

void ExecutionBatch::Resume() {
    paused = false;
    SendWhenFull();
}

void ExecutionBatch::Reset() {
    executing.clear();
    underWay = false;
    SendWhenFull();
}

std::vector<Json> ExecutionBatch::DeInitialize() {
    executing.clear();
    underWay = false;
    return ActionsOf(std::exchange(queued, {}));
}

void ExecutionBatch::SendWhenFull() {
    if (!paused && queued.size() >= size) Execute();
}

}  // namespace Verantis::Pavilo
