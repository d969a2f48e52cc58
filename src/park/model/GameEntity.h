#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/Namespace.h"
#include "engine/base/Object.h"
#include "park/model/ModuleCast.h"

namespace Verantis::Pavilo {

class GameEntity;
class IEntityManager;
class ISpatialModule;
class SpriteRenderModule;

enum class GameEntityState { Undefined = 0, Default = 1, Placing = 2 };  // Placing: the player moves it right now.

// The kinds of park objects, by the names that definitions and answers use.
class GameEntityType {
public:
    static const GameEntityType Animals, Buildings, Decorations, Enclosures, EnclosureObjects, Npcs, Landmark,
        EnclosureDecorations, EnclosureBuildings;
    static GameEntityType Named(std::string_view name);  // Throws std::invalid_argument for a name that nobody has.

    std::string_view TypeString;
    bool operator==(const GameEntityType&) const = default;
};

// A module that knows the entity it belongs to.
class IGameEntityModule {
public:
    virtual ~IGameEntityModule() = default;
    virtual void OnOwnerSet() {}
    virtual void OnOwnerDisposed() {}  // All modules are still there, but the park has let go of the entity.
    GameEntity* Owner = nullptr;       // Null once the entity is disposed.
};

// Implemented by modules that want to hear of changes to their entity.
class IGameEntityStateListener {
public:
    virtual ~IGameEntityStateListener() = default;
    virtual void OnEntityStateChanged(GameEntityState oldState, GameEntityState newState) = 0;
};
class IGameEntityManagerListener {
public:
    virtual ~IGameEntityManagerListener() = default;
    virtual void OnNewEntityManager(IEntityManager* oldManager) = 0;
};

// Whatever stands or walks in a park. It has no behaviour of its own: that comes with its modules, which are found by
// their class or by an interface, the first that was added first.
//
// The park's entity manager and whoever still shows an entity share it. A disposed entity stays valid but empty. Its
// modules live until the end of the frame, so each of them may remove its own entity.
class GameEntity : public Object, public std::enable_shared_from_this<GameEntity> {
public:
    GameEntity() = default;
    GameEntity(const GameEntity&) = delete;
    ~GameEntity() override;

    template <class Module, class... Arguments>
    Module& AddModule(Arguments&&... arguments) {
        auto module = std::make_shared<Module>(std::forward<Arguments>(arguments)...);
        Module& added = *module;
        AddModule(std::move(module));
        return added;
    }
    void AddModule(std::shared_ptr<Object> module);  // Definitions are shared between entities.

    template <class T>
    T* GetModule() const {
        for (const auto& module : modules) {
            if (T* found = ModuleCast<T>(module.get())) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetModules() const {
        std::vector<T*> found;
        for (const auto& module : modules) {
            if (T* match = ModuleCast<T>(module.get())) found.push_back(match);
        }
        return found;
    }
    // Calls each that is still there: one of them may remove the entity.
    template <class T, class Call>
    void ForEachModule(Call call) const {
        const std::vector<T*> found = GetModules<T>();
        const std::vector<Ref<T>> modulesFound(found.begin(), found.end());
        for (const Ref<T>& module : modulesFound) {
            if (module) call(*module);
        }
    }
    template <class T>
    bool HasModule() const {
        return GetModule<T>() != nullptr;
    }

    std::shared_ptr<ISpatialModule> Spatial;       // Where it stands; null once disposed.
    std::shared_ptr<SpriteRenderModule> Renderer;  // What it looks like; likewise.

    IEntityManager& EntityManager() const;  // Of its park. Outside of one: a manager that knows nothing.
    void SetEntityManager(IEntityManager* value);
    GameEntityState CurrentState() const { return currentState; }
    void SetCurrentState(GameEntityState value);
    void SetLook(const std::string& state);  // Of its definition. Another one is drawn at once.

    void Dispose();
    bool Disposed() const { return disposed; }

private:
    std::vector<std::shared_ptr<Object>> modules;
    IEntityManager* entityManager = nullptr;
    GameEntityState currentState = GameEntityState::Undefined;
    bool disposed = false;
};
using GameEntityPointer = std::shared_ptr<GameEntity>;

}  // namespace Verantis::Pavilo
