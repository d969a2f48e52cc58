#pragma once

#include <string>
#include <vector>

#include "park/definitions/CardType.h"
#include "park/life/InfluenceMap.h"
#include "park/life/JobProvider.h"
#include "park/model/EntityModules.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkSimulator.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

class EnclosureContainerModule;

// An enclosure offers the work that there is with what lives in it.
class EnclosureDataProvider : public KindDataProvider<VOEnclosureTemplate, VOEnclosure>,
                              public IJobProvider,
                              public IContextMenuButtonProvider,
                              public IContextMenuNameProvider {
public:
    using KindDataProvider::KindDataProvider;

    virtual int Size() const;  // Cells inside of the fence.
    std::string GetName() const override;

    // The player has attached a piece: the entity has its new shape already.
    void CommitEnclosureExtension(int prototypeId, IPlacementInputMode* placement);

    bool HasJob(JobType job) const override;
    void DoJob(JobType job) override;
    Cell GetJobDirection(Cell from) const override { return DirectionTo(*Owner, from); }

    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;

protected:
    void AddCreationData(PlayerAction& action) override;
    void AddUpdateData(PlayerAction& action) override;
    void AddRemovalData(PlayerAction& action) override;

private:
    void AddShape(PlayerAction& action) const;
    EnclosureContainerModule* Container() const;
    std::vector<IJobProvider*> Residents(JobType job) const;  // Who offer it.
    std::string WhyNotToRemove() const;
    void OpenShop(CardType types, int cardId);
};

// Visitors like enclosures the more, the better the animals in them feel; each is measured by the best of the park.
class EnclosureInfluenceModule : public InfluenceModule, public ISimulationListener, public IRatedEnclosure {
public:
    EnclosureInfluenceModule() : InfluenceModule({JobType::Enclosures, 1.0F}) {}
    float GetRawRating() const override;
    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override {}
};

}  // namespace Verantis::Pavilo
