#include "events/season/SeasonEventService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<SeasonEventService> offerSeasonEventService;

// An event that fails costs the player nothing but itself.
SeasonEventService::SeasonEventService(IRemoteServices* remoting) : BaseService(remoting, "seasonalEvents") {
    OnlyLogFailuresOf(getSeasonalEvents, getSeasonalEventProgress, buySeasonalEvent, redeemReward, getCalendarEvents,
                      openCalendarEntry);
    AskUntilAnswered(getShopDayEvent);
    buySeasonalEvent.IsPayment = true;
}
SeasonEventService::~SeasonEventService() = default;

}  // namespace Verantis::Pavilo
