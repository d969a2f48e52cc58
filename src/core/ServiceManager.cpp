#include "core/ServiceManager.h"

#include <algorithm>

namespace Verantis::Core {

namespace {
IServiceLocator* published = nullptr;
}

IServiceLocator* ServiceLocator::Instance() { return published; }

void ServiceLocator::Publish(IServiceLocator* locator) {
    if (published && locator) throw std::logic_error("Only one service Locator may be set!");
    published = locator;
}

ServiceManager::ServiceManager(IServiceLocatorConfig* config) {
    if (config) config->ConfigureServiceLocator(*this);
}

ServiceManager::~ServiceManager() {
    if (published == this) published = nullptr;
    entries.clear();
    while (!lifetimes.empty()) lifetimes.pop_back();
}

ServiceManager::ContainerEntry* ServiceManager::Find(Engine::TypeId service, const std::string& key) {
    const auto found = byService.find(service);
    if (found == byService.end()) return nullptr;
    for (ContainerEntry* entry : found->second) {
        if (entry->key == key) return entry;
    }
    return key.empty() ? found->second.front() : nullptr;
}

void ServiceManager::Register(ContainerEntry entry) {
    if (ContainerEntry* known = Find(entry.service, entry.key)) {
        entry.key = known->key;  // It keeps its place and name, and the later registration serves.
        *known = std::move(entry);
        return;
    }
    entries.push_back(std::make_unique<ContainerEntry>(std::move(entry)));
    byService[entries.back()->service].push_back(entries.back().get());
}

void* ServiceManager::Resolve(Engine::TypeId service, const std::string& key) {
    ContainerEntry* entry = Find(service, key);
    if (!entry) return nullptr;
    return entry->built ? entry->built : Build(*entry);
}

void* ServiceManager::Build(ContainerEntry& entry) {
    if (!entry.implementation) return entry.make(*this).service;
    const Construction guard(*this, entry.implementation);
    const Made made = entry.make(*this);
    lifetimes.emplace_back(made.object);
    entry.built = made.service;
    Activated(*made.object);
    return made.service;
}

void ServiceManager::CreateAll() {
    for (const auto& entry : entries) {
        if (!entry->built && entry->implementation) Build(*entry);
    }
}

bool ServiceManager::Has(Engine::TypeId service, const std::string& key) const {
    return const_cast<ServiceManager*>(this)->Find(service, key) != nullptr;
}

bool ServiceManager::HasServiceNamed(const std::string& key) const {
    return std::any_of(entries.begin(), entries.end(), [&](const auto& entry) { return entry->key == key; });
}

std::vector<Engine::TypeId> ServiceManager::RegisteredTypes() const {
    std::vector<Engine::TypeId> types;
    for (const auto& entry : entries) types.push_back(entry->service);
    return types;
}

ServiceManager::Construction::Construction(ServiceManager& container, Engine::TypeId type) : container(container) {
    auto& chain = container.underConstruction;
    const bool cycle = std::find(chain.begin(), chain.end(), type) != chain.end();
    if (cycle) {
        std::string text = "A service needs itself: ";
        for (const Engine::TypeId link : chain) text += link.Name() + " -> ";
        throw ServiceCycle(text + type.Name());
    }
    chain.emplace_back(type);
}

}  // namespace Verantis::Core
