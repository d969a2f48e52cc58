#pragma once

#include "backend/JsonCall.h"
#include "events/cashback/BlackFridayRecords.h"
#include "events/season/CalendarRecords.h"
#include "events/season/SeasonEventRecords.h"

namespace Verantis::Pavilo {

// The calls about the event of the season, the calendar and the shop days.
class SeasonEventService : public BaseService {
public:
    explicit SeasonEventService(IRemoteServices* remoting);
    ~SeasonEventService() override;

    TsJsonCall<std::vector<VOSeasonEvent>()> getSeasonalEvents{*this, "getSeasonalEvents"};
    TsJsonCall<VOSeasonEvent()> getSeasonalEventProgress{*this, "getSeasonalEventProgress"};
    TsJsonCall<BuyEventCardResponse(int cardId, int amount)> buySeasonalEvent{*this, "buySeasonalEvent"};
    // {"success": 1, "reward": …}
    TsJsonCall<Json(int eventId, int currencyTarget)> redeemReward{*this, "redeemReward"};

    TsJsonCall<std::vector<VOCalendarEvent>()> getCalendarEvents{*this, "getCalendarEvents"};
    TsJsonCall<VOOpenCalendarEntryResponse(int entryId, bool priceUsed)> openCalendarEntry{*this, "openCalendarEntry"};

    TsJsonCall<std::optional<VOBlackFriday>()> getShopDayEvent{*this, "getShopDayEvent"};  // None: there are none.
};

}  // namespace Verantis::Pavilo
