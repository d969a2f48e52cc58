#include "park/model/ParkService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<ParkService> offer;

ParkService::ParkService(IRemoteServices* remoting) : BaseService(remoting, "park") {
    // Whoever loads a park tries again or gives the visit up, and the next simulation follows in a minute.
    for (JsonCall* call : std::initializer_list<JsonCall*>{&getCompleteParkOfUser, &getGamePrototypes, &getParkState,
                                                           &getParkSimulation}) {
        call->OnlyLogFailures = true;
    }
}
ParkService::~ParkService() = default;

}  // namespace Verantis::Pavilo
