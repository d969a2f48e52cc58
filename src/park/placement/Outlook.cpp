#include "park/placement/Outlook.h"

#include <algorithm>
#include <cmath>

#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"
#include "park/definitions/CardType.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/LandmarkDataProvider.h"
#include "park/objects/ParkScenery.h"
#include "park/placement/EnclosureExtensionPlacementInputMode.h"

namespace Verantis::Pavilo {

namespace {

constexpr int Air = 2;  // Cells around a house or a tree.

CardPointer CardOf(const GameEntity& entity) {
    const auto* provider = entity.GetModule<ParkObjectDataProvider>();
    return provider ? Service<ICardManager>()->GetCard(provider->CardId()) : nullptr;
}

// The cells before these (1) or behind them (-1), as far as something tall hides what is there. Both coordinates grow
// towards the player.
std::vector<Cell> ShadowOf(const CellSet& cells, int direction, int length = 4) {
    std::vector<Cell> shadow;
    for (const Cell cell : cells) {
        for (int step = 1; step <= length; ++step) {
            const int far = step * direction;
            const int near = (step - 1) * direction;
            for (const Cell away : {Cell{far, far}, Cell{near, far}, Cell{far, near}}) shadow.push_back(cell + away);
        }
    }
    return shadow;
}

bool IsSquare(const GameEntity& entity) {
    const auto* definition = entity.GetModule<GameObjectDefinition>();
    return definition && definition->IncludePaths;
}

// They come to its door; a bin belongs where they drop something.
bool IsStall(const GameEntity& entity) {
    const auto* building = entity.GetModule<BuildingDataProvider>();
    return building && (SameKind(building->Type(), BuildingType::Shop) || building->Type() == BuildingType::Toilet);
}
bool IsAlike(const GameEntity& one, const GameEntity& other) {
    const auto* first = one.GetModule<BuildingDataProvider>();
    const auto* second = other.GetModule<BuildingDataProvider>();
    return first && second ? first->Type() == second->Type() : CardOf(one) == CardOf(other);
}

}  // namespace

bool IsBin(const GameEntity& entity) {
    const auto* building = entity.GetModule<BuildingDataProvider>();
    return building && building->Type() == BuildingType::Trash;
}

bool IsTall(const GameEntity& entity) {
    const CardPointer card = CardOf(entity);
    if (!card) return false;
    constexpr CardType Houses = CardType::Building | CardType::EnclosureBuilding | CardType::Landmark;
    const bool isTreeInside = card->Type == CardType::EnclosureDecoration && card->Name.starts_with("tree");
    return Overlaps(card->Type, Houses) || isTreeInside ||
           (card->Type == CardType::Decoration && card->Category == DecorationsCategory::Trees);
}

bool IsHidden(const Instance& park, const CellSet& cells) {
    return std::ranges::any_of(ShadowOf(cells, 1), [&park](Cell cell) {
        const auto there = park.EntityManager->GetNonGroundEntitiesAt(cell, true);
        return std::ranges::any_of(there, [](const GameEntityPointer& entity) { return IsTall(*entity); });
    });
}

bool StandsAlone(const GameEntity& entity) {
    using namespace DecorationsCategory;
    const CardPointer card = CardOf(entity);
    return card && card->Type == CardType::Decoration && (card->Category & (Bushes | Flowers | Boundaries)) == 0;
}

double DistanceInView(Cell one, Cell other) {
    const Cell way = one - other;
    return std::hypot(way.X - way.Y, (way.X + way.Y) / 2.0);
}

bool NeedsPath(const GameEntity& entity) {
    return IsSquare(entity) || entity.HasModule<EnclosureContainerModule>() ||
           entity.HasModule<EnclosureBuildingDataProvider>() || entity.HasModule<BuildingDataProvider>() ||
           entity.HasModule<LandmarkDataProvider>();
}

Outlook::Outlook(const Instance& park, const GameEntity& subject)
    : park(park),
      subject(subject),
      grows(subject.HasModule<EnclosureContainerModule>()),
      needsPath(NeedsPath(subject)),
      isStall(IsStall(subject)),
      isAtPaths(isStall || IsBin(subject) || IsSquare(subject)),
      isTall(IsTall(subject)),
      standsAlone(StandsAlone(subject)),
      missingSpace(park.Park->ParkData().Area()),
      paths(park, [&subject](const GameEntity& entity) { return &entity == &subject; }) {
    for (const GameEntityPointer& entity : park.EntityManager->GetEntitiesOfRendererLayer(RenderLayer::GameObject)) {
        if (entity.get() == &subject) continue;
        if (IsTall(*entity)) tall.Merge(entity->Spatial->OccupiedCells());
        if (IsSight(*entity)) sights.Merge(entity->Spatial->OccupiedCells());
        KeepAwayFrom(entity->Spatial->OccupiedCells().Bounds(), SpaceBeside(*entity));
        if (NeedsPath(*entity)) KeepFree(paths.WayTo(entity->Spatial->OccupiedCells()));
        if (!entity->HasModule<EnclosureContainerModule>()) continue;
        homes.Merge(entity->Spatial->OccupiedCells());
        const std::vector<Cell> places = RoomToGrow(entity->Spatial->OccupiedCells());
        CellSet& room = places.size() > 2 ? roomOfHomes : lastRoom;
        for (const Cell place : places) room.Merge({place.X, place.Y, PieceSize, PieceSize});
    }
    const Rectangle2D area = park.Park->ParkData().Area();
    KeepAwayFrom({area.X, WallRow - 1, area.Width, 1}, Air);
    if (!IsBin(subject) && !IsSquare(subject)) FindWaysOn();
}

void Outlook::KeepFree(const std::vector<Cell>& missingPath) {
    for (const Cell piece : missingPath) waysOn.Merge(PieceOfPath(piece));
}

// Behind the ends of paths, and beside squares.
void Outlook::FindWaysOn() {
    constexpr int Run = 4;  // Cells that make a path in their direction. Across it has two.
    for (const Cell cell : CellSet(park.Park->ParkData().Area())) {
        if (!park.Paths->IsBlocked(cell)) continue;
        for (const Cell way : Directions) {
            const Cell next = cell + way;
            int length = 1;
            while (length < Run && park.Paths->IsBlocked(cell - way * length)) ++length;
            if (length < Run || park.Paths->IsBlocked(next)) continue;
            waysOn.Add(next);
            waysOn.Add(next + way);
        }
    }
}

// Trees stand behind flowers and arches, too.
bool Outlook::IsSight(const GameEntity& entity) const {
    if (NeedsPath(entity)) return true;
    return !needsPath && IsOfType(entity, GameEntityType::Decorations) && !IsTall(entity);
}

bool Outlook::IsHidden(const CellSet& cells) const {
    return std::ranges::any_of(ShadowOf(cells, 1), [this](Cell cell) { return tall.Contains(cell); });
}

bool Outlook::IsBehindAnimals(const CellSet& cells) const {
    constexpr int AsTallAsGiraffes = 2;
    return std::ranges::any_of(ShadowOf(cells, 1, AsTallAsGiraffes),
                               [this](Cell cell) { return homes.Contains(cell); });
}

bool Outlook::HidesSights(const CellSet& cells) const {
    return isTall && std::ranges::any_of(ShadowOf(cells, -1), [this](Cell cell) {
               return sights.Contains(cell) || (!needsPath && park.Paths->IsBlocked(cell));
           });
}

// Of an enclosure with so many places for a further piece.
static float FlawOf(size_t places) { return places == 0 ? 60 : places == 1 ? 16 : places == 2 ? 6 : 0; }

float Outlook::Detour(const CellSet& cells) const {
    constexpr float OnTheStreet = 400;
    if (cells.Bounds().Y2() >= WallRow) return OnTheStreet;  // What touches the wall looks so, too.
    float detour = DetourForPath(cells);
    if (IsHidden(cells)) detour += needsPath ? 44 : 18;
    if (!grows && IsBehindAnimals(cells)) detour += 6;  // In the player's hand it is drawn over them.
    if (HidesSights(cells)) detour += 50;
    if (isStall && !IsNearHomes(cells)) detour += 6;
    if (grows) detour += FlawOf(RoomToGrow(cells).size());
    detour += 4 * static_cast<float>(MissingSpace(cells));
    const Cell corner{cells.Bounds().X, cells.Bounds().Y};
    if (needsPath && corner != OnPathGrid(corner)) detour += 4;                        // A gap would remain.
    if (grows && homes.Intersects(CellSet(cells.Bounds().WidenedBy(2)))) detour += 6;  // No path fits between them.
    if (cells.Intersects(lastRoom)) detour += 14;
    if (cells.Intersects(roomOfHomes)) detour += 6;
    if (cells.Intersects(waysOn)) detour += 30;
    return detour;
}

// What stands at a path has visitors at once. Flowers and lamps line those that are there.
float Outlook::DetourForPath(const CellSet& cells) const {
    constexpr float WhereNobodyComes = 250;
    constexpr float AtAStrayPath = 24;
    if (!needsPath) return IsBesidePath(cells) ? 0 : isTall ? 4 : 24;
    const std::optional<int> pieces = paths.PiecesTo(cells);
    if (pieces == 0) return !isAtPaths || IsBesidePath(cells) ? 0 : 16;
    if (isAtPaths) return IsBesidePath(cells) ? AtAStrayPath : WhereNobodyComes;
    return pieces ? 30 + 5 * static_cast<float>(*pieces) : WhereNobodyComes;
}

bool Outlook::IsBesidePath(const CellSet& cells) const {
    return std::ranges::any_of(cells.BorderingCells(), [this](Cell cell) { return park.Paths->IsBlocked(cell); });
}

bool Outlook::IsNearHomes(const CellSet& cells) const { return homes.Intersects(CellSet(cells.Bounds().WidenedBy(5))); }

// Houses and trees want some air, and what stands alone wants it from all that is there. Visitors everywhere want a
// stall, a lamp or a fountain: these keep far away from their like.
int Outlook::SpaceBeside(const GameEntity& other) const {
    constexpr int FromItsLike = 7;
    const bool isSpread = isAtPaths || (standsAlone && !isTall);
    if (isSpread && IsAlike(other, subject)) return FromItsLike;
    return IsTall(other) || (standsAlone && IsOfType(other, GameEntityType::Decorations)) ? Air : 0;
}

void Outlook::KeepAwayFrom(const Rectangle2D& thing, int distance) {
    for (int missing = 1; missing <= distance; ++missing) {
        for (const Cell cell : CellSet(thing.WidenedBy(distance + 1 - missing))) {
            missingSpace.Set(cell, std::max(missing, missingSpace.Get(cell)));
        }
    }
}

int Outlook::MissingSpace(const CellSet& cells) const {
    int missing = 0;
    for (const Cell cell : cells) missing = std::max(missing, missingSpace.Get(cell));
    return missing;
}

std::vector<Cell> Outlook::RoomToGrow(const CellSet& enclosure) const {
    const Rectangle2D area = park.Park->ParkData().Area();
    const auto isFree = [&](Cell cell) {
        return area.Contains(cell) && !park.Paths->IsBlocked(cell) &&
               std::ranges::all_of(park.EntityManager->GetNonGroundEntitiesAt(cell, true),
                                   [this](const GameEntityPointer& entity) { return entity.get() == &subject; });
    };
    std::vector<Cell> places = PlacesForPiece(enclosure);
    std::erase_if(places, [&](Cell place) {
        return !std::ranges::all_of(CellSet(place.X, place.Y, PieceSize, PieceSize), isFree);
    });
    return places;
}

}  // namespace Verantis::Pavilo
