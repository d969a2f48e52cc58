/*
 * Builds up, changes and takes apart an entity, which is a list of modules plus a renderer and a
 * place in the park. Changes of manager and state are passed on to those modules that listen for
 * them. Dispose does its work once and tells the modules before anything is let go. The fixed
 * types stand here too, as does a manager that holds nothing, for entities outside of a park.
 */
#include "park/model/GameEntity.h"

#include <array>
#include <stdexcept>

#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "park/model/EntityMessages.h"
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

// The whole name must match, capitals included: "animals" gives Animals, while "Animals" or an
// empty name throws.
GameEntityType GameEntityType::Named(std::string_view name) {
    for (const GameEntityType& type : {Animals, Buildings, Decorations, Enclosures, EnclosureObjects, Npcs, Landmark,
                                       EnclosureDecorations, EnclosureBuildings}) {
        if (type.TypeString == name) return type;
    }
    throw std::invalid_argument("Cannot cast " + std::string(name) + " to GameEntityType!");
}

// --- An entity outside of any park

namespace {

// Ignores what is added and answers each query with nothing, so callers of
// GameEntity::EntityManager need no test for null.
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

namespace {

// Whatever one of them fails at, the others go too.
void TellDisposal(IGameEntityModule& module) {
    try {
        module.OnOwnerDisposed();
    } catch (const std::exception&) {
        LogException("GameEntity.Dispose");
    }
}

// It may be what removes the entity. Definitions and the like have other owners, too.
void Retire(std::shared_ptr<Object> part) {
    // A count of 1 means that nobody else owns the part, so callers must move it in: a copy left
    // behind would make 2. Null has a count of 0 and is passed over.
    if (part.use_count() == 1 && Application::Exists()) Application::Current().Retire(std::move(part));
}

}  // namespace

GameEntity::~GameEntity() { Dispose(); }

void GameEntity::AddModule(std::shared_ptr<Object> module) {
    auto* owned = dynamic_cast<IGameEntityModule*>(module.get());
    // Stored before OnOwnerSet, so that the module can already find itself and the earlier ones
    // through its owner; later ones aren't there yet.
    modules.push_back(std::move(module));
    if (!owned) return;
    owned->Owner = this;
    owned->OnOwnerSet();
}

void GameEntity::SetEntityManager(IEntityManager* value) {
    modules.shrink_to_fit();  // It is complete by now.
    IEntityManager* old = std::exchange(entityManager, value);
    ForEachModule<IGameEntityManagerListener>([old](auto& listener) { listener.OnNewEntityManager(old); });
}

void GameEntity::SetCurrentState(GameEntityState value) {
    const GameEntityState old = std::exchange(currentState, value);
    ForEachModule<IGameEntityStateListener>([=](auto& listener) { listener.OnEntityStateChanged(old, value); });
}

void GameEntity::SetLook(const std::string& state) {
    if (std::exchange(Renderer->State, state) == state) return;
    // shared_from_this needs an entity held by a shared_ptr, so a change of look can't be
    // published from its constructor or destructor.
    Service<IMessageBus>()->Publish(EntityStateChangedMessage(this, shared_from_this()));
}

void GameEntity::Dispose() {
    // Set first, so that a module which disposes of the entity from OnOwnerDisposed, or the
    // destructor afterwards, finds nothing to do.
    if (std::exchange(disposed, true)) return;
    const std::vector<IGameEntityModule*> owned = GetModules<IGameEntityModule>();
    for (IGameEntityModule* module : owned) TellDisposal(*module);
    // Only after all have been told, since a module may still use its owner, and through it the
    // others, in OnOwnerDisposed.
    for (IGameEntityModule* module : owned) module->Owner = nullptr;
    for (auto& module : std::exchange(modules, {})) Retire(std::move(module));
    Retire(std::exchange(Renderer, nullptr));
    Retire(std::exchange(Spatial, nullptr));
    entityManager = nullptr;
}

}  // namespace Verantis::Pavilo
