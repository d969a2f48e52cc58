#pragma once

#include <vector>

#include "park/model/Cell.h"
#include "park/model/EntityModules.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// An enclosure that others can live in.
class IHostsEntities {
public:
    virtual ~IHostsEntities() = default;
    virtual bool CanHost(GameEntity& entity) = 0;  // It is of the right kind, and there would be room.
    virtual bool HasActualSpaceFor(GameEntity& entity) = 0;
    virtual bool CanHostType(GameEntity& entity) = 0;
    virtual bool ShowRedArrowFor(GameEntity& entity) = 0;  // While the player holds that one.
};

// The other side: what stands in an enclosure. Setting the one tells the other.
class IEnclosureObjectModule {
public:
    virtual ~IEnclosureObjectModule() = default;
    virtual GameEntity* EnclosureEntity() const = 0;  // Null: in none.
    virtual void SetEnclosureEntity(GameEntity* value) = 0;
};

// Implemented by the module of an enclosure that knows what is bred there.
class IBreedingPlace {
public:
    virtual ~IBreedingPlace() = default;
    virtual bool IsBreeding() const = 0;
    virtual bool IsResting() const = 0;    // After a breeding.
    virtual void UpdatePinPosition() = 0;  // The enclosure has another shape.
};

// Implemented by modules of what lives in an enclosure, to keep the player from taking the enclosure away.
class ICanCancelEnclosureRemoval {
public:
    virtual ~ICanCancelEnclosureRemoval() = default;
    virtual EntityRemovalCancelResult GetCancelResultOfEnclosure() const = 0;
};

// Not all cells of some objects answer to a tap: inside of an enclosure only what is in it does.
class IConstrainedClickArea {
public:
    virtual ~IConstrainedClickArea() = default;
    virtual bool IsClickableCell(Cell cell) const = 0;
    virtual std::vector<Cell> GetClickableCells() const = 0;
};

}  // namespace Verantis::Pavilo
