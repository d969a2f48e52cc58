/*
 * Lets the player add a piece of fixed size to an enclosure of the matching type. ShowAt is the
 * heart of it: it takes the piece off, puts it down at a cell, snaps it to an enclosure nearby or
 * shows a preview, and colours the cells. While attached, the piece really belongs to the
 * enclosure's cells, so the usual placement rules judge the enlarged whole. Therefore Detach has
 * to come before anything that measures enclosures. The searches try places through ShowAt and
 * stop at the first that can be confirmed; Confirm sends the extension, and Commit keeps the piece
 * while Rollback removes it.
 */
#include "park/placement/EnclosureExtensionPlacementInputMode.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "core/EnumerableExtensions.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/data/Text.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/KindFactories.h"
#include "park/placement/MoveEntityInputMode.h"
#include "park/placement/Outlook.h"
#include "park/placement/PlacementMessages.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Pavilo {

static EnclosureFactory& Factory() { return Need(Service<IFactoryManager>()->GetFactory<EnclosureFactory>()); }

// The template is looked up through this->card, as the parameter has been moved from by then.
EnclosureExtensionPlacementInputMode::EnclosureExtensionPlacementInputMode(CardPointer card, bool dragged)
    : card(std::move(card)),
      dragged(dragged),
      attachment(Existing(Factory().GetAttachmentTemplate(this->card->Id), "cardid", this->card->Id)) {}

// Enclosures with room get the good arrows, those that fit by type but can't grow the medium ones.
void EnclosureExtensionPlacementInputMode::Start() {
    ShowGrid();
    ShowEntityHighlightArrowsMessage arrows(this);
    for (const GameEntityPointer& home : Extendable()) {
        (HasRoom(*home) ? arrows.GoodEntities : arrows.MedEntities).push_back(home);
    }
    bus.Publish(arrows);
}

void EnclosureExtensionPlacementInputMode::SetStartPosition(Cell middleOfView) {
    // A dragged piece doesn't look for a home at the start: it stays under the finger.
    if (const GameEntityPointer home = dragged ? nullptr : HomeAt(middleOfView)) {
        // A piece that follows another just tries the free sides. The first one may also point out
        // what has to be moved, which would be a nuisance after each piece.
        if (isNext ? FindPlaceBeside(*home, middleOfView) : Enlarge(home, middleOfView)) return;
        // This home can't grow, but another one can: the piece is there now, and the text names
        // the home that was meant.
        if (FindPlace(middleOfView)) return Say("placement_extension_elsewhere", *home);
        return ShowWhyNot(*home, middleOfView);
    }
    ShowAt(middleOfView);
    // A growth text stands for room that is not for more animals, so such a place is left if a
    // better one turns up.
    const bool helps = CanConfirm() && growthText.empty();
    // The order matters: a dragged piece or a good place ends the search before it moves anything.
    if (dragged || helps || FindPlace(middleOfView) || ShowWhatToMove(middleOfView)) return;
    // The searches have moved or detached the piece, so it is put back where the player looks.
    ShowAt(middleOfView);
    FloatUp(Extendable().empty() ? "placement_extension" : "placement_extension_nowhere", middleOfView);
}

// Whoever looks at an enclosure, or lets go of the piece there, wants that to be larger. Null: there is none.
GameEntityPointer EnclosureExtensionPlacementInputMode::HomeAt(Cell cell) const {
    const auto enclosures = OwnPark().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
    const auto found = std::ranges::find_if(
        enclosures, [&](const auto& other) { return other->Spatial->Occupies(cell) && IsExtendable(*other); });
    return found == enclosures.end() ? nullptr : *found;
}

// Or shows what to move before. False: it can't be.
bool EnclosureExtensionPlacementInputMode::Enlarge(const GameEntityPointer& home, Cell from) {
    // Set before any place is tried, because SnapToEnclosure prefers this home where the piece
    // would fit several.
    lastOne = home;
    return FindPlaceBeside(*home, from) || ShowWhatToMove(*home, from);
}

// On the nearest side.
void EnclosureExtensionPlacementInputMode::ShowWhyNot(const GameEntity& home, Cell from) {
    // The places come sorted, so the front is the nearest or best seen one. There has to be at
    // least one.
    ShowAt(PlacesBeside(home, from).front());
    ShowReason();
}

std::vector<GameEntityPointer> EnclosureExtensionPlacementInputMode::Extendable() const {
    auto enclosures = OwnPark().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
    std::erase_if(enclosures, [this](const GameEntityPointer& other) { return !IsExtendable(*other); });
    return enclosures;
}

