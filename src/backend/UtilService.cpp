#include "backend/UtilService.h"

#include "core/ServiceManager.h"

namespace Verantis::Core {

static const Offer<UtilService> offer;

UtilService::UtilService(IRemoteServices* remoting) : BaseService(remoting, "util") {}
UtilService::~UtilService() = default;

}  // namespace Verantis::Core
