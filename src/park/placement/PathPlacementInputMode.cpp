#include "park/placement/PathPlacementInputMode.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "park/life/TrashManager.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/Placable.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/effects/FloatingTexts.h"

namespace Verantis::Pavilo {

namespace {

constexpr int BlockSize = 2;
constexpr int LastRow = 91;  // The entrance keeps its own ground.

bool TakesPathsAway(const VOCard& card) { return LowerCase(card.Name).ends_with("none"); }

}  // namespace

PathPlacementInputMode::PathPlacementInputMode(CardPointer card, std::optional<Cell> last, std::optional<Cell> before,
                                               bool replaces)
    : card(std::move(card)),
      pathId(TakesPathsAway(*this->card) ? 0 : this->card->Id),
      last(last),
      before(before),
      replaces(replaces) {}

// --- The player's hand

void PathPlacementInputMode::SetStartPosition(Cell middleOfView) {
    if (last && before) {
        const Cell step = OnPathGrid(*last) - OnPathGrid(*before);
        if (std::abs(step.X) + std::abs(step.Y) == BlockSize) return GoOn(step);  // Corner to corner is no path.
    }
    const Cell from = last ? *last + Cell{BlockSize, 0} : middleOfView;
    ShowAt(from);
    const bool goesOn = last && IsWorthProposing();
    if (!goesOn && !FindPlace(from)) ShowAt(from);
    if (!last) KeepInView(*block.begin());
}

// Straight on, or round the corner when something is in the way.
void PathPlacementInputMode::GoOn(Cell step) {
    const Cell aside{-step.Y, step.X};
    for (const Cell way : {step, aside, Cell{-aside.X, -aside.Y}}) {
        ShowAt(*last + way);
        if (IsWorthProposing()) return;
    }
    constexpr int AroundTheCorner = 4;
    if (!FindPlace(*last, AroundTheCorner)) input.StopInputMode(InputModeStop::Cancel);  // It has arrived.
}

// Nobody wants to lose the square that a new path leads to.
bool PathPlacementInputMode::IsWorthProposing() const {
    return CanConfirm() && (pathId == 0 || pathBefore == 0 || replaces);
}

// The nearest end of a path.
bool PathPlacementInputMode::FindPlace(Cell from, int farthest) {
    std::vector<Cell> places;
    for (int x = from.X - farthest; x <= from.X + farthest; x += BlockSize) {
        for (int y = from.Y - farthest; y <= from.Y + farthest; y += BlockSize) places.push_back(OnPathGrid({x, y}));
    }
    std::ranges::stable_sort(places, {}, [from](Cell place) { return from.DistanceSquared(place); });
    const PathManager& paths = *OwnPark().Paths;
    return std::ranges::any_of(places, [&](Cell place) {
        TakeBack();  // It is no path yet.
        const CellSet around = CellSet(place.X, place.Y, BlockSize, BlockSize).BorderingCells();
        if (std::ranges::none_of(around, [&](Cell cell) { return paths.IsBlocked(cell); })) return false;
        ShowAt(place);
        return IsWorthProposing();
    });
}

void PathPlacementInputMode::OnCurrentCellSet(Cell cell, bool /*changed*/) {
    if (!block.Empty() && !block.Contains(cell)) ShowAt(cell);
}

void PathPlacementInputMode::StepBy(Cell direction) {
    if (!block.Empty()) ShowAt(*block.begin() + Cell{direction.X * BlockSize, direction.Y * BlockSize});
}

void PathPlacementInputMode::SetDown(bool down, Cell) {
    dragged = false;
    if (!down && !valid && !block.Empty()) ShowReason();
}

void PathPlacementInputMode::ShowReason() {
    const IEntityManager& entities = *OwnPark().EntityManager;
    const bool isLittered = std::ranges::any_of(block, [&](Cell cell) {
        return std::ranges::any_of(entities.GetNonGroundEntitiesAt(cell, true),
                                   [](const GameEntityPointer& entity) { return entity->HasModule<TrashModule>(); });
    });
    const std::string reason = valid        ? "placement_path_is_like_that"
                               : isLittered ? "placement_litter"
                                            : NotPlacableReason::PlaceOccupied.Display;
    bus.Publish(ShowScrollingMessageMessage(this, reason, Color{1, 1, 1, 1}, *block.begin()));
}

bool PathPlacementInputMode::IsHotZone(Cell cell) const { return dragged || IsNear(block, cell); }

void PathPlacementInputMode::ShowAt(Cell cell) {
    const Cell corner = OnPathGrid(InsideOfPark(cell, {}, BlockSize, BlockSize));
    TakeBack();
    block = CellSet(corner.X, corner.Y, BlockSize, BlockSize);
    valid = IsFree();
    Preview();
    ShowCells(block.Cells(), valid);
}

// Neither is anything there, nor has the back end been asked about another path at this very place.
bool PathPlacementInputMode::IsFree() const {
    const IEntityManager& entities = *OwnPark().EntityManager;
    const bool isAsked = std::ranges::any_of(input.Kept(), [this](const InputModePointer& mode) {
        const auto* other = dynamic_cast<const PathPlacementInputMode*>(mode.get());
        return other && other->block.Intersects(block);
    });
    return !isAsked && std::ranges::all_of(block, [&](Cell cell) {
        return cell.Y <= LastRow && entities.GetNonGroundEntitiesAt(cell, true).empty();
    });
}

// --- The path as it would be

void PathPlacementInputMode::Preview() {
    pathBefore = OwnPark().Paths->GetPathCardId(*block.begin());
    previewed = card->Count() > 0 && pathBefore != pathId;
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
    DrawNext();
}

void PathPlacementInputMode::Cancel() {
    TakeBack();
    ClearOverlays();
}

void PathPlacementInputMode::Rollback() {
    TakeBack();
    DrawNext();
}

void PathPlacementInputMode::DrawNext() {
    if (!MayFollowUp(*card)) return;
    const Cell corner = *block.begin();
    GoOnWith(std::make_shared<PathPlacementInputMode>(card, corner, last, pathBefore != 0), corner);
}

}  // namespace Verantis::Pavilo
