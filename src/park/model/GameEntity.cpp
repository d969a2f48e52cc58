#include "park/model/GameEntity.h"

#include <array>
#include <stdexcept>

#include "park/model/IEntityManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

// --- Types

const GameEntityType GameEntityType::Animals{"animals"};
const GameEntityType GameEntityType::Buildings{"buildings"};
const GameEntityType GameEntityType::Decorations{"decorations"};
const GameEntityType GameEntityType::Enclosures{"enclosures"};
const GameEntityType GameEntityType::EnclosureObjects{"enclosureObjects"};
const GameEntityType GameEntityType::Npcs{"npcs"};
const GameEntityType GameEntityType::Landmark{"landmark"};
const GameEntityType GameEntityType::EnclosureDecorations{"enclosureDecorations"};
const GameEntityType GameEntityType::EnclosureBuildings{"enclosureBuildings"};

GameEntityType GameEntityType::Named(std::string_view name) {
    for (const GameEntityType& type : {Animals, Buildings, Decorations, Enclosures, EnclosureObjects, Npcs, Landmark,
                                       EnclosureDecorations, EnclosureBuildings}) {
        if (type.TypeString == name) return type;
    }
    throw std::invalid_argument("Cannot cast " + std::string(name) + " to GameEntityType!");
}

// --- An entity outside of any park

namespace {

class NullEntityManager : public IEntityManager {
public:
    void AddEntities(const Entities&) override {}
    void RemoveEntities(const Entities&) override {}
    Entities GetEntities() const override { return {}; }
    Entities GetEntitiesOfType(GameEntityType) const override { return {}; }
    Entities GetEntitiesOfRendererLayer(std::string_view) const override { return {}; }
    GameEntityPointer GetGroundEntity(Cell) const override { return nullptr; }
    Entities GetNonGroundEntitiesAt(Cell, bool) const override { return {}; }
    Entities GetLayerEntitiesAt(Cell, std::string_view) const override { return {}; }
    void AddStaticEntity(const GameEntityPointer&) override {}
    void RemoveStaticEntity(const GameEntityPointer&) override {}
    Entities GetStaticEntities() const override { return {}; }
};

}  // namespace

IEntityManager& GameEntity::EntityManager() const {
    static NullEntityManager nowhere;
    return entityManager ? *entityManager : nowhere;
}

// --- Entities

GameEntity::~GameEntity() { Dispose(); }

void GameEntity::AddModule(std::shared_ptr<Object> module) {
    if (auto* owned = dynamic_cast<IGameEntityModule*>(module.get())) owned->Owner = this;
    modules.push_back(std::move(module));
}

void GameEntity::SetEntityManager(IEntityManager* value) {
    IEntityManager* old = std::exchange(entityManager, value);
    for (auto* listener : GetModules<IGameEntityManagerListener>()) listener->OnNewEntityManager(old);
}

void GameEntity::SetCurrentState(GameEntityState value) {
    const GameEntityState old = std::exchange(currentState, value);
    for (auto* listener : GetModules<IGameEntityStateListener>()) listener->OnEntityStateChanged(old, value);
}

// The modules go in the order in which they came. References to them read as null from then on.
void GameEntity::Dispose() {
    if (std::exchange(disposed, true)) return;
    for (auto* module : GetModules<IGameEntityModule>()) {
        module->Owner = nullptr;
        module->OnOwnerDisposed();
    }
    for (auto& module : std::exchange(modules, {})) module.reset();
    entityManager = nullptr;
    Renderer = nullptr;
    Spatial = nullptr;
}

}  // namespace Verantis::Pavilo
