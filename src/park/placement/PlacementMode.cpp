/*
 * Carries a placement from the question to the back end to its outcome, and tells the park by
 * messages what to draw. Asking keeps the mode alive in the InputManager and counts the answers
 * down; the last one leads to Commit, or to Rollback if one of them was a refusal. The next card
 * in a row can then start a mode of its own, provided the player has empty hands and hasn't turned
 * to something else, which is judged partly by the view remembered at the question. Static helpers
 * find what is in the way and choose the text that says so.
 */
#include "park/placement/PlacementMode.h"

#include <algorithm>

#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "park/model/CameraMessages.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityModules.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/Hosting.h"
#include "park/objects/Placable.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlacementMessages.h"
#include "ui/popups/TapShield.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static std::optional<Vector3> MiddleOfView() {
    const Camera* camera = Camera::Watching(Layer::Park);
    if (!camera) return {};
    return camera->ScreenRay(camera->WorldToScreen(camera->ViewportToWorld({0.5F, 0.5F, 0}))).OnGround();
}

PlacementMode::PlacementMode() : bus(*Service<IMessageBus>()), input(*Service<InputManager>()) {
    // After a restart nobody answers any more.
    bus.Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) {
        if (waiting) StopWaiting();
    });
    bus.Subscribe<HighlightEntityMessage>(
        this, [this](const HighlightEntityMessage& message) { hasOpenedMenu = message.Entity != nullptr; });
    bus.Subscribe<MoveArrowClickedMessage>(this, [this](const MoveArrowClickedMessage& message) {
        // A step while waiting would move the object away from the cells that the back end was
        // asked about.
        if (!waiting) StepBy(message.Direction);
    });
}

// --- The back end

void PlacementMode::WaitForServer(int answers) {
    // Only the first question counts: a mode that asks again, or took the view over from the one
    // before it, keeps that view.
    if (!viewBefore) {
        viewBefore = MiddleOfView();
        askedAt = RealTime();
    }
    answersLeft = answers;
    refused = false;
    waiting = true;
    input.Keep(shared_from_this());
    bus.Publish(WaitingForServerConfirmationMessage(this, this));
}

void PlacementMode::StopWaiting() {
    // Releasing may drop the last owner, so this reference keeps the mode alive until the message
    // is out.
    const auto held = shared_from_this();
    waiting = false;
    input.Release(this);
    bus.Publish(ServerConfirmationReceivedMessage(this, this));
}

void PlacementMode::Answered(bool accepted) {
    // An answer that comes after a restart has ended the wait finds nothing to do.
    if (!waiting) return;
    // One refusal sticks: accepted, refused, accepted counts 3 down to 0 and ends in Rollback.
    refused = refused || !accepted;
    if (--answersLeft > 0) return;
    // StopWaiting holds the mode only for itself, and Commit or Rollback still needs it.
    const auto held = shared_from_this();
    StopWaiting();
    Logger::Log(refused ? "[Placement] ServerCanceled" : "[Placement] ServerConfirmed");
    if (!refused) return Commit();
    const CellSet cells = OccupiedCells();
    bus.Publish(
        ActionRefusedMessage(this, SubjectCardId(), cells.Empty() ? std::nullopt : std::optional(*cells.begin())));
    Rollback();
}

// The card in hand may come from an older catalogue, which nobody counts any more.
bool PlacementMode::CanFollowUp(const VOCard& card) const {
    const CardPointer counted = Service<ICardManager>()->GetCard(card.Id);
    return counted && counted->Count() > 0 && !IsUsedUp(*counted) && HandsAreFree();
}

bool PlacementMode::HandsAreFree() const {
    auto& parks = *Service<IInstanceManager>();
    return parks.IsOwn() && !parks.Switching() && input.IsDefaultInputMode();
}

void PlacementMode::GoOnFrom(const PlacementMode& before) {
    viewBefore = before.viewBefore;
    askedAt = before.askedAt;
}

// The answer may take seconds.
bool PlacementMode::HasGoneOn() const {
    constexpr float Aside = 8;  // Cells.
    const std::optional<Vector3> now = MiddleOfView();
    // KeepInView and GoOnWith move the view, too, so distance alone doesn't count: ViewHeldAt must
    // also be later than the question. If either middle is unknown, this is false.
    const bool looksElsewhere =
        input.ViewHeldAt > askedAt && now && viewBefore && (*now - *viewBefore).Length() > Aside;
    return hasOpenedMenu || looksElsewhere || Navigator::IsWindowOpen() || !Service<IInstanceManager>()->IsOwn();
}

