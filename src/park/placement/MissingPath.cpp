/*
 * Finds things in the player's own park that visitors want to see but that no path comes near, and
 * leads the player to a path there. FindWay plans the pieces and settles what stands between the
 * player and laying them: nothing, an obstacle, or too few pieces. OfferFor turns that answer into
 * a text and an action, and BannerOf wraps both in a banner. Accepting leads to BeginPath, to
 * MoveAside or to a purchase, and the latter two come back to BeginPath later. Each step plans
 * afresh, as the park may have changed in between. The counter latestOffer ties the banners
 * together: a newer offer makes the older ones count as over.
 */
#include "park/placement/MissingPath.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "cards/CardImage.h"
#include "cards/CardPayments.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/placement/MoveEntityInputMode.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlacementInputMode.h"
#include "park/placement/PathPlan.h"
#include "park/view/InputManager.h"
#include "store/IPaymentManager.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/StandardPopup.h"
#include "ui/popups/TapShield.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

// Nobody wants to see the office.
static bool IsForStaff(const GameEntity& entity) {
    // What is no building has no such module and so counts as not for staff.
    const auto* building = entity.GetModule<BuildingDataProvider>();
    return building && Contains({BuildingType::Administration, BuildingType::Breeding}, building->Type());
}

// Tanks stand in a house.
static bool IsVisited(const GameEntity& entity) {
    // An entity without cells of its own has no place that a path could lead to, so it is left out
    // here, before others plan a way to its cells.
    return NeedsPath(entity) && !IsForStaff(entity) && !entity.Spatial->OccupiedCells().Empty();
}

bool LacksPath(const GameEntity& entity) { return IsVisited(entity) && !IsNearPath(entity); }

// There is none yet, and one could be laid.
static bool CouldGetPath(const GameEntity& entity, const PathPlan& paths) {
    // LacksPath comes first, so the plan is asked just for things that need it.
    return LacksPath(entity) && paths.PiecesTo(entity.Spatial->OccupiedCells());
}

// The limit shrinks with each find, so later things must be strictly nearer, and of two equally
// near the first stays. With a limit of 20 and things at 12, 15 and 8, the first is taken, the
// second is skipped without asking the plan, and the third wins. Null if nothing lies below the
// limit.
static GameEntityPointer NearestUnreached(const IEntityManager::Entities& things, const PathPlan& paths, Cell from,
                                          double farthest) {
    GameEntityPointer nearest;
    for (const GameEntityPointer& entity : things) {
        const double distance = from.Distance(entity->Spatial->Anchor());
        if (distance >= farthest || !CouldGetPath(*entity, paths)) continue;
        nearest = entity;
        farthest = distance;
    }
    return nearest;
}

GameEntityPointer FindUnreached(const PathPlan& paths, Cell from, double farthest) {
    return NearestUnreached(Service<IInstanceManager>()->Own().EntityManager->GetEntities(), paths, from, farthest);
}

// Also across a strip of lawn that one piece would fill, though it may not lie on the raster.
static bool WasVisitedWithout(const CellSet& pieces, const GameEntity& entity) {
    // Looks for a cell that leads to the gate and is not one of the given pieces, in the bounds of
    // the entity widened by two cells more than a piece.
    PathNetwork& paths = *Service<IInstanceManager>()->Own().PathNetwork;
    const CellSet around(entity.Spatial->OccupiedCells().Bounds().WidenedBy(PathSize + 2));
    return std::ranges::any_of(around, [&](Cell cell) { return !pieces.Contains(cell) && paths.LeadsToGate(cell); });
}

// Needs the pieces to be laid already, since TouchesPath looks at the park as it is. Of several
// things reached at once it returns the first that ObjectsOn lists, which need not be the nearest.
// Null if the pieces reached nothing new.
GameEntityPointer FindReachedBy(const CellSet& pieces) {
    const auto around =
        ObjectsOn(Service<IInstanceManager>()->Own(), CellSet(pieces.Bounds().WidenedBy(PathSize)).Cells());
    // All three must hold: visitors care for it, a path touches it now, and no other path to the
    // gate was close enough before.
    const auto reached = std::ranges::find_if(around, [&pieces](const GameEntityPointer& entity) {
        return IsVisited(*entity) && TouchesPath(*entity) && !WasVisitedWithout(pieces, *entity);
    });
    return reached == around.end() ? nullptr : *reached;
}

