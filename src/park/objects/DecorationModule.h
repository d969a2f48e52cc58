/*
 * Declares the module that gives a decoration its thirst, the pin, the job for staff and the task
 * for friends. It works on the record it shares with its creator, and the action name passed in
 * decides how watering is reported, so the same class serves the open park and enclosures. The
 * simulation lowers the water, and CommitPinAction and TakeHelp raise it.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "park/definitions/ParkTemplates.h"
#include "park/life/FriendJobs.h"
#include "park/life/JobProvider.h"
#include "park/model/ExecutionBatch.h"
#include "park/model/ParkRecords.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

// What decorations do, in the open and in enclosures: plants get dry and want to be watered.
class DecorationModule : public Object,
                         public IGameEntityModule,
                         public IPinActionHandler,
                         public ISimulationListener,
                         public IJobProvider,
                         public IFriendJobProvider,
                         public IContextMenuButtonProvider,
                         public IExecutionBatchTarget {
public:
    static constexpr const char* WaterPin = "water";

    // The action is what the back end calls watering.
    DecorationModule(std::shared_ptr<VODecorationTemplate> objectTemplate, std::shared_ptr<VODecoration> data,
                     ExecutionBatchManager* batches, const char* action)
        : objectTemplate(std::move(objectTemplate)), data(std::move(data)), batches(batches), action(action) {}

    void TakeHelp(const VODecoration& record);  // Friends have watered it.
    // A plant that is already dry gets its pin at once, before the first step of the simulation.
    void OnOwnerSet() override { ShowThirst(); }
    void CommitPinAction(const std::string& pin) override;
    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override {}
    bool HasJob(JobType job) const override;
    void DoJob(JobType job) override;
    Cell GetJobDirection(Cell from) const override { return DirectionTo(*Owner, from); }
    std::vector<FriendTask> GetPotentialFriendJobs() override;
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override { return {}; }
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override { return BaseButtonsOf("deco"); }
    // Null as long as the module has no owner.
    GameEntityPointer GetEntity() override { return Owner ? Owner->shared_from_this() : nullptr; }
    void ActionDone(const ExecutionBatchResult& result) override;
    // Nothing to do here: the callback that CommitPinAction gives to the batch restores the water.
    void ActionFailed(const ExecutionBatchResult&) override {}

private:
    void ShowThirst();
    void PlayWaterSound() const;

    const std::shared_ptr<VODecorationTemplate> objectTemplate;
    // Watering and drying write straight into this record, so other holders see the new level at
    // once.
    const std::shared_ptr<VODecoration> data;
    ExecutionBatchManager* batches;
    // Not copied, so the text must outlive the module, as a string literal does.
    const char* action;
};

}  // namespace Verantis::Pavilo
