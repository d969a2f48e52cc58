#include "park/model/ParkService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<ParkService> offerParkService;

ParkService::ParkService(IRemoteServices* remoting) : BaseService(remoting, "park") {
    // Whoever loads a park tries again or gives the visit up, and the next simulation follows in a minute.
    OnlyLogFailuresOf(getCompleteParkOfUser, getGamePrototypes, getParkState, getParkSimulation, getDynamicPins);
    getParkSimulation.TellsChanges = getDynamicPins.TellsChanges = true;
    rechargeLandmark.IsPayment = true;
}
ParkService::~ParkService() = default;

}  // namespace Verantis::Pavilo
