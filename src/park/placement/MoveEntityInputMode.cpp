/*
 * Lets the player carry an object of the park to another place, and asks the back end to confirm
 * it. Start remembers where it stood. Touches, arrows and flips then move it, and after each move
 * Renew checks the new place and redraws its cells. Confirm sends the object with all inside it to
 * the back end and waits; Commit then settles everything and goes on with a missing path or the
 * next object, while Rollback undoes the move. The flag started guards the time in between: before
 * Start and after Stop, touches and messages change nothing.
 */
#include "park/placement/MoveEntityInputMode.h"

#include <algorithm>

#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/Hosting.h"
#include "park/placement/HomeChoice.h"
#include "park/placement/MissingPath.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlacementInputMode.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlaceFinder.h"
#include "park/placement/PlacementMessages.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

MoveEntityInputMode::MoveEntityInputMode(GameEntityPointer entity, bool dragged)
    : entity(std::move(entity)), dragged(dragged) {
    SetState(GameEntityState::Placing);
    // Read from the member, since the parameter has been moved from. The enclosure is noted here,
    // before any move, for Rollback.
    if (auto* resident = this->entity->GetModule<IEnclosureObjectModule>())
        startEnclosure = resident->EnclosureEntity();
    // A baby may grow up in the player's hand.
    bus.Subscribe<EntitiesRemovedMessage>(this, [this](const EntitiesRemovedMessage& message) {
        // Once this mode has stopped, the manager may be running another one, and that must not be
        // cancelled for this entity's sake.
        if (started && Contains(message.Entities, this->entity)) {
            input.StopInputMode(InputModeStop::Cancel);
        }
    });
    // What was in the way may have gone.
    bus.Subscribe<GameTickMessage>(this, [this](const auto&) {
        if (started) Renew();
    });
    // SetDown reads this flag to decide whether the finger has hold of the object, and OnClicked
    // clears it.
    bus.Subscribe<EntitiesTappedMessage>(
        this, [this](const auto& message) { isTapped = Contains(message.Entities, this->entity); });
}

void MoveEntityInputMode::SetState(GameEntityState state) {
    entity->SetCurrentState(state);
    bus.Publish(EntityStateChangedMessage(this, entity));
}

// Hands out a reference, so the empty set is static and outlives the call.
const CellSet& MoveEntityInputMode::OccupiedCells() const {
    static const CellSet none;
    return entity->Disposed() ? none : entity->Spatial->OccupiedCells();
}

// --- Start

void MoveEntityInputMode::Start() {
    started = true;
    startCell = entity->Spatial->Anchor();
    startFlipped = entity->Spatial->Flipped();
    // Equal to the start, so that the object counts as not moved until a finger has carried it
    // off.
    takenFrom = startCell;
    ShowGrid();
}

// Renew comes first, because the reasons are read from what it finds.
void MoveEntityInputMode::PostStart() {
    Renew();
    ShowPlacementReasons(entity->Spatial->Anchor());
    ShowHosts();
}

// Keeps invalid and the drawn cells in step with where the object stands. MoveTo doesn't do this
// itself, so each caller has to renew afterwards.
void MoveEntityInputMode::Renew() {
    if (auto* animal = entity->GetModule<AnimalDataProvider>()) animal->PreviewGender();
    invalid = Need(entity->GetModule<IPlacableModule>()).GetInvalidCells();
    ShowCells(OccupiedCells().Cells(), CanConfirm(), entity.get());
}

void MoveEntityInputMode::ShowPlacementReasons(Cell over) {
    for (const NotPlacableReason* reason : invalid.Reasons) {
        // Reasons are told apart by their address, so they have to be the shared objects and not
        // copies. For an occupied place the text names what stands there instead of the general
        // reason.
        const bool isOccupied = reason == &NotPlacableReason::PlaceOccupied;
        SayWhyNot(isOccupied ? TextOfObstacles(invalid.Cells, entity.get()) : reason->Display, over);
    }
    // In these two cases the player also hears where the object could live, if its card knows any
    // homes.
    const bool isElsewhere = Contains(invalid.Reasons, &NotPlacableReason::WrongEnclosureType) ||
                             Contains(invalid.Reasons, &NotPlacableReason::NoEnclosure);
    const CardPointer card = isElsewhere ? Service<ICardManager>()->GetCard(SubjectCardId()) : nullptr;
    const std::string homes = card ? CardUtils::HomesText(*card) : "";
    if (!homes.empty()) SayWhyNot(homes, over);
}

