#pragma once

#include <optional>
#include <string>
#include <vector>

#include "park/model/EntityModules.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/objects/AnimalNeeds.h"
#include "park/objects/ResidentDataProvider.h"
#include "park/view/menu/ContextMenu.h"
#include "store/IPaymentManager.h"

namespace Verantis::Pavilo {

// Of feeding places, toys and what breeding needs. Those that serve a need do it for the whole enclosure at once, as
// long as they have charges.
class EnclosureObjectDataProvider : public ResidentDataProvider<VOEnclosureObjectTemplate, VOEnclosureObject>,
                                    public IContextMenuButtonProvider,
                                    public ICanCancelEntityRemoval,
                                    public ISimulationListener,
                                    public IPinActionHandler {
public:
    using ResidentDataProvider::ResidentDataProvider;

    int Charges() const { return Data().Charges; }
    bool IsChargeable() const { return IsServerKnown() && Charges() < 1 && !charging && !refill.IsUnderWay(); }
    void Charge();  // For money; it asks first.
    void ChargeByCard(int cardId);

    void CommitPinAction(const std::string& pin) override;
    void AdvanceSimulation(const ParkState&) override {}
    void UpdateSimulation() override;
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;
    EntityRemovalCancelResult GetCancelResult() const override {
        return {"cancel_result_scrollingmessage_cant_be_removed_explicitly"};  // It goes with its enclosure.
    }

private:
    const AnimalNeed* Serves() const { return AnimalNeed::ServedByObject(Template().Type); }
    void HandleMany(const AnimalNeed& need);
    bool MayHandleAnimalNeed(const AnimalNeed& need, std::optional<float> threshold = {}) const;
    void NoticeItsEnd();
    int chargesBefore = 0;
    bool charging = false;  // By a card, until the back end answers.
    SinglePurchase refill;
};

}  // namespace Verantis::Pavilo
