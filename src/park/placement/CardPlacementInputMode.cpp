#include "park/placement/CardPlacementInputMode.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "park/definitions/IFactoryManager.h"
#include "park/life/NpcDataProvider.h"
#include "park/model/CameraMessages.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/objects/LandmarkDataProvider.h"
#include "park/objects/ParkScenery.h"
#include "park/placement/EnclosureExtensionPlacementInputMode.h"
#include "park/placement/MissingPath.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlacementInputMode.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/ParkExpansions.h"
#include "tasks/IOpenTasks.h"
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
    try {
        if (card->Name.starts_with("ground_path")) {
            const PathSoFar begun{.Goal = dragged ? nullptr : GoalOfPath()};
            return std::make_shared<PathPlacementInputMode>(card, begun, dragged);
        }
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
                                               PreviousCells previous)
    : MoveEntityInputMode(std::move(entity), dragged), card(std::move(card)), previous(previous) {
    bus.Subscribe<ParkResizeMessage>(this, [this](const auto&) {
        if (needsLand) needsLand = !FindGround(this->entity->Spatial->Anchor());
    });
}

// --- Where it appears

// What is wrong with the place where it comes up isn't said: it doesn't stay there.
void CardPlacementInputMode::PostStart() {
    Renew();
    ShowHosts();
    FindPlace();
}

void CardPlacementInputMode::FindPlace() {
    const Cell from = previous.Last.value_or(entity->Spatial->Anchor());
    const bool isFound = previous.Last ? FindNextPlace(from)
                         : IsDragged() ? FindPlaceInHand(from)
                                       : FindFirstPlace(from);
    if (isFound) return;
    if (previous.Last) return input.StopInputMode(InputModeStop::Cancel);  // Nobody has asked for it.
    MoveTo(from);
    Renew();
    if (!IsDragged() && !entity->HasModule<IEnclosureObjectModule>()) return LeadToLand();
    offersEnclosure = IsDragged();
    if (!offersEnclosure) OfferEnclosure();
    ShowPlacementReasons(entity->Spatial->Anchor(), &NotPlacableReason::NoMatchingEnclosure);
}

// It waits beside a sign there, until the park is larger.
void CardPlacementInputMode::LeadToLand() {
    const auto* signs = Application::Current().Scene.FindComponent<ParkExpansions>();
    const std::optional<Cell> sign = signs ? signs->NearestTo(entity->Spatial->Anchor()) : std::nullopt;
    if (!sign) return;
    needsLand = true;
    MoveTo(*sign);
    Renew();
    bus.Publish(GlideMessage(this, *sign));
    ShowReason();
}

void CardPlacementInputMode::ShowReason() {
    needsLand ? SayWhyNot("placement_needs_land", entity->Spatial->Anchor()) : MoveEntityInputMode::ShowReason();
}

bool CardPlacementInputMode::FindFirstPlace(Cell middleOfView) {
    if (const auto* home = HomeOfPair()) {
        const Outlook outlook(OwnPark(), *entity);
        if (!FindPlaceIn(*home->Owner, outlook)) OfferRoomForPair(*home, outlook);
        return true;
    }
    const bool servesAnimals = entity->HasModule<IEnclosureObjectModule>() && !entity->HasModule<AnimalDataProvider>();
    if (servesAnimals && CanConfirm() && ServesWell()) return true;
    return FindHome() || FindGround(middleOfView) || (servesAnimals && ShowFullHome());
}

bool CardPlacementInputMode::FindPlaceInHand(Cell finger) {
    return CanConfirm() || (!NeedsPath(*entity) && FindPlaceBeside(finger));
}

static bool IsBoundary(const VOCard& card) {
    return card.Type == CardType::Decoration && (card.Category & DecorationsCategory::Boundaries) != 0;
}

bool CardPlacementInputMode::FindNextPlace(Cell last) {
    if (entity->HasModule<AnimalDataProvider>() && FindHome()) return true;
    if (IsBoundary(*card) && FindPlaceInLine(last)) return true;
    const bool makesRow = !NeedsPath(*entity) || entity->HasModule<LandmarkDataProvider>();
    if (makesRow && FindPlaceBeside(last)) return true;
    return FindHome() || FindGround(last);
}

