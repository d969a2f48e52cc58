#pragma once

#include <string>
#include <vector>

#include "park/model/CellSet.h"

namespace Verantis::Pavilo {

// Why an object can't stand where the player holds it. Each has a short text, which floats over the object, and some a
// longer one.
struct NotPlacableReason {
    const char* Display;  // Keys of texts.
    const char* DescriptionContent = "";

    static const NotPlacableReason NoMatchingEnclosure, NotAnAnimal, NotEnoughPlace, WrongSpecies, PlaceOccupied,
        TooManyRoomMates, NoEnclosure, PlacedOnFence, WrongEnclosureType, AlreadyPlaced,
        EnclosureObjectFromOtherEnclosure, NeededForBreeding, EnclosureDecorationWithNeeds;
};

struct InvalidCells {
    std::vector<Cell> Cells;
    std::vector<const NotPlacableReason*> Reasons;  // In the order in which they were found.
    bool Empty() const { return Cells.empty() && Reasons.empty(); }
};

// The module of everything that the player can place or move.
class IPlacableModule {
public:
    virtual ~IPlacableModule() = default;
    virtual InvalidCells GetInvalidCells() const = 0;  // Where it stands now.
    virtual CellSet GetOccupiedCells() const = 0;
    virtual bool AnyInvalidCellsAt(Cell anchor) const = 0;  // If it stood there.
    virtual void SetEnclosure() = 0;                        // It joins what it stands in.
};

}  // namespace Verantis::Pavilo
