#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "core/ILocalization.h"
#include "events/season/SeasonEventRecords.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

// What the popups about the running event show.
class SeasonEventNotificationData : public INotificationData {
public:
    explicit SeasonEventNotificationData(std::shared_ptr<VOSeasonEvent> shown = std::make_shared<VOSeasonEvent>())
        : Event(std::move(shown)) {
        Title = Loca::Get(Event->TextKey("title"));
    }
    const std::shared_ptr<VOSeasonEvent> Event;
};

// The event is over: what the player gets. The text tells what they have collected.
class SeasonEventFinishedNotificationData : public BackendNotificationData {
public:
    std::vector<VOSeasonEventReward> Rewards;
};

}  // namespace Verantis::Pavilo
