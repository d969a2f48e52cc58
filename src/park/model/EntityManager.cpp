#include "park/model/EntityManager.h"

#include <algorithm>

#include "park/model/EntityMessages.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

bool IsOfType(const GameEntity& entity, GameEntityType type) {
    const auto* kind = entity.GetModule<ITemplateNameProviderModule>();
    return kind && kind->TemplateName() == type.TypeString;
}

SilentEntityManager::SilentEntityManager(IMessageBus* messageBus) : messageBus(messageBus) {
    messageBus->Subscribe<EntityMovedMessage>(this, [this](const auto& message) { Follow(message.Entity); });
    messageBus->Subscribe<EntityFlippedMessage>(this, [this](const auto& message) { Follow(message.Entity); });
    messageBus->Subscribe<EntityDeformedMessage>(this, [this](const auto& message) { Follow(message.Entity); });
}

SilentEntityManager::~SilentEntityManager() {
    for (const auto& [number, entry] : entries) entry.entity->Dispose();
}

// --- Coming and going

void SilentEntityManager::AddEntities(const Entities& added) {
    for (const GameEntityPointer& entity : added) {
        entity->SetEntityManager(this);
        if (numbers.contains(entity.get())) continue;
        const auto* named = entity->GetModule<ITemplateNameProviderModule>();
        numbers[entity.get()] = ++lastNumber;
        Entry& entry = entries[lastNumber];
        entry = {entity, named ? named->TemplateName() : "unknown", entity->Renderer->Layer, {}};
        Occupy(lastNumber, entry);
    }
}

void SilentEntityManager::RemoveEntities(const Entities& removed) {
    for (const GameEntityPointer& entity : removed) {
        const auto number = numbers.find(entity.get());
        if (number == numbers.end()) continue;
        Vacate(number->second, entries.at(number->second));
        entries.erase(number->second);
        numbers.erase(number);
        entity->SetEntityManager(nullptr);
        entity->Dispose();
    }
}

void SilentEntityManager::Occupy(int number, Entry& entry) {
    entry.cells = entry.entity->Spatial->OccupiedCells().Cells();
    for (const Cell cell : entry.cells) occupants.emplace(cell, number);
}

void SilentEntityManager::Vacate(int number, const Entry& entry) {
    for (const Cell cell : entry.cells) {
        const auto [first, last] = occupants.equal_range(cell);
        const auto here =
            std::find_if(first, last, [number](const auto& occupant) { return occupant.second == number; });
        if (here != last) occupants.erase(here);
    }
}

void SilentEntityManager::Follow(const GameEntityPointer& entity) {
    const auto number = numbers.find(entity.get());
    if (number == numbers.end()) return;
    Entry& entry = entries.at(number->second);
    Vacate(number->second, entry);
    Occupy(number->second, entry);
}

// --- Questions

template <class Condition>
IEntityManager::Entities SilentEntityManager::Select(Condition condition) const {
    Entities selected;
    for (const auto& [number, entry] : entries) {
        if (condition(entry)) selected.push_back(entry.entity);
    }
    return selected;
}

IEntityManager::Entities SilentEntityManager::GetEntities() const {
    return Select([](const Entry&) { return true; });
}

IEntityManager::Entities SilentEntityManager::GetEntitiesOfType(GameEntityType type) const {
    return Select([type](const Entry& entry) { return entry.type == type.TypeString; });
}

IEntityManager::Entities SilentEntityManager::GetEntitiesOfRendererLayer(std::string_view layer) const {
    return Select([layer](const Entry& entry) { return entry.layer == layer; });
}

IEntityManager::Entities SilentEntityManager::OccupantsOf(Cell cell) const {
    Entities here;
    std::vector<int> found;
    const auto [first, last] = occupants.equal_range(cell);
    for (auto occupant = first; occupant != last; ++occupant) found.push_back(occupant->second);
    std::sort(found.begin(), found.end());
    for (const int number : found) here.push_back(entries.at(number).entity);
    return here;
}

IEntityManager::Entities SilentEntityManager::GetLayerEntitiesAt(Cell cell, std::string_view layer) const {
    Entities here = OccupantsOf(cell);
    std::erase_if(here, [layer](const GameEntityPointer& entity) { return entity->Renderer->Layer != layer; });
    return here;
}

GameEntityPointer SilentEntityManager::GetGroundEntity(Cell cell) const {
    for (const GameEntityPointer& entity : GetLayerEntitiesAt(cell, RenderLayer::Ground)) {
        if (entity->Spatial->Anchor() == cell) return entity;
    }
    return nullptr;
}

// Characters cover no cells: they are at the cell that they are anchored to.
IEntityManager::Entities SilentEntityManager::GetNonGroundEntitiesAt(Cell cell, bool ignoreAgents) const {
    Entities here = GetLayerEntitiesAt(cell, RenderLayer::GameObject);
    if (ignoreAgents) return here;
    const Entities agents = Select([cell](const Entry& entry) {
        return entry.layer == RenderLayer::Agent && entry.entity->Spatial->Anchor() == cell;
    });
    here.insert(here.end(), agents.begin(), agents.end());
    return here;
}

// --- The own park

void EntityManager::AddEntities(const Entities& added) {
    SilentEntityManager::AddEntities(added);
    messageBus->Publish(EntitiesAddedMessage(this, added));
}

void EntityManager::RemoveEntities(const Entities& removed) {
    messageBus->Publish(EntitiesRemovedMessage(this, removed));
    SilentEntityManager::RemoveEntities(removed);
}

}  // namespace Verantis::Pavilo
