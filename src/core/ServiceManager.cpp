/*
 * Records how services are made and builds them on request. Registrations land in entries, with
 * byService as the index by type; Resolve finds an entry and returns its finished object or has
 * Build make one. A constructor's parameters come back into Resolve, so builds nest, and
 * underConstruction tracks that nesting to catch cycles. Objects that the container makes belong
 * to lifetimes.
 */
#include "core/ServiceManager.h"

#include <algorithm>
#include <map>

#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"

namespace Verantis::Core {

ServiceManager::ServiceManager(IServiceLocatorConfig* config) {
    if (config) config->ConfigureServiceLocator(*this);
}

// Objects go from the last made to the first. A service enters lifetimes after those its
// constructor asked for, so they outlive it.
ServiceManager::~ServiceManager() {
    if (ServiceLocator::Instance() == this) ServiceLocator::Publish(nullptr);
    entries.clear();
    while (!lifetimes.empty()) lifetimes.pop_back();
}

ServiceManager::ContainerEntry* ServiceManager::Find(TypeId service, const std::string& key) {
    const auto found = byService.find(service);
    if (found == byService.end()) return nullptr;
    for (ContainerEntry* entry : found->second) {
        if (entry->key == key) return entry;
    }
    // If a type is registered only under "a", a request without a key gets that entry, while a
    // request for "b" gets null.
    return key.empty() ? found->second.front() : nullptr;
}

void ServiceManager::Register(ContainerEntry entry) {
    if (ContainerEntry* known = Find(entry.service, entry.key)) {
        entry.key = known->key;  // It keeps its place and name, and the later registration serves.
        *known = std::move(entry);
        return;
    }
    // Each entry has its own allocation, so the pointers in byService stay valid when the vector
    // grows.
    entries.push_back(std::make_unique<ContainerEntry>(std::move(entry)));
    byService[entries.back()->service].push_back(entries.back().get());
}

// Offers are made by static objects in other source files, whose order of initialization is open;
// a function static exists by the first call.
std::vector<ServiceManager::ContainerEntry>& ServiceManager::Offers() {
    static std::vector<ContainerEntry> offers;
    return offers;
}

void ServiceManager::RegisterOffered(const std::vector<std::string_view>& order) {
    std::map<std::pair<size_t, std::string>, const ContainerEntry*> sorted;
    for (const ContainerEntry& offer : Offers()) {
        const std::string name = offer.service.Name();
        // Names not in the list get place order.size() and so sort behind it by name: with the
        // list B, A and offers A, D, B, C the order is B, A, C, D.
        const auto place = static_cast<size_t>(std::ranges::find(order, name) - order.begin());
        sorted[{place, name}] = &offer;
    }
    for (const std::string_view name : order) {
        const bool offered = std::ranges::any_of(sorted, [&](const auto& each) { return each.first.second == name; });
        if (!offered) throw std::logic_error("nobody offers a service " + std::string(name));
    }
    for (const auto& [place, offer] : sorted) Register(*offer);
}

void* ServiceManager::Resolve(TypeId service, const std::string& key) {
    ContainerEntry* entry = Find(service, key);
    if (!entry) return nullptr;
    return entry->built ? entry->built : Build(*entry);
}

void* ServiceManager::Build(ContainerEntry& entry) {
    // An alias is resolved anew each time and nothing is stored, since the object belongs to the
    // other registration.
    if (!entry.implementation) return entry.make(*this).service;
    // Stays until the function ends, also when the constructor throws, so the chain never keeps a
    // stale type.
    const Construction guard(*this, entry.implementation);
    const Made made = entry.make(*this);
    lifetimes.emplace_back(made.object);
    if (!entry.perRequest) entry.built = made.service;
    // Comes after built is set, so a listener that asks for this singleton gets the same object
    // instead of a cycle.
    Activated(*made.object);
    return made.service;
}

void ServiceManager::CreateAll() {
    for (const auto& entry : entries) {
        // Passes over instances, which have built set from the start, and aliases, which have no
        // implementation.
        if (!entry->built && !entry->perRequest && entry->implementation) Build(*entry);
    }
}

bool ServiceManager::Has(TypeId service, const std::string& key) const {
    // Find isn't const because it hands out a changeable entry; here the entry is only compared
    // with null.
    return const_cast<ServiceManager*>(this)->Find(service, key) != nullptr;
}

bool ServiceManager::HasServiceNamed(const std::string& key) const {
    return std::ranges::any_of(entries, [&](const auto& entry) { return entry->key == key; });
}

std::vector<TypeId> ServiceManager::RegisteredTypes() const {
    std::vector<TypeId> types;
    for (const auto& entry : entries) types.push_back(entry->service);
    return types;
}

ServiceManager::Construction::Construction(ServiceManager& container, TypeId type) : container(container) {
    auto& chain = container.underConstruction;
    // When A needs B and B needs A, the text ends in "A -> B -> A". The throw comes before the
    // type is added, so nothing has to be removed.
    const bool cycle = Contains(chain, type);
    if (cycle) {
        std::string text = "A service needs itself: ";
        for (const TypeId link : chain) text += link.Name() + " -> ";
        throw ServiceCycle(text + type.Name());
    }
    chain.emplace_back(type);
}

}  // namespace Verantis::Core
