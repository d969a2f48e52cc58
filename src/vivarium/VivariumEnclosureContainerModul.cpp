/*
 * Keeps the residents of one tank: it takes them in, gives animals their numbered places and tells
 * the tank's listeners who came or went. TakeIn settles a newcomer's place before it links it to
 * the tank, while InitializeContainedEntities links those whose records name the tank already. The
 * limit on animals comes from the first one inside, or from the candidate if the tank is empty.
 * When the last animal leaves, the tank goes back to its normal type.
 */
#include "vivarium/VivariumEnclosureContainerModul.h"

#include <algorithm>

#include "engine/base/Contains.h"
#include "engine/data/Random.h"
#include "park/model/IEntityManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/SpatialModule.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureObjectDataProvider.h"

namespace Verantis::Pavilo {

// --- Contents

// Those of one kind in the whole park that name this tank in their records.
template <class Provider>
static void TakeIn(GameEntity& tank, GameEntityType type) {
    const int id = Need(tank.GetModule<VivariumDataProvider>()).Id();
    for (auto* resident : tank.EntityManager().GetModules<Provider>(type)) {
        if (resident->Data().EnclosureInstanceId == id) resident->SetEnclosureEntity(&tank);
    }
}

void VivariumEnclosureContainerModul::InitializeContainedEntities() {
    TakeIn<VivariumAnimalDataProvider>(*Owner, GameEntityType::Animals);
    TakeIn<VivariumEnclosureObjectDataProvider>(*Owner, GameEntityType::EnclosureObjects);
}

void VivariumEnclosureContainerModul::RegisterContainedEntity(GameEntity& entity) {
    // A repeated registration ends here, so it neither resets the position again nor raises
    // Changed twice.
    if (Contains(ContainedEntities(), &entity, &GameEntityPointer::get)) return;
    // Read before the reset below, because the column of this cell tells the animal its gender.
    const Cell cell = entity.Spatial->Anchor();
    if (auto* animal = entity.GetModule<VivariumAnimalDataProvider>()) animal->TakeGenderOf(cell.X);
    entity.Spatial->Reset(static_cast<float>(cell.X), static_cast<float>(cell.Y), {});  // In the park it takes no room.
    EnclosureContainerModule::RegisterContainedEntity(entity);
    Need(Owner->GetModule<VivariumDataProvider>()).Changed();
}

bool VivariumEnclosureContainerModul::UnregisterContainedEntity(GameEntity& entity) {
    if (!EnclosureContainerModule::UnregisterContainedEntity(entity)) return false;
    auto* tank = ModuleOf<VivariumDataProvider>(Owner);
    if (!tank) return true;  // It goes as well.
    auto* animal = entity.GetModule<VivariumAnimalDataProvider>();
    // Done before AnimalLeft is raised, so listeners already find the type of an empty tank.
    if (animal && Animals().empty()) tank->SetVivariumType(VivariumDataProvider::Normal);
    animal ? tank->AnimalLeft(*animal) : tank->Changed();
    return true;
}

void VivariumEnclosureContainerModul::TakeIn(GameEntity& entity, int position) {
    entity.Spatial->MoveTo(Owner->Spatial->Anchor());
    if (auto* animal = entity.GetModule<VivariumAnimalDataProvider>()) {
        const std::vector<int> free = PlacesForPair(*animal);
        // A position above 0 is passed on as given, so the caller has to choose a free one. With 0
        // a random place is picked from PlacesForPair; if none is free, the 0 itself goes to
        // TakePlace.
        animal->TakePlace(*Owner, position > 0 || free.empty() ? position : GameRandom().Pick(free));
    }
    Need(entity.GetModule<IEnclosureObjectModule>()).SetEnclosureEntity(Owner);
}

// Its residents stand in the two columns of the tank, each in that of its gender.
void VivariumEnclosureContainerModul::OnSpatialMoved(Cell, Cell to, const CellSet&) {
    for (const GameEntityPointer& entity : ContainedEntities()) {
        const auto* animal = entity->GetModule<VivariumAnimalDataProvider>();
        // An animal works out its cell from the tank's new one. A thing stands on that very cell,
        // which CheckPlacementPosition also expects.
        entity->Spatial->MoveTo(animal ? animal->CellInTank(to) : to);
    }
}

// --- The animals

std::vector<VivariumAnimalDataProvider*> VivariumEnclosureContainerModul::Animals() const {
    return GetContainedModules<VivariumAnimalDataProvider>();
}

VivariumAnimalDataProvider* VivariumEnclosureContainerModul::GetAnimalPosition(int position) const {
    const auto animals = Animals();
    const auto there = std::ranges::find(animals, position, &VivariumAnimalDataProvider::StartPosition);
    return there == animals.end() ? nullptr : *there;
}

std::vector<int> VivariumEnclosureContainerModul::GetFreeAnimalPlacementPositions(
    const VivariumAnimalDataProvider& animal) const {
    const auto animals = Animals();
    // With room for 4 and animals at 1 and 2, the result is 3 and 4. The newcomer's own limit
    // counts only in an empty tank.
    const int places = animals.empty() ? animal.MaxRoommates() : animals.front()->MaxRoommates();
    std::vector<int> free;
    for (int position = 1; position <= places; ++position) {
        if (!GetAnimalPosition(position)) free.push_back(position);
    }
    return free;
}

// Whoever buys two wants a pair.
std::vector<int> VivariumEnclosureContainerModul::PlacesForPair(const VivariumAnimalDataProvider& animal) const {
    const AnimalGender wanted = NextGender(*animal.Owner);
    std::vector<int> free = GetFreeAnimalPlacementPositions(animal);
    // Places of the wanted gender move to the front, and the rest are dropped if there is at least
    // one. With 2, 3 and 4 free and a male wanted, the order becomes 3, 2, 4 and only 3 remains.
    // With just 2 and 4 free nothing matches, so both stay.
    const auto others = std::ranges::stable_partition(free, [wanted](int position) {
        return VivariumAnimalDataProvider::GetGenderForStartPosition(position) == wanted;
    });
    if (others.begin() != free.begin()) free.erase(others.begin(), free.end());
    return free;
}

bool VivariumEnclosureContainerModul::HasGender(AnimalGender gender) const {
    return Contains(Animals(), gender, &AnimalDataProvider::Gender);
}

bool VivariumEnclosureContainerModul::HasAdultGender(AnimalGender gender) const {
    return std::ranges::any_of(
        Animals(), [gender](const auto* animal) { return !animal->IsBaby() && animal->Gender() == gender; });
}

// --- Who may live here

bool VivariumEnclosureContainerModul::CanHost(GameEntity& entity) {
    const bool isAnimal = entity.HasModule<VivariumAnimalDataProvider>();
    if (!isAnimal && !entity.HasModule<VivariumEnclosureObjectDataProvider>()) return false;
    // Filled from the invalid cells only: a refusal because of the type or a full tank leaves the
    // list empty.
    reasons = GetInvalidCells(entity, false).Reasons;
    return reasons.empty() && (isAnimal ? HasActualSpaceFor(entity) : CanHostType(entity));
}

bool VivariumEnclosureContainerModul::HasActualSpaceFor(GameEntity& entity) {
    const auto animals = Animals();
    const auto count = static_cast<int>(animals.size());
    // The limit is exclusive: with 2 animals and a limit of 2 there is no room for a third.
    return CanHostType(entity) && (animals.empty() || count < animals.front()->MaxRoommates());
}

}  // namespace Verantis::Pavilo
