#include "park/placement/MissingPath.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "cards/CardImage.h"
#include "cards/CardPayments.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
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

namespace Verantis::Pavilo {

static std::weak_ptr<GameEntity> awaitsPath;

// Nobody wants to see the office.
static bool IsForStaff(const GameEntity& entity) {
    const auto* building = entity.GetModule<BuildingDataProvider>();
    return building && Contains({BuildingType::Administration, BuildingType::Breeding}, building->Type());
}

// Tanks stand in a house.
static bool IsVisited(const GameEntity& entity) {
    return NeedsPath(entity) && !IsForStaff(entity) && !entity.Spatial->OccupiedCells().Empty();
}

bool LacksPath(const GameEntity& entity) {
    return IsVisited(entity) && !TouchesPath(entity) &&
           !PathPlan(Service<IInstanceManager>()->Own()).IsNearPath(entity.Spatial->OccupiedCells());
}

// There is none yet, and one could be laid.
static bool CouldGetPath(const GameEntity& entity, const PathPlan& paths) {
    const CellSet& cells = entity.Spatial->OccupiedCells();
    return IsVisited(entity) && !paths.IsNearPath(cells) && paths.PiecesTo(cells);
}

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
    PathNetwork& paths = *Service<IInstanceManager>()->Own().PathNetwork;
    const CellSet around(entity.Spatial->OccupiedCells().Bounds().WidenedBy(PathSize + 2));
    return std::ranges::any_of(around, [&](Cell cell) { return !pieces.Contains(cell) && paths.LeadsToGate(cell); });
}

GameEntityPointer FindReachedBy(const CellSet& pieces) {
    const auto around =
        ObjectsOn(Service<IInstanceManager>()->Own(), CellSet(pieces.Bounds().WidenedBy(PathSize)).Cells());
    const auto reached = std::ranges::find_if(around, [&pieces](const GameEntityPointer& entity) {
        return IsVisited(*entity) && TouchesPath(*entity) && !WasVisitedWithout(pieces, *entity);
    });
    return reached == around.end() ? nullptr : *reached;
}

void OfferPathToNextHome(Cell from) {
    const Instance& park = Service<IInstanceManager>()->Own();
    const IEntityManager::Entities homes = park.EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
    const GameEntityPointer next = NearestUnreached(homes, PathPlan(park), from, std::numeric_limits<double>::max());
    if (next) OfferPath(next);
}

void RemindOfLonelyAnimals() {
    const Instance& park = Service<IInstanceManager>()->Own();
    const PathPlan paths(park);
    for (const GameEntityPointer& home : park.EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
        const auto* residents = home->GetModule<EnclosureContainerModule>();
        if (residents && residents->GetAnyAnimal() && CouldGetPath(*home, paths)) return RemindOfPath(home);
    }
}

GameEntityPointer GoalOfPath() {
    const GameEntityPointer goal = awaitsPath.lock();
    return goal && !goal->Disposed() ? goal : nullptr;
}

void ForgetGoalOfPath() { awaitsPath.reset(); }

// --- What the player is offered

