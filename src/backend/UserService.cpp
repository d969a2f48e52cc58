#include "backend/UserService.h"

#include "core/ServiceManager.h"

namespace Verantis::Core {

static const Offer<UserService> offer;

// Out of the header, because they bring the code of all calls with them.
UserService::UserService(IRemoteServices* remoting) : BaseService(remoting, "user") {}
UserService::~UserService() = default;

}  // namespace Verantis::Core
