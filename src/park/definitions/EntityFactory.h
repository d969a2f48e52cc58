#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "park/definitions/CardType.h"
#include "park/definitions/DefinitionRepository.h"
#include "park/definitions/ParkTemplates.h"
#include "park/model/GameEntity.h"
#include "park/model/ParkRecords.h"

namespace Verantis::Core {
class IMessageBus;
class ISoundManager;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class ExecutionBatchManager;
struct GetGamePrototypesResponse;
class IInstanceManager;
class SoundModule;

using TemplatePointer = std::shared_ptr<VOParkObjectTemplate>;

// The template that an object or a card names. Throws std::out_of_range where there is none: then the stored ones lack
// it, and the next start asks for all of them.
[[noreturn]] void FailForLackOfTemplate(const char* key, int id);
template <class Template>
const Template& Existing(const Template& found, const char* key, int id) {
    if (!found) FailForLackOfTemplate(key, id);
    return found;
}

// What a factory says of the objects that it makes.
struct FactoryKind {
    const char* Definitions;  // Their type in the manifest.
    const char* Pictures;     // Begins the names of their pictures.
    CardType Cards;           // That place them.
};

// Makes the entities of one kind. Where a template is missing, these throw std::out_of_range; an entity without a
// definition is null.
class IPaviloEntityFactory : public Object {
public:
    explicit IPaviloEntityFactory(const FactoryKind& kind) : Kind(kind) {}

    const FactoryKind Kind;
    GameObjectDefinitionRepository Definitions;

    virtual bool Makes(const VOParkObject& data) const = 0;  // Whether it is a record of this kind.
    virtual void TakeTemplates(const GetGamePrototypesResponse& response) = 0;
    virtual void ClearTemplates() = 0;

    virtual GameEntityPointer CreateNewEntityByTemplateId(int templateId) = 0;
    virtual GameEntityPointer CreateNewEntityFromCard(int cardId) = 0;
    virtual GameEntityPointer CreateEntity(const std::shared_ptr<VOParkObject>& data) = 0;

    virtual TemplatePointer GetTemplate(int templateId) const = 0;  // Null when there is none, as in the next two.
    virtual TemplatePointer GetTemplateByCardID(int cardId) const = 0;
    virtual TemplatePointer GetTemplateByType(const std::string& gameObjectType) const = 0;
    virtual GameObjectDefinitionPointer GetGameObjectDefinition(const std::string& id) const = 0;
    virtual std::string GetCardImageName(int cardId) const = 0;  // Empty: the card has another picture.
};

// The templates of one kind, in the order in which they came.
template <class TTemplate>
class TemplateRepository {
public:
    using Pointer = std::shared_ptr<TTemplate>;

    Pointer GetTemplate(int id) const { return Find(&TTemplate::Id, id); }
    Pointer GetTemplateByCardID(int cardId) const { return Find(&TTemplate::CardId, cardId); }
    Pointer GetTemplateByType(const std::string& type) const { return Find(&TTemplate::GameObjectType, type); }
    const std::vector<Pointer>& GetTemplates() const { return templates; }

    // Those that were known stay the same objects. An answer without any changes nothing.
    void SetTemplates(const std::vector<Pointer>& newTemplates) {
        if (!newTemplates.empty()) UpdateOrExtendTemplates(templates, newTemplates);
    }
    void ClearTemplates() { templates.clear(); }

private:
    template <class Member, class Value>
    Pointer Find(Member member, const Value& value) const {
        const auto found =
            std::ranges::find_if(templates, [&](const Pointer& entry) { return (*entry).*member == value; });
        return found == templates.end() ? nullptr : *found;
    }

    std::vector<Pointer> templates;
};

// The part of a factory that knows its templates.
template <class Base, class TTemplate, class TData>
class TemplateFactory : public Base {
public:
    using TemplatesInAnswer = std::vector<std::shared_ptr<TTemplate>> GetGamePrototypesResponse::*;
    template <class... Arguments>
    explicit TemplateFactory(TemplatesInAnswer templates, Arguments&&... arguments)
        : Base(std::forward<Arguments>(arguments)...), templatesInAnswer(templates) {}