// Stops at the first home that has an animal and could get a path, so one call starts at most one
// reminder. Empty homes are passed over. The plan is made once for all homes, as it looks at the
// whole park.
void RemindOfLonelyAnimals() {
    constexpr double AfterNews = 60;  // Seconds. Many visits are short.
    const Instance& park = Service<IInstanceManager>()->Own();
    const PathPlan paths(park);
    for (const GameEntityPointer& home : park.EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
        const auto* residents = home->GetModule<EnclosureContainerModule>();
        if (residents && residents->GetAnyAnimal() && CouldGetPath(*home, paths)) return RemindOfPath(home, AfterNews);
    }
}

// --- What it takes to lay one

namespace {

// Both the purchase and the last resort for a picture rest on this name, so it has to match a card
// that the manager knows.
CardPointer CheapestPath() { return Service<ICardManager>()->GetCardByName("ground_path_sand"); }

// Of one kind, as nobody likes patchwork, and best of that of the path which it continues. Null: none reaches so far.
CardPointer OwnedPath(const std::vector<Cell>& way) {
    // Expects at least one piece, because way.front() is read below; FindWay asks for a card just
    // when there are some.
    std::vector<CardPointer> cards = Service<ICardManager>()->GetUserCards();
    std::erase_if(cards, [&way](const CardPointer& card) {
        const bool isPath = card->Name.starts_with("ground_path") && !CardUtils::IsPathShovel(*card);
        // The count is compared with zero before the cast: a negative one would turn into a huge
        // unsigned number and seem to be enough for any way.
        return !isPath || card->Count() <= 0 || static_cast<size_t>(card->Count()) < way.size();
    });
    if (cards.empty()) return nullptr;
    const PathManager& paths = *Service<IInstanceManager>()->Own().Paths;
    const auto isContinued = [&](const CardPointer& card) {
        // Looks one piece further on each side of the first piece, so it is the front of the way
        // that has to border on the existing path for its kind to be recognised.
        return std::ranges::any_of(
            Directions, [&](Cell side) { return paths.GetPathCardId(way.front() + side * PathSize) == card->Id; });
    };
    const auto same = std::ranges::find_if(cards, isContinued);
    return same == cards.end() ? cards.front() : *same;
}

// What could stand elsewhere, and then the way would be much shorter, or possible at all. Null: there is no such thing.
// Nobody moves a whole grove for a shorter way, but a stall rather than to go round half of the zoo.
GameEntityPointer FindObstacle(const GameEntity& goal, size_t wayAround) {
    // A length of 0 means that there is no way around at all. Otherwise the detour must shrink by
    // at least three pieces: with 8 around, a way of 5 through the obstacle counts (5 + 3 = 8),
    // one of 6 does not. At 12 around, stalls may be moved too, and a way of 9 is short enough.
    constexpr size_t WorthMoving = 3;  // Pieces.
    constexpr size_t HalfTheZoo = 10;
    if (wayAround > 0 && wayAround <= WorthMoving) return nullptr;
    // When nothing else helps, up to twelve things may stand in the way; for a mere short cut,
    // two.
    const size_t most = wayAround > 0 ? 2 : 12;
    const Instance& park = Service<IInstanceManager>()->Own();
    const bool isFar = wayAround > HalfTheZoo;
    const auto isMoved = [isFar](const GameEntity& other) { return IsMovedEasily(other) || (isFar && IsStall(other)); };
    const std::vector<Cell> way = PathPlan(park, isMoved).WayTo(goal.Spatial->OccupiedCells());
    if (way.empty() || (wayAround > 0 && way.size() + WorthMoving > wayAround)) return nullptr;
    std::vector<Cell> cells;
    // The way lists pieces, but ObjectsOn wants the cells that each of them covers.
    for (const Cell piece : way) std::ranges::copy(PieceOfPath(piece), std::back_inserter(cells));
    const std::vector<GameEntityPointer> obstacles = ObjectsOn(park, cells);
    // Just the first is named, even if there are several. After it has been moved, BeginPath plans
    // again and comes upon the next.
    return obstacles.empty() || obstacles.size() > most ? nullptr : obstacles.front();
}

// The obstacle is judged by the length of the way, so the pieces come first. Path is set just when
// there are pieces and no obstacle; whoever finds it set can begin to lay at once.
WayThere FindWay(const GameEntity& goal, const PathPlan& paths) {
    WayThere way{.Pieces = paths.WayTo(goal.Spatial->OccupiedCells())};
    way.Obstacle = FindObstacle(goal, way.Pieces.size());
    if (!way.Pieces.empty() && !way.Obstacle) way.Path = OwnedPath(way.Pieces);
    return way;
}

}  // namespace

// Makes a new plan of the whole park on each call. Whoever has a plan at hand should use the
// overload above.
WayThere FindWay(const GameEntity& goal) { return FindWay(goal, PathPlan(Service<IInstanceManager>()->Own())); }

// --- What the player is offered

