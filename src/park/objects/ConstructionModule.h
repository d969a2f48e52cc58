#pragma once

#include <memory>
#include <string>
#include <vector>

#include "park/model/ExecutionBatch.h"
#include "park/model/ParkRecords.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

class ConstructionTime;

// A building under construction: it looks so, says how long that takes, and lets the player urge the workers on now and
// then, for free.
class ConstructionModule : public Object,
                           public IGameEntityModule,
                           public ISimulationListener,
                           public IPinActionHandler,
                           public IExecutionBatchTarget,
                           public IContextMenuButtonProvider {
public:
    static constexpr const char* Pin = "build";
    static constexpr const char* Acceleration = "accelerateBuilding";       // The action.
    static constexpr const char* UnderConstruction = "under_construction";  // The state of its look.

    ConstructionModule(std::shared_ptr<VOBuilding> data, ExecutionBatchManager* batches);

    void AdvanceSimulation(const ParkState&) override {}
    void UpdateSimulation() override;
    void CommitPinAction(const std::string& pin) override;
    GameEntityPointer GetEntity() override;
    void ActionDone(const ExecutionBatchResult& result) override { TakeOver(result); }
    void ActionFailed(const ExecutionBatchResult& result) override { TakeOver(result); }
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;
    void OnOwnerSet() override;
    void OnOwnerDisposed() override { ShowTime(false); }

private:
    void TakeOver(const ExecutionBatchResult& result);
    void ShowTime(bool shown);
    void CheckState();

    const std::shared_ptr<VOBuilding> data;
    ExecutionBatchManager* batches;
    std::shared_ptr<ConstructionTime> time;  // Over the building, while it is shown.
};

}  // namespace Verantis::Pavilo
