/*
 * Sets up the backend's "staticBuilding" calls; the list is requested until an answer comes, and
 * its request goes without a parameter list.
 */
#include "park/buildings/StaticBuildingService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<StaticBuildingService> offerStaticBuildingService;

StaticBuildingService::StaticBuildingService(IRemoteServices* remoting) : BaseService(remoting, "staticBuilding") {
    AskUntilAnswered(getStaticBuildings);
    getStaticBuildings.SendsParameterList = false;
}
StaticBuildingService::~StaticBuildingService() = default;

}  // namespace Verantis::Pavilo