namespace {

// They are laid at once, unless the player has gone on meanwhile.
class BuyPathRequest : public BuyCardRequest {
public:
    // Counts packs, not pieces. The goal is kept until the answer comes, by which time it may be
    // disposed of.
    BuyPathRequest(const CardPointer& path, int packs, GameEntityPointer goal)
        : BuyCardRequest(path, packs), goal(std::move(goal)) {}

protected:
    // The base class deals with the response first, because BeginPath counts the cards that the
    // player owns. If they still don't suffice, it finds no Path and shows an offer again. With
    // something else in hand nothing happens; in another park or with a window open, a banner is
    // offered instead of a new input mode.
    void OnPerformPurchaseResult(BuyCardResponse response) override {
        BuyCardRequest::OnPerformPurchaseResult(response);
        auto& parks = *Service<IInstanceManager>();
        const bool isHere = parks.IsOwn() && !parks.Switching() && !Navigator::IsWindowOpen();
        if (goal->Disposed() || !Service<InputManager>()->IsDefaultInputMode()) return;
        isHere ? BeginPath(goal) : OfferPath(goal);
    }

private:
    const GameEntityPointer goal;
};

// Of who lives there, or of the object itself.
CardPointer PictureOf(const GameEntity& goal) {
    const auto* home = goal.GetModule<EnclosureContainerModule>();
    const ParkObjectDataProvider* resident = home ? home->GetAnyAnimal() : nullptr;
    if (!resident) resident = goal.GetModule<ParkObjectDataProvider>();
    // The result may be null if the provider has no card, which is why OfferToLay checks it before
    // it asks for a name.
    return resident ? resident->Card() : CheapestPath();
}

// Accept decides whether there is a button at all, and Price whether that button shows a price. An
// offer without Accept just tells something.
struct PathOffer {
    std::string Title = Loca::Get("placement_path_is_missing");
    std::string Content;
    CardPointer Shown;
    const char* Button = nullptr;
    std::optional<VOPrice> Price = {};
    std::function<void()> Accept = {};
};

// Knows nothing of the way: BeginPath looks for it when the player accepts. So this offer can also
// serve for a reminder that comes minutes later.
PathOffer OfferToLay(const GameEntityPointer& unreached) {
    const CardPointer goal = PictureOf(*unreached);
    return {.Content = Loca::Get("placement_path_brings_visitors", {{"thing", goal ? goal->Translation() : ""}}),
            .Shown = goal,
            .Button = "placement_lay_path",
            .Accept = [unreached] { BeginPath(unreached); }};
}

// The move takes the goal along and, once the obstacle stands elsewhere, goes on with the path to
// it.
void MoveAside(const GameEntityPointer& obstacle, const GameEntityPointer& goal) {
    MoveElsewhere(obstacle)->ThenPathTo(goal);
    Service<IMessageBus>()->Publish(ShieldTapsMessage(obstacle.get()));  // Another may have stood there just now.
}

// The order of the cases matters. An obstacle is dealt with before empty pieces, since a goal that
// can be reached only by moving something has no pieces either, and would otherwise be told that
// there is no room.
PathOffer OfferFor(const GameEntityPointer& unreached, const WayThere& way) {
    PathOffer offer = OfferToLay(unreached);
    if (way.Path) return offer;
    if (way.Obstacle) {
        const CardPointer card = Need(way.Obstacle->GetModule<ParkObjectDataProvider>()).Card();
        offer.Content = Loca::Get("placement_in_way_of_path", {{"thing", card ? card->Translation() : ""}});
        offer.Button = "placement_move_home";
        offer.Accept = [unreached, obstacle = way.Obstacle] {
            if (obstacle->Disposed()) return OfferPath(unreached);  // Stored away meanwhile.
            MoveAside(obstacle, unreached);
        };
        return offer;
    }
    if (way.Pieces.empty()) return {.Content = Loca::Get("placement_no_room_for_path"), .Shown = offer.Shown};
    const CardPointer path = CheapestPath();
    // Just the stock of this one card counts, not what the player has of other kinds. For 9 pieces
    // with 2 in stock and packs of 5, 7 are missing, and (7 + 4) / 5 gives 2 packs.
    const int missing = static_cast<int>(way.Pieces.size()) - path->Count();
    // At least 1, so that a card without a stack size can't lead to a division by zero.
    const int pack = std::max(1, path->StackSize);
    const int packs = (missing + pack - 1) / pack;
    offer.Title = Loca::Get("placement_pieces_are_missing", {{"path", path->Translation()}, {"count", missing}});
    offer.Button = "placement_buy_path";
    offer.Price = path->Price.Times(packs);
    offer.Accept = [=] {
        Service<IPaymentManager>()->ExecuteRequest(std::make_shared<BuyPathRequest>(path, packs, unreached));
    };
    return offer;
}

}  // namespace

