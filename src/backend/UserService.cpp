#include "backend/UserService.h"

namespace Verantis::Core {

// Out of the header, because they bring the code of all calls with them.
UserService::UserService(IRemoteServices* remoting) : BaseService(remoting, "user") {}
UserService::~UserService() = default;

}  // namespace Verantis::Core
