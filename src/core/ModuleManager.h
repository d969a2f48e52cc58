#pragma once

#include <vector>

#include "engine/base/TypeId.h"

namespace Tessaly {

constexpr int ThisGame = 82;  // Among those of the house.

// A module that all games of the house share: the store's payment, consent, cross-promotion.
class IModule {
public:
    virtual ~IModule() = default;
    virtual void OnRegister() = 0;
    virtual void OnGameInitialized() = 0;
    virtual void Dispose() = 0;
};

// The modules by the interface under which they were registered. Their owners keep them alive.
class ModuleManager {
public:
    // The first registration under a type stays; a failure is a warning in the engine's log.
    template <class T>
    static T* RegisterModule(T* module) {
        Register(Engine::TypeId::Of<T>(), module, module);
        return module;
    }
    template <class T>
    static T* GetModule() {
        return static_cast<T*>(Find(Engine::TypeId::Of<T>()));
    }
    template <class T>
    static void UnregisterModule() {
        Unregister(Engine::TypeId::Of<T>());
    }
    static void UnregisterAllModules();  // From the last registered to the first.
    static void OnFinishLoading();

private:
    static void Register(Engine::TypeId type, IModule* module, void* typed);
    static void* Find(Engine::TypeId type);
    static void Unregister(Engine::TypeId type);
};

}  // namespace Tessaly
