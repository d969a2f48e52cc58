#include "park/placement/EntityRemoval.h"

#include "core/ServiceLocator.h"
#include "park/model/EntityModules.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/placement/PlacementMode.h"
#include "park/view/effects/FloatingTexts.h"

namespace Verantis::Pavilo {

namespace {

// Waits for the back end. Until it agrees everything stays where it is, and nobody can do anything else with it.
class EntityRemoval : public PlacementMode {
public:
    explicit EntityRemoval(const GameEntityPointer& entity)
        : cells(entity->Spatial->OccupiedCells()), cardId(Need(entity->GetModule<ParkObjectDataProvider>()).CardId()) {
        Add(entity);
    }
    bool Empty() const { return entities.empty(); }
    void Spare(const GameEntityPointer& entity) { std::erase(entities, entity); }

    bool CanConfirm() const override { return false; }
    const CellSet& OccupiedCells() const override { return cells; }

    void Confirm() override {
        WaitForServer(static_cast<int>(entities.size()));
        const OneBatchCall together(Service<ExecutionBatchManager>()->ImmediateBatch);
        for (const GameEntityPointer& entity : entities) {
            entity->SetCurrentState(GameEntityState::Placing);
            entity->GetModule<ParkObjectDataProvider>()->CommitEntityRemoval(this);
        }
    }

protected:
    int SubjectCardId() const override { return cardId; }
    void Rollback() override {
        for (const GameEntityPointer& entity : entities) {
            if (!entity->Disposed()) entity->SetCurrentState(GameEntityState::Default);
        }
    }

private:
    // What it holds goes first.
    void Add(const GameEntityPointer& entity) {
        if (const auto* container = entity->GetModule<IContainsEntities>()) {
            for (const GameEntityPointer& contained : container->ContainedEntities()) Add(contained);
        }
        if (entity->HasModule<ParkObjectDataProvider>()) entities.push_back(entity);
    }

    const CellSet cells;
    const int cardId;
    std::vector<GameEntityPointer> entities;
};

}  // namespace

bool RemoveFromPark(const GameEntityPointer& entity) {
    bool refused = false;
    for (const auto* module : entity->GetModules<ICanCancelEntityRemoval>()) {
        const EntityRemovalCancelResult result = module->GetCancelResult();
        if (result.CanEntityBeRemoved()) continue;
        refused = true;
        Service<IMessageBus>()->Publish(ShowScrollingMessageMessage(entity.get(), result.ReasonDisplay,
                                                                    Color{1, 1, 1, 1}, entity->Spatial->Anchor()));
    }
    if (!refused) std::make_shared<EntityRemoval>(entity)->Confirm();
    return !refused;
}

void RemoveContents(const GameEntityPointer& entity) {
    const auto removal = std::make_shared<EntityRemoval>(entity);
    removal->Spare(entity);
    if (!removal->Empty()) removal->Confirm();
}

}  // namespace Verantis::Pavilo