bool EnclosureExtensionPlacementInputMode::HasRoom(const GameEntity& home) const {
    // Measures the cells as they are now, so an attached piece would count as part of the home.
    // The preview is an entity of the park too and is therefore named.
    return !RoomToGrow(OwnPark(), home.Spatial->OccupiedCells(), preview.get()).empty();
}

// Beside the nearest enclosure that has room for it, but rather where more animals may live then.
bool EnclosureExtensionPlacementInputMode::FindPlace(Cell from) {
    // Otherwise the enclosure that has the piece would be measured, and its growth text read, as
    // if it were already larger.
    Detach();
    std::vector<GameEntityPointer> enclosures = Extendable();
    std::erase_if(enclosures, [this](const GameEntityPointer& other) { return !HasRoom(*other); });
    SortByRank(enclosures, [from](const GameEntityPointer& other) {
        const bool isForThings = !Need(other->GetModule<EnclosureContainerModule>()).GrowthText().empty();
        // False sorts before true, so the kind of room outweighs the distance: a home for more
        // animals at a squared distance of 100 comes before one for things at 4.
        return std::pair(isForThings, from.DistanceSquared(other->Spatial->Anchor()));
    });
    // Stops at the first success, with the piece left attached there.
    return std::ranges::any_of(enclosures, [&](const auto& other) { return FindPlaceBeside(*other, from); });
}

// Whether it would take all the room that a neighbour has left to grow.
static bool ClosesIn(Cell place, const std::vector<Cell>& roomOfNeighbour) {
    // A neighbour without room has nothing to lose, so it doesn't count. Both cells are corners of
    // squares, which overlap if they differ by less than a side in both directions: with a side of
    // 2, corners (4,4) and (5,3) overlap, (4,4) and (6,4) don't.
    return !roomOfNeighbour.empty() && std::ranges::all_of(roomOfNeighbour, [place](Cell other) {
        return std::max(std::abs(place.X - other.X), std::abs(place.Y - other.Y)) < PieceSize;
    });
}

// The nearest first, but rather one that is seen: each cell behind a tree or a house counts as one of way. And rather
// one that leaves the neighbours room.
std::vector<Cell> EnclosureExtensionPlacementInputMode::PlacesBeside(const GameEntity& other, Cell from) {
    constexpr double WayForNeighbours = 20;
    Detach();
    std::vector<std::vector<Cell>> rooms;
    for (const GameEntityPointer& home : OwnPark().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
        // Worked out once before the sorting, as it doesn't depend on the place that is ranked.
        if (home.get() != &other) rooms.push_back(RoomToGrow(OwnPark(), home->Spatial->OccupiedCells(), preview.get()));
    }
    std::vector<Cell> places = PlacesForPiece(other.Spatial->OccupiedCells());
    // The cell is meant for the middle of the piece, but places are named by their corner, so half
    // a side is taken off before distances are compared.
    const Cell corner = from - Cell{PieceSize / 2, PieceSize / 2};
    const auto isHidden = [](Cell cell) { return IsHidden(OwnPark(), CellSet(std::vector{cell})); };
    SortByRank(places, [&](Cell place) {
        const bool closesIn =
            std::ranges::any_of(rooms, [place](const std::vector<Cell>& room) { return ClosesIn(place, room); });
        // A lower sum is better. A place 3 away that shuts a neighbour in and has one hidden cell
        // costs 3 + 20 + 1 = 24, so a free and visible one 10 away is taken first.
        return corner.Distance(place) + (closesIn ? WayForNeighbours : 0) +
               static_cast<double>(std::ranges::count_if(PieceOfEnclosure(place), isHidden));
    });
    return places;
}

// On one side there may be only plants and the like, the fewer the better. False: there is none like that.
bool EnclosureExtensionPlacementInputMode::ShowWhatToMove(const GameEntity& other, Cell from) {
    std::vector<Cell> places = PlacesBeside(other, from);
    std::erase_if(places, [](Cell place) { return !HoldsOnlyPlants(OwnPark(), PieceOfEnclosure(place)); });
    if (places.empty()) return false;
    // Among places with equally few objects the first is taken, which is the best ranked one, as
    // the list is sorted.
    ShowAt(*std::ranges::min_element(
        places, {}, [](Cell place) { return ObjectsOn(OwnPark(), PieceOfEnclosure(place).Cells()).size(); }));
    std::vector<GameEntityPointer> obstacles = ObjectsOn(OwnPark(), piece.Cells());
    // The piece belongs to the enclosure by now, so that may be found on these cells as well; it
    // is not in its own way.
    std::erase(obstacles, enclosure);
    // Moving is offered for a single obstacle. With several, moving one wouldn't be enough, so the
    // reason is told instead.
    obstacles.size() == 1 ? OfferToMove(obstacles.front(), from) : ShowReason();
    return true;
}

