#pragma once

#include "park/model/GameEntity.h"
#include "park/objects/Placable.h"

namespace Verantis::Pavilo {

class EnclosureContainerModule;

// What an object can stand on depends on its kind. All are asked anew each time: the park around them changes.
class PlacableModule : public Object, public IGameEntityModule, public IPlacableModule {
public:
    CellSet GetOccupiedCells() const override;
    void SetEnclosure() override;

protected:
    CellSet CellsAt(Cell anchor) const;  // Those that it would cover there.
};

// Buildings, decorations and landmarks stand on open ground.
class GenericEntityPlacableModule : public PlacableModule {
public:
    InvalidCells GetInvalidCells() const override;
    bool AnyInvalidCellsAt(Cell anchor) const override;

protected:
    virtual bool IsObstacle(const GameEntity& other) const;

private:
    bool IsFree(Cell cell) const;
};

// So do enclosures, wherever their own contents are.
class EnclosurePlacableModule : public GenericEntityPlacableModule {
protected:
    bool IsObstacle(const GameEntity& other) const override;
};

// Animals and decorations of enclosures.
class ResidentPlacementModule : public PlacableModule {
public:
    InvalidCells GetInvalidCells() const override;
    bool AnyInvalidCellsAt(Cell anchor) const override;

private:
    bool AnyEnclosureCanHost() const;
};

// Feeding places and toys: one of each kind in an enclosure.
class EnclosureObjectPlacementModule : public ResidentPlacementModule {
public:
    InvalidCells GetInvalidCells() const override;

private:
    bool IsAlreadyPlaced(const EnclosureContainerModule& container) const;
};

}  // namespace Verantis::Pavilo