void MoveEntityInputMode::ShowReason() { ShowPlacementReasons(entity->Spatial->Anchor()); }

void MoveEntityInputMode::ShowHosts() {
    if (!entity->HasModule<IEnclosureObjectModule>()) return;
    ShowEntityHighlightArrowsMessage message(this);
    // Relies on HomesAround to return just entities that host others, as the module is used
    // without a check. Good ones have room now, medium ones would take it but are full, and bad
    // ones suit its type but can't host it.
    for (const GameEntityPointer& home : HomesAround(*entity)) {
        auto& host = *home->GetModule<IHostsEntities>();
        if (host.CanHost(*entity)) {
            (host.HasActualSpaceFor(*entity) ? message.GoodEntities : message.MedEntities).push_back(home);
        } else if (host.CanHostType(*entity) && host.ShowRedArrowFor(*entity)) {
            message.BadEntities.push_back(home);
        }
    }
    bus.Publish(message);
}

// On success the finder has already moved the object, so the place is checked again and brought
// into view. On failure nothing is renewed.
bool MoveEntityInputMode::FindGround(Cell from, bool toGrow) {
    if (!PlaceFinder(*entity).FindGround(from, toGrow)) return false;
    Renew();
    KeepInView(entity->Spatial->Anchor());
    return true;
}

// --- The player's hand

void MoveEntityInputMode::MoveTo(Cell target) {
    // Keeps the whole shape inside the park, not just its anchor, by means of the bounds of its
    // local cells.
    entity->Spatial->MoveTo(InsideOfPark(target, entity->Spatial->LocalCells().Bounds()));
}

// Also of a cell that was touched before: an arrow may have moved the object since.
void MoveEntityInputMode::OnCurrentCellSet(Cell cell, bool /*changed*/) {
    if (!started) return;
    // With a hold the object follows the finger by the same steps: anchor (10, 10), held at (12,
    // 11), finger now at (13, 11) gives (11, 10). Without a hold it jumps to the cell itself.
    Cell target = referenceCell ? entity->Spatial->Anchor() + (cell - *referenceCell) : cell;
    // Moves along even when the park's edge keeps the object back, so it leaves the edge as soon
    // as the finger turns round.
    if (referenceCell) referenceCell = cell;
    // What brings its own paths keeps to their grid.
    const auto* definition = entity->GetModule<GameObjectDefinition>();
    if (definition && definition->IncludePaths) {
        // Counts from the finger's cell, not from the hold. Cells of the same grid square give the
        // same target, and the method ends just below.
        target = OnPathGrid(cell) + definition->IncludePaths->Offset;
    }
    if (target == entity->Spatial->Anchor()) return;
    MoveTo(target);
    Renew();
}

void MoveEntityInputMode::StepBy(Cell direction) {
    if (!started) return;
    // A whole piece at a time for what brings paths, or it would leave their grid.
    MoveTo(entity->Spatial->Anchor() + direction * (BringsPaths(*entity) ? PathSize : 1));
    Renew();
}

void MoveEntityInputMode::TakeHold(const std::vector<GameEntityPointer>& seen) { isHeld = Contains(seen, entity); }

// The first release ends a drag that was under way when the mode began. The hold is dropped before
// LetGo, so that IsHotZone then judges by the cells alone.
void MoveEntityInputMode::SetDown(bool down, Cell cell) {
    dragged = dragged && down;
    if (down) {
        // Without a reference, the next cell that is touched becomes the new place.
        referenceCell = isTapped || IsHotZone(cell) ? std::optional(cell) : std::nullopt;
        takenFrom = entity->Spatial->Anchor();
        return;
    }
    referenceCell = {};
    isHeld = false;
    LetGo(cell);
}

// Slips first: if that finds a valid place, there may be no reasons left to show.
void MoveEntityInputMode::LetGo(Cell cell) {
    SlipInside();
    ShowPlacementReasons(IsHotZone(cell) ? cell : entity->Spatial->Anchor());  // The park's edge may keep it back.
}

