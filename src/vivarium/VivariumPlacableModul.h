#pragma once

#include "park/objects/PlacableModules.h"

namespace Verantis::Pavilo {

class EnclosureBuildingDataProvider;

// Of what lives in tanks, while the player holds it over the park: it goes into a house with a tank that takes it in.
class VivariumPlacableModul : public PlacableModule {
public:
    InvalidCells GetInvalidCells() const override;
    bool AnyInvalidCellsAt(Cell anchor) const override;
    void SetEnclosure() override;

private:
    EnclosureBuildingDataProvider* HouseAt(const CellSet& cells) const;                        // Null: open ground.
    const NotPlacableReason* ReasonAgainst(const EnclosureBuildingDataProvider* house) const;  // Null: it may go in.
};

}  // namespace Verantis::Pavilo