    TemplateRepository<TTemplate> Templates;

    bool Makes(const VOParkObject& data) const override { return typeid(data) == typeid(TData); }
    void TakeTemplates(const GetGamePrototypesResponse& response) override {
        Templates.SetTemplates(response.*templatesInAnswer);
    }
    void ClearTemplates() override { Templates.ClearTemplates(); }
    TemplatePointer GetTemplate(int templateId) const override { return Templates.GetTemplate(templateId); }
    TemplatePointer GetTemplateByCardID(int cardId) const override { return Templates.GetTemplateByCardID(cardId); }
    TemplatePointer GetTemplateByType(const std::string& type) const override {
        return Templates.GetTemplateByType(type);
    }

private:
    const TemplatesInAnswer templatesInAnswer;
};

// What factories hand on to the modules of their entities.
struct FactoryServices {
    IMessageBus* Bus;
    ExecutionBatchManager* Batches;
    ISoundManager* Sounds;
    IInstanceManager* Instances;
};

// What the factories of placed objects have in common, whatever their records are.
class ParkObjectFactory : public IPaviloEntityFactory {
public:
    ParkObjectFactory(const FactoryServices& services, const FactoryKind& kind);

    GameEntityPointer CreateNewEntityByTemplateId(int templateId) override;
    GameEntityPointer CreateNewEntityFromCard(int cardId) override;
    GameEntityPointer CreateEntity(const std::shared_ptr<VOParkObject>& data) override;
    GameObjectDefinitionPointer GetGameObjectDefinition(const std::string& id) const override;
    std::string GetCardImageName(int cardId) const override;
    // To be shown in the interface: it stands nowhere, and nobody hears of it.
    GameEntityPointer CreateEntityPreview(const TemplatePointer& objectTemplate);

protected:
    virtual std::shared_ptr<VOParkObject> NewRecord() const = 0;
    virtual void AddModules(GameEntity& entity, const TemplatePointer& objectTemplate,
                            const std::shared_ptr<VOParkObject>& data, const GameObjectDefinition& definition) = 0;
    GameEntityPointer CreateEntity(const TemplatePointer& objectTemplate, const std::shared_ptr<VOParkObject>& data);

    bool ForOwnPark() const;
    // Where the player may put it there.
    template <class TPlacable>
    void AddPlacement(GameEntity& entity) const {
        if (ForOwnPark()) entity.AddModule<TPlacable>();
    }

    const FactoryServices services;

private:
    // Or null, and a warning.
    GameObjectDefinitionPointer DefinitionOf(const VOParkObjectTemplate& objectTemplate) const;

    const std::shared_ptr<SoundModule> soundModule;  // All entities share it.
};

// The base of the factories. A kind adds the modules that make its behaviour. Their order matters: of several that
// offer the same, the first is asked, and news of the entity reach them in this order.
template <class TTemplate, class TData>
class GenericFactory : public TemplateFactory<ParkObjectFactory, TTemplate, TData> {
public:
    using TemplateFactory<ParkObjectFactory, TTemplate, TData>::TemplateFactory;

protected:
    using Template = std::shared_ptr<TTemplate>;
    using Data = std::shared_ptr<TData>;
    virtual void AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                const GameObjectDefinition& definition) = 0;

    std::shared_ptr<VOParkObject> NewRecord() const final { return std::make_shared<TData>(); }
    void AddModules(GameEntity& entity, const TemplatePointer& objectTemplate,
                    const std::shared_ptr<VOParkObject>& data, const GameObjectDefinition& definition) final {
        const Data record = std::dynamic_pointer_cast<TData>(data);
        if (!record) throw std::bad_cast();  // Of another kind.
        AddKindModules(entity, std::static_pointer_cast<TTemplate>(objectTemplate), record, definition);
    }
};

}  // namespace Verantis::Pavilo