// The player has a task that asks for many of its kind in one enclosure.
bool CardPlacementInputMode::JoinsLargestHerd() const {
    const auto* animal = entity->GetModule<AnimalDataProvider>();
    return animal && Service<IOpenTasks>()->AskFor("animalsinenclosure:" + animal->Species().GameObjectType + ":");
}

// Without the one in hand.
size_t CardPlacementInputMode::HerdIn(const EnclosureContainerModule& home) const {
    const auto* data = entity->GetModule<AnimalDataProvider>();
    const AnimalDataProvider* resident = data ? home.GetAnyAnimal() : nullptr;
    if (!resident || !resident->IsSameSpecies(data->Template())) return 0;
    const auto animals = home.GetContainedModules<AnimalDataProvider>();
    return animals.size() - std::ranges::count(animals, entity.get(), &AnimalDataProvider::Owner);
}

// Babies belong to their parents, and nobody likes to live alone.
bool CardPlacementInputMode::LivesWithItsKind(const GameEntity& home) const {
    const auto* container = home.GetModule<EnclosureContainerModule>();
    const size_t herd = container ? HerdIn(*container) : 0;
    if (herd == 0 || !JoinsLargestHerd()) return herd > 0;
    return std::ranges::none_of(
        entity->EntityManager().GetModules<EnclosureContainerModule>(GameEntityType::Enclosures),
        [=, this](const auto* other) { return HerdIn(*other) > herd; });
}

// Of its kind: the next one may begin another herd.
bool CardPlacementInputMode::IsLargeHerd(const GameEntity& home) const {
    constexpr size_t Large = 4;
    const auto* animal = entity->GetModule<AnimalDataProvider>();
    const auto* container = home.GetModule<EnclosureContainerModule>();
    return animal && !animal->IsBaby() && container && !JoinsLargestHerd() &&
           container->GetContainedModules<AnimalDataProvider>().size() >= Large;
}

// What serves a whole enclosure is wasted on a single animal, and hay on hunters. These live in small groups.
static bool IsWasted(const GameEntity& thing, const GameEntity& home) {
    constexpr int SmallGroup = 8;
    const auto* container = home.GetModule<EnclosureContainerModule>();
    if (!container || thing.HasModule<AnimalDataProvider>()) return false;
    const auto animals = container->GetContainedModules<AnimalDataProvider>();
    const auto* object = thing.GetModule<EnclosureObjectDataProvider>();
    const bool isFood = object && object->Template().Type == EnclosureObjectType::Feeding;
    return animals.size() == 1 || (isFood && !animals.empty() && animals.front()->Species().MaxRoommates <= SmallGroup);
}

