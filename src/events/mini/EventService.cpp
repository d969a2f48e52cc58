/*
 * Connects to the remote service "events" and has its one question repeated until there is an
 * answer.
 */
#include "events/mini/EventService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<EventService> offerEventService;

EventService::EventService(IRemoteServices* remoting) : BaseService(remoting, "events") {
    AskUntilAnswered(getCurrentEvents);
}
EventService::~EventService() = default;

}  // namespace Verantis::Pavilo