// Of the nearest enclosure where that helps.
bool EnclosureExtensionPlacementInputMode::ShowWhatToMove(Cell from) {
    std::vector<GameEntityPointer> enclosures = Extendable();
    SortByRank(enclosures, [from](const auto& other) { return from.DistanceSquared(other->Spatial->Anchor()); });
    // Each home is searched from its own anchor and not from the view, so the side chosen is the
    // one nearest to the home's anchor.
    const bool isFound = std::ranges::any_of(
        enclosures, [&](const auto& other) { return ShowWhatToMove(*other, other->Spatial->Anchor()); });
    // The home may be out of sight, so the view follows the piece.
    if (isFound) bus.Publish(GlideMessage(this, *piece.begin()));
    return isFound;
}

// As what is in the way of a path. Then the piece comes up there.
void EnclosureExtensionPlacementInputMode::OfferToMove(const GameEntityPointer& obstacle, Cell home) {
    const CardPointer thing = Need(obstacle->GetModule<ParkObjectDataProvider>()).Card();
    // Captures copies and not the mode, which may have ended by the time the button is pressed.
    // The card and the follower go along, so that both come up again after the move.
    const auto move = [obstacle, home, piece = card, resident = follower](INotification&) {
        // The obstacle may have gone while the banner was open.
        if (!obstacle->Disposed()) MoveElsewhere(obstacle)->Then(piece, home, resident);
    };
    PopupData offer{.Title = card->Translation(),
                    .Content = Loca::Get("placement_in_way_of_path", {{"thing", thing ? thing->Translation() : ""}}),
                    .Picture = CardImage::Of(thing),
                    .ClosesAfter = 15};
    bus.Publish(Popup<BannerNotification>(this, std::make_shared<INotificationData>(std::move(offer)),
                                          {{TextButton("placement_move_home", move)}}));
}

// On the nearest side that is free.
bool EnclosureExtensionPlacementInputMode::FindPlaceBeside(const GameEntity& other, Cell from) {
    // Each place is tried for real: ShowAt attaches the piece and the rules judge the result. The
    // home is compared too, since the piece may snap to a neighbour instead. After a failure the
    // piece is left at the last place tried, so callers have to show it anew.
    const bool isFound = std::ranges::any_of(PlacesBeside(other, from), [&](Cell place) {
        ShowAt(place);
        return CanConfirm() && enclosure.get() == &other;
    });
    if (!isFound) return false;
    bus.Publish(GlideMessage(this, *piece.begin()));
    // Growth for more animals is what the player expects and goes unsaid here.
    if (!growthText.empty()) SayWhatItBrings();
    return true;
}

// --- The player's hand

void EnclosureExtensionPlacementInputMode::OnCurrentCellSet(Cell cell, bool /*changed*/) {
    // An empty piece means that nothing has been shown yet. Staying on the same cell does nothing,
    // which spares a new attachment.
    if (!piece.Empty() && aim != cell) Follow(cell);
}

void EnclosureExtensionPlacementInputMode::StepBy(Cell direction) {
    // An attached piece moves by its own length, a loose one by a single cell.
    const int step = enclosure ? PieceSize : 1;  // One cell would lead back to the same place.
    if (!piece.Empty()) Follow(*piece.begin() + direction * step);
}

// Between two homes nobody sees which of them grows.
void EnclosureExtensionPlacementInputMode::Follow(Cell cell) {
    // Read first, because ShowAt may replace it when the piece attaches.
    const GameEntityPointer before = lastOne.lock();
    ShowAt(cell);
    // Told when the home changes. Leaving a home and coming back to it stays silent.
    if (enclosure && enclosure != before) SayWhatItBrings();
}

void EnclosureExtensionPlacementInputMode::SayWhatItBrings() {
    growthText.empty() ? Say("placement_extension_for", *enclosure) : FloatUp(growthText, *piece.begin());
}

