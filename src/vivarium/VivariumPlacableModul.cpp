/*
 * Finds the tank for what the player holds over the park: its cells lead to a house, and the house
 * either gives a reason against it or offers a tank. Both checks and SetEnclosure look the house
 * up anew, so nothing kept between calls can go stale.
 */
#include "vivarium/VivariumPlacableModul.h"

#include <algorithm>

#include "park/definitions/ObjectDefinition.h"
#include "park/model/IEntityManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/SpatialModule.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"

namespace Verantis::Pavilo {

// Its front garden belongs to it.
static bool Covers(const GameEntity& house, Cell cell) {
    const auto* definition = house.GetModule<GameObjectDefinition>();
    // The extra cells are those of the house's own coordinates, so the park cell is converted
    // first.
    const bool isGarden = definition && definition->PlacementExtraOccupation.Contains(house.Spatial->ToLocal(cell));
    return isGarden || house.Spatial->Occupies(cell);
}

EnclosureBuildingDataProvider* VivariumPlacableModul::HouseAt(const CellSet& cells) const {
    // One covered cell is enough. If the cells touch two houses, the first in the manager's order
    // is taken.
    for (const GameEntityPointer& house :
         Owner->EntityManager().GetEntitiesOfType(GameEntityType::EnclosureBuildings)) {
        if (std::ranges::any_of(cells, [&house](Cell cell) { return Covers(*house, cell); })) {
            return house->GetModule<EnclosureBuildingDataProvider>();
        }
    }
    return nullptr;
}

const NotPlacableReason* VivariumPlacableModul::ReasonAgainst(const EnclosureBuildingDataProvider* house) const {
    // Breeding is asked of the enclosure that the owner has now, not of the house below.
    const GameEntity* home = Need(Owner->GetModule<IEnclosureObjectModule>()).EnclosureEntity();
    const auto* breeding = ModuleOf<IBreedingPlace>(home);
    if (!house) return &NotPlacableReason::NoEnclosure;
    if (breeding && breeding->IsBreeding()) return &NotPlacableReason::NeededForBreeding;
    return house->TankFor(*Owner) ? nullptr : &NotPlacableReason::NoMatchingEnclosure;
}

InvalidCells VivariumPlacableModul::GetInvalidCells() const {
    const CellSet cells = GetOccupiedCells();
    const NotPlacableReason* reason = ReasonAgainst(HouseAt(cells));
    // One reason marks all the cells, even those outside the house.
    return reason ? InvalidCells{cells.Cells(), {reason}} : InvalidCells{};
}

bool VivariumPlacableModul::AnyInvalidCellsAt(Cell anchor) const { return ReasonAgainst(HouseAt(CellsAt(anchor))); }

void VivariumPlacableModul::SetEnclosure() {
    const EnclosureBuildingDataProvider* house = HouseAt(GetOccupiedCells());
    if (auto* tank = house ? house->TankFor(*Owner) : nullptr) tank->TakeIn(*Owner);
}

}  // namespace Verantis::Pavilo