// A drag that begins right beside it takes hold of it. A tap there means that place.
void MoveEntityInputMode::OnClicked(Cell cell) {
    const Cell before = entity->Spatial->Anchor();
    // The flag is cleared in any case, as exchange runs first. The tap is ignored if it hit the
    // object, if the object has moved since the finger came down, or if the cell is already
    // covered.
    if (std::exchange(isTapped, false) || before != takenFrom || OccupiedCells().Contains(cell)) return;
    OnCurrentCellSet(cell, true);
    if (entity->Spatial->Anchor() != before) LetGo(cell);
}

// What lives in enclosures and was let go on a fence, or right beside it. Arrows may lead it across.
void MoveEntityInputMode::SlipInside() {
    const Cell from = entity->Spatial->Anchor();
    if (CanConfirm() || from == takenFrom || !entity->HasModule<IEnclosureObjectModule>()) return;
    const auto& rules = Need(entity->GetModule<IPlacableModule>());
    std::vector<Cell> places = BelowFinger(from).Cells();
    // Tries each place by the rules without moving the object there.
    std::erase_if(places, [&rules](Cell place) { return rules.AnyInvalidCellsAt(place); });
    const auto nearest =
        std::ranges::min_element(places, {}, [from](Cell place) { return from.DistanceSquared(place); });
    if (nearest == places.end()) return;
    MoveTo(*nearest);
    Renew();
}

bool MoveEntityInputMode::IsHotZone(Cell cell) const {
    return dragged || isHeld || OccupiedCells().Intersects(BelowFinger(cell));
}

void MoveEntityInputMode::Flip() {
    entity->Spatial->Flip();
    // Same anchor, but the flipped shape may stick out of the park, so it is pushed back inside.
    MoveTo(entity->Spatial->Anchor());
    Renew();
    ShowPlacementReasons(entity->Spatial->Anchor());
}

// --- The end

std::vector<ParkObjectDataProvider*> MoveEntityInputMode::GetDataProviders() const {
    std::vector<ParkObjectDataProvider*> providers;
    for (const GameEntityPointer& moving : WithAllInside(entity)) {
        // What has no provider is skipped; there would be nothing to commit for it.
        if (auto* provider = moving->GetModule<ParkObjectDataProvider>()) providers.push_back(provider);
    }
    return providers;
}

// Later the overlays may belong to what the player does next.
void MoveEntityInputMode::Stop() {
    // Confirm stops before the answer comes, and Settle stops once more after it. Just the first
    // call clears anything.
    if (std::exchange(started, false)) ClearOverlays();
}

// A place that isn't allowed means putting the object back, not an error. The providers are
// collected once, so that the number awaited, the places kept and the updates sent all agree.
void MoveEntityInputMode::Confirm() {
    if (!CanConfirm()) return Cancel();
    Need(entity->GetModule<IPlacableModule>()).SetEnclosure();
    const std::vector<ParkObjectDataProvider*> providers = GetDataProviders();
    WaitForServer(static_cast<int>(providers.size()));
    Stop();
    // Has to happen before the first CommitUpdate, because Rollback sends everything back to these
    // places.
    for (ParkObjectDataProvider* provider : providers) startPlaces.emplace_back(provider, provider->ConfirmedPlace());
    // Lives until the end of the method, so all updates fall within one batch.
    const OneBatchCall together(Service<ExecutionBatchManager>()->ImmediateBatch);
    for (ParkObjectDataProvider* provider : providers) provider->CommitUpdate(this);
}

// Nobody holds it any more: everything stands where the back end knows it.
void MoveEntityInputMode::Settle() {
    Stop();
    SetState(GameEntityState::Default);
    for (ParkObjectDataProvider* provider : GetDataProviders()) provider->StandWhereConfirmed();
}