namespace {

CardPointer CheapestPath() { return Service<ICardManager>()->GetCardByName("ground_path_sand"); }

// Of one kind, as nobody likes patchwork, and best of that of the path which it continues. Null: none reaches so far.
CardPointer OwnedPath(const std::vector<Cell>& way) {
    std::vector<CardPointer> cards = Service<ICardManager>()->GetUserCards();
    std::erase_if(cards, [&way](const CardPointer& card) {
        const bool isPath = card->Name.starts_with("ground_path") && !CardUtils::IsPathShovel(*card);
        return !isPath || card->Count() <= 0 || static_cast<size_t>(card->Count()) < way.size();
    });
    if (cards.empty()) return nullptr;
    const PathManager& paths = *Service<IInstanceManager>()->Own().Paths;
    const auto isContinued = [&](const CardPointer& card) {
        return std::ranges::any_of(
            Directions, [&](Cell side) { return paths.GetPathCardId(way.front() + side * PathSize) == card->Id; });
    };
    const auto same = std::ranges::find_if(cards, isContinued);
    return same == cards.end() ? cards.front() : *same;
}

std::vector<Cell> WayTo(const GameEntity& goal) {
    return PathPlan(Service<IInstanceManager>()->Own()).WayTo(goal.Spatial->OccupiedCells());
}

bool IsMovedEasily(const GameEntity& entity) { return IsOfType(entity, GameEntityType::Decorations) || IsBin(entity); }

// What could stand elsewhere, and then the way would be much shorter, or possible at all. Null: there is no such thing.
// Nobody moves a whole grove for a shorter way.
GameEntityPointer FindObstacle(const GameEntity& goal, size_t wayAround) {
    constexpr size_t WorthMoving = 5;  // Pieces.
    const size_t most = wayAround > 0 ? 2 : 12;
    const Instance& park = Service<IInstanceManager>()->Own();
    const std::vector<Cell> way = PathPlan(park, IsMovedEasily).WayTo(goal.Spatial->OccupiedCells());
    if (way.empty() || (wayAround > 0 && way.size() + WorthMoving > wayAround)) return nullptr;
    std::vector<Cell> cells;
    for (const Cell piece : way) std::ranges::copy(PieceOfPath(piece), std::back_inserter(cells));
    const std::vector<GameEntityPointer> obstacles = ObjectsOn(park, cells);
    return obstacles.empty() || obstacles.size() > most ? nullptr : obstacles.front();
}

void LayPath(const GameEntityPointer& goal) {
    const std::vector<Cell> way = WayTo(*goal);
    const CardPointer path = way.empty() ? nullptr : OwnedPath(way);
    if (!path) return OfferPath(goal);  // All has been used since.
    Service<InputManager>()->StartInputMode(std::make_shared<PathPlacementInputMode>(path, PathSoFar{.Goal = goal}));
}

// They are laid at once, unless the player has gone on meanwhile.
class BuyPathRequest : public BuyCardRequest {
public:
    BuyPathRequest(const CardPointer& path, int packs, GameEntityPointer goal)
        : BuyCardRequest(path, packs), goal(std::move(goal)) {}

protected:
    void OnPerformPurchaseResult(BuyCardResponse response) override {
        BuyCardRequest::OnPerformPurchaseResult(response);
        if (!goal->Disposed() && Service<InputManager>()->IsDefaultInputMode()) LayPath(goal);
    }

private:
    const GameEntityPointer goal;
};

void MoveAside(const GameEntityPointer& obstacle, const GameEntityPointer& goal) {
    if (obstacle->Disposed()) return OfferPath(goal);  // Stored away meanwhile.
    awaitsPath = goal;
    MoveElsewhere(obstacle);
}

// Of who lives there, or of the object itself.
CardPointer PictureOf(const GameEntity& goal) {
    const auto* home = goal.GetModule<EnclosureContainerModule>();
    const ParkObjectDataProvider* resident = home ? home->GetAnyAnimal() : nullptr;
    if (!resident) resident = goal.GetModule<ParkObjectDataProvider>();
    return resident ? resident->Card() : CheapestPath();
}

struct PathOffer {
    std::string Title = Loca::Get("placement_path_is_missing");
    std::string Content;
    CardPointer Shown;
    const char* Button = nullptr;
    std::optional<VOPrice> Price = {};
    std::function<void()> Accept = {};
};

std::string WhyToReach(const CardPointer& goal) {
    return Loca::Get("placement_path_brings_visitors", {{"thing", goal ? goal->Translation() : ""}});
}

PathOffer OfferFor(const GameEntityPointer& unreached) {
    const CardPointer goal = PictureOf(*unreached);
    const std::vector<Cell> way = WayTo(*unreached);
    if (const GameEntityPointer obstacle = FindObstacle(*unreached, way.size())) {
        const CardPointer card = Need(obstacle->GetModule<ParkObjectDataProvider>()).Card();
        return {.Content = Loca::Get("placement_in_way_of_path", {{"thing", card ? card->Translation() : ""}}),
                .Shown = goal,
                .Button = "placement_move_home",
                .Accept = [=] { MoveAside(obstacle, unreached); }};
    }
    if (way.empty()) return {.Content = Loca::Get("placement_no_room_for_path"), .Shown = goal};
    if (OwnedPath(way)) {
        return {.Content = WhyToReach(goal), .Shown = goal, .Button = "placement_lay_path", .Accept = [=] {
                    LayPath(unreached);
                }};
    }
    const CardPointer path = CheapestPath();
    const int missing = static_cast<int>(way.size()) - path->Count();
    const int pack = std::max(1, path->StackSize);
    const int packs = (missing + pack - 1) / pack;
    return {.Title = Loca::Get("placement_pieces_are_missing", {{"path", path->Translation()}, {"count", missing}}),
            .Content = WhyToReach(goal),
            .Shown = goal,
            .Button = "placement_buy_path",
            .Price = path->Price.Times(packs),
            .Accept = [=] {
                Service<IPaymentManager>()->ExecuteRequest(std::make_shared<BuyPathRequest>(path, packs, unreached));
            }};
}

}  // namespace

