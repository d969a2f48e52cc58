/*
 * Sets up the calls about ignored players under the name ignore, with failures of all three only
 * logged.
 */
#include "social/friends/IgnoreService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<IgnoreService> offerIgnoreService;

IgnoreService::IgnoreService(IRemoteServices* remoting) : BaseService(remoting, "ignore") {
    OnlyLogFailuresOf(getIgnoredUsers, ignoreByName, removeIgnore);
}
IgnoreService::~IgnoreService() = default;

}  // namespace Verantis::Pavilo
