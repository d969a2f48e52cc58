#pragma once

#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

class BuildingDataProvider;

// Over the breeding station and the museum: somebody there has nothing to do. Once the player has looked, it stays away
// until the next work or rest has ended.
class IdleSignModule : public Object, public IGameEntityModule, public IPinActionHandler {
public:
    explicit IdleSignModule(BuildingDataProvider& building);
    void CommitPinAction(const std::string& tapped) override;

private:
    void Refresh();

    const Ref<BuildingDataProvider> building;
    const bool isMuseum;
    const char* const pin;
    int ends = 0;  // Of works and rests, that are still to come.
    bool seen = false;
};

}  // namespace Verantis::Pavilo