bool IsOutOfReach(const GameEntity& entity) {
    if (!IsVisited(entity)) return false;
    const PathPlan paths(Service<IInstanceManager>()->Own());
    return !paths.PiecesTo(entity.Spatial->OccupiedCells()) && !FindObstacle(entity, 0);
}

CardPointer PathTo(const GameEntity& unreached) {
    const std::vector<Cell> way = WayTo(unreached);
    return way.empty() || FindObstacle(unreached, way.size()) ? nullptr : OwnedPath(way);
}

static int latestOffer = 0;  // Who has placed several is asked once.

static ShowPopupMessage BannerOf(const PathOffer& offer, const GameEntityPointer& unreached) {
    const auto isOver = [self = Ref(unreached.get()), number = latestOffer] {
        return !self || number != latestOffer || self->Disposed() || TouchesPath(*self);
    };
    const auto data = std::make_shared<INotificationData>(PopupData{.Title = offer.Title,
                                                                    .Content = offer.Content,
                                                                    .Picture = CardImage::Of(offer.Shown),
                                                                    .IsOver = isOver,
                                                                    .NeedsHands = true,
                                                                    .ClosesAfter = 15});
    NotificationButtons buttons = NoButtons;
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
void RemindOfPath(const GameEntityPointer& unreached) {
    constexpr double SecondsToReminder = 180;
    if (!unreached->HasModule<EnclosureContainerModule>()) return;
    const CardPointer goal = PictureOf(*unreached);
    ShowPopupMessage reminder = BannerOf({.Content = WhyToReach(goal),
                                          .Shown = goal,
                                          .Button = "placement_lay_path",
                                          .Accept = [unreached] { BeginPath(unreached); }},
                                         unreached);
    reminder.SetDelay(SecondsToReminder);
    Service<IMessageBus>()->Publish(reminder);
}

void OfferPath(const GameEntityPointer& unreached) {
    constexpr double AfterPraise = 1.5;  // Seconds, for what has been placed.
    ++latestOffer;
    const PathOffer offer = OfferFor(unreached);
    ShowPopupMessage banner = BannerOf(offer, unreached);
    banner.SetDelay(AfterPraise);
    INotificationData& data = *banner.Config.Data;
    if (offer.Accept) {  // Whoever ignores it hears of it once more.
        data.OnClose = [unreached, isOver = data.IsOver](INotification&) {
            if (!isOver()) RemindOfPath(unreached);
        };
    }
    Service<IMessageBus>()->Publish(banner);
}

void BeginPath(const GameEntityPointer& unreached) {
    if (PathTo(*unreached)) return LayPath(unreached);
    ++latestOffer;
    const ShowPopupMessage answer = BannerOf(OfferFor(unreached), unreached);
    answer.Config.Data->NeedsHands = false;  // It comes at once.
    Service<IMessageBus>()->Publish(answer);
}

}  // namespace Verantis::Pavilo
