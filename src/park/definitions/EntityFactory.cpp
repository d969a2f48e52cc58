/*
 * Builds park entities from a template and a record. The template comes by its own id, by a card
 * or from the record, and its type leads to the layout. From there CreateEntity makes the entity,
 * places it, adds the modules, announces it on the bus and sets its state. Previews take a shorter
 * way without place or announcement. A missing layout is logged and gives null, so callers must
 * check the result.
 */
#include "park/definitions/EntityFactory.h"

#include "core/DBCache.h"
#include "core/Logger.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ObjectModules.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/model/SpatialStatePublisherModule.h"

namespace Verantis::Pavilo {

void FailForLackOfTemplate(const char* key, int id) {
    // The cached prototypes are dropped before the throw, so the table that lacked the template
    // isn't kept.
    DBCache::Instance().Clear(DBCache::Table::Prototypes);
    throw std::out_of_range("No template found for " + std::string(key) + " " + std::to_string(id));
}

// One sound module is made per factory and shared by the entities it creates.
ParkObjectFactory::ParkObjectFactory(const FactoryServices& services, const FactoryKind& kind)
    : IPaviloEntityFactory(kind), services(services), soundModule(std::make_shared<SoundModule>(services.Sounds)) {}

GameEntityPointer ParkObjectFactory::CreateNewEntityByTemplateId(int templateId) {
    return CreateEntity(Existing(GetTemplate(templateId), "template id", templateId), NewRecord());
}

GameEntityPointer ParkObjectFactory::CreateNewEntityFromCard(int cardId) {
    return CreateEntity(Existing(GetTemplateByCardID(cardId), "cardid", cardId), NewRecord());
}

GameEntityPointer ParkObjectFactory::CreateEntity(const std::shared_ptr<VOParkObject>& data) {
    const int templateId = data->TemplateId();
    return CreateEntity(Existing(GetTemplate(templateId), "template id", templateId), data);
}

GameObjectDefinitionPointer ParkObjectFactory::DefinitionOf(const VOParkObjectTemplate& objectTemplate) const {
    const std::string& type = objectTemplate.GameObjectType;
    GameObjectDefinitionPointer definition = GetGameObjectDefinition(type);
    if (!definition) Logger::Log("No gameObject Definition found for " + type, LogLevel::Warning);
    return definition;
}

// A preview gets the new record, but no cell, no sound module and no publisher of its place, and
// the bus hears nothing of it. It is drawn in the Gloss layer instead of GameObject.
GameEntityPointer ParkObjectFactory::CreateEntityPreview(const TemplatePointer& objectTemplate) {
    const GameObjectDefinitionPointer definition = DefinitionOf(*objectTemplate);
    if (!definition) return nullptr;
    const std::string name = Kind.Pictures + std::string(".") + objectTemplate->GameObjectType;
    GameEntityPointer entity = GameEntityFactory::Create(name, RenderLayer::Gloss);
    entity->AddModule(definition);
    AddModules(*entity, objectTemplate, NewRecord(), *definition);
    entity->SetCurrentState(GameEntityState::Default);
    return entity;
}

GameEntityPointer ParkObjectFactory::CreateEntity(const TemplatePointer& objectTemplate,
                                                  const std::shared_ptr<VOParkObject>& data) {
    const std::string& type = objectTemplate->GameObjectType;
    const GameObjectDefinitionPointer definition = DefinitionOf(*objectTemplate);
    if (!definition) return nullptr;
    // Only a warning: the entity is still built.
    if (definition->Occupation.Empty()) Logger::Log(type + " covers no cells", LogLevel::Warning);

    GameEntityPointer entity =
        GameEntityFactory::Create(Kind.Pictures + std::string(".") + type, RenderLayer::GameObject);
    // Place and flip come before the modules, so those find the entity where it stands.
    entity->Spatial->Reset(static_cast<float>(data->CellX), static_cast<float>(data->CellY), definition->Occupation);
    if (data->Flipped) entity->Spatial->Flip();
    entity->AddModule(definition);
    entity->AddModule<SpatialStatePublisherModule>(services.Bus);
    entity->AddModule(soundModule);
    AddModules(*entity, objectTemplate, data, *definition);
    // Listeners get an entity that has its modules but not yet the Default state, which is set
    // right after.
    services.Bus->Publish(GameEntityCreatedMessage(this, entity));
    entity->SetCurrentState(GameEntityState::Default);
    return entity;
}

// Without an instance manager the answer is no.
bool ParkObjectFactory::ForOwnPark() const { return services.Instances && services.Instances->BuildsOwnPark(); }

// A layout made for this very type goes before one derived from a generic layout.
GameObjectDefinitionPointer ParkObjectFactory::GetGameObjectDefinition(const std::string& id) const {
    const GameObjectDefinitionPointer own = Definitions.GetDefinition(id);
    return own ? own : Definitions.GetGenericDefinition(id);
}

// Takes the picture from the layout's parts: a "statue" wins over a "base", wherever they stand in
// the list. A skin "lion" gives "lion_card". The name is empty when template, layout or both parts
// are missing.
std::string ParkObjectFactory::GetCardImageName(int cardId) const {
    const TemplatePointer objectTemplate = GetTemplateByCardID(cardId);
    const auto definition = objectTemplate ? GetGameObjectDefinition(objectTemplate->GameObjectType) : nullptr;
    if (!definition) return "";
    for (const char* role : {"statue", "base"}) {
        const auto part = std::ranges::find(definition->Components, role, &GameObjectComponentRef::Id);
        if (part != definition->Components.end()) return part->Skin + "_card";
    }
    return "";
}

}  // namespace Verantis::Pavilo
