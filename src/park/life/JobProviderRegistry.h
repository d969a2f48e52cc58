#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "park/life/JobProvider.h"
#include "park/life/PathNetwork.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

class JobProviderRegistry : public Object, public IJobProviderRegistry {
public:
    JobProviderRegistry();
    void RegisterJobProviderAt(IJobProvider* provider, Cell cell) override;
    void DeregisterJobProviderFrom(IJobProvider* provider, Cell cell) override;
    std::vector<IJobProvider*> GetJobProvidersAt(Cell cell) const override;
    std::vector<Cell> GetCellsWithJob(Cell around, JobType type) const override;
    std::vector<Cell> GetCellsWithJobProviders() const;

private:
    std::unordered_multimap<Cell, IJobProvider*> registry;
};

// Keeps the registry up to date about one provider: where it can be reached, as long as its entity stands still. With a
// range those are the next path cells straight away from each side of its footprint; without one, its own cells.
class JobProviderModule : public Object,
                          public IGameEntityModule,
                          public ISpatialStateListener,
                          public IGameEntityStateListener,
                          public IGameEntityManagerListener {
public:
    explicit JobProviderModule(IJobProvider& provider, std::optional<int> range = {});
    ~JobProviderModule() override;

    void OnOwnerSet() override { ReRegister(); }
    void OnOwnerDisposed() override { Deregister(); }
    void OnSpatialMoved(Cell, Cell, const CellSet&) override { ReRegister(); }
    void OnSpatialFlipped(const CellSet&) override { ReRegister(); }
    void OnDeformed(const CellSet&) override { ReRegister(); }
    void OnEntityStateChanged(GameEntityState, GameEntityState) override { ReRegister(); }
    void OnNewEntityManager(IEntityManager*) override { ReRegister(); }

private:
    void ReRegister();
    void Deregister();
    CellSet Reachable() const;
    bool IsNear(const CellSet& cells) const;

    IJobProvider* const provider;  // A module of the same entity, which lives as long.
    const std::optional<int> range;
    std::vector<Cell> registered;
};

}  // namespace Verantis::Pavilo
