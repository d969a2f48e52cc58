/*
 * Decides whether an object may stand somewhere and, if not, which cells and reasons to show. Each
 * kind answers in two ways: GetInvalidCells explains the place where it stands now,
 * AnyInvalidCellsAt gives a plain yes or no for another anchor without moving it. On open ground
 * every covered cell must be free; residents first look for an enclosure under their cells and
 * then ask it. SetEnclosure is the one step that changes anything: it ties a resident to the
 * enclosure at its anchor.
 */
#include "park/objects/PlacableModules.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureObjectDataProvider.h"

namespace Verantis::Pavilo {

namespace {

bool IsBlocked(Cell cell) { return Service<IInstanceManager>()->Own().Paths->IsBlocked(cell); }

// Keeps the reason's address, so pass one of the static constants, not a temporary.
InvalidCells Refused(const NotPlacableReason& reason, const CellSet& cells) { return {cells.Cells(), {&reason}}; }

// The enclosure under the cells. One that the back end does not know yet can't take anybody in.
EnclosureContainerModule* HostAt(const GameEntity& entity, const CellSet& cells) {
    // The first valid one under any cell wins, even if other cells lie outside it. Whether all of
    // them fit is a separate question, which IsRoomInside answers.
    for (const Cell cell : cells) {
        for (const GameEntityPointer& other : entity.EntityManager().GetNonGroundEntitiesAt(cell, false)) {
            auto* container = other->GetModule<EnclosureContainerModule>();
            if (container && container->IsValidEnclosure()) return container;
        }
    }
    return nullptr;
}

// Whether the cells lie inside the enclosure, and nothing else is there.
bool IsRoomInside(const GameEntity& entity, const CellSet& cells, const EnclosureContainerModule& host) {
    const CellSet inside = host.GetInnerCells();
    return std::ranges::none_of(cells, [&](Cell cell) {
        const auto others = entity.EntityManager().GetNonGroundEntitiesAt(cell, false);
        const bool taken = std::ranges::any_of(others, [&](const GameEntityPointer& other) {
            // The object itself doesn't count, or it couldn't move by one cell onto part of its
            // old place. Enclosures don't either, since the host stands on these cells too.
            return other.get() != &entity && !other->HasModule<EnclosureContainerModule>();
        });
        return taken || !inside.Contains(cell) || IsBlocked(cell);
    });
}

}  // namespace

CellSet PlacableModule::GetOccupiedCells() const { return Owner->Spatial->OccupiedCells(); }

CellSet PlacableModule::CellsAt(Cell anchor) const { return Owner->Spatial->LocalCells().Translated(anchor); }

void PlacableModule::SetEnclosure() {
    auto* resident = Owner->GetModule<IEnclosureObjectModule>();
    if (!resident) return;
    // The anchor's cell alone decides. If nothing there hosts entities, the resident keeps the
    // enclosure it had.
    for (const GameEntityPointer& other :
         Owner->EntityManager().GetNonGroundEntitiesAt(Owner->Spatial->Anchor(), false)) {
        if (other->HasModule<IHostsEntities>()) return resident->SetEnclosureEntity(other.get());
    }
}

// --- On open ground

bool GenericEntityPlacableModule::IsObstacle(const GameEntity& other) const { return &other != Owner; }

// People step aside, or go on sitting on the bench.
bool GenericEntityPlacableModule::IsFree(Cell cell) const {
    const auto others = Owner->EntityManager().GetNonGroundEntitiesAt(cell, true);
    return !IsBlocked(cell) &&
           std::ranges::none_of(others, [this](const GameEntityPointer& other) { return IsObstacle(*other); });
}

InvalidCells GenericEntityPlacableModule::GetInvalidCells() const {
    CellSet invalid;
    for (const Cell cell : GetOccupiedCells()) {
        // Only the cells that are in the way are reported: if one of four is taken, the result
        // holds that one and a single PlaceOccupied.
        if (!IsFree(cell)) invalid.Add(cell);
    }
    return invalid.Empty() ? InvalidCells() : Refused(NotPlacableReason::PlaceOccupied, invalid);
}

bool GenericEntityPlacableModule::AnyInvalidCellsAt(Cell anchor) const {
    return !std::ranges::all_of(CellsAt(anchor), [this](Cell cell) { return IsFree(cell); });
}

bool EnclosurePlacableModule::IsObstacle(const GameEntity& other) const {
    const auto* resident = other.GetModule<IEnclosureObjectModule>();
    // An enclosure's own residents don't block it, so it can be set down across the place where
    // they are. Those of another enclosure do.
    return GenericEntityPlacableModule::IsObstacle(other) && !(resident && resident->EnclosureEntity() == Owner);
}

// --- In an enclosure

bool ResidentPlacementModule::AnyEnclosureCanHost() const {
    // Looks through the whole park, not just under the object, to tell "not here" from "nowhere".
    const auto enclosures = Owner->EntityManager().GetModules<EnclosureContainerModule>(GameEntityType::Enclosures);
    return std::ranges::any_of(enclosures, [this](auto* enclosure) { return enclosure->CanHost(*Owner); });
}

InvalidCells ResidentPlacementModule::GetInvalidCells() const {
    const CellSet cells = GetOccupiedCells();
    InvalidCells result;
    // Gathers reasons instead of stopping at the first: over bare ground, in a park where no
    // enclosure suits, it gives NoEnclosure and then NoMatchingEnclosure. The cells are assigned,
    // not appended, so they don't double.
    const auto refuse = [&](const NotPlacableReason& reason) {
        result.Reasons.push_back(&reason);
        result.Cells = cells.Cells();
    };
    const EnclosureContainerModule* host = HostAt(*Owner, cells);
    const auto* animal = Owner->GetModule<AnimalDataProvider>();
    // The home is where the animal is registered, the host what lies under it now. While the home
    // is breeding or resting, no other host will do.
    const GameEntity* home = animal ? animal->EnclosureEntity() : nullptr;
    const auto* breeding = ModuleOf<IBreedingPlace>(home);
    const bool isNeeded = breeding && (breeding->IsBreeding() || breeding->IsResting());
    if (!host) refuse(NotPlacableReason::NoEnclosure);
    if (isNeeded && !(host && host->Owner == home)) refuse(NotPlacableReason::NeededForBreeding);
    if (!AnyEnclosureCanHost()) refuse(NotPlacableReason::NoMatchingEnclosure);
    if (!host) return result;
    const InvalidCells inside = host->GetInvalidCells(*Owner);
    result.Reasons.insert(result.Reasons.end(), inside.Reasons.begin(), inside.Reasons.end());
    // A refusal from above has already marked the whole footprint; the host's cells count only if
    // there was none.
    if (result.Cells.empty()) result.Cells = inside.Cells;
    return result;
}

bool ResidentPlacementModule::AnyInvalidCellsAt(Cell anchor) const {
    const CellSet cells = CellsAt(anchor);
    EnclosureContainerModule* host = HostAt(*Owner, cells);
    // The order matters: IsRoomInside needs a host, so a missing one has to end the test first.
    return !host || !IsRoomInside(*Owner, cells, *host) || !host->CanHost(*Owner);
}

bool EnclosureObjectPlacementModule::IsAlreadyPlaced(const EnclosureContainerModule& container) const {
    const auto& own = Need(Owner->GetModule<EnclosureObjectDataProvider>());
    return std::ranges::any_of(container.GetContainedModules<EnclosureObjectDataProvider>(), [&](const auto* other) {
        // Leaves itself out, since it is listed too once it has joined this enclosure.
        return other != &own && other->Template().Type == own.Template().Type;
    });
}

InvalidCells EnclosureObjectPlacementModule::GetInvalidCells() const {
    const CellSet cells = GetOccupiedCells();
    const EnclosureContainerModule* host = HostAt(*Owner, cells);
    // Unlike for other residents, the first reason ends the search, and the host is asked only
    // when both tests pass.
    if (!host) return Refused(NotPlacableReason::NoEnclosure, cells);
    if (IsAlreadyPlaced(*host)) return Refused(NotPlacableReason::AlreadyPlaced, cells);
    return host->GetInvalidCells(*Owner);
}

}  // namespace Verantis::Pavilo
