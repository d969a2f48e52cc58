/*
 * Holds the entities of a park and finds them by type, by renderer layer and by cell. Each entity
 * has one entry; the groups and the grid squares point to it, so it must leave them when the
 * entity goes. Entries carry rising numbers, which keep the groups in the order of adding. Moved,
 * flipped and deformed messages make the manager file an entity's cells anew. EntityManager
 * announces coming and going on top of that.
 */
#include "park/model/EntityManager.h"

#include <algorithm>

#include "park/model/EntityMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

bool IsOfType(const GameEntity& entity, GameEntityType type) {
    const auto* kind = entity.GetModule<ITemplateNameProviderModule>();
    return kind && kind->TemplateName() == type.TypeString;
}

std::unordered_multiset<int> IEntityManager::GetCardIds() const {
    std::unordered_multiset<int> cards;
    for (const GameEntityPointer& entity : GetEntities()) {
        if (const auto* object = entity->GetModule<ParkObjectDataProvider>()) cards.insert(object->CardId());
    }
    return cards;
}

SilentEntityManager::SilentEntityManager(IMessageBus* messageBus) : messageBus(messageBus) {
    messageBus->Subscribe<EntityMovedMessage>(this, [this](const auto& message) { Follow(message.Entity); });
    messageBus->Subscribe<EntityFlippedMessage>(this, [this](const auto& message) { Follow(message.Entity); });
    messageBus->Subscribe<EntityDeformedMessage>(this, [this](const auto& message) { Follow(message.Entity); });
}

SilentEntityManager::~SilentEntityManager() {
    for (const GameEntityPointer& entity : EntitiesOf(all)) entity->Dispose();
}

// --- Coming and going

void SilentEntityManager::AddEntities(const Entities& added) {
    for (const GameEntityPointer& entity : added) {
        entity->SetEntityManager(this);
        // The raw pointer is the key, and the entry holds the entity, which keeps it alive while
        // the key is in use. An entity that is already there keeps its entry and number.
        const auto [entry, isNew] = entries.try_emplace(entity.get());
        if (!isNew) continue;
        entry->second.entity = entity;
        Register(entry->second);
    }
}

void SilentEntityManager::RemoveEntities(const Entities& removed) {
    Entities gone;
    std::vector<int> numbers;
    for (const GameEntityPointer& entity : removed) {
        const auto entry = entries.find(entity.get());
        if (entry == entries.end()) continue;
        // Comes before the erase, as the squares hold pointers to the entry. The groups still do
        // until Unregister, which therefore compares numbers only.
        Vacate(entry->second);
        numbers.push_back(entry->second.number);
        gone.push_back(entity);
        entries.erase(entry);
    }
    Unregister(std::move(numbers));
    // Disposed of last, when the queries no longer find them. The list has only entities that were
    // known here, each once.
    for (const GameEntityPointer& entity : gone) {
        entity->SetEntityManager(nullptr);
        entity->Dispose();
    }
}

void SilentEntityManager::Register(Entry& entry) {
    const auto* named = entry.entity->GetModule<ITemplateNameProviderModule>();
    // Numbers only rise, so push_back keeps the groups sorted, which the binary searches in
    // Unregister need.
    entry.number = ++lastNumber;
    entry.type = named ? named->TemplateName() : "unknown";
    entry.layer = entry.entity->Renderer->Layer;
    for (Group* group : {&all, &byType[entry.type], &byLayer[entry.layer]}) {
        group->push_back({entry.number, &entry});
    }
    Occupy(entry);
}

void SilentEntityManager::Unregister(std::vector<int> numbers) {
    if (numbers.empty()) return;
    std::ranges::sort(numbers);
    const auto remove = [&](Group& group) {
        // Only the stretch between the lowest and the highest number is searched. With 5 and 9 to
        // remove from 2, 5, 7, 9, 12, that is 5, 7, 9; remove_if keeps 7, and 2, 7, 12 remain.
        const auto first = std::ranges::lower_bound(group, numbers.front(), {}, &Filed::number);
        const auto last = std::ranges::upper_bound(group, numbers.back(), {}, &Filed::number);
        const auto isGone = [&](const Filed& filed) { return std::ranges::binary_search(numbers, filed.number); };
        group.erase(std::remove_if(first, last, isGone), last);
    };
    remove(all);
    for (auto& [type, group] : byType) remove(group);
    for (auto& [layer, group] : byLayer) remove(group);
}

// A few objects share a square: that takes less room than a list for each cell, and is as fast.
static Cell SquareOf(int x, int y) {
    constexpr int Shift = 3;
    // Squares of 8 by 8 cells. The shift rounds down for negative coordinates as well: -1 gives
    // -1, where a division by 8 would give 0 and mix both sides of the origin.
    return {x >> Shift, y >> Shift};
}

