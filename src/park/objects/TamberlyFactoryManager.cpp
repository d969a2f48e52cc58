/*
 * Finds the factory in charge of a request and lets it do the work. The list of factories is
 * searched from front to back in three ways: by card type, by asking whether a factory makes a
 * given record, and by the name of a definition type; the first match wins. Visitors and workers
 * have factories beside that list and are told apart by id. Definitions read from XML end up in
 * the repository of the factory in charge.
 */
#include "park/objects/TamberlyFactoryManager.h"

#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/data/Xml.h"
#include "park/life/NpcDataProvider.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkAnswers.h"

namespace Verantis::Pavilo {

static const Offer<IFactoryManager, TamberlyFactoryManager> offerIFactoryManager;
static const OfferAlias<IInitializableFactoryManager, IFactoryManager> offerIInitializableFactoryManager;

// The fold pushes the factories in the order of Kinds, which is also the order of every later
// search. A braced list wouldn't do, as unique_ptr can't be copied out of it.
template <class... Kinds>
static std::vector<std::unique_ptr<IPaviloEntityFactory>> MakeFactories(const FactoryServices& services) {
    std::vector<std::unique_ptr<IPaviloEntityFactory>> factories;
    (factories.push_back(std::make_unique<Kinds>(services)), ...);
    return factories;
}

// A new kind of objects is named here; everything else its factory says itself.
TamberlyFactoryManager::TamberlyFactoryManager(IMessageBus* messageBus, IInstanceManager* instanceManager,
                                               ExecutionBatchManager* executionBatchManager,
                                               ISoundManager* soundManager)
    : services{messageBus, executionBatchManager, soundManager, instanceManager},
      factories(
          MakeFactories<AnimalFactory, BuildingFactory, DecorationFactory, EnclosureFactory, EnclosureObjectFactory,
                        EnclosureDecorationFactory, EnclosureBuildingFactory, LandmarkFactory, NpcFactory>(services)) {}

// --- Entities

GameEntityPointer TamberlyFactoryManager::CreateNewEntityFromCard(int cardId, CardType type) {
    // Stays in scope until the return, so both the making and the adding happen under it.
    const MakesForOwnPark ownPark;
    IPaviloEntityFactory* factory = GetFactoryByCard(type);
    GameEntityPointer entity = factory ? factory->CreateNewEntityFromCard(cardId) : nullptr;
    // The entity joins the player's own park here, so a caller mustn't add it again. A null
    // entity, from a missing factory or from the factory itself, is passed on as it is.
    if (entity) Need(services.Instances).Own().EntityManager->AddEntity(entity);
    return entity;
}

// Unlike the way from a card, this adds the entity to no park itself, and a record that no factory
// claims throws out_of_range instead of giving null.
GameEntityPointer TamberlyFactoryManager::CreateEntity(const std::shared_ptr<VOParkObject>& data) {
    const VOParkObject& record = Need(data.get());
    for (const auto& factory : factories) {
        if (factory->Makes(record)) return factory->CreateEntity(data);
    }
    throw std::out_of_range("no factory for " + TypeId::OfObject(record).Name());
}

// The pointer belongs to the list, which doesn't change after construction, so it holds as long as
// the manager does.
IPaviloEntityFactory* TamberlyFactoryManager::GetFactoryByCard(CardType type) {
    for (const auto& factory : factories) {
        if (Overlaps(factory->Kind.Cards, type)) return factory.get();
    }
    return nullptr;
}

// --- Templates

void TamberlyFactoryManager::ClearPrototypes() {
    for (const auto& factory : factories) factory->ClearTemplates();
}

void TamberlyFactoryManager::HandlePrototypes(const GetGamePrototypesResponse& response) {
    for (const auto& factory : factories) factory->TakeTemplates(response);
}

// The dot counts: "visitor.anna" goes to the visitors, while "visitor" alone goes to the workers,
// like any other id.
GameEntityPointer TamberlyFactoryManager::CreateCharacter(const std::string& id) {
    return (id.starts_with("visitor.") ? visitors : workers).CreateEntity(id);
}

// --- Definitions

GameObjectDefinitionRepository* TamberlyFactoryManager::GetDefinitions(const std::string& type) {
    // These two aren't in the list, so the loop below would miss them.
    if (type == "visitor") return &visitors.Definitions;
    if (type == "worker") return &workers.Definitions;
    for (const auto& factory : factories) {
        if (factory->Kind.Definitions == type) return &factory->Definitions;
    }
    return nullptr;
}

// A broken definition costs the objects of its kind, not the others.
void TamberlyFactoryManager::Load(const Xml& section) {
    for (const Xml& gameObject : section.Children("gameobject")) {
        // Caught inside the loop, so the next object is still read. Other exceptions than XmlError
        // end the loading, with the earlier definitions kept.
        try {
            AddDefinition(gameObject);
        } catch (const XmlError& error) {
            Logger::Log(std::string("[Definitions]") + error.what(), LogLevel::Warning);
        }
    }
}

void TamberlyFactoryManager::AddDefinition(const Xml& gameObject) {
    const GameObjectDefinitionPointer definition = GameObjectDefinition::Read(gameObject);
    GameObjectDefinitionRepository* definitions = GetDefinitions(definition->Type);
    // Fail has to throw, as the next line uses the pointer.
    if (!definitions) gameObject.Fail("no factory for the type \"" + definition->Type + "\"");
    definitions->AddDefinition(gameObject.Attribute("id"), definition);
}

}  // namespace Verantis::Pavilo
