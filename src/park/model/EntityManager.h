#pragma once

#include <map>
#include <string_view>
#include <unordered_map>

#include "core/MessageBus.h"
#include "park/model/CellSet.h"
#include "park/model/IEntityManager.h"

namespace Verantis::Pavilo {

// Names what an entity is filed under: the kind of a park object.
class ITemplateNameProviderModule {
public:
    virtual ~ITemplateNameProviderModule() = default;
    virtual std::string_view TemplateName() const = 0;  // Of a constant.
};

bool IsOfType(const GameEntity& entity, GameEntityType type);

// The entities of a park that nobody hears of: a friend's.
class SilentEntityManager : public Object, public IEntityManager {
public:
    explicit SilentEntityManager(IMessageBus* messageBus);
    ~SilentEntityManager() override;

    void AddEntities(const Entities& added) override;
    void RemoveEntities(const Entities& removed) override;
    Entities GetEntities() const override;
    Entities GetEntitiesOfType(GameEntityType type) const override;
    Entities GetEntitiesOfRendererLayer(std::string_view layer) const override;
    GameEntityPointer GetGroundEntity(Cell cell) const override;
    Entities GetNonGroundEntitiesAt(Cell cell, bool ignoreAgents) const override;
    Entities GetLayerEntitiesAt(Cell cell, std::string_view layer) const override;
    void AddStaticEntity(const GameEntityPointer& entity) override { staticEntities.push_back(entity); }
    void RemoveStaticEntity(const GameEntityPointer& entity) override { std::erase(staticEntities, entity); }
    Entities GetStaticEntities() const override { return staticEntities; }

protected:
    IMessageBus* const messageBus;

private:
    // What an entity was filed under: its modules may say otherwise by now.
    struct Entry {
        GameEntityPointer entity;
        int number = 0;
        std::string_view type;
        std::string_view layer;
        CellSet cells;
    };
    struct Filed {
        int number;
        const Entry* entry;
    };
    struct Occupant {
        Rectangle2D area;
        const Entry* entry;
    };
    using Group = std::vector<Filed>;  // In the order in which they were added.
    static Entities EntitiesOf(const Group& group);
    static Entities Find(const std::map<std::string_view, Group>& groups, std::string_view name);
    void Register(Entry& entry);
    void Unregister(std::vector<int> numbers);
    void Occupy(Entry& entry);
    void Vacate(const Entry& entry);
    static std::vector<Cell> SquaresOf(const Entry& entry);
    void Follow(const GameEntityPointer& entity);  // To the cells that it covers now.

    std::unordered_map<const GameEntity*, Entry> entries;
    Group all;
    std::map<std::string_view, Group> byType;
    std::map<std::string_view, Group> byLayer;
    std::unordered_map<Cell, std::vector<Occupant>> occupants;  // By squares of the park.
    int lastNumber = 0;
    Entities staticEntities;
};

// Those of the own park: the client hears of each that comes or goes.
class EntityManager : public SilentEntityManager {
public:
    using SilentEntityManager::SilentEntityManager;
    void AddEntities(const Entities& added) override;
    void RemoveEntities(const Entities& removed) override;
};

}  // namespace Verantis::Pavilo