// No farther than it must: the player may have looked at something else there. Below it are the buttons and the cards.
void PlacementMode::KeepInView(Cell found) {
    constexpr float BelowMenus = 0.25F;  // Of the screen. They are back when it stands.
    const Camera* camera = Camera::Watching(Layer::Park);
    if (!camera || camera->MarginAround(found.ToVector3()) >= BelowMenus) return;
    const Vector3 place = camera->WorldToViewport(found.ToVector3());
    // How far the place lies outside a middle field; inside it the way is zero. For a place at 0.9
    // and 0.5 it is 0.23 and 0, so the middle of the view goes to 0.73 and the place comes to
    // about 0.67, the edge of the field.
    const Vector3 way{place.x - std::clamp(place.x, 0.33F, 0.67F), place.y - std::clamp(place.y, 0.45F, 0.67F), 0};
    const Vector3 middle = camera->ViewportToWorld(Vector3{0.5F, 0.5F, place.z} + way);
    bus.Publish(GlideMessage(this, Cell::At(camera->ScreenRay(camera->WorldToScreen(middle)).OnGround())));
}

int PlacementMode::RoomAboveButtons() const {
    const Rectangle2D bounds = OccupiedCells().Bounds();
    return roomOfLast > 0 ? roomOfLast : bounds.Width + bounds.Height;
}

void PlacementMode::GoOnWith(const std::shared_ptr<PlacementMode>& next, const CellSet& last) {
    constexpr float Near = 20;  // Cells.
    // The last cells must not be empty, or value() throws.
    const Vector3 from = last.WorldCenter().value();
    const Camera* camera = Camera::Watching(Layer::Park);
    if (camera && camera->MarginAround(from) < 0) bus.Publish(FocusMessage(this, Cell::At(from)));
    next->roomOfLast = RoomAboveButtons();
    input.StartInputMode(next, Cell::At(from));
    const std::optional<Vector3> found = next->OccupiedCells().WorldCenter();
    // The start may have failed or led to another mode; the view then stays.
    if (input.GetCurrentInputMode() != next || !found) return;
    // The view moves by just as much as the new object lies from the old, which puts it at the
    // same spot on the screen. Beyond 20 cells it doesn't move.
    const Vector3 way = *found - from;
    if (way.Length() <= Near) bus.Publish(MoveViewMessage(this, way));
}

void PlacementMode::PlaceFollower(const CellSet& last) {
    // Callers must have set a follower, as it is dereferenced here.
    if (!MayFollowUp(*follower)) return;
    const std::shared_ptr<PlacementMode> mode = MakePlacementMode(follower, false);
    if (!mode) return;
    // The row moves up by one: the last follower becomes the next, at no fixed place and with none
    // after it.
    mode->Then(lastFollower);
    GoOnWith(mode, placeOfFollower ? CellSet(std::vector{*placeOfFollower}) : last);
    if (const auto place = mode->OccupiedCells().WorldCenter()) mode->KeepInView(Cell::At(*place));
    bus.Publish(ShieldTapsMessage(this));  // Nobody has seen yet who comes up there.
    bus.Publish(CardSelectedMessage(mode.get(), follower));
}

// --- What the player sees

void PlacementMode::GreetVisitorsOf(const GameEntity& reached) {
    const Cell over = reached.Spatial->Anchor();
    if (!HasGoneOn()) KeepInView(over);
    const auto* building = reached.GetModule<BuildingDataProvider>();
    const bool isSite = building && building->Data().UnderConstruction();
    FloatUp(isSite ? "placement_path_arrives_at_site" : "placement_path_arrives", over);
}

static bool LivesInside(const GameEntity* entity) { return entity && entity->HasModule<IEnclosureObjectModule>(); }

// Who lives in enclosures and houses only minds who is there, too. To all others the whole enclosure is in the way.
static std::vector<GameEntityPointer> ObstaclesAt(const std::vector<Cell>& cells, const GameEntity* subject) {
    std::vector<GameEntityPointer> obstacles = ObjectsOn(Service<IInstanceManager>()->Own(), cells);
    // Only those on the same side stay: who lives inside is hindered by others inside, not by the
    // enclosure. A null subject counts as outside.
    std::erase_if(obstacles, [subject](const GameEntityPointer& other) {
        return other.get() == subject || LivesInside(other.get()) != LivesInside(subject);
    });
    return obstacles;
}

// Squares have some, too.
static bool IsPath(Cell cell) { return Service<IInstanceManager>()->Own().PathNetwork->IsNode(cell); }

// Only a new path may take the place of another.
static std::vector<Cell> PathsAt(const std::vector<Cell>& cells, const GameEntity* subject) {
    CellSet pieces;
    for (const Cell cell : cells) {
        if (subject && !LivesInside(subject) && IsPath(cell)) pieces.Add(OnPathGrid(cell));
    }
    return pieces.Cells();
}

