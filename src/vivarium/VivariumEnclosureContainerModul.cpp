#include "vivarium/VivariumEnclosureContainerModul.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "park/model/EntityMessages.h"
#include "park/model/IEntityManager.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureObjectDataProvider.h"

namespace Verantis::Pavilo {

// --- Contents

// Those of one kind in the whole park that name this tank in their records.
template <class Provider>
static void TakeIn(GameEntity& tank, GameEntityType type) {
    const int id = Need(tank.GetModule<VivariumDataProvider>()).Id();
    for (const GameEntityPointer& entity : tank.EntityManager().GetEntitiesOfType(type)) {
        auto* resident = entity->GetModule<Provider>();
        if (resident && resident->Data().EnclosureInstanceId == id) resident->SetEnclosureEntity(&tank);
    }
}

void VivariumEnclosureContainerModul::InitializeContainedEntities() {
    TakeIn<VivariumAnimalDataProvider>(*Owner, GameEntityType::Animals);
    TakeIn<VivariumEnclosureObjectDataProvider>(*Owner, GameEntityType::EnclosureObjects);
}

void VivariumEnclosureContainerModul::RegisterContainedEntity(GameEntity& entity) {
    if (std::ranges::count(ContainedEntities(), &entity, &GameEntityPointer::get) > 0) return;
    if (auto* animal = entity.GetModule<VivariumAnimalDataProvider>()) {
        animal->TakeGenderOf(entity.Spatial->Anchor().X);
    }
    EnclosureContainerModule::RegisterContainedEntity(entity);
}

// Its residents stand in the two columns of the tank, each in that of its gender.
void VivariumEnclosureContainerModul::OnSpatialMoved(Cell, Cell to, const CellSet&) {
    for (const GameEntityPointer& entity : ContainedEntities()) {
        const auto* animal = entity->GetModule<VivariumAnimalDataProvider>();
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
    const int places = animals.empty() ? animal.MaxRoommates() : animals.front()->MaxRoommates();
    std::vector<int> free;
    for (int position = 1; position <= places; ++position) {
        if (!GetAnimalPosition(position)) free.push_back(position);
    }
    return free;
}

bool VivariumEnclosureContainerModul::HasGender(AnimalGender gender) const {
    return std::ranges::count(Animals(), gender, &AnimalDataProvider::Gender) > 0;
}

bool VivariumEnclosureContainerModul::HasAdultGender(AnimalGender gender) const {
    return std::ranges::any_of(
        Animals(), [gender](const auto* animal) { return !animal->IsBaby() && animal->Gender() == gender; });
}

// --- Who may live here

bool VivariumEnclosureContainerModul::CanHost(GameEntity& entity) {
    const bool isAnimal = entity.HasModule<VivariumAnimalDataProvider>();
    if (!isAnimal && !entity.HasModule<VivariumEnclosureObjectDataProvider>()) return false;
    reasons = GetInvalidCells(entity, false).Reasons;
    return reasons.empty() && (isAnimal ? HasActualSpaceFor(entity) : CanHostType(entity));
}

bool VivariumEnclosureContainerModul::HasActualSpaceFor(GameEntity& entity) {
    const auto animals = Animals();
    const auto count = static_cast<int>(animals.size());
    return CanHostType(entity) && (animals.empty() || count < animals.front()->MaxRoommates());
}

bool VivariumEnclosureContainerModul::CanHostEnclosureObject(const VivariumEnclosureObjectDataProvider& object) const {
    const auto& tank = Need(Owner->GetModule<VivariumDataProvider>());
    const auto objects = GetContainedModules<VivariumEnclosureObjectDataProvider>();
    return (tank.Template().EnclosureTypes & object.Template().AllowedEnclosureTypes) != 0 &&
           std::ranges::none_of(
               objects, [&object](const auto* other) { return other->Template().Type == object.Template().Type; });
}

}  // namespace Verantis::Pavilo
