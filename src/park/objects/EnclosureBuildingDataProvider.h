#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cards/CardType.h"
#include "engine/base/TypeId.h"
#include "park/definitions/ParkTemplates.h"
#include "park/life/FriendJobs.h"
#include "park/life/JobProvider.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkRecords.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/model/SpatialModule.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

class AnimalDataProvider;

// A vivarium house holds tanks: enclosures that only its window shows. They go wherever it goes.
class EnclosureBuildingDataProvider : public KindDataProvider<VOEnclosureBuildingTemplate, VOEnclosureBuilding>,
                                      public IPinActionHandler,
                                      public IJobProvider,
                                      public ISimulationListener,
                                      public IContextMenuButtonProvider,
                                      public IFriendJobProvider,
                                      public ISpatialStateListener {
public:
    static constexpr const char* Pin = "icon_aquarium";
    using KindDataProvider::KindDataProvider;

    std::vector<GameEntityPointer> GetVivariumEnclosuresEntities() const;
    int VivariumCategory() const;  // Terrarium, Aquarium or Aviary; 0 without tanks.
    bool IsRemoveable() const;     // No baby lives in it, and none is expected.
    void OpenEnclosureBuilding();

    void CommitPinAction(const std::string&) override { OpenEnclosureBuilding(); }
    void AdvanceSimulation(const ParkState&) override { UpdatePin(); }
    void UpdateSimulation() override {}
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
    template <class Provider>
    std::vector<Provider*> Residents(GameEntityType type) const;  // Of its tanks.
    std::vector<AnimalDataProvider*> Animals() const;
    std::optional<TypeId> Window() const;  // That shows its tanks.
    void UpdatePin();
    void OpenShop(CardType type);
};

}  // namespace Verantis::Pavilo
