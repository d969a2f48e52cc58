#include "park/model/ExecutionBatch.h"

#include <algorithm>

namespace Verantis::Pavilo {

using Engine::Json;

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
    std::vector<Json> actions;
    for (const ExecutionBatchEntry& entry : executing) actions.push_back(entry.Data);
    send(*this, actions);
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

void ExecutionBatch::DeInitialize() {
    queued.clear();
    executing.clear();
    underWay = false;
}

void ExecutionBatch::SendWhenFull() {
    if (!paused && queued.size() >= size) Execute();
}

}  // namespace Verantis::Pavilo