// Where it has come up, for the animals there.
bool CardPlacementInputMode::ServesWell() const {
    if (Outlook(OwnPark(), *entity).IsHidden(OccupiedCells())) return false;
    const Cell here = entity->Spatial->Anchor();
    return std::ranges::none_of(Homes(), [&](const GameEntityPointer& home) {
        return home->Spatial->Occupies(here) && IsWasted(*entity, *home);
    });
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
std::vector<Cell> CardPlacementInputMode::PlacesIn(const GameEntity& home, const Outlook& outlook) const {
    const CellSet inside = home.Spatial->OccupiedCells();
    const Rectangle2D bounds = inside.Bounds();
    const std::vector<Cell> animals = PlacesOfAnimals(home, *entity);
    const auto* animal = entity->GetModule<AnimalDataProvider>();
    const bool isBaby = animal && animal->IsBaby();
    const int back = isBaby ? -1 : 1;
    std::vector<Cell> cells = inside.Cells();
    std::ranges::stable_sort(cells, {}, [&](Cell cell) {
        const double hidden = isBaby && IsBehind(animals, cell) ? 4 : outlook.IsHidden(CellsAt(cell)) ? 2 : 0;
        const double fromMiddle =
            cell.DistanceSquared(bounds.X + (bounds.Width - 1) / 2.0, bounds.Y + (bounds.Height - 1) / 2.0);
        const int fromLeft = isBaby ? 0 : cell.X - cell.Y;
        return std::tuple(hidden + Crowd(animals, cell), fromMiddle, fromLeft, back * (cell.X + cell.Y));
    });
    return cells;
}

bool CardPlacementInputMode::FindPlaceIn(const GameEntity& home, const Outlook& outlook) {
    auto& host = *home.GetModule<IHostsEntities>();
    if (!host.CanHost(*entity) || !host.HasActualSpaceFor(*entity)) return false;
    if (std::ranges::none_of(PlacesIn(home, outlook), [this](Cell cell) { return CheckCell(cell); })) return false;
    KeepInView(entity->Spatial->Anchor());
    return true;
}

// What lives in enclosures or houses: where the player looks, with its kind, or else in the nearest that takes it in.
bool CardPlacementInputMode::FindHome() {
    if (IsDragged() || !entity->HasModule<IEnclosureObjectModule>()) return false;
    const Cell from = entity->Spatial->Anchor();
    const PathPlan paths(OwnPark());
    const auto rank = [&, isWelcome = CanConfirm() && !JoinsLargestHerd()](const GameEntityPointer& home) {
        constexpr int InView = 8;  // Cells around it.
        const bool isHere = home->Spatial->Occupies(from);
        const bool isSeen = home->Spatial->OccupiedCells().Bounds().WidenedBy(InView).Contains(from);
        const double distance = isHere ? -1 : from.DistanceSquared(home->Spatial->Anchor());
        return std::tuple(IsWasted(*entity, *home) || (IsLargeHerd(*home) && !isSeen),
                          !(isHere && isWelcome) && !LivesWithItsKind(*home),
                          !isHere && !paths.IsNearPath(home->Spatial->OccupiedCells()), distance);
    };
    std::vector<std::pair<decltype(rank({})), GameEntityPointer>> homes;  // Asked once for each.
    for (const GameEntityPointer& home : Homes()) homes.emplace_back(rank(home), home);
    std::ranges::stable_sort(homes, {}, [](const auto& home) { return home.first; });
    const Outlook outlook(OwnPark(), *entity);
    for (const auto& [_, home] : homes) {
        if (!FindPlaceIn(*home, outlook)) continue;
        OfferRoomWithItsKind(*home, outlook);
        return true;
    }
    return false;
}

// Fences and hedges are drawn along one axis, and turned round along the other. Where the row can't go on, it does so
// behind what is in its way, or at its other end.
bool CardPlacementInputMode::FindPlaceInLine(Cell last) {
    constexpr int Farthest = 10;  // Pieces.
    const Rectangle2D size = OccupiedCells().Bounds();
    const Cell along = entity->Spatial->Flipped() ? Cell{0, size.Height} : Cell{size.Width, 0};
    for (int pieces = 1; pieces <= Farthest; ++pieces) {
        if (CheckCell(last + along * pieces) || CheckCell(last - along * pieces)) return true;
    }
    return false;
}

// A row goes on in its direction, also one that the first copy has joined.
bool CardPlacementInputMode::FindPlaceBeside(Cell last) {
    const int air = StandsAlone(*entity) ? 2 : 0;
    const int width = OccupiedCells().Bounds().Width + air;
    const int height = OccupiedCells().Bounds().Height + air;
    std::array ways{Cell{width, 0}, Cell{0, height}, Cell{-width, 0}, Cell{0, -height}};
    const auto joined =
        std::ranges::find_if(ways, [&](Cell way) { return IsAlikeAt(last - way) && IsAlikeAt(last - way * 2); });
    const Cell step = previous.Before ? last - *previous.Before : joined != ways.end() ? *joined : Cell{};
    const auto fits = [this, last](Cell way) {
        const bool crossesWall = (last.Y < WallRow) != (last.Y + way.Y < WallRow);
        return !crossesWall && !(NeedsPath(*entity) && LeavesPath(last, way)) && CheckCell(last + way);
    };
    const bool isRow = step != Cell{} && std::abs(step.X) <= width && std::abs(step.Y) <= height;
    if (isRow && fits(step)) return true;
    std::ranges::stable_sort(ways, {}, [&](Cell way) { return LeavesPath(last, way); });
    const Outlook outlook(OwnPark(), *entity);
    std::ranges::stable_partition(ways, [&](Cell way) { return !outlook.HidesSights(CellsAt(last + way)); });
    std::ranges::stable_sort(ways, {}, [step](Cell way) { return -(way.X * step.X + way.Y * step.Y); });
    return std::ranges::any_of(ways, fits);
}

bool CardPlacementInputMode::IsAlikeAt(Cell cell) const {
    return std::ranges::any_of(entity->EntityManager().GetNonGroundEntitiesAt(cell, true), [&](const auto& other) {
        const auto* data = other->template GetModule<ParkObjectDataProvider>();
        return other != entity && data && data->CardId() == card->Id;
    });
}

// What stands at a path goes on along it, not across.
bool CardPlacementInputMode::LeavesPath(Cell last, Cell way) const {
    const PathManager& paths = *OwnPark().Paths;
    const CellSet next = CellsAt(last + way);
    const Rectangle2D from = CellsAt(last).Bounds();
    const Rectangle2D to = next.Bounds();
    const CellSet both(Rectangle2D{std::min(from.X, to.X), std::min(from.Y, to.Y), std::abs(way.X) + from.Width,
                                   std::abs(way.Y) + from.Height});
    const auto isPath = [&](Cell cell) { return paths.IsBlocked(cell); };
    const auto isAtPath = [&](const CellSet& cells) { return std::ranges::any_of(cells.BorderingCells(), isPath); };
    const bool belongsThere = NeedsPath(*entity) || isAtPath(CellsAt(last));
    return std::ranges::any_of(both, isPath) || (belongsThere && !isAtPath(next));
}

// A question would take the animal out of the player's hand: it comes when the finger is lifted.
void CardPlacementInputMode::SetDown(bool down, Cell cell) {
    MoveEntityInputMode::SetDown(down, cell);
    if (!down && std::exchange(offersEnclosure, false)) OfferEnclosure();
}

// --- The end

void CardPlacementInputMode::Confirm() {
    if (!CanConfirm()) return Cancel();
    tickedAt = entity->Spatial->Anchor();
    Need(entity->GetModule<IPlacableModule>()).SetEnclosure();
    WaitForServer(1);
    Stop();
    Need(entity->GetModule<ParkObjectDataProvider>()).CommitEntityCreation(this);
}

void CardPlacementInputMode::Commit() {
    if (entity->Disposed()) return;
    SetState(GameEntityState::Default);
    const Cell cell = entity->Spatial->Anchor();
    WarnWithoutPath();
    if (follower) {
        PlaceFollower(OccupiedCells());
    } else if (!InTutorial()) {  // It leads to something else: the next copy would be taken away.
        PlaceNext(tickedAt, entity->Spatial->Flipped());
    }
    bus.Publish(PlacementFinishedMessage(this, cell));
}

void CardPlacementInputMode::Cancel() {
    Stop();
    if (!entity->Disposed()) entity->EntityManager().RemoveEntity(entity);
}

void CardPlacementInputMode::Rollback() {
    if (entity->Disposed()) return;
    const bool flipped = entity->Spatial->Flipped();
    Cancel();
    PlaceNext(tickedAt, flipped);
}

void CardPlacementInputMode::PlaceNext(Cell last, bool flipped) {
    if (!MayFollowUp(*card)) return;
    const GameEntityPointer copy = NewEntity(*card);
    if (!copy) return;
    if (flipped) copy->Spatial->Flip();
    const auto mode = std::make_shared<CardPlacementInputMode>(card, copy, false, PreviousCells{last, previous.Last});
    mode->Then(follower);
    GoOnWith(mode, copy->Spatial->LocalCells().Translated(last));
}

}  // namespace Verantis::Pavilo
