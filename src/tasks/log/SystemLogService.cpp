#include "tasks/log/SystemLogService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<SystemLogService> offerSystemLogService;

// The window keeps the page that it has.
SystemLogService::SystemLogService(IRemoteServices* remoting) : BaseService(remoting, "user") {
    OnlyLogFailuresOf(getSystemNotifications);
}
SystemLogService::~SystemLogService() = default;

}  // namespace Verantis::Pavilo
