#include "backend/UtilService.h"

namespace Verantis::Core {

UtilService::UtilService(IRemoteServices* remoting) : BaseService(remoting, "util") {}
UtilService::~UtilService() = default;

}  // namespace Verantis::Core
