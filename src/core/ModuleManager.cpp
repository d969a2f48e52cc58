/*
 * Keeps the registered modules in one process-wide list and passes lifecycle calls on to them:
 * OnRegister when one joins, OnGameInitialized for all when loading ends, Dispose when one leaves.
 * Lookups go by exact type, so a module is found only under the type it was registered with.
 */
#include "core/ModuleManager.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Tessaly {

namespace {

struct Entry {
    Engine::TypeId type;
    IModule* module;
    // Find hands this out to be cast back from void*; with multiple inheritance the IModule
    // pointer may hold another address.
    void* typed;  // The same object as the interface that it was registered under.
};

std::vector<Entry>& Modules() {
    static std::vector<Entry> modules;
    return modules;
}

auto Position(Engine::TypeId type) {
    return std::find_if(Modules().begin(), Modules().end(), [type](const Entry& entry) { return entry.type == type; });
}

}  // namespace

void ModuleManager::Register(Engine::TypeId type, IModule* module, void* typed) {
    try {
        if (Find(type)) throw std::invalid_argument(type.FullName() + " is registered already");
        Modules().push_back({type, module, typed});
        module->OnRegister();
        Engine::Log("Registered: " + type.FullName());
    } catch (...) {
        Engine::LogWarning("Module cannot be registered! " + Engine::DescribeException());
    }
}

void* ModuleManager::Find(Engine::TypeId type) {
    const auto found = Position(type);
    return found == Modules().end() ? nullptr : found->typed;
}

void ModuleManager::Unregister(Engine::TypeId type) {
    const auto found = Position(type);
    if (found == Modules().end()) return;
    Engine::Log("Unregistering " + Engine::TypeNameOf(*found->module));
    found->module->Dispose();
    Modules().erase(found);
}

void ModuleManager::UnregisterAllModules() {
    Engine::Log("Unregistering all modules");
    while (!Modules().empty()) {
        // It leaves the list before Dispose runs, so code called from there no longer finds it.
        IModule* last = Modules().back().module;
        Modules().pop_back();
        last->Dispose();
    }
}

void ModuleManager::OnFinishLoading() {
    // The size is read anew each round, so modules registered meanwhile get their call too.
    for (size_t index = 0; index < Modules().size(); ++index) Modules()[index].module->OnGameInitialized();
}

}  // namespace Tessaly
