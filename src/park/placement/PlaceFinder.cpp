#include "park/placement/PlaceFinder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <queue>
#include <tuple>

#include "core/EnumerableExtensions.h"
#include "core/ServiceLocator.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/LandmarkDataProvider.h"
#include "park/objects/ParkScenery.h"
#include "park/objects/Placable.h"
#include "park/placement/HomeChoice.h"

namespace Verantis::Pavilo {

PlaceFinder::PlaceFinder(GameEntity& thing)
    : thing(thing),
      rules(Need(thing.GetModule<IPlacableModule>())),
      park(Service<IInstanceManager>()->Own()),
      mayTurn(HasFront(thing)) {
    const bool needsLand = thing.HasModule<EnclosureContainerModule>();  // Wherever there is some left.
    if (!needsLand) atHand = {.Cells = 18, .WeightBeyond = 25};
}

void PlaceFinder::LookAround() {
    if (!outlook) outlook.emplace(park, thing);
}

bool PlaceFinder::FindFirst() {
    if (const GameEntity* home = HomeOfPair(thing)) return FindPlaceIn(*home);
    return ServesWell() || FindHome() || FindGround(thing.Spatial->Anchor());
}

bool PlaceFinder::FindInHand() {
    return IsAllowed() || (!NeedsPath(thing) && FindPlaceBeside(thing.Spatial->Anchor()));
}

bool PlaceFinder::FindNext(const PreviousCopies& previous) {
    mayTurn = mayTurn && !previous.IsTurned;
    const Cell last = previous.Last.value();
    if (thing.HasModule<AnimalDataProvider>() && FindHome()) return true;
    if (IsBoundary(thing)) return FindPlaceInLine(last);  // Otherwise the row is as long as it can be.
    const bool makesRow = !NeedsPath(thing) || thing.HasModule<LandmarkDataProvider>();
    constexpr double MostDetour = 9;  // Cells more than at the last one: otherwise it would hide behind a house.
    if (makesRow && FindPlaceBeside(last, previous.Before, MostDetour)) return true;
    if (makesRow) atHand = {.Cells = 6, .WeightBeyond = 3};  // The player plants and paves here.
    return FindHome() || FindGround(last);
}

// --- A single place

bool PlaceFinder::IsAllowed() const { return rules.GetInvalidCells().Empty(); }

bool PlaceFinder::IsFree(Cell cell) const {
    return park.Park->ParkData().Area().Contains(CellsAt(cell).Bounds()) && !rules.AnyInvalidCellsAt(cell);
}

bool PlaceFinder::MoveTo(Cell cell) {
    if (!IsFree(cell)) return false;
    const Cell before = thing.Spatial->Anchor();
    thing.Spatial->MoveTo(cell);
    if (IsAllowed()) return true;
    thing.Spatial->MoveTo(before);
    return false;
}

CellSet PlaceFinder::CellsAt(Cell anchor) const { return thing.Spatial->LocalCells().Translated(anchor); }

// --- In a home

bool PlaceFinder::IsHidden(const CellSet& cells) const {
    return std::ranges::any_of(WhatHides(park, cells), [this](const auto& other) { return other.get() != &thing; });
}

// Where it is now, for the animals there.
bool PlaceFinder::ServesWell() const {
    const bool servesAnimals = thing.HasModule<IEnclosureObjectModule>() && !thing.HasModule<AnimalDataProvider>();
    if (!servesAnimals || !IsAllowed() || IsHidden(thing.Spatial->OccupiedCells())) return false;
    return std::ranges::none_of(HomesAround(thing), [this](const GameEntityPointer& home) {
        return home->Spatial->Occupies(thing.Spatial->Anchor()) && IsWasted(thing, *home);
    });
}

bool PlaceFinder::FindHome() {
    if (!thing.HasModule<IEnclosureObjectModule>()) return false;
    return std::ranges::any_of(HomesFor(thing), [this](const GameEntityPointer& home) { return FindPlaceIn(*home); });
}

bool PlaceFinder::FindPlaceIn(const GameEntity& home) {
    auto& host = *home.GetModule<IHostsEntities>();
    return host.CanHost(thing) && host.HasActualSpaceFor(thing) &&
           std::ranges::any_of(PlacesIn(home), [this](Cell cell) { return MoveTo(cell); });
}

static std::vector<Cell> PlacesOfAnimals(const GameEntity& home, const GameEntity& except) {
    std::vector<Cell> places;
    const auto* container = home.GetModule<EnclosureContainerModule>();
    if (!container) return places;
    for (const auto* animal : container->GetContainedModules<AnimalDataProvider>()) {
        if (animal->Owner != &except) places.push_back(animal->SeenAt());
    }
    return places;
}

// Most are larger than a cell: beside each other they would look like a heap, and one behind the other even more so.
static double Crowd(const std::vector<Cell>& animals, Cell cell) {
    constexpr double Apart = 3;  // Cells.
    double crowd = 0;
    for (const Cell animal : animals) crowd += std::max(0.0, Apart - DistanceInView(cell, animal));
    return crowd;
}

static bool IsBehind(const std::vector<Cell>& animals, Cell cell) {
    constexpr int Shadow = 2;  // Cells.
    return std::ranges::any_of(animals, [cell](Cell animal) {
        const Cell way = animal - cell;
        return std::min(way.X, way.Y) >= 0 && std::max(way.X, way.Y) <= Shadow;
    });
}

// As near to its middle as there is room, but in a small one at the side: beside it there is room for another. Babies
// stand in front of the others.
std::vector<Cell> PlaceFinder::PlacesIn(const GameEntity& home) const {
    const CellSet inside = home.Spatial->OccupiedCells();
    const Rectangle2D bounds = inside.Bounds();
    const std::vector<Cell> animals = PlacesOfAnimals(home, thing);
    const auto* animal = thing.GetModule<AnimalDataProvider>();
    const bool isBaby = animal && animal->IsBaby();
    const int back = isBaby ? -1 : 1;
    std::vector<Cell> cells = inside.Cells();
    SortByRank(cells, [&](Cell cell) {
        const double hidden = isBaby && IsBehind(animals, cell) ? 4 : IsHidden(CellsAt(cell)) ? 2 : 0;
        const double fromMiddle =
            cell.DistanceSquared(bounds.X + (bounds.Width - 1) / 2.0, bounds.Y + (bounds.Height - 1) / 2.0);
        const int fromLeft = isBaby ? 0 : cell.X - cell.Y;
        return std::tuple(hidden + Crowd(animals, cell), fromMiddle, fromLeft, back * (cell.X + cell.Y));
    });
    return cells;
}

// --- On open ground

bool PlaceFinder::FindGround(Cell from, bool toGrow) {
    if (thing.HasModule<IEnclosureObjectModule>()) return false;
    LookAround();
    const std::optional<double> way = FindGroundAsItIs(from, toGrow);
    if (!mayTurn) return way.has_value();
    const Cell found = thing.Spatial->Anchor();
    thing.Spatial->Flip();
    const std::optional<double> wayMirrored = FindGroundAsItIs(from, toGrow);
    if (wayMirrored && (!way || *wayMirrored < *way)) return true;
    thing.Spatial->Flip();
    thing.Spatial->MoveTo(found);
    return way.has_value();
}

// The nearest that is free. A better place may be farther away: in view, or at a path near by for what visitors come
// to.
std::optional<double> PlaceFinder::FindGroundAsItIs(Cell from, bool toGrow) {
    const double farthest = NeedsPath(thing) ? 60 : 20;
    const auto journeyTo = [this, from](Cell cell) {
        const double distance = from.Distance(cell);
        return distance + atHand.WeightBeyond * std::max(0.0, distance - atHand.Cells);
    };
    const auto detourOf = [&](Cell cell) {
        constexpr double OutOfReach = 500;  // Worse than whatever is near.
        if (from.Distance(cell) > farthest) return OutOfReach;
        const double hemmedIn = toGrow && RoomToGrow(park, CellsAt(cell), &thing).empty() ? 1000 : 0;
        return hemmedIn + outlook->Detour(CellsAt(cell));
    };
    // The nearest first. Detours take long to find out: only those count that may still lead to the best place.
    const CellSet cells(park.Park->ParkData().Area());
    using Place = std::tuple<double, int, size_t>;  // The way there, how many detours it has, and the cell's number.
    std::priority_queue<Place, std::vector<Place>, std::greater<>> places;
    for (size_t index = 0; index < cells.Count(); ++index) places.emplace(journeyTo(cells.Cells()[index]), 0, index);
    while (!places.empty()) {
        const auto [way, detours, index] = places.top();
        const Cell cell = cells.Cells()[index];
        places.pop();
        if (detours == 0) {
            if (IsFree(cell)) places.emplace(way + detourOf(cell), 1, index);
        } else if (detours == 1) {
            places.emplace(way + outlook->DetourToKeepOpen(CellsAt(cell)), 2, index);
        } else if (MoveTo(cell)) {
            return way;
        }
    }
    return {};
}

// --- In a row

// Fences and hedges are drawn along one axis, and turned round along the other. Where the row can't go on, it does so
// behind what is in its way, or at its other end.
bool PlaceFinder::FindPlaceInLine(Cell last) {
    constexpr int Farthest = 3;  // Pieces.
    const Rectangle2D size = thing.Spatial->OccupiedCells().Bounds();
    const Cell along = thing.Spatial->Flipped() ? Cell{0, size.Height} : Cell{size.Width, 0};
    for (int pieces = 1; pieces <= Farthest; ++pieces) {
        if (MoveTo(last + along * pieces) || MoveTo(last - along * pieces)) return true;
    }
    return false;
}

// A row goes on in its direction, also one that the first copy has joined. Beds pass a tree and the end of a path.
bool PlaceFinder::FindPlaceBeside(Cell last, std::optional<Cell> before, double mostDetour) {
    LookAround();
    const int air = StandsAlone(thing) ? 2 : 0;
    const int width = thing.Spatial->OccupiedCells().Bounds().Width + air;
    const int height = thing.Spatial->OccupiedCells().Bounds().Height + air;
    std::array ways{Cell{width, 0}, Cell{0, height}, Cell{-width, 0}, Cell{0, -height}};
    const auto joined =
        std::ranges::find_if(ways, [&](Cell way) { return IsAlikeAt(last - way) && IsAlikeAt(last - way * 2); });
    const Cell step = before ? last - *before : joined != ways.end() ? *joined : Cell{};
    const auto detourOf = [this, last](Cell way) { return outlook->Detour(CellsAt(last + way)); };
    const double usual = detourOf({});
    const bool isBed = IsOfType(thing, GameEntityType::Decorations) && !StandsAlone(thing);
    const auto fits = [&](Cell way) {
        constexpr double PastATree = 29;  // Where a path may go on would be worse.
        const bool crossesWall = (last.Y < WallRow) != (last.Y + way.Y < WallRow);
        const bool isBedAhead = isBed && way == step && !IsBehindHouse(CellsAt(last + way));
        const double most = usual + (isBedAhead ? std::max(PastATree, mostDetour) : mostDetour);
        return !crossesWall && (isBedAhead || !LeavesPath(last, way)) && detourOf(way) <= most && MoveTo(last + way);
    };
    std::ranges::stable_sort(ways, {}, [&](Cell way) {
        const int turn = -(way.X * step.X + way.Y * step.Y);
        return std::pair(turn, detourOf(way));
    });
    return std::ranges::any_of(ways, fits);
}

bool PlaceFinder::IsBehindHouse(const CellSet& cells) const {
    return std::ranges::any_of(WhatHides(park, cells), [](const auto& other) { return NeedsPath(*other); });
}

bool PlaceFinder::IsAlikeAt(Cell cell) const {
    const int card = Need(thing.GetModule<ParkObjectDataProvider>()).CardId();
    return std::ranges::any_of(park.EntityManager->GetNonGroundEntitiesAt(cell, true), [&](const auto& other) {
        const auto* data = other->template GetModule<ParkObjectDataProvider>();
        return other.get() != &thing && data && data->CardId() == card;
    });
}

// What stands at a path goes on along it, not across.
bool PlaceFinder::LeavesPath(Cell last, Cell way) const {
    const CellSet next = CellsAt(last + way);
    const Rectangle2D from = CellsAt(last).Bounds();
    const CellSet both(from.Merged(next.Bounds()));
    const bool crossesPath =
        std::ranges::any_of(both, [&](Cell cell) { return park.Paths->IsBlocked(cell) && !from.Contains(cell); });
    const bool belongsThere =
        NeedsPath(thing) ? outlook->IsBesidePath(CellsAt(last)) : outlook->FacesPath(CellsAt(last));
    return crossesPath || (belongsThere && !outlook->FacesPath(next));
}

}  // namespace Verantis::Pavilo
