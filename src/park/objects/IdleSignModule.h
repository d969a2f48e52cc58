#pragma once

#include "park/definitions/ObjectKinds.h"
#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

class BuildingDataProvider;

// Over the breeding station, the museum and the office: somebody there could begin at once, and waits for the player.
class IdleSignModule : public Object, public IGameEntityModule, public IPinActionHandler {
public:
    static bool IsFor(BuildingType type);
    explicit IdleSignModule(BuildingDataProvider& building);
    void CommitPinAction(const std::string& tapped) override;

private:
    struct Kind;
    static const Kind* Find(BuildingType type);
    void Refresh();

    const Ref<BuildingDataProvider> building;
    const Kind& kind;
};

}  // namespace Verantis::Pavilo
