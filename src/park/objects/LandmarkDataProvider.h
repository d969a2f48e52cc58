#pragma once

#include <memory>
#include <string>

#include "park/definitions/ParkTemplates.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkRecords.h"
#include "park/model/PinModule.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Core {
class TimerProvider;
}

namespace Verantis::Pavilo {

// A landmark gives something now and then. Some do so a number of times only, and are charged again for diamonds.
class LandmarkDataProvider : public KindDataProvider<VOLandmarkTemplate, VOLandmark>,
                             public IPinActionHandler,
                             public IContextMenuButtonProvider {
public:
    static constexpr const char* RechargePin = "b_recharge_n";

    using KindDataProvider::KindDataProvider;
    ~LandmarkDataProvider() override;

    void Collect();
    void Recharge();  // It asks first.

    void CommitPinAction(const std::string& pin) override;
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override { return BaseButtonsOf("deco"); }

    void OnOwnerSet() override { SetupState(); }
    void OnOwnerDisposed() override { EndCountdown(); }
    void ActionDone(const ExecutionBatchResult& result) override;
    void ActionFailed(const ExecutionBatchResult& result) override;
    void CommitUpdate(IPlacementInputMode* placement) override;

private:
    enum class State { Plain, Waiting, CoolingDown, Ready, Empty };
    State GetState() const;
    void SetupState();
    void ShowState(State state);
    void ShowPin(const std::string& wanted);
    void ShowCountdown();
    void EndCountdown();
    void ReceiveRewards(const Json& rewards);
    void ShowEventCurrency(Cell place);
    void BuyCharges();
    std::string CollectPin() const;

    std::shared_ptr<TimerProvider> countdown;  // Over the landmark, while it cools down.
    bool collecting = false;                   // Until the back end answers.
    bool charging = false;                     // Likewise.
};

}  // namespace Verantis::Pavilo
