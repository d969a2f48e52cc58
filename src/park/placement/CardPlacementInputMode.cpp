/*
 * Places a new object from a card, from the search for a first place to the server's answer.
 * MakePlacementMode chooses the mode for a card; this mode then looks for a place, and where there
 * is none it leads to land, to a full home or to the offer of an enclosure. Confirm sends the
 * object off and waits; Commit or Rollback follows and may start a new mode for the next copy.
 * What the copies of a row share travels in PreviousCopies, whose Last is empty for the first one.
 */
#include "park/placement/CardPlacementInputMode.h"

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "park/definitions/IFactoryManager.h"
#include "park/life/NpcDataProvider.h"
#include "park/model/CameraMessages.h"
#include "park/model/IEntityManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/placement/EnclosureExtensionPlacementInputMode.h"
#include "park/placement/HomeChoice.h"
#include "park/placement/MissingPath.h"
#include "park/placement/PathPlacementInputMode.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/ParkExpansions.h"
#include "tasks/tutorial/ITutorialManager.h"

namespace Verantis::Pavilo {

static GameEntityPointer NewEntity(const VOCard& card) {
    return Service<IFactoryManager>()->CreateNewEntityFromCard(card.Id, card.Type);
}

std::shared_ptr<PlacementMode> MakePlacementMode(const CardPointer& card, bool dragged) {
    if (card->Type == CardType::Npc) {  // Characters walk in by themselves.
        Service<NpcManager>()->Spawn(card);
        return nullptr;
    }
    // An out_of_range from making the entity or the mode ends here. It is logged with its reason,
    // then the common warning follows and the result is null, as for a card without a factory.
    try {
        if (card->Name.starts_with("ground_path")) {
            return std::make_shared<PathPlacementInputMode>(card, PathSoFar(), dragged);
        }
        // Both ends of the name have to fit: "enc_x_attachment" extends an enclosure, while a name
        // that merely starts with "enc" goes on to the factories.
        if (card->Name.starts_with("enc") && card->Name.ends_with("attachment")) {
            return std::make_shared<EnclosureExtensionPlacementInputMode>(card, dragged);
        }
        if (const GameEntityPointer entity = NewEntity(*card)) {
            return std::make_shared<CardPlacementInputMode>(card, entity, dragged);
        }
    } catch (const std::out_of_range& missing) {
        Logger::Log("[Placement]" + std::string(missing.what()), LogLevel::Warning);
    }
    Logger::Log("[Placement]The card " + card->Name + " places nothing", LogLevel::Warning);
    return nullptr;
}

CardPlacementInputMode::CardPlacementInputMode(CardPointer card, GameEntityPointer entity, bool dragged,
                                               PreviousCopies previous)
    : MoveEntityInputMode(std::move(entity), dragged), card(std::move(card)), previous(previous) {
    // Once the park has grown under the object, ShowReason goes back to the usual reasons. The
    // member is named through this, as the parameter of the same name has been moved from.
    bus.Subscribe<ParkResizeMessage>(this, [this](const auto&) {
        if (needsLand && FindGround(this->entity->Spatial->Anchor())) needsLand = nullptr;
    });
}

// --- Where it appears

// What is wrong with the place where it comes up isn't said: it doesn't stay there.
void CardPlacementInputMode::PostStart() {
    ShowHosts();
    const bool isFound = FindPlace();
    Renew();
    if (!isFound) return AskForPlace();
    // An object in the hand stays under the finger: the view doesn't move and no offers come up.
    if (IsDragged()) return;
    KeepInView(MiddleOf(*entity));
    if (InTutorial()) return;
    LackingHome().OfferRoomWithItsKind();
    // It has a place but no path. A copy in a row then gives up quietly, while the first one is
    // led to land; if there is no sign, it stays where it was found.
    if (!LacksPath(*entity) || FindWay(*entity).Exists()) return;
    if (previous.Last) return input.StopInputMode(InputModeStop::Cancel);
    LeadToLand("placement_needs_land_for_path");
}

bool CardPlacementInputMode::FindPlace() {
    PlaceFinder finder(*entity);
    // Comes before the question of dragging: a copy in a row is searched for from the places of
    // those before it.
    if (previous.Last) return finder.FindNext(previous);
    return IsDragged() ? finder.FindInHand() : finder.FindFirst();
}

void CardPlacementInputMode::AskForPlace() {
    if (previous.Last) return input.StopInputMode(InputModeStop::Cancel);  // Nobody has asked for it.
    const bool livesInside = entity->HasModule<IEnclosureObjectModule>();
    if (IsDragged()) {
        // Kept until SetDown hears that the finger is lifted.
        offersEnclosure = livesInside;
        // Reasons are compared by address, so this has to be the shared constant and not a copy.
        if (Contains(invalid.Reasons, &NotPlacableReason::NoMatchingEnclosure)) {
            SayWhyNot(NotPlacableReason::NoMatchingEnclosure.Display, entity->Spatial->Anchor());
        }
        return;
    }
    if (livesInside) {
        // A home that is full is shown first; a new enclosure is offered when there is no such
        // home.
        if (!ShowFullHome()) LackingHome().OfferEnclosure();  // It says why, too.
    } else if (!LeadToLand("placement_needs_land")) {
        FloatUp("placement_zoo_is_full", entity->Spatial->Anchor());
    }
}

MissingHome CardPlacementInputMode::LackingHome() { return {*entity, card, !previous.Last}; }

// It waits beside a sign there, until the park is larger. False: all land is the player's.
bool CardPlacementInputMode::LeadToLand(const char* why) {
    const auto* signs = Application::Current().Scene.FindComponent<ParkExpansions>();
    const std::optional<Cell> sign = signs ? signs->NearestTo(entity->Spatial->Anchor()) : std::nullopt;
    if (!sign) return false;
    // Just the pointer is kept, so the text has to outlive the mode, as the literals passed here
    // do. It is set before ShowReason below, which reads it.
    needsLand = why;
    MoveTo(*sign);
    Renew();
    bus.Publish(GlideMessage(this, *sign));
    ShowReason();
    return true;
}

void CardPlacementInputMode::ShowReason() {
    needsLand ? SayWhyNot(needsLand, entity->Spatial->Anchor()) : MoveEntityInputMode::ShowReason();
}

void CardPlacementInputMode::ShowIn(const GameEntity& home) {
    MoveTo(MiddleOf(home));
    Renew();
    KeepInView(MiddleOf(*entity));
}

// What serves animals says there why it finds no place: there is one already, or too little room, which can be mended.
bool CardPlacementInputMode::ShowFullHome() {
    // Animals skip the search for a full home, so AskForPlace goes on to offer them an enclosure.
    if (entity->HasModule<AnimalDataProvider>()) return false;
    // The home of its pair goes before any other of the right kind.
    if (const GameEntity* pair = HomeOfPair(*entity)) {
        ShowIn(*pair);
        FloatUp("placement_home_of_pair_is_full", entity->Spatial->Anchor());
        LackingHome().OfferRoomIn(*pair);
        return true;
    }
    const GameEntity* home = HomeOfRightKind(*entity);
    if (!home) return false;
    ShowIn(*home);
    if (LacksOnlyRoom(*home, *entity)) {
        SayWhyNot(NotPlacableReason::NotEnoughPlace.Display, entity->Spatial->Anchor());
        LackingHome().OfferRoomIn(*home);
    } else {
        ShowReason();
    }
    return true;
}

// A question would take the animal out of the player's hand: it comes when the finger is lifted.
void CardPlacementInputMode::SetDown(bool down, Cell cell) {
    MoveEntityInputMode::SetDown(down, cell);
    // The exchange clears the wish, so one drag asks at most once.
    if (!down && std::exchange(offersEnclosure, false)) LackingHome().OfferEnclosure();
}

void CardPlacementInputMode::Flip() {
    MoveEntityInputMode::Flip();
    // Stays true even if a second flip turns it back: it says that the player has turned it, not
    // how it stands.
    previous.IsTurned = true;
}

// --- The end

void CardPlacementInputMode::Confirm() {
    if (!CanConfirm()) return Cancel();
    // Noted before the object is sent off, because its anchor may be another one when the answer
    // comes. The next copy goes by this place, the closing message by the later one.
    tickedAt = entity->Spatial->Anchor();
    Need(entity->GetModule<IPlacableModule>()).SetEnclosure();
    // The waiting is set up before the request goes out, so that the answer finds it.
    WaitForServer(1);
    Stop();
    Need(entity->GetModule<ParkObjectDataProvider>()).CommitEntityCreation(this);
}

void CardPlacementInputMode::Commit() {
    if (entity->Disposed()) return;
    SetState(GameEntityState::Default);
    const Cell cell = entity->Spatial->Anchor();
    GoOnWithItsPath();
    if (follower) {
        PlaceFollower(OccupiedCells());
    } else if (!InTutorial()) {  // It leads to something else: the next copy would be taken away.
        // Hands on this place and the one before: after ticks at A and then B, the third copy gets
        // B and A.
        PlaceNext({tickedAt, previous.Last, previous.IsTurned}, entity->Spatial->Flipped());
    }
    bus.Publish(PlacementFinishedMessage(this, cell));
}

void CardPlacementInputMode::Cancel() {
    Stop();
    if (!entity->Disposed()) entity->EntityManager().RemoveEntity(entity);
}

// A row would have a gap: its next copy comes up there once more.
void CardPlacementInputMode::Rollback() {
    if (entity->Disposed()) return;
    // Read before Cancel, which takes the entity out of the park.
    const bool flipped = entity->Spatial->Flipped();
    Cancel();
    // Within a row the old places are passed on unchanged, so the search starts as it did for the
    // copy that failed. The first of a row has none and gives its own place as the last.
    PlaceNext(previous.Last ? previous : PreviousCopies{.Last = tickedAt, .IsTurned = previous.IsTurned}, flipped);
}

void CardPlacementInputMode::PlaceNext(const PreviousCopies& copies, bool flipped) {
    if (!MayFollowUp(*card)) return;
    const GameEntityPointer copy = NewEntity(*card);
    if (!copy) return;
    // Turned directly and not through the mode's Flip, which would mark it as turned by the
    // player.
    if (flipped) copy->Spatial->Flip();
    const auto mode = std::make_shared<CardPlacementInputMode>(card, copy, false, copies);
    mode->Then(follower);
    // The footprint of the new copy is laid where the last one was ticked, for the next mode to
    // start from.
    GoOnWith(mode, copy->Spatial->LocalCells().Translated(tickedAt));
}

}  // namespace Verantis::Pavilo