// Has to be raised before BannerOf is called, because each banner keeps the number it was made
// with and is over as soon as the two differ.
static int latestOffer = 0;  // Who has placed several is asked once.

static ShowPopupMessage BannerOf(const PathOffer& offer, const GameEntityPointer& unreached) {
    // What is in the player's hand may be put back.
    const auto isOver = [unreached, number = latestOffer] {
        // While something is in the player's hand, a path that has come near doesn't end the
        // banner yet.
        return number != latestOffer || unreached->Disposed() ||
               (Service<InputManager>()->IsDefaultInputMode() && !LacksPath(*unreached));
    };
    const auto data = std::make_shared<INotificationData>(PopupData{.Title = offer.Title,
                                                                    .Content = offer.Content,
                                                                    .Picture = CardImage::Of(offer.Shown),
                                                                    .IsOver = isOver,
                                                                    .NeedsHands = true,
                                                                    .ClosesAfter = 15});
    NotificationButtons buttons = NoButtons;
    // Takes whatever the button hands over and ignores it, so the same action fits both kinds of
    // button.
    const auto accept = [unreached, accept = offer.Accept](auto&&...) {
        if (!unreached->Disposed()) accept();  // It may be stored away while the banner is open.
    };
    if (offer.Price) {
        buttons = {{std::make_shared<PriceNotificationButton>(*offer.Price, offer.Button, accept)}};
    } else if (offer.Accept) {
        buttons = {{TextButton(offer.Button, accept)}};
    }
    return Popup<BannerNotification>(unreached.get(), data, buttons);
}

// Stalls and bins do well without one: there it is enough to have said it once.
void RemindOfPath(const GameEntityPointer& unreached, double seconds) {
    if (!unreached->HasModule<EnclosureContainerModule>()) return;
    // The banner is made now and published later. It carries the present number, so an offer made
    // in the meantime lets the reminder count as over.
    const auto remind = [reminder = BannerOf(OfferToLay(unreached), unreached)] {
        Service<IMessageBus>()->Publish(reminder);
    };
    Application::Current().Tasks.Start(unreached.get(), RunAfter(RealSeconds(seconds), remind));
}

void OfferPath(const GameEntityPointer& unreached) { OfferPath(unreached, FindWay(*unreached)); }

void OfferPath(const GameEntityPointer& unreached, const WayThere& way) {
    constexpr double AfterPraise = 1.5;  // Seconds, for what has been placed.
    ++latestOffer;
    const PathOffer offer = OfferFor(unreached, way);
    ShowPopupMessage banner = BannerOf(offer, unreached);
    banner.SetDelay(AfterPraise);
    INotificationData& data = *banner.Config.Data;
    if (offer.Accept) {  // Whoever ignores it hears of it once more.
        // An offer that has been replaced, or whose goal has its path by then, brings no reminder.
        // Without Accept there is none either, as the player could do nothing.
        data.OnClose = [unreached, isOver = data.IsOver](INotification&) {
            if (!isOver()) RemindOfPath(unreached);
        };
    }
    Service<IMessageBus>()->Publish(banner);
}

// Looks at enclosures alone and sets no limit to the distance. The same plan serves for the search
// and for the way.
void OfferPathToNextHome(Cell from) {
    const Instance& park = Service<IInstanceManager>()->Own();
    const IEntityManager::Entities homes = park.EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
    const PathPlan paths(park);
    const GameEntityPointer next = NearestUnreached(homes, paths, from, std::numeric_limits<double>::max());
    if (next) OfferPath(next, FindWay(*next, paths));
}

// Plans anew, whatever an earlier banner said. While clearing, the next obstacle is taken in hand
// at once; otherwise it is offered for moving like any other hindrance. This answer gets no
// OnClose, so ignoring it starts no reminder.
void BeginPath(const GameEntityPointer& unreached, bool isClearing) {
    const WayThere way = FindWay(*unreached);
    if (isClearing && way.Obstacle) return MoveAside(way.Obstacle, unreached);
    if (way.Path) {
        const PathSoFar path{.Goal = unreached, .Way = way.Pieces};
        return Service<InputManager>()->StartInputMode(std::make_shared<PathPlacementInputMode>(way.Path, path));
    }
    ++latestOffer;
    const ShowPopupMessage answer = BannerOf(OfferFor(unreached, way), unreached);
    answer.Config.Data->NeedsHands = false;  // It comes at once.
    Service<IMessageBus>()->Publish(answer);
}

}  // namespace Verantis::Pavilo
