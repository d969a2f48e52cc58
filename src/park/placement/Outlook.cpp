#include "park/placement/Outlook.h"

#include <algorithm>

#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"
#include "park/definitions/CardType.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/EnclosureContainerModule.h"

namespace Verantis::Pavilo {

namespace {

// Bushes and fences hide nothing.
bool IsTall(const GameEntity& entity) {
    const auto* provider = entity.GetModule<ParkObjectDataProvider>();
    const CardPointer card = provider ? Service<ICardManager>()->GetCard(provider->CardId()) : nullptr;
    if (!card) return false;
    constexpr CardType Houses = CardType::Building | CardType::EnclosureBuilding | CardType::Landmark;
    return Overlaps(card->Type, Houses) ||
           (card->Type == CardType::Decoration && card->Category == DecorationsCategory::Trees);
}

}  // namespace

Outlook::Outlook(const Instance& park, const GameEntity& subject)
    : park(park), grows(subject.HasModule<EnclosureContainerModule>()) {
    for (const GameEntityPointer& entity : park.EntityManager->GetEntities()) {
        if (entity.get() != &subject && IsTall(*entity)) tall.Merge(entity->Spatial->OccupiedCells());
    }
}

// Both coordinates grow towards the player.
bool Outlook::IsHidden(const CellSet& cells) const {
    constexpr int LengthOfShadow = 3;
    return std::ranges::any_of(cells, [&](Cell cell) {
        for (int step = 1; step <= LengthOfShadow; ++step) {
            const Cell inFront = cell + Cell{step, step};
            if (tall.Contains(inFront) || tall.Contains(inFront - Cell{1, 0}) || tall.Contains(inFront - Cell{0, 1})) {
                return true;
            }
        }
        return false;
    });
}

float Outlook::Detour(const CellSet& cells) const {
    float detour = 0;
    if (IsHidden(cells)) detour += 8;
    if (!IsBesidePath(cells)) detour += 4;
    if (grows && !HasRoomToGrow(cells)) detour += 8;
    return detour;
}

bool Outlook::IsBesidePath(const CellSet& cells) const {
    return std::ranges::any_of(cells.BorderingCells(), [this](Cell cell) { return park.Paths->IsBlocked(cell); });
}

// For a piece on one side at least.
bool Outlook::HasRoomToGrow(const CellSet& cells) const {
    constexpr int SizeOfPiece = 4;
    const Rectangle2D bounds = cells.Bounds();
    const auto isFree = [this, area = park.Park->ParkData().Area()](const CellSet& piece) {
        return std::ranges::all_of(piece, [&](Cell cell) {
            return area.Contains(cell) && !park.Paths->IsBlocked(cell) &&
                   park.EntityManager->GetNonGroundEntitiesAt(cell, true).empty();
        });
    };
    return isFree({bounds.X - SizeOfPiece, bounds.Y, SizeOfPiece, SizeOfPiece}) ||
           isFree({bounds.X + bounds.Width, bounds.Y, SizeOfPiece, SizeOfPiece}) ||
           isFree({bounds.X, bounds.Y - SizeOfPiece, SizeOfPiece, SizeOfPiece}) ||
           isFree({bounds.X, bounds.Y + bounds.Height, SizeOfPiece, SizeOfPiece});
}

}  // namespace Verantis::Pavilo
