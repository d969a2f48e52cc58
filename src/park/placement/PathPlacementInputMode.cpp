#include "park/placement/PathPlacementInputMode.h"

#include <algorithm>

#include "cards/CardUtils.h"
#include "engine/app/Application.h"
#include "park/life/TrashManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Placable.h"
#include "park/placement/MissingPath.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlacementMessages.h"

namespace Verantis::Pavilo {

PathPlacementInputMode::PathPlacementInputMode(CardPointer card, PathSoFar soFar, bool dragged)
    : card(std::move(card)),
      pathId(CardUtils::IsPathShovel(*this->card) ? 0 : this->card->Id),
      dragged(dragged),
      soFar(std::move(soFar)) {
    bus.Subscribe<EntitiesRemovedMessage>(this, [this](const EntitiesRemovedMessage& message) {
        // Not of the ground, which changes whenever a piece is shown.
        const bool isLitter = std::ranges::any_of(message.Entities, &GameEntity::HasModule<TrashModule>);
        if (isLitter) Application::Current().Tasks.Start(this, RunAfter(EndOfFrame(), [this] { Renew(); }));
    });
}

// The litter that was in the way may have gone.
void PathPlacementInputMode::Renew() {
    if (!valid && !block.Empty()) ShowAt(*block.begin());
}

// --- The player's hand

void PathPlacementInputMode::SetStartPosition(Cell middleOfView) {
    if (dragged) return ShowAt(middleOfView);
    if (GoOnTowardsGoal(soFar.Last.value_or(middleOfView))) return;
    if (const std::optional<Cell> step = Direction()) return GoOn(*step);
    const Cell from = soFar.Last ? *soFar.Last + Cell{PathSize, 0} : middleOfView;
    ShowAt(from);
    const bool goesOn = soFar.Last && IsWorthProposing();
    if (!goesOn && !FindPlace(from)) ShowAt(from);
    if (!soFar.Last) KeepInView(*block.begin());
}

// Of the path that is being replaced, of the last two pieces, or of the path that the first one has joined.
std::optional<Cell> PathPlacementInputMode::Direction() const {
    if (!soFar.Last) return {};
    const Cell last = OnPathGrid(*soFar.Last);
    const Cell step = last - OnPathGrid(soFar.Before.value_or(last));
    const bool isStep = std::abs(step.X) + std::abs(step.Y) == PathSize;  // Corner to corner is no path.
    if (isStep && IsReplacedAt(last + step)) return step;
    for (const Cell way : Directions) {
        if (IsReplacedAt(last + way * PathSize)) return way * PathSize;
    }
    if (isStep) return RoundBend(last, step);
    for (const Cell way : Directions) {
        const Cell ahead = way * PathSize;
        if (OwnPark().Paths->IsBlocked(pathId == 0 ? last + ahead : last - ahead)) return ahead;
    }
    return {};
}

// Who makes a path wider follows it where it turns across their way.
Cell PathPlacementInputMode::RoundBend(Cell last, Cell step) const {
    const auto isPath = [](Cell cell) { return OwnPark().Paths->IsBlocked(cell); };
    if (pathId == 0 || !isPath(last + step)) return step;
    for (const Cell aside : {step.Flipped(), step.Flipped() * -1}) {
        const Cell next = last + aside;
        if (isPath(last - aside) && !isPath(next) && IsFreeForPath(OwnPark(), PieceOfPath(next))) return aside;
    }
    return step;
}

bool PathPlacementInputMode::IsReplacedAt(Cell cell) const {
    return soFar.Replaces != 0 && OwnPark().Paths->GetPathCardId(cell) == soFar.Replaces;
}

// False: the player wants something else, or there is none.
bool PathPlacementInputMode::GoOnTowardsGoal(Cell from) {
    const bool goesOn = soFar.Last.has_value();
    if (pathId == 0 || (goesOn && !soFar.Goal)) return false;
    const bool isAgreed = goesOn && !soFar.Way.empty();
    const std::vector<Cell> way = soFar.Way.empty() || soFar.HasArrived ? FindWayToGoal(from) : soFar.Way;
    if (way.empty()) {
        if (goesOn) input.StopInputMode(InputModeStop::Cancel);  // It has arrived.
        return goesOn;
    }
    ShowWay(way);
    if (!isAgreed) KeepInView(*block.begin());
    return true;
}

// If the cards reach. Otherwise the player lays it piece by piece.
void PathPlacementInputMode::ShowWay(std::vector<Cell> way) {
    ShowAt(way.front());
    if (!CanConfirm() || way.size() > static_cast<size_t>(card->Count())) return;
    CellSet cells;
    for (const Cell piece : way) cells.Merge(PieceOfPath(piece));
    ShowFlat(cells.Cells());
    soFar.Way = std::move(way);
}

void PathPlacementInputMode::PostStart() {
    if (soFar.HasArrived && !CanConfirm()) input.StopInputMode(InputModeStop::Cancel);
}

// Until a path touches it.
std::vector<Cell> PathPlacementInputMode::FindWayToGoal(Cell from) {
    constexpr double Farthest = 30;  // Cells.
    const PathPlan plan(OwnPark());
    if (!soFar.Last) soFar.Goal = FindUnreached(plan, from, Farthest);
    return soFar.Goal ? plan.WayTo(soFar.Goal->Spatial->OccupiedCells()) : std::vector<Cell>();
}

// Straight on, until it has arrived, or an old path has been replaced to its end. What is in the way is shown: the
// player decides where to turn.
void PathPlacementInputMode::GoOn(Cell step) {
    ShowAt(*soFar.Last + step);
    if (IsAtEnd()) input.StopInputMode(InputModeStop::Cancel);
}

bool PathPlacementInputMode::IsAtEnd() const {
    if (pathId == 0) return pathBefore == 0;
    if (soFar.Replaces == 0) return pathBefore != 0;
    return pathBefore == pathId || (soFar.Before && pathBefore != soFar.Replaces);
}

// Nobody wants to lose the square that a new path leads to.
bool PathPlacementInputMode::IsWorthProposing() const {
    return CanConfirm() && (pathId == 0 || pathBefore == 0 || soFar.Replaces != 0);
}

// The nearest end of a path that the player can see.
bool PathPlacementInputMode::FindPlace(Cell from) {
    constexpr int Farthest = 30;
    constexpr double DetourToBeSeen = 8;
    constexpr double DetourToEnd = 8;
    const Instance& park = OwnPark();
    TakeBack();  // It is no path yet.
    const auto isPath = [&](Cell cell) {
        return pathId == 0 ? park.Paths->IsBlocked(cell) : park.PathNetwork->LeadsToGate(cell);
    };
    const auto followsEnd = [&](Cell place) {  // Straight on.
        return std::ranges::any_of(Directions, [&](Cell way) {
            const Cell end = place - way * PathSize;
            const Cell aside{way.Y * PathSize, way.X * PathSize};
            return isPath(end) && isPath(end - way * PathSize) && !isPath(end + aside) && !isPath(end - aside);
        });
    };
    std::vector<std::pair<double, Cell>> places;  // By their distance.
    for (int x = from.X - Farthest; x <= from.X + Farthest; x += PathSize) {
        for (int y = from.Y - Farthest; y <= from.Y + Farthest; y += PathSize) {
            const Cell place = OnPathGrid({x, y});
            const CellSet piece = PieceOfPath(place);
            if (std::ranges::none_of(piece.BorderingCells(), isPath)) continue;
            const double detour = (IsHidden(park, piece) ? DetourToBeSeen : 0) + (followsEnd(place) ? 0 : DetourToEnd);
            places.emplace_back(from.Distance(place) + detour, place);
        }
    }
    std::ranges::stable_sort(places, {}, &std::pair<double, Cell>::first);
    return std::ranges::any_of(places, [this](const auto& place) {
        ShowAt(place.second);
        return IsWorthProposing();
    });
}

void PathPlacementInputMode::OnCurrentCellSet(Cell cell, bool /*changed*/) {
    if (block.Empty() || block.Contains(cell)) return;
    soFar.Goal = nullptr;
    ShowAt(cell);
}

void PathPlacementInputMode::StepBy(Cell direction) {
    if (block.Empty()) return;
    soFar.Goal = nullptr;
    ShowAt(*block.begin() + direction * PathSize);
}

void PathPlacementInputMode::SetDown(bool down, Cell) {
    followsAnyDrag = false;
    if (!down && !CanConfirm() && !block.Empty()) ShowReason();
}

void PathPlacementInputMode::ShowReason() {
    const bool isLittered =
        std::ranges::any_of(ObjectsOn(OwnPark(), block.Cells()), &GameEntity::HasModule<TrashModule>);
    const bool isTooNarrow = std::ranges::any_of(block.Cells(), [](Cell cell) {
        return IsFreeForPath(OwnPark(), {cell.X, cell.Y, 1, 1});
    });
    const std::string reason = valid         ? "placement_path_is_like_that"
                               : isLittered  ? "placement_litter"
                               : isTooNarrow ? "placement_path_too_narrow"
                                             : NotPlacableReason::PlaceOccupied.Display;
    SayWhyNot(reason, *block.begin());
}

// Whoever has been offered a whole way may look where it leads.
bool PathPlacementInputMode::IsHotZone(Cell cell) const {
    return (followsAnyDrag && soFar.Way.empty()) || block.Intersects(BelowFinger(cell));
}

void PathPlacementInputMode::ShowAt(Cell cell) {
    const Cell corner = OnPathGrid(InsideOfPark(cell, {0, 0, PathSize, PathSize}));
    TakeBack();
    soFar.Way.clear();
    block = PieceOfPath(corner);
    valid = !IsAsked() && IsFreeForPath(OwnPark(), block);
    Preview();
    ShowCells(block.Cells(), CanConfirm());
}

// The back end, about another path at this very place: nobody knows yet what lies there.
bool PathPlacementInputMode::IsAsked() const {
    return std::ranges::any_of(input.Kept(), [this](const InputModePointer& mode) {
        const auto* other = dynamic_cast<const PathPlacementInputMode*>(mode.get());
        return other && other->block.Intersects(block);
    });
}

// --- The path as it would be

void PathPlacementInputMode::Preview() {
    pathBefore = OwnPark().Paths->GetPathCardId(*block.begin());
    previewed = !IsAsked() && card->Count() > 0 && pathBefore != pathId;
    if (previewed) OwnPark().Paths->SetPathPreview(block.Cells(), pathId, false);
}

void PathPlacementInputMode::TakeBack() {
    if (!std::exchange(previewed, false)) return;
    OwnPark().Paths->SetPathPreview(block.Cells(), pathBefore, true);
}

// --- The end

void PathPlacementInputMode::Confirm() {
    if (!CanConfirm()) return Cancel();
    WaitForServer(1);
    ClearOverlays();
    OwnPark().Paths->CommitPathNetworkChanges(block.Cells(), this);
}

void PathPlacementInputMode::Commit() {
    previewed = false;
    bus.Publish(PlacementFinishedMessage(this, *block.begin()));
    const GameEntityPointer goal = WhereItLeads();
    const bool arrives = goal && TouchesPath(*goal);
    const bool isLast = pathId == 0 || !GoesOn();  // What was taken away may have cut others off.
    if (arrives) GreetVisitorsOf(*goal);
    if (arrives || (isLast && !goal)) {
        OfferPathToNextHome(*block.begin());
    } else if (isLast) {
        OfferPath(goal);
    }
    DrawNext(arrives);
}

GameEntityPointer PathPlacementInputMode::WhereItLeads() const {
    if (soFar.Goal) return soFar.Goal->Disposed() ? nullptr : soFar.Goal;
    const bool isNew = pathId != 0 && pathBefore == 0;
    if (!isNew) return nullptr;
    CellSet end = block;
    if (soFar.Last) end.Merge(PieceOfPath(*soFar.Last));
    return FindReachedBy(end);
}

// Whoever wants no path may still want what comes after it.
void PathPlacementInputMode::Cancel() {
    TakeBack();
    ClearOverlays();
    if (!follower) return;
    const auto goOn = [held = shared_from_this(), this] { PlaceFollower(block); };
    Application::Current().Tasks.Start(&input, RunAfter(EndOfFrame(), goOn));
}

// The piece comes up there once more: the path would have a gap.
void PathPlacementInputMode::Rollback() {
    TakeBack();
    soFar.Way.clear();
    if (soFar.Goal || !GoesOn()) return DrawNext();
    const auto again = std::make_shared<PathPlacementInputMode>(card, soFar, true);
    again->Then(follower, placeOfFollower);
    GoOnWith(again, block);
}

// What the player has agreed to as a whole is laid to its end, whatever they look at meanwhile.
bool PathPlacementInputMode::GoesOn() const { return soFar.Way.empty() ? MayFollowUp(*card) : CanFollowUp(*card); }

void PathPlacementInputMode::DrawNext(bool hasArrived) {
    if (soFar.Goal && soFar.Goal->Disposed()) return;  // Stored away meanwhile.
    if (follower && (hasArrived || !GoesOn())) return PlaceFollower(block);
    if (!GoesOn()) return;
    const bool isAgreed = !soFar.Way.empty();
    if (isAgreed) soFar.Way.erase(soFar.Way.begin());
    const PathSoFar path{*block.begin(), soFar.Last, pathId == 0 ? 0 : pathBefore, soFar.Goal, soFar.Way, hasArrived};
    const auto next = std::make_shared<PathPlacementInputMode>(card, path);
    next->Then(follower, placeOfFollower);
    if (!isAgreed) return GoOnWith(next, block);
    next->GoOnFrom(*this);
    input.StartInputMode(next);
    if (next->CanConfirm()) input.StopInputMode(InputModeStop::Confirm);
}

}  // namespace Verantis::Pavilo