// What has been placed gets its path before anybody moves in there. Whoever has done that is praised first.
void MoveEntityInputMode::GoOnWithItsPath() {
    if (InTutorial()) return;
    if (const auto* resident = entity->GetModule<IEnclosureObjectModule>()) {
        GameEntity* home = resident->EnclosureEntity();
        if (home && LacksPath(*home)) OfferPath(home->shared_from_this());
        return;
    }
    if (!LacksPath(*entity)) {
        // LacksPath is content with a path nearby, TouchesPath is not. Between the two lies an
        // enclosure that is seen across a strip of lawn.
        const bool hasLawnBetween = entity->HasModule<EnclosureContainerModule>() && !TouchesPath(*entity);
        if (hasLawnBetween) FloatUp("placement_seen_from_path", entity->Spatial->Anchor());
        return;
    }
    const WayThere way = FindWay(*entity);
    // Laying begins at once only if the player owns enough pieces and nothing speaks against going
    // on. Otherwise a banner explains what is needed.
    if (!way.Path || !MayFollowUp(*way.Path)) {
        const bool isOfferedNext = follower && way.Exists();  // When the hands are free.
        FloatUp(isOfferedNext ? "placement_path_follows" : "placement_no_path", entity->Spatial->Anchor());
        return OfferPath(entity, way);
    }
    RemindOfPath(entity);  // Whoever puts it back.
    const PathSoFar path{.Goal = entity, .Way = way.Pieces};
    const auto laying = std::make_shared<PathPlacementInputMode>(way.Path, path);
    // The follower is handed on and forgotten here. Otherwise Commit would place it as well, while
    // the path is still in hand.
    laying->Then(std::exchange(follower, nullptr), entity->Spatial->Anchor());
    input.StartInputMode(laying, entity->Spatial->Anchor());
    FloatUp("placement_path_is_missing", *laying->OccupiedCells().begin());
    bus.Publish(ShieldTapsMessage(this));
}

// The entity was in its way.
void MoveEntityInputMode::GoOnWithPathElsewhere() {
    if (!goalOfPath || goalOfPath->Disposed()) return;
    // Moving the obstacle may not have been enough. BeginPath then goes straight on to the next
    // one, or to the laying.
    if (!LacksPath(*goalOfPath)) return GreetVisitorsOf(*goalOfPath);
    MayGoOn() ? BeginPath(goalOfPath, true) : OfferPath(goalOfPath);
}

// Settles first, so that the checks for paths see the object where it finally stands. A follower
// is placed here only if the laying of a path hasn't taken it over.
void MoveEntityInputMode::Commit() {
    if (entity->Disposed()) return;
    Settle();
    const Cell cell = entity->Spatial->Anchor();
    GoOnWithPathElsewhere();
    GoOnWithItsPath();
    if (follower) PlaceFollower(OccupiedCells());
    bus.Publish(PlacementFinishedMessage(this, cell));
}

// A disposed entity can't be put back, so just the overlays go. Flip and move run only where
// something differs from the start.
void MoveEntityInputMode::Cancel() {
    if (entity->Disposed()) return Stop();
    if (entity->Spatial->Flipped() != startFlipped) entity->Spatial->Flip();
    if (entity->Spatial->Anchor() != startCell) entity->Spatial->MoveTo(startCell);
    Settle();
}

int MoveEntityInputMode::SubjectCardId() const {
    const auto* provider = entity->GetModule<ParkObjectDataProvider>();
    return provider ? provider->CardId() : 0;
}

void MoveEntityInputMode::Rollback() {
    // Confirm has already set the new enclosure, so the old one is restored before the object goes
    // back.
    if (auto* resident = entity->GetModule<IEnclosureObjectModule>())
        resident->SetEnclosureEntity(startEnclosure.Get());
    Cancel();
    // The back end may have moved some of them all the same: they follow the others back.
    const OneBatchCall together(Service<ExecutionBatchManager>()->ImmediateBatch);
    // Empty if nothing was ever confirmed. A provider may be gone by now, hence the check.
    for (const auto& [provider, place] : startPlaces) {
        if (provider) provider->ReturnTo(place);
    }
}

std::shared_ptr<MoveEntityInputMode> MoveElsewhere(const GameEntityPointer& entity, bool toGrow) {
    const Cell from = MiddleOf(*entity);
    Service<IMessageBus>()->Publish(FocusMessage(&*Service<InputManager>(), from));
    auto mode = std::make_shared<MoveEntityInputMode>(entity);
    // The mode has to start before ground is sought, since Start notes the place to which Cancel
    // returns. If no ground is found, the object stays where it is, but in the player's hand.
    Service<InputManager>()->StartInputMode(mode);
    mode->FindGround(from, toGrow);
    return mode;
}

}  // namespace Verantis::Pavilo
