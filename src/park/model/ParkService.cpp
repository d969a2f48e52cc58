#include "park/model/ParkService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Core::Offer<ParkService> offer;

ParkService::ParkService(Core::IRemoteServices* remoting) : BaseService(remoting, "park") {
    // Whoever loads a park tries again or gives the visit up, and the next simulation follows in a minute.
    for (Core::JsonCall* call : std::initializer_list<Core::JsonCall*>{&getCompleteParkOfUser, &getGamePrototypes,
                                                                       &getParkState, &getParkSimulation}) {
        call->OnlyLogFailures = true;
    }
}
ParkService::~ParkService() = default;

}  // namespace Verantis::Pavilo