void EnclosureExtensionPlacementInputMode::SetDown(bool down, Cell cell) {
    // A piece that can be confirmed stays where it is; otherwise letting go over a home starts a
    // search around it.
    if (down || piece.Empty() || CanConfirm()) return;
    const GameEntityPointer home = HomeAt(cell);
    if (!home) return ShowReason();
    if (!Enlarge(home, cell)) ShowWhyNot(*home, cell);
}

void EnclosureExtensionPlacementInputMode::ShowReason() {
    const auto* rules = ModuleOf<IPlacableModule>(enclosure);
    // Without an enclosure there are no rules to ask, so the general text explains what the piece
    // is for.
    const char* why = rules ? TextOfObstacles(rules->GetInvalidCells().Cells, enclosure.get()) : "placement_extension";
    SayWhyNot(why, *piece.begin());
}

// Of a home, which has the name of who lives there.
void EnclosureExtensionPlacementInputMode::Say(const char* key, const GameEntity& home) {
    // A grown animal gives the home its name; an enclosure without one goes by its own card. If
    // neither has a card, the name is left empty.
    const auto* animal = Need(home.GetModule<EnclosureContainerModule>()).GetAnyGrownAnimal();
    const CardPointer who = animal ? animal->Card() : Need(home.GetModule<EnclosureDataProvider>()).Card();
    FloatUp(Loca::Get(key, {{"home", who ? who->Translation() : ""}}), *piece.begin());
}

// Cells that touch the piece or its enclosure count as well, not just those inside.
bool EnclosureExtensionPlacementInputMode::IsHotZone(Cell cell) const {
    if (piece.HasContactOrContains(cell)) return true;
    return enclosure && enclosure->Spatial->OccupiedCells().HasContactOrContains(cell);
}

void EnclosureExtensionPlacementInputMode::ShowAt(Cell cell) {
    // First of all, since the places to snap to are derived from the enclosures' cells without
    // this piece.
    Detach();
    aim = cell;
    // Pushed inside the park first, so a cell at the border still gives a whole piece.
    piece = PieceOfEnclosure(InsideOfPark(cell, {0, 0, PieceSize, PieceSize}));
    if (const GameEntityPointer found = SnapToEnclosure()) {
        AttachTo(found);
    } else {
        ShowPreview();
    }
    // Asked after attaching, because the rules look at the enclosure as it stands with the piece.
    ShowCells(piece.Cells(), CanConfirm(), enclosure ? enclosure.get() : preview.get());
    if (CanConfirm()) ShowFlat(piece.Cells());
}

bool EnclosureExtensionPlacementInputMode::CanConfirm() const {
    const auto* rules = ModuleOf<IPlacableModule>(enclosure);
    // One invalid cell anywhere in the enlarged enclosure is enough to forbid it, not just one
    // under the piece.
    return rules && rules->GetInvalidCells().Cells.empty();
}

// --- The enclosure that it belongs to

bool EnclosureExtensionPlacementInputMode::IsExtendable(const GameEntity& other) const {
    const auto* container = other.GetModule<EnclosureContainerModule>();
    // The types have to be equal, not merely overlap. An enclosure that is being placed is
    // refused, which also covers one that waits for the server after Confirm.
    return container && container->IsValidEnclosure() &&
           other.CurrentState() != GameEntityState::Placing &&  // It may be about to leave.
           Need(other.GetModule<EnclosureDataProvider>()).Template().EnclosureTypes == attachment->TypeFlags;
}

// The piece goes by itself to where its middle lies, if it fits an enclosure there.
GameEntityPointer EnclosureExtensionPlacementInputMode::SnapToEnclosure() {
    // Taken once before the loop, which changes the piece: later enclosures are still measured
    // against where the player put it.
    const Cell middle = *piece.begin() + Cell{PieceSize / 2, PieceSize / 2};
    const Rectangle2D park = OwnPark().Park->ParkData().Area();
    const auto isHere = [&](Cell place) {
        const Rectangle2D bounds = PieceOfEnclosure(place).Bounds();
        // The middle has to lie in the snapped square, so the piece jumps by about half its side
        // at most, and the square has to lie wholly in the park.
        return bounds.Contains(middle) && park.Contains(bounds);
    };
    GameEntityPointer found;
    for (const GameEntityPointer& other : OwnPark().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
        // The first enclosure that fits is kept unless the last one used fits too, which then
        // replaces it. So the piece doesn't hop between two homes that share a border.
        if (!IsExtendable(*other) || (found && other != lastOne.lock())) continue;
        const std::vector<Cell> places = PlacesForPiece(other->Spatial->OccupiedCells());
        const auto place = std::ranges::find_if(places, isHere);
        if (place == places.end()) continue;
        found = other;
        piece = PieceOfEnclosure(*place);
    }
    return found;
}

