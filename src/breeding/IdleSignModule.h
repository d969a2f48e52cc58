#pragma once

#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

class BuildingDataProvider;

// Over the breeding station and the museum: nobody works for it, though somebody could. Once the player has looked, it
// stays away until the next work has ended.
class IdleSignModule : public Object, public IGameEntityModule, public IPinActionHandler {
public:
    explicit IdleSignModule(BuildingDataProvider& building);
    void CommitPinAction(const std::string& pin) override;

private:
    void Refresh();

    const Ref<BuildingDataProvider> building;
    const char* const pin;
    bool seen = false;
};

}  // namespace Verantis::Pavilo
