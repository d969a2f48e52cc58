#include "park/model/ParkService.h"

namespace Verantis::Pavilo {

ParkService::ParkService(Core::IRemoteServices* remoting) : BaseService(remoting, "park") {}
ParkService::~ParkService() = default;

}  // namespace Verantis::Pavilo
