#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/TypeId.h"
#include "park/definitions/CardType.h"
#include "park/definitions/ParkTemplates.h"
#include "park/life/FriendJobs.h"
#include "park/life/JobProvider.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkRecords.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Hosting.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

class AnimalDataProvider;
class VivariumEnclosureContainerModul;

// A vivarium house holds tanks: enclosures that only its window shows. They go wherever it goes.
class EnclosureBuildingDataProvider : public KindDataProvider<VOEnclosureBuildingTemplate, VOEnclosureBuilding>,
                                      public IPinActionHandler,
                                      public IJobProvider,
                                      public ISimulationListener,
                                      public IContextMenuButtonProvider,
                                      public IFriendJobProvider,
                                      public ISpatialStateListener,
                                      public IContainsEntities,
                                      public IHostsEntities {
public:
    static constexpr const char* Pin = "icon_aquarium";
    using KindDataProvider::KindDataProvider;

    std::vector<GameEntityPointer> GetVivariumEnclosuresEntities() const;
    std::vector<GameEntityPointer> ContainedEntities() const override;  // Of all its tanks.
    void InitializeContainedEntities() override {}                      // They do so themselves.
    // The first that can take it in. Things go to a pair that breeds, or else to whoever lives there. Null: none can.
    VivariumEnclosureContainerModul* TankFor(GameEntity& entity) const;
    int TankCategory() const;   // Terrarium, Aquarium or Aviary; 0 without tanks.
    bool IsRemoveable() const;  // No pair and no baby need it.
    void OpenEnclosureBuilding();

    bool CanHost(GameEntity& entity) override { return TankFor(entity) != nullptr; }
    bool HasActualSpaceFor(GameEntity& entity) override { return CanHost(entity); }
    bool CanHostType(GameEntity& entity) override;
    bool ShowRedArrowFor(GameEntity&) override { return true; }

    void CommitPinAction(const std::string&) override { OpenEnclosureBuilding(); }
    void AdvanceSimulation(const ParkState&) override {}
    void UpdateSimulation() override { UpdatePin(); }
    bool HasJob(JobType job) const override;
    void DoJob(JobType job) override;
    Cell GetJobDirection(Cell from) const override { return DirectionTo(*Owner, from); }
    std::vector<FriendTask> GetPotentialFriendJobs() override;
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;

    void UpdateData(const Json& record) override;
    void ActionDone(const ExecutionBatchResult& result) override;
    void OnSpatialMoved(Cell from, Cell to, const CellSet& oldOccupiedCells) override;
    void OnSpatialFlipped(const CellSet& oldOccupiedCells) override;
    void OnDeformed(const CellSet&) override {}

private:
    std::vector<AnimalDataProvider*> Animals() const;
    std::optional<TypeId> Window() const;  // That shows its tanks.
    void UpdatePin();
    void OpenShop(CardType type);
};

}  // namespace Verantis::Pavilo
