#pragma once

#include <unordered_map>
#include <vector>

#include "core/Initializer.h"
#include "park/life/JobProvider.h"
#include "park/model/ExecutionBatch.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

class VisitorManager;

// Litter on the paths: visitors drop it where bins are missing, the player and dustmen collect it.
class TrashManager : public InitializableService, public ISimulationListener, public IExecutionBatchTarget {
public:
    TrashManager(IMessageBus* bus, IInstanceManager* parks, ParkSimulator* simulator, VisitorManager* visitors,
                 ExecutionBatchManager* batches);

    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override;

    bool DropWaste(Cell cell);  // False when something lies there already.
    void CollectWaste(const GameEntityPointer& waste);
    bool CollectWasteAt(Cell cell);

    GameEntityPointer GetEntity() override { return nobody; }
    void ActionDone(const ExecutionBatchResult& result) override;
    void ActionFailed(const ExecutionBatchResult&) override {}

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void Plan(float more, int visitors);
    void LeaveLitter();
    bool DropAnywhere();
    void CountWaste();
    Task RemoveLater(GameEntityPointer waste);

    IInstanceManager* parks;
    ParkSimulator* simulator;
    VisitorManager* visitors;
    ExecutionBatchManager* batches;
    std::unordered_map<Cell, GameEntityPointer> waste;                // That lies in the park.
    float due = 0;                                                    // That is still to be dropped.
    const GameEntityPointer nobody = std::make_shared<GameEntity>();  // Answers are for all litter.
};

// A piece of it.
class TrashModule : public Object, public IGameEntityModule, public IPinActionHandler, public IJobProvider {
public:
    static constexpr const char* Pin = "dispose_waste";
    explicit TrashModule(TrashManager& manager) : manager(manager) {}

    void CommitPinAction(const std::string& pin) override;
    bool HasJob(JobType type) const override { return Owner && !collected && type == JobType::TrashCollecting; }
    void DoJob(JobType type) override;
    Cell GetJobDirection(Cell from) const override { return DirectionTo(*Owner, from); }

private:
    TrashManager& manager;
    bool collected = false;
};

}  // namespace Verantis::Pavilo
