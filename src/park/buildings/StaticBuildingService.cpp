#include "park/buildings/StaticBuildingService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<StaticBuildingService> offer;

StaticBuildingService::StaticBuildingService(IRemoteServices* remoting) : BaseService(remoting, "staticBuilding") {
    getStaticBuildings.OnlyLogFailures = true;  // The manager asks again.
}
StaticBuildingService::~StaticBuildingService() = default;

}  // namespace Verantis::Pavilo
