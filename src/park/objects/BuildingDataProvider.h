#pragma once

#include <vector>

#include "park/life/FriendJobs.h"
#include "park/life/JobProvider.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/view/menu/ContextMenu.h"
#include "store/IPaymentManager.h"

namespace Verantis::Pavilo {

// Shops and toilets earn money until somebody collects it, wastebins fill up, and the special buildings open a window
// and a right of the park once they stand.
class BuildingDataProvider : public KindDataProvider<VOBuildingTemplate, VOBuilding>,
                             public IPinActionHandler,
                             public IJobProvider,
                             public ISimulationListener,
                             public IContextMenuButtonProvider,
                             public IFriendJobProvider {
public:
    static constexpr const char* MoneyPin = "collect";
    static constexpr const char* WastePin = "dispose_waste";

    BuildingDataProvider(GameEntityType type, const std::shared_ptr<VOBuildingTemplate>& objectTemplate,
                         const std::shared_ptr<VOBuilding>& data, ExecutionBatchManager* batches);

    void OnOwnerSet() override;
    BuildingType Type() const { return Template().Type; }
    bool IsAwaited() const;  // The player waits long for it.
    bool Earns() const;
    void CollectMoney();
    void EmptyDustbin();
    bool IsFilledEnoughForPin() const;
    void FinishAtOnce();  // For diamonds; it asks first.

    void CommitPinAction(const std::string& pin) override;
    bool HasJob(JobType job) const override;
    void DoJob(JobType job) override;
    Cell GetJobDirection(Cell from) const override { return DirectionTo(*Owner, from); }
    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override;
    std::string GetName() const override;  // In its menu.
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;
    std::vector<FriendTask> GetPotentialFriendJobs() override;
    void CommitEntityRemoval(IPlacementInputMode* placement) override;
    void UpdateData(const Json& record) override;

protected:
    ContextMenuButtonConfig FinishButton();
    // That opens a window.
    template <class Window>
    ContextMenuButtonConfig WindowButton(const char* icon, const char* toolTip);

private:
    bool HasCashierJob() const;
    float LeastToCollect() const;
    void Earn(const ParkState& state);
    void FillUp(const ParkState& state);
    void OnCollectMoney();
    void ShowFullPin();
    void ShowPin(const char* pin);
    void HidePin(const char* pin, Color color, EffectType effect);
    void ShowGain(EffectType effect, int amount, const ExecutionBatch::Unanswered& action);
    void HasBeenFinished();

    bool wasUnderConstruction;
    SinglePurchase finishing;
};

// What it costs to end a construction at once: a fee, and more for each started stretch of hours.
VOPrice FinishPrice(const VOBuilding& building);

// The museum looks like its level.
class MuseumDataProvider : public BuildingDataProvider {
public:
    using BuildingDataProvider::BuildingDataProvider;
    void OnOwnerSet() override;
    void RefreshState();
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;

private:
    bool isOwn = true;  // In the player's own park.
};

// Who knows the museum's level.
class IMuseumLevel {
public:
    virtual ~IMuseumLevel() = default;
    virtual int GetCurrentLevel() = 0;
};

}  // namespace Verantis::Pavilo
