#pragma once

#include <string_view>
#include <unordered_set>
#include <vector>

#include "park/model/Cell.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// The entities of one park. Answers are copies: what they hold may come and go meanwhile.
class IEntityManager {
public:
    using Entities = std::vector<GameEntityPointer>;
    virtual ~IEntityManager() = default;

    void AddEntity(const GameEntityPointer& entity) { AddEntities({entity}); }
    virtual void AddEntities(const Entities& added) = 0;
    void RemoveEntity(const GameEntityPointer& entity) { RemoveEntities({entity}); }
    virtual void RemoveEntities(const Entities& removed) = 0;  // And disposes them.

    virtual Entities GetEntities() const = 0;
    virtual Entities GetEntitiesOfType(GameEntityType type) const = 0;
    // Of those of a type that have such a module. Use them in this frame.
    template <class Module>
    std::vector<Module*> GetModules(GameEntityType type) const {
        std::vector<Module*> modules;
        for (const GameEntityPointer& entity : GetEntitiesOfType(type)) {
            if (auto* module = entity->GetModule<Module>()) modules.push_back(module);
        }
        return modules;
    }
    virtual Entities GetEntitiesOfRendererLayer(std::string_view layer) const = 0;
    std::unordered_multiset<int> GetCardIds() const;  // The card of each object.

    virtual GameEntityPointer GetGroundEntity(Cell cell) const = 0;  // Null when there is none.
    virtual Entities GetNonGroundEntitiesAt(Cell cell, bool ignoreAgents) const = 0;
    virtual Entities GetLayerEntitiesAt(Cell cell, std::string_view layer) const = 0;

    // Kept apart: none of the others finds them.
    virtual void AddStaticEntity(const GameEntityPointer& entity) = 0;
    virtual void RemoveStaticEntity(const GameEntityPointer& entity) = 0;
    virtual Entities GetStaticEntities() const = 0;
};

}  // namespace Verantis::Pavilo
