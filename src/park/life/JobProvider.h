#pragma once

#include <vector>

#include "core/Namespace.h"
#include "park/model/Cell.h"
#include "park/model/JobType.h"

namespace Verantis::Pavilo {

class GameEntity;

// Whatever offers work to the staff, or serves a need of the visitors: an animal, a shop, a piece of waste.
class IJobProvider {
public:
    virtual ~IJobProvider() = default;
    virtual bool HasJob(JobType type) const = 0;
    virtual void DoJob(JobType type) = 0;               // It is done.
    virtual Cell GetJobDirection(Cell from) const = 0;  // One step from the worker's cell towards it.
};

// One step from there towards the nearest cell of the entity.
Cell DirectionTo(const GameEntity& entity, Cell from);

// Knows on which cells they can be reached.
class IJobProviderRegistry {
public:
    virtual ~IJobProviderRegistry() = default;
    virtual void RegisterJobProviderAt(IJobProvider* provider, Cell cell) = 0;
    virtual void DeregisterJobProviderFrom(IJobProvider* provider, Cell cell) = 0;
    virtual std::vector<IJobProvider*> GetJobProvidersAt(Cell cell) const = 0;
    virtual std::vector<Cell> GetCellsWithJob(Cell around, JobType type) const = 0;  // The nearest first.
};

}  // namespace Verantis::Pavilo
