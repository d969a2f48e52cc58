#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/Namespace.h"

// What the park asks the modules of its entities.
namespace Verantis::Pavilo {

class GameEntity;

// Whether the player may take an entity out of the park.
struct EntityRemovalCancelResult {
    std::string ReasonDisplay;  // The key of the text that says why not. Empty: it may go.
    bool CanEntityBeRemoved() const { return ReasonDisplay.empty(); }
};
class ICanCancelEntityRemoval {
public:
    virtual ~ICanCancelEntityRemoval() = default;
    virtual EntityRemovalCancelResult GetCancelResult() const = 0;
};

// Of what holds others. All of a loaded park stands: now it takes in what stands on its cells.
class IContainsEntities {
public:
    virtual ~IContainsEntities() = default;
    virtual void InitializeContainedEntities() = 0;
    virtual std::vector<std::shared_ptr<GameEntity>> ContainedEntities() const = 0;  // They move along.
};

// How attractive an enclosure is. Others are measured by the best one of the park.
class IRatedEnclosure {
public:
    virtual ~IRatedEnclosure() = default;
    virtual float GetRawRating() const = 0;
};

}  // namespace Verantis::Pavilo
