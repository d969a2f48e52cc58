/*
 * Finds and ranks the enclosures and houses around a newcomer, be it an animal or a thing that
 * serves animals. Nothing is kept between calls: the answers are worked out from the park as it
 * stands. HerdIn counts the newcomer's kind in a home, LivesWithItsKind builds on that, and
 * HomesFor puts this and the other judgements into one sort key. HomeOfPair and HomeOfRightKind go
 * another way: they drop the homes that will not do and take the best of the rest, or null.
 */
#include "park/placement/HomeChoice.h"

#include <algorithm>
#include <tuple>

#include "core/EnumerableExtensions.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlan.h"
#include "tasks/IOpenTasks.h"

namespace Verantis::Pavilo {

std::vector<EnclosureContainerModule*> EnclosuresAround(const GameEntity& thing) {
    return thing.EntityManager().GetModules<EnclosureContainerModule>(GameEntityType::Enclosures);
}

// The player has a task that asks for many of its kind in one enclosure.
static bool JoinsLargestHerd(const GameEntity& newcomer) {
    const auto* animal = newcomer.GetModule<AnimalDataProvider>();
    return animal && Service<IOpenTasks>()->AskFor("animalsinenclosure:" + animal->Species().GameObjectType + ":");
}

// Without the one in hand.
static size_t HerdIn(const EnclosureContainerModule& home, const GameEntity& newcomer) {
    const auto* data = newcomer.GetModule<AnimalDataProvider>();
    const AnimalDataProvider* resident = data ? home.GetAnyAnimal() : nullptr;
    // One resident is compared for the whole home; if it is of another species, the herd counts as
    // 0.
    if (!resident || !resident->IsSameSpecies(data->Template())) return 0;
    const auto animals = home.GetContainedModules<AnimalDataProvider>();
    // The newcomer may live here already: of five animals the herd is 4 if it is one of them, and
    // 5 if it stands elsewhere.
    return animals.size() - std::ranges::count(animals, &newcomer, &AnimalDataProvider::Owner);
}

// Babies belong to their parents, and nobody likes to live alone.
bool LivesWithItsKind(const GameEntity& newcomer, const GameEntity& home) {
    const auto* container = home.GetModule<EnclosureContainerModule>();
    const size_t herd = container ? HerdIn(*container, newcomer) : 0;
    // Without the task a single mate is enough. With it only the largest herd will do: of herds of
    // 5 and 3 the second fails, but two herds of 5 both pass, since only a larger one rules a home
    // out.
    if (herd == 0 || !JoinsLargestHerd(newcomer)) return herd > 0;
    return std::ranges::none_of(EnclosuresAround(newcomer),
                                [&](const auto* other) { return HerdIn(*other, newcomer) > herd; });
}

// Babies never find a herd too large, and neither does an animal whose task asks for many in one
// enclosure. Otherwise four animals are enough, and three are not.
bool IsLargeHerd(const GameEntity& newcomer, const GameEntity& home) {
    constexpr size_t Large = 4;
    const auto* animal = newcomer.GetModule<AnimalDataProvider>();
    const auto* container = home.GetModule<EnclosureContainerModule>();
    return animal && !animal->IsBaby() && container && !JoinsLargestHerd(newcomer) &&
           container->GetContainedModules<AnimalDataProvider>().size() >= Large;
}

bool IsWasted(const GameEntity& thing, const GameEntity& home) {
    constexpr int SmallGroup = 8;  // As hunters live in.
    const auto* container = home.GetModule<EnclosureContainerModule>();
    if (!container || thing.HasModule<AnimalDataProvider>()) return false;
    const auto animals = container->GetContainedModules<AnimalDataProvider>();
    const auto* object = thing.GetModule<EnclosureObjectDataProvider>();
    const bool isFood = object && object->Template().Type == EnclosureObjectType::Feeding;
    // An empty home gives false, for its count is 0 and not 1, and front() must not be reached
    // without animals. Food is judged by the first of them: a limit of 8 roommates makes it
    // wasted, 9 does not.
    return animals.size() == 1 || (isFood && !animals.empty() && animals.front()->Species().MaxRoommates <= SmallGroup);
}

static bool ServesNobody(const GameEntity& thing, const GameEntity& home) {
    const auto* container = home.GetModule<EnclosureContainerModule>();
    return container && !thing.HasModule<AnimalDataProvider>() && !container->GetAnyAnimal();
}

// Of tanks only the house is seen.
std::vector<GameEntityPointer> HomesAround(const GameEntity& thing) {
    const IEntityManager& park = thing.EntityManager();
    auto homes = park.GetEntitiesOfType(GameEntityType::Enclosures);
    const auto houses = park.GetEntitiesOfType(GameEntityType::EnclosureBuildings);
    homes.insert(homes.end(), houses.begin(), houses.end());
    std::erase_if(homes, [](const GameEntityPointer& home) {
        return !home->HasModule<IHostsEntities>() || home->Spatial->OccupiedCells().Empty();
    });
    return homes;
}

// Where the player looks, with its kind, or else the nearest.
std::vector<GameEntityPointer> HomesFor(const GameEntity& newcomer) {
    const Cell from = newcomer.Spatial->Anchor();
    const bool isWelcome =
        Need(newcomer.GetModule<IPlacableModule>()).GetInvalidCells().Empty() && !JoinsLargestHerd(newcomer);
    std::vector<GameEntityPointer> homes = HomesAround(newcomer);
    SortByRank(homes, [&](const GameEntityPointer& each) {
        constexpr int InView = 8;  // Cells around it.
        const GameEntity& home = *each;
        const bool isHere = home.Spatial->Occupies(from);
        const bool isSeen = home.Spatial->OccupiedCells().Bounds().WidenedBy(InView).Contains(from);
        // No squared distance is below 0, so -1 puts the home it stands in before others that are
        // equal so far.
        const double distance = isHere ? -1 : from.DistanceSquared(home.Spatial->Anchor());
        const bool belongsElsewhere = IsWasted(newcomer, home) || (IsLargeHerd(newcomer, home) && !isSeen) ||
                                      (ServesNobody(newcomer, home) && !isHere);
        const bool isAmongStrangers = !(isHere && isWelcome) && !LivesWithItsKind(newcomer, home);
        const bool isOutOfReach = !isHere && !IsNearPath(home);
        // Compared from left to right, with false before true: a home with its own kind at
        // distance 400 beats one among strangers at 25, as long as neither belongs elsewhere.
        // Distance decides only when the three answers are equal.
        return std::tuple(belongsElsewhere, isAmongStrangers, isOutOfReach, distance);
    });
    return homes;
}

GameEntity* HomeOfPair(GameEntity& thing) {
    const auto* object = thing.GetModule<EnclosureObjectDataProvider>();
    const EnclosureObjectType type = object ? object->Template().Type : EnclosureObjectType::None;
    if (type != EnclosureObjectType::Lair && type != EnclosureObjectType::Waterhole) return nullptr;
    auto homes = EnclosuresAround(thing);
    std::erase_if(homes, [&thing](const EnclosureContainerModule* home) {
        const auto* pair = home->Owner->GetModule<IBreedingPlace>();
        return home->GetInnerCells().Empty() || !pair || !pair->IsBreeding() ||
               !home->GetInvalidCells(thing, false).Reasons.empty();
    });
    const auto nearest = std::ranges::min_element(homes, {}, [from = thing.Spatial->Anchor()](const auto* home) {
        return from.DistanceSquared(MiddleOf(*home->Owner));
    });
    return nearest == homes.end() ? nullptr : (*nearest)->Owner;
}

static bool IsOfRightKind(const EnclosureContainerModule& home, GameEntity& thing) {
    // The reason is found by its address, so this must be the very object that the list points to.
    // Other reasons do not count against the home.
    return !Contains(home.GetInvalidCells(thing, false).Reasons, &NotPlacableReason::WrongEnclosureType);
}

GameEntity* HomeOfRightKind(GameEntity& thing) {
    auto homes = EnclosuresAround(thing);
    std::erase_if(homes,
                  [&thing](const auto* home) { return home->GetInnerCells().Empty() || !IsOfRightKind(*home, thing); });
    // 0 lacks only room and can grow, 1 lacks only room but cannot grow, 2 has some other reason
    // against it. Among equals the first one is taken.
    const auto best = std::ranges::min_element(homes, {}, [&thing](const auto* home) {
        return !LacksOnlyRoom(*home->Owner, thing) ? 2 : CanGrow(*home->Owner, thing) ? 0 : 1;
    });
    return best == homes.end() ? nullptr : (*best)->Owner;
}

bool LacksOnlyRoom(const GameEntity& home, GameEntity& thing) {
    return Need(home.GetModule<EnclosureContainerModule>()).GetInvalidCells(thing, false).Reasons.empty();
}

// At once, or when a tree has been moved.
bool CanGrow(const GameEntity& home, const GameEntity& newcomer) {
    const Instance& park = Service<IInstanceManager>()->Own();
    const CellSet& cells = home.Spatial->OccupiedCells();
    // Either there is room for a piece already, or some place for it holds a single object that is
    // a plant. Two trees on the same piece are too many.
    return !RoomToGrow(park, cells, &newcomer).empty() ||
           std::ranges::any_of(PlacesForPiece(cells), [&park](Cell place) {
               const CellSet piece = PieceOfEnclosure(place);
               return HoldsOnlyPlants(park, piece) && ObjectsOn(park, piece.Cells()).size() == 1;
           });
}

bool HasHomeFor(GameEntity& newcomer) {
    const bool isAnimal = newcomer.HasModule<AnimalDataProvider>();
    return std::ranges::any_of(EnclosuresAround(newcomer), [&](const auto* home) {
        // An animal needs a home that would take it now, a thing only one of the right kind, even
        // if that is full.
        return isAnimal ? home->ValidEnclosureCheck(newcomer) : IsOfRightKind(*home, newcomer);
    });
}

Cell MiddleOf(const GameEntity& home) {
    const CellSet cells = home.Spatial->OccupiedCells();
    const Rectangle2D bounds = cells.Bounds();
    // For X 10 and width 5 this gives 12. In an L-shaped enclosure the middle of the bounds can
    // lie outside, so the closest of its own cells is returned; without any cells it is the plain
    // middle.
    const Cell middle{bounds.X + bounds.Width / 2, bounds.Y + bounds.Height / 2};
    return cells.Closest({static_cast<float>(middle.X), static_cast<float>(middle.Y)}).value_or(middle);
}

}  // namespace Verantis::Pavilo
