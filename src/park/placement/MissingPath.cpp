#include "park/placement/MissingPath.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "engine/base/Contains.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlacementInputMode.h"
#include "park/placement/PathPlan.h"
#include "park/view/InputManager.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

constexpr const char* Cheapest = "ground_path_sand";

std::weak_ptr<GameEntity> awaitsPath;

void LayPath(const GameEntityPointer& goal) {
    InputManager& input = *Service<InputManager>();
    if (const CardPointer path = OwnedPath()) {
        return input.StartInputMode(std::make_shared<PathPlacementInputMode>(path, PathSoFar{.Goal = goal}));
    }
    awaitsPath = goal;
    const auto action = std::make_shared<ShopWindowAction>(Service<ICardManager>()->GetCardByName(Cheapest));
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(&input, action));
}

}  // namespace

static std::vector<CardPointer> OwnedPaths() {
    std::vector<CardPointer> cards = Service<ICardManager>()->GetUserCards();
    std::erase_if(cards, [](const CardPointer& card) {
        return card->Count() == 0 || !card->Name.starts_with("ground_path") || card->Name.ends_with("none");
    });
    return cards;
}

size_t OwnedPieces() {
    size_t pieces = 0;
    for (const CardPointer& card : OwnedPaths()) pieces += static_cast<size_t>(card->Count());
    return pieces;
}

CardPointer OwnedPath() {
    const std::vector<CardPointer> cards = OwnedPaths();
    const auto most = std::ranges::max_element(cards, {}, &VOCard::Count);
    return most == cards.end() ? nullptr : *most;
}

// Nobody wants to see the office.
static bool IsVisited(const GameEntity& entity) {
    const auto* building = entity.GetModule<BuildingDataProvider>();
    const bool isForStaff =
        building && Contains({BuildingType::Administration, BuildingType::Breeding}, building->Type());
    return NeedsPath(entity) && !isForStaff;
}

bool LacksPath(const GameEntity& entity, const PathPlan& paths) {
    return IsVisited(entity) && !paths.IsNearPath(entity.Spatial->OccupiedCells());
}

bool LacksPath(const GameEntity& entity) {
    return IsVisited(entity) && !TouchesPath(entity) && LacksPath(entity, PathPlan(Service<IInstanceManager>()->Own()));
}

void OfferNextPath() {
    const Instance& park = Service<IInstanceManager>()->Own();
    const PathPlan paths(park);
    for (const GameEntityPointer& entity : park.EntityManager->GetEntities()) {
        if (!LacksPath(*entity, paths) || paths.WayTo(entity->Spatial->OccupiedCells()).empty()) continue;
        return OfferPath(entity);
    }
}

GameEntityPointer TakeGoalOfPath() { return std::exchange(awaitsPath, {}).lock(); }

void OfferPath(const GameEntityPointer& unreached) {
    static Ref<GameEntity> latest;  // Who has placed several is asked once.
    latest = unreached.get();
    const std::vector<Cell> way =
        PathPlan(Service<IInstanceManager>()->Own()).WayTo(unreached->Spatial->OccupiedCells());
    const bool hasRoom = !way.empty();
    const bool isBought = OwnedPath() != nullptr;
    const CardPointer path = Service<ICardManager>()->GetCardByName(Cheapest);
    const auto data = std::make_shared<INotificationData>(PopupData{
        .Title = hasRoom && !isBought ? Loca::Get("placement_pieces_are_missing", {{"count", way.size()}})
                                      : Loca::Get("placement_path_is_missing"),
        .Content = Loca::Get(hasRoom ? "placement_path_brings_visitors" : "placement_no_room_for_path"),
        .Picture = CardImage::Of(path),
        .IsOver =
            [self = Ref(unreached.get())] { return !self || self != latest || self->Disposed() || TouchesPath(*self); },
        .NeedsHands = true,
        .ClosesAfter = 15});
    const NotificationButtons buttons =
        hasRoom ? NotificationButtons{{TextButton(isBought ? "placement_lay_path" : "alert_button_yes_goto_shop",
                                                  [unreached](INotification&) { LayPath(unreached); })}}
                : NoButtons;
    Service<IMessageBus>()->Publish(Popup<BannerNotification>(unreached.get(), data, buttons));
}

}  // namespace Verantis::Pavilo