void EnclosureExtensionPlacementInputMode::AttachTo(const GameEntityPointer& found) {
    RemovePreview();
    enclosure = found;
    lastOne = found;
    growthText = Need(enclosure->GetModule<EnclosureContainerModule>()).GrowthText();  // Before it has the piece.
    ISpatialModule& spatial = *enclosure->Spatial;
    CellSet larger = spatial.LocalCells();
    attachedCells.Clear();
    // Remembered in the enclosure's own coordinates, the same as its cells, so that Detach can
    // take out exactly these.
    for (const Cell cell : piece) attachedCells.Add(spatial.ToLocal(cell));
    larger.Merge(attachedCells);
    spatial.Reset(spatial.X(), spatial.Y(), larger);
}

void EnclosureExtensionPlacementInputMode::Detach() {
    // Cleared at once, so a second call finds nothing to do. A disposed enclosure needs no repair.
    const GameEntityPointer attached = std::exchange(enclosure, nullptr);
    if (!attached || attached->Disposed()) return;
    ISpatialModule& spatial = *attached->Spatial;
    CellSet smaller = spatial.LocalCells();  // It may have got another piece meanwhile.
    for (const Cell cell : attachedCells) smaller.Remove(cell);
    spatial.Reset(spatial.X(), spatial.Y(), smaller);
}

void EnclosureExtensionPlacementInputMode::ShowPreview() {
    if (!preview) {
        // The second word of the card's name picks the look: "enc_forest_attachment" gives
        // "forest".
        const std::vector<std::string> words = Split(card->Name, '_');
        preview = Factory().GetPreviewEntity(words.size() > 1 ? words[1] : "");
        if (preview) OwnPark().EntityManager->AddEntity(preview);
    }
    // The same preview is moved along until the piece attaches. There may be none, and then just
    // the coloured cells show.
    if (preview) preview->Spatial->MoveTo(*piece.begin());
}

void EnclosureExtensionPlacementInputMode::RemovePreview() {
    // Cleared before the removal, so the member doesn't point to an entity that has left the park.
    const GameEntityPointer shown = std::exchange(preview, nullptr);
    if (shown && !shown->Disposed()) shown->EntityManager().RemoveEntity(shown);
}

// --- The end

void EnclosureExtensionPlacementInputMode::Confirm() {
    if (!CanConfirm()) return Cancel();
    // As with other placements, the waiting starts before the request goes out.
    WaitForServer(1);
    ClearOverlays();
    enclosure->SetCurrentState(GameEntityState::Placing);  // Nobody turns it around until the answer.
    auto& data = Need(enclosure->GetModule<EnclosureDataProvider>());
    data.CommitEnclosureExtension(attachment->Id, this);
    data.RaiseDust(piece);
}

void EnclosureExtensionPlacementInputMode::Commit() {
    // Has to come before the next piece is looked for, since IsExtendable refuses an enclosure
    // that is still being placed.
    if (!enclosure->Disposed()) enclosure->SetCurrentState(GameEntityState::Default);
    bus.Publish(PlacementFinishedMessage(this, *piece.begin()));
    // What was waiting for this piece goes first; otherwise another piece may follow. The cells
    // stay attached, as they now belong to the enclosure.
    follower ? PlaceFollower(piece) : PlaceNext();
}

void EnclosureExtensionPlacementInputMode::Cancel() {
    // Gives the enclosure its former shape back before the mode ends.
    Detach();
    RemovePreview();
    ClearOverlays();
}

void EnclosureExtensionPlacementInputMode::Rollback() {
    if (!enclosure->Disposed()) enclosure->SetCurrentState(GameEntityState::Default);
    // The server has refused, so the cells come off again before the next piece is tried near the
    // same spot.
    Detach();
    PlaceNext();
}

void EnclosureExtensionPlacementInputMode::PlaceNext() {
    if (!MayFollowUp(*card)) return;
    const auto mode = std::make_shared<EnclosureExtensionPlacementInputMode>(card);
    // Makes SetStartPosition of the new mode try free sides and not ask to move things.
    mode->isNext = true;
    // The follower is handed on, so it still gets its turn after the next piece.
    mode->Then(follower);
    GoOnWith(mode, piece);
}

}  // namespace Verantis::Pavilo
