#pragma once

#include <string>
#include <vector>

#include "park/definitions/ObjectDefinition.h"
#include "park/objects/EnclosureObjectDataProvider.h"

namespace Verantis::Pavilo {

// A feeding place, a toy or a plant in a tank.
class VivariumEnclosureObjectDataProvider : public EnclosureObjectDataProvider {
public:
    using EnclosureObjectDataProvider::EnclosureObjectDataProvider;

    void SetGameObjectDefinition(const GameObjectDefinition& definition);
    const std::vector<PositionElementDefinition>& PositionDefinition() const { return positions; }  // By habitat.
    // Unlike those in the park it can be taken out again: nobody removes a tank.
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override {
        return OnlyRemoval(BaseButtonsOf("encobject"));
    }
    EntityRemovalCancelResult GetCancelResult() const override { return {}; }
    void CheckPlacementPosition();  // It stands where its tank does.

private:
    std::vector<PositionElementDefinition> positions;
};

}  // namespace Verantis::Pavilo
