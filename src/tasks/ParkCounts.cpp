/*
 * Builds the counting functions that tasks use to measure the player's own park. Each builder
 * returns a closure that holds its filter by value and looks the park or the cards up anew when
 * called, so a count can be built once and read often. Two templates do the shared work: one
 * counts objects, the other distinct card ids. The results are totals, not growth; a task compares
 * them with its start count.
 */
#include "tasks/ParkCounts.h"

#include <algorithm>
#include <set>

#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/DecorationDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"

namespace Verantis::Pavilo::ParkCounts {

namespace {

const IEntityManager& OwnPark() { return *Service<IInstanceManager>()->Own().EntityManager; }

template <class Module, class Test>
GameTask::Count Objects(GameEntityType type, Test test) {
    // The closure outlives this call, so it copies the test. The inner lambda may use a reference,
    // since count_if is done with it before the closure returns.
    return [=] {
        const auto all = OwnPark().GetModules<Module>(type);
        return static_cast<float>(std::ranges::count_if(all, [&](const Module* object) { return test(*object); }));
    };
}

// The function gives the card that an object counts as; 0: none.
template <class Module, class CardOf>
GameTask::Count CountKinds(GameEntityType type, CardOf cardOf) {
    // Objects that fail the filter put a 0 into the set, which is taken out once at the end. Cards
    // 7, 7, 0 and 9 give the set {0, 7, 9} and so a count of 2.
    return [=] {
        std::set<int> cards;
        for (const Module* object : OwnPark().GetModules<Module>(type)) cards.insert(cardOf(*object));
        cards.erase(0);
        return static_cast<float>(cards.size());
    };
}

}  // namespace

// False when no enclosure provider is found for the animal, so AnimalKindsIn leaves such an animal
// out.
bool LivesIn(const AnimalDataProvider& animal, int enclosureTypes) {
    const auto* enclosure = ModuleOf<EnclosureDataProvider>(animal.EnclosureEntity());
    return enclosure && Shares(enclosure->Template().EnclosureTypes, enclosureTypes);
}

// Goes by the types that the animal's template allows, so its present enclosure plays no part;
// AnimalKindsIn goes by the actual one.
GameTask::Count Animals(int enclosureTypes) {
    return Objects<AnimalDataProvider>(GameEntityType::Animals, [=](const auto& animal) {
        return Shares(animal.Template().AllowedEnclosureTypes, enclosureTypes);
    });
}

GameTask::Count Enclosures(int enclosureTypes) {
    return Objects<EnclosureDataProvider>(GameEntityType::Enclosures, [=](const auto& enclosure) {
        return Shares(enclosure.Template().EnclosureTypes, enclosureTypes);
    });
}

GameTask::Count AnimalKindsIn(int enclosureTypes) {
    return CountKinds<AnimalDataProvider>(GameEntityType::Animals, [=](const AnimalDataProvider& animal) {
        return LivesIn(animal, enclosureTypes) ? animal.Species().CardId : 0;
    });
}

GameTask::Count AnimalKindsOf(CardRarity rarity) {
    return CountKinds<AnimalDataProvider>(GameEntityType::Animals, [=](const AnimalDataProvider& animal) {
        // The rarity is that of the animal's own card, but the id counted is that of its species.
        // An animal without a card is left out.
        const CardPointer card = animal.Card();
        return card && card->Rarity == rarity ? animal.Species().CardId : 0;
    });
}

GameTask::Count EnclosureKinds(int enclosureTypes) {
    return CountKinds<EnclosureDataProvider>(GameEntityType::Enclosures, [=](const auto& enclosure) {
        return Shares(enclosure.Template().EnclosureTypes, enclosureTypes) ? enclosure.CardId() : 0;
    });
}

GameTask::Count BuildingKinds(BuildingType type) {
    return CountKinds<BuildingDataProvider>(GameEntityType::Buildings, [=](const auto& building) {
        return SameKind(building.Type(), type) ? building.CardId() : 0;
    });
}

GameTask::Count DecorationKinds(DecorationType type) {
    return CountKinds<DecorationDataProvider>(GameEntityType::Decorations, [=](const auto& decoration) {
        return decoration.Template().Type == type ? decoration.CardId() : 0;
    });
}

GameTask::Count DecorationKindsOf(int cardCategories) {
    return CountKinds<DecorationDataProvider>(GameEntityType::Decorations, [=](const auto& decoration) {
        const CardPointer card = decoration.Card();
        return card && (card->Category & cardCategories) != 0 ? card->Id : 0;
    });
}

GameTask::Count AnimalsTogether(const std::string& species) {
    return [=] {
        // Herds are compared, not added up: enclosures with 3 and 5 of the species give 5, and
        // none at all gives 0.
        size_t most = 0;
        for (const auto* enclosure : OwnPark().GetModules<EnclosureContainerModule>(GameEntityType::Enclosures)) {
            if (enclosure->GetAnimalType() != species) continue;
            most = std::max(most, enclosure->GetContainedModules<AnimalDataProvider>().size());
        }
        return static_cast<float>(most);
    };
}

GameTask::Count AnimalsEverBuilt(const std::string& species) {
    return [=] {
        int built = 0;
        // Adults and babies have separate cards, so both Built numbers are added; a card that is
        // not found adds nothing.
        for (const auto& [name, type] :
             {std::pair(species, CardType::Animal), std::pair(species + "_baby", CardType::Baby)}) {
            const CardPointer card = Service<ICardManager>()->GetCardByNameAndType(name, type);
            if (card) built += card->Built;
        }
        return static_cast<float>(built);
    };
}

}  // namespace Verantis::Pavilo::ParkCounts
