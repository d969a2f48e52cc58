/*
 * Ties the kinds of placed objects to the shared GenericFactory. Each of those constructors hands
 * over the list in GetGamePrototypesResponse that holds its templates, the common services, and a
 * FactoryKind with two names and the card types it answers for. What sets the kinds apart after
 * that is AddKindModules, which gets the entity to change and its template, record and definition
 * to read. EnclosureFactory also keeps a second list of templates for attachments, and
 * CharacterFactory stands outside the scheme with its own definitions.
 */
#pragma once

#include "park/definitions/EntityFactory.h"
#include "park/model/ParkAnswers.h"

// One factory for each kind of placed objects.
namespace Verantis::Pavilo {

// Named here without its header, since the declarations below take it by reference only.
class ParkObjectDataProvider;

class AnimalFactory : public GenericFactory<VOAnimalsTemplate, VOAnimal> {
public:
    // Two card types are joined here, so grown animals and babies share one factory and one list
    // of templates.
    explicit AnimalFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::Animals, services,
                         FactoryKind{"animal", "animals", CardType::Animal | CardType::Baby}) {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class BuildingFactory : public GenericFactory<VOBuildingTemplate, VOBuilding> {
public:
    explicit BuildingFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::Buildings, services,
                         FactoryKind{"building", "buildings", CardType::Building}) {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class DecorationFactory : public GenericFactory<VODecorationTemplate, VODecoration> {
public:
    explicit DecorationFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::Decorations, services,
                         FactoryKind{"decoration", "deco", CardType::Decoration}) {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class EnclosureDecorationFactory : public GenericFactory<VOEnclosureDecorationTemplate, VOEnclosureDecoration> {
public:
    // The second name, "deco", is the same as that of DecorationFactory; the first name and the
    // card type keep the two kinds apart. Whoever changes "deco" in one of them has to think of
    // the other.
    explicit EnclosureDecorationFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::EnclosureDecorations, services,
                         FactoryKind{"enclosure_decoration", "deco", CardType::EnclosureDecoration}) {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class EnclosureFactory : public GenericFactory<VOEnclosureTemplate, VOEnclosure> {
public:
    using AttachmentPointer = std::shared_ptr<VOAttachmentTemplate>;
    explicit EnclosureFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::Enclosures, services,
                         FactoryKind{"enclosure", "enclosure", CardType::Enclosure}) {}

    // The constructor names the Enclosures list alone, so the attachments need this override to be
    // taken from the same answer.
    void TakeTemplates(const GetGamePrototypesResponse& response) override;
    // Goes with TakeTemplates: whatever that one fills beyond the base class has to be emptied
    // here, or old attachments would stay behind.
    void ClearTemplates() override;
    // Null when there is none.
    AttachmentPointer GetAttachmentTemplate(const ParkObjectDataProvider& enclosure) const;
    // For callers that have a card but no enclosure standing in the park.
    AttachmentPointer GetAttachmentTemplate(int cardId) const;

    // What an extension will look like: name "forest" for enclosures like "enc_forest_small".
    GameEntityPointer GetPreviewEntity(const std::string& name);

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;

private:
    // Takes the same four arguments as AddKindModules, so that a call can be passed on as it is.
    // It is not virtual, and belongs to enclosures alone.
    void AddTankModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition);

    // Shared pointers, so an attachment that GetAttachmentTemplate has handed out stays alive for
    // its holder even when this list is emptied.
    std::vector<AttachmentPointer> attachments;  // The pieces that extend enclosures.
};

class EnclosureObjectFactory : public GenericFactory<VOEnclosureObjectTemplate, VOEnclosureObject> {
public:
    // The first name has no underscore, unlike "enclosure_decoration" and "enclosure_building".
    // The names follow no common rule, so they can't be derived from one another.
    explicit EnclosureObjectFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::EnclosureObjects, services,
                         FactoryKind{"enclosureobject", "enclosureObjects", CardType::EnclosureObject}) {}

    // What fits the landscape of the enclosure; null when there is none.
    TemplatePointer GetTemplateByEnclosure(const ParkObjectDataProvider& enclosure, EnclosureObjectType type) const;

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

// Vivarium houses.
class EnclosureBuildingFactory : public GenericFactory<VOEnclosureBuildingTemplate, VOEnclosureBuilding> {
public:
    explicit EnclosureBuildingFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::EnclosureBuildings, services,
                         FactoryKind{"enclosure_building", "enclosureBuildings", CardType::EnclosureBuilding}) {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class LandmarkFactory : public GenericFactory<VOLandmarkTemplate, VOLandmark> {
public:
    explicit LandmarkFactory(const FactoryServices& services)
        : GenericFactory(&GetGamePrototypesResponse::Landmarks, services,
                         FactoryKind{"landmark", "landmark", CardType::Landmark}) {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

// Of those who walk: visitors, staff, characters. They have neither templates nor records here.
class CharacterFactory : public Object {
public:
    // Held by value and open to others, as no GenericFactory stands behind this class to look
    // after definitions.
    GameObjectDefinitionRepository Definitions;
    GameEntityPointer CreateEntity(const std::string& id) const;
};

}  // namespace Verantis::Pavilo