void PlacementMode::ShowCells(const std::vector<Cell>& cells, bool valid, const GameEntity* subject) {
    const std::vector<Cell> validCells = valid ? cells : std::vector<Cell>();
    const std::vector<Cell> invalidCells = valid ? std::vector<Cell>() : cells;
    if (invalidCells.empty()) {  // Or it is over.
        for (const auto& reason : std::exchange(reasons, {})) reason->Kill();
    }
    subject ? bus.Publish(ShowValidCellsMessage(this, validCells)) : ShowFlat(validCells);
    bus.Publish(ShowInvalidCellsMessage(this, invalidCells));
    std::vector<GameEntityPointer> inFront = WhatHides(OwnPark(), CellSet(validCells));
    std::erase_if(inFront, [subject](const GameEntityPointer& other) { return other.get() == subject; });
    bus.Publish(ShowObstaclesMessage(this, subject, ObstaclesAt(invalidCells, subject), PathsAt(invalidCells, subject),
                                     std::move(inFront)));
    bus.Publish(ShowMoveArrowsMessage(this, cells));
}

void PlacementMode::ShowFlat(const std::vector<Cell>& cells) {
    bus.Publish(ShowValidCellsMessage(this, cells, IsHidden(OwnPark(), CellSet(cells))));
}

void PlacementMode::ShowGrid() { bus.Publish(ShowGridMessage(this)); }

void PlacementMode::FloatUp(const std::string& text, Cell over) {
    const ShowScrollingMessageMessage message(this, text, Color{1, 1, 1, 1}, over);
    hint = message.State;
    if (Service<IInstanceManager>()->IsOwn()) bus.Publish(message);  // Else the answer has come during a visit.
}

void PlacementMode::SayWhyNot(const std::string& text, Cell over) {
    if (hint) hint->Kill();  // They would lie over each other.
    FloatUp(text, over);
    // The text moves from the hint to the reasons, so ShowCells ends it once no cell is invalid.
    // The hint is left null, and the next reason doesn't end this one.
    reasons.push_back(std::exchange(hint, nullptr));
}

static bool IsInHome(Cell cell, const GameEntity* except) {
    const auto here = Service<IInstanceManager>()->Own().EntityManager->GetNonGroundEntitiesAt(cell, true);
    return std::ranges::any_of(here, [except](const GameEntityPointer& entity) {
        return entity.get() != except && IsOfType(*entity, GameEntityType::Enclosures) &&
               entity->CurrentState() != GameEntityState::Placing;
    });
}

// To many a path or the floor of an enclosure looks like free ground, and the place of an animal that has strolled
// away.
const char* PlacementMode::TextOfObstacles(const std::vector<Cell>& cells, const GameEntity* subject) {
    if (LivesInside(subject)) {
        // With no obstacle all_of is true, so a place where nothing is found is put down to an
        // animal, too.
        const bool areAnimals = std::ranges::all_of(ObstaclesAt(cells, subject), [](const GameEntityPointer& other) {
            return other->HasModule<AnimalDataProvider>();
        });
        return areAnimals ? "placement_place_of_animal" : NotPlacableReason::PlaceOccupied.Display;
    }
    // All cells must be path for this text: with three of four on a path the next test decides
    // between the other two.
    if (std::ranges::all_of(cells, IsPath)) return "placement_not_on_path";
    const bool isInHome = std::ranges::all_of(cells, [subject](Cell cell) { return IsInHome(cell, subject); });
    return isInHome ? "placement_not_inside" : NotPlacableReason::PlaceOccupied.Display;
}

void PlacementMode::ClearOverlays() {
    // Empty and valid: the overlays of the cells get empty lists, and the floating reasons end.
    ShowCells({}, true);
    bus.Publish(ShowEntityHighlightArrowsMessage(this));
}

// --- The park

Instance& PlacementMode::OwnPark() { return Service<IInstanceManager>()->Own(); }

Cell PlacementMode::InsideOfPark(Cell anchor, const Rectangle2D& footprint) {
    // The footprint is relative to the anchor: in a park from 0 to 100, one from -2 to 3 lets the
    // anchor go from 2 to 97, so 99 becomes 97. If it is wider than the park, the lower bound
    // wins, as max comes last.
    const Rectangle2D park = OwnPark().Park->ParkData().Area();
    return {std::max(park.X - footprint.X, std::min(anchor.X, park.X2() - footprint.X2())),
            std::max(park.Y - footprint.Y, std::min(anchor.Y, park.Y2() - footprint.Y2()))};
}

CellSet PlacementMode::BelowFinger(Cell cell) { return CellSet(Rectangle2D{cell.X, cell.Y, 1, 1}.WidenedBy(2)); }

std::vector<GameEntityPointer> PlacementMode::WithAllInside(const GameEntityPointer& entity) {
    std::vector<GameEntityPointer> all{entity};
    // The list grows while it is read, so an index is used: iterators would be invalid once it
    // reallocates. What a container holds comes after it and is searched in turn. No entity may
    // hold itself, directly or through others, or this wouldn't end.
    for (size_t index = 0; index < all.size(); ++index) {
        for (const auto* container : all[index]->GetModules<IContainsEntities>()) {
            std::ranges::copy(container->ContainedEntities(), std::back_inserter(all));
        }
    }
    return all;
}

}  // namespace Verantis::Pavilo
