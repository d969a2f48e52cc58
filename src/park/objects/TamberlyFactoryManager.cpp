#include "park/objects/TamberlyFactoryManager.h"

#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/data/Xml.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkAnswers.h"

namespace Verantis::Pavilo {

static const Offer<IFactoryManager, TamberlyFactoryManager> offerIFactoryManager;
static const OfferAlias<IInitializableFactoryManager, IFactoryManager> offerIInitializableFactoryManager;

TamberlyFactoryManager::TamberlyFactoryManager(IMessageBus* messageBus, IInstanceManager* instanceManager,
                                               ExecutionBatchManager* executionBatchManager,
                                               ISoundManager* soundManager)
    : services{messageBus, executionBatchManager, soundManager, instanceManager} {}

// --- Entities

GameEntityPointer TamberlyFactoryManager::CreateNewEntityFromCard(int cardId, CardType type) {
    const MakesForOwnPark ownPark;
    IPaviloEntityFactory* factory = GetFactoryByCard(type);
    GameEntityPointer entity = factory ? factory->CreateNewEntityFromCard(cardId) : nullptr;
    if (entity) Need(services.Instances).Own().EntityManager->AddEntity(entity);
    return entity;
}

GameEntityPointer TamberlyFactoryManager::CreateEntity(const std::shared_ptr<VOParkObject>& data) {
    const VOParkObject& record = Need(data.get());
    const std::pair<const std::type_info&, IPaviloEntityFactory&> byRecord[] = {
        {typeid(VOAnimal), animals},
        {typeid(VOBuilding), buildings},
        {typeid(VODecoration), decorations},
        {typeid(VOEnclosure), enclosures},
        {typeid(VOEnclosureObject), enclosureObjects},
        {typeid(VOLandmark), landmarks},
        {typeid(VOEnclosureDecoration), enclosureDecorations},
        {typeid(VOEnclosureBuilding), enclosureBuildings},
        {typeid(VONpc), characters},
    };
    for (const auto& [type, factory] : byRecord) {
        if (type == typeid(record)) return factory.CreateEntity(data);
    }
    throw std::out_of_range("no factory for " + TypeId::OfObject(record).Name());
}

IPaviloEntityFactory* TamberlyFactoryManager::GetFactoryByCard(CardType type) {
    switch (type) {
        case CardType::Animal:
        case CardType::Baby:
            return &animals;
        case CardType::Decoration:
            return &decorations;
        case CardType::Enclosure:
            return &enclosures;
        case CardType::EnclosureObject:
            return &enclosureObjects;
        case CardType::Building:
            return &buildings;
        case CardType::Landmark:
            return &landmarks;
        case CardType::EnclosureDecoration:
            return &enclosureDecorations;
        case CardType::EnclosureBuilding:
            return &enclosureBuildings;
        case CardType::Npc:
            return &characters;
        default:
            return nullptr;
    }
}

std::vector<IPaviloEntityFactory*> TamberlyFactoryManager::Factories() {
    return {&animals,          &buildings, &decorations,          &enclosures,
            &enclosureObjects, &landmarks, &enclosureDecorations, &enclosureBuildings,
            &characters};
}

// --- Templates

void TamberlyFactoryManager::ClearPrototypes() {
    decorations.Templates.ClearTemplates();
    animals.Templates.ClearTemplates();
    enclosures.Templates.ClearTemplates();
    enclosures.ClearAttachments();
    buildings.Templates.ClearTemplates();
    enclosureObjects.Templates.ClearTemplates();
    landmarks.Templates.ClearTemplates();
    enclosureBuildings.Templates.ClearTemplates();
    characters.Templates.ClearTemplates();
}

void TamberlyFactoryManager::HandlePrototypes(const GetGamePrototypesResponse& response) {
    decorations.Templates.SetTemplates(response.Decorations);
    animals.Templates.SetTemplates(response.Animals);
    enclosures.Templates.SetTemplates(response.Enclosures);
    buildings.Templates.SetTemplates(response.Buildings);
    enclosureObjects.Templates.SetTemplates(response.EnclosureObjects);
    RecordList<VOAttachmentTemplate> extensions = response.Attachments;
    std::erase_if(extensions, [](const auto& attachment) { return attachment->AttachmentType != "enclosure"; });
    enclosures.SetAttachments(extensions);  // After the enclosures that they extend.
    enclosureDecorations.Templates.SetTemplates(response.EnclosureDecorations);
    enclosureBuildings.Templates.SetTemplates(response.EnclosureBuildings);
    landmarks.Templates.SetTemplates(response.Landmarks);
    characters.Templates.SetTemplates(response.Npcs);
}

GameEntityPointer TamberlyFactoryManager::CreateCharacter(const std::string& id) {
    return (id.starts_with("visitor.") ? visitors : workers).CreateEntity(id);
}

// --- Definitions

GameObjectDefinitionRepository* TamberlyFactoryManager::GetDefinitions(const std::string& type) {
    const std::map<std::string, GameObjectDefinitionRepository*> byType{
        {"decoration", &decorations.Definitions},
        {"animal", &animals.Definitions},
        {"enclosure", &enclosures.Definitions},
        {"building", &buildings.Definitions},
        {"visitor", &visitors.Definitions},
        {"worker", &workers.Definitions},
        {"enclosureobject", &enclosureObjects.Definitions},
        {"npc", &characters.Definitions},
        {"landmark", &landmarks.Definitions},
        {"enclosure_decoration", &enclosureDecorations.Definitions},
        {"enclosure_building", &enclosureBuildings.Definitions},
    };
    const auto found = byType.find(type);
    return found == byType.end() ? nullptr : found->second;
}

// A broken definition costs the objects of its kind, not the others.
void TamberlyFactoryManager::Load(const Xml& section) {
    for (const Xml& gameObject : section.Children("gameobject")) {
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
    if (!definitions) gameObject.Fail("no factory for the type \"" + definition->Type + "\"");
    definitions->AddDefinition(gameObject.Attribute("id"), definition);
}

}  // namespace Verantis::Pavilo
