/*
 * Declares the module that waits for a baby's time to grow up, asks the back end once and acts on
 * its answer.
 */
#pragma once

#include <memory>

#include "park/model/ExecutionBatch.h"
#include "park/model/ParkRecords.h"
#include "park/model/ParkSimulator.h"

namespace Verantis::Pavilo {

// A baby grows up when its time has come: its parents' kind takes its place.
class BabyModule : public Object, public IGameEntityModule, public ISimulationListener, public IExecutionBatchTarget {
public:
    // The batches are not owned and must outlive the module.
    BabyModule(std::shared_ptr<VOAnimal> data, ExecutionBatchManager* batches)
        : data(std::move(data)), batches(batches) {}

    // A record without AdultTime never counts as grown up.
    bool IsGrownUp() const { return data->AdultTime && data->AdultTime->Passed(); }
    void AdvanceSimulation(const ParkState&) override {}
    void UpdateSimulation() override;
    // Null until the module has an owner.
    GameEntityPointer GetEntity() override { return Owner ? Owner->shared_from_this() : nullptr; }
    void ActionDone(const ExecutionBatchResult& result) override;
    void ActionFailed(const ExecutionBatchResult& result) override;

private:
    void TellGrown();
    void ReplaceEntity(const Json& grown);

    const std::shared_ptr<VOAnimal> data;
    ExecutionBatchManager* batches;
    // Stays set after success; only a failed answer clears it.
    bool asked = false;
};

}  // namespace Verantis::Pavilo
