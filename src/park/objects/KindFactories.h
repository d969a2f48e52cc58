#pragma once

#include "park/definitions/EntityFactory.h"

// One factory for each kind of placed objects.
namespace Verantis::Pavilo {

class ParkObjectDataProvider;

class AnimalFactory : public GenericFactory<VOAnimalsTemplate, VOAnimal> {
public:
    explicit AnimalFactory(const FactoryServices& services) : GenericFactory(services, "animals") {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class BuildingFactory : public GenericFactory<VOBuildingTemplate, VOBuilding> {
public:
    explicit BuildingFactory(const FactoryServices& services) : GenericFactory(services, "buildings") {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class DecorationFactory : public GenericFactory<VODecorationTemplate, VODecoration> {
public:
    explicit DecorationFactory(const FactoryServices& services) : GenericFactory(services, "deco") {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class EnclosureDecorationFactory : public GenericFactory<VOEnclosureDecorationTemplate, VOEnclosureDecoration> {
public:
    explicit EnclosureDecorationFactory(const FactoryServices& services) : GenericFactory(services, "deco") {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class EnclosureFactory : public GenericFactory<VOEnclosureTemplate, VOEnclosure> {
public:
    using AttachmentPointer = std::shared_ptr<VOAttachmentTemplate>;
    explicit EnclosureFactory(const FactoryServices& services) : GenericFactory(services, "enclosure") {}

    // The pieces that extend enclosures. Each goes to the first enclosure of its types.
    void SetAttachments(const std::vector<AttachmentPointer>& newAttachments);
    void ClearAttachments() { attachments.clear(); }
    // Null when there is none.
    AttachmentPointer GetAttachmentTemplate(const ParkObjectDataProvider& enclosure) const;
    AttachmentPointer GetAttachmentTemplate(int cardId) const;

    // What an extension will look like: name "forest" for enclosures like "enc_forest_small".
    GameEntityPointer GetPreviewEntity(const std::string& name);

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;

private:
    void AddTankModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition);

    std::vector<AttachmentPointer> attachments;
};

class EnclosureObjectFactory : public GenericFactory<VOEnclosureObjectTemplate, VOEnclosureObject> {
public:
    explicit EnclosureObjectFactory(const FactoryServices& services) : GenericFactory(services, "enclosureObjects") {}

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
        : GenericFactory(services, "enclosureBuildings") {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

class LandmarkFactory : public GenericFactory<VOLandmarkTemplate, VOLandmark> {
public:
    explicit LandmarkFactory(const FactoryServices& services) : GenericFactory(services, "landmark") {}

protected:
    void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                        const GameObjectDefinition& definition) override;
};

// Of those who walk: visitors, staff, characters. They have neither templates nor records here.
class CharacterFactory : public Object {
public:
    GameObjectDefinitionRepository Definitions;
    GameEntityPointer CreateEntity(const std::string& id) const;
};

}  // namespace Verantis::Pavilo