std::vector<Cell> SilentEntityManager::SquaresOf(const Entry& entry) {
    std::vector<Cell> squares;
    if (entry.cells.Empty()) return squares;
    const Rectangle2D& area = entry.cells.Bounds();
    const Cell first = SquareOf(area.X, area.Y);
    // X2 and Y2 lie just outside, hence the - 1: an area with X = 6 and Width = 4 ends at cell 9
    // and covers the squares 0 and 1.
    const Cell last = SquareOf(area.X2() - 1, area.Y2() - 1);
    for (int x = first.X; x <= last.X; ++x) {
        for (int y = first.Y; y <= last.Y; ++y) squares.push_back({x, y});
    }
    return squares;
}

void SilentEntityManager::Occupy(Entry& entry) {
    // Kept as they are now, so that Vacate finds the same squares again after the entity has
    // moved.
    entry.cells = entry.entity->Spatial->OccupiedCells();
    for (const Cell square : SquaresOf(entry)) occupants[square].push_back({entry.cells.Bounds(), &entry});
}

void SilentEntityManager::Vacate(const Entry& entry) {
    for (const Cell square : SquaresOf(entry)) {
        std::erase_if(occupants[square], [&](const Occupant& occupant) { return occupant.entry == &entry; });
    }
}

void SilentEntityManager::Follow(const GameEntityPointer& entity) {
    const auto entry = entries.find(entity.get());
    if (entry == entries.end()) return;
    // Vacate needs the old cells, which Occupy overwrites, so the order matters.
    Vacate(entry->second);
    Occupy(entry->second);
}

// --- Questions

IEntityManager::Entities SilentEntityManager::EntitiesOf(const Group& group) {
    Entities entities;
    entities.reserve(group.size());
    for (const Filed& filed : group) entities.push_back(filed.entry->entity);
    return entities;
}

IEntityManager::Entities SilentEntityManager::Find(const std::map<std::string_view, Group>& groups,
                                                   std::string_view name) {
    const auto group = groups.find(name);
    return group == groups.end() ? Entities{} : EntitiesOf(group->second);
}

IEntityManager::Entities SilentEntityManager::GetEntities() const { return EntitiesOf(all); }

IEntityManager::Entities SilentEntityManager::GetEntitiesOfType(GameEntityType type) const {
    return Find(byType, type.TypeString);
}

IEntityManager::Entities SilentEntityManager::GetEntitiesOfRendererLayer(std::string_view layer) const {
    return Find(byLayer, layer);
}

IEntityManager::Entities SilentEntityManager::GetLayerEntitiesAt(Cell cell, std::string_view layer) const {
    Group here;
    const auto square = occupants.find(SquareOf(cell.X, cell.Y));
    if (square == occupants.end()) return {};
    for (const auto& [area, entry] : square->second) {
        // The square and the bounds only narrow the choice: an L-shaped footprint doesn't fill its
        // bounds, so the cells themselves have the last word.
        const bool isHere = area.Contains(cell) && entry->layer == layer && entry->cells.Contains(cell);
        if (isHere) here.push_back({entry->number, entry});
    }
    // Follow puts a moved entity at the end of its squares' lists, so the order of adding has to
    // be restored.
    std::ranges::sort(here, {}, &Filed::number);
    return EntitiesOf(here);
}

GameEntityPointer SilentEntityManager::GetGroundEntity(Cell cell) const {
    for (const GameEntityPointer& entity : GetLayerEntitiesAt(cell, RenderLayer::Ground)) {
        // Ground that merely covers the cell doesn't count, only what is anchored there.
        if (entity->Spatial->Anchor() == cell) return entity;
    }
    return nullptr;
}

// Characters cover no cells: they are at the cell that they are anchored to, which changes without a word.
IEntityManager::Entities SilentEntityManager::GetNonGroundEntitiesAt(Cell cell, bool ignoreAgents) const {
    Entities here = GetLayerEntitiesAt(cell, RenderLayer::GameObject);
    const auto agents = byLayer.find(RenderLayer::Agent);
    if (ignoreAgents || agents == byLayer.end()) return here;
    for (const auto& [number, entry] : agents->second) {
        if (entry->entity->Spatial->Anchor() == cell) here.push_back(entry->entity);
    }
    return here;
}

// --- The own park

void EntityManager::AddEntities(const Entities& added) {
    SilentEntityManager::AddEntities(added);
    // Published after the adding, so that subscribers already find the entities.
    messageBus->Publish(EntitiesAddedMessage(this, added));
}

void EntityManager::RemoveEntities(const Entities& removed) {
    // Published first: afterwards the entities have lost their manager and are disposed of.
    messageBus->Publish(EntitiesRemovedMessage(this, removed));
    SilentEntityManager::RemoveEntities(removed);
}

}  // namespace Verantis::Pavilo
