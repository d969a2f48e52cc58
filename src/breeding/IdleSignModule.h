#pragma once

#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

class BuildingDataProvider;

// Over the breeding station and the museum: somebody there could begin at once, and waits for the player.
class IdleSignModule : public Object, public IGameEntityModule, public IPinActionHandler {
public:
    explicit IdleSignModule(BuildingDataProvider& building);
    void CommitPinAction(const std::string& tapped) override;

private:
    void Refresh();

    const Ref<BuildingDataProvider> building;
    const bool isMuseum;
    const char* const pin;
};

}  // namespace Verantis::Pavilo
