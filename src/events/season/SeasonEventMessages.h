#pragma once

#include <optional>

#include "core/MessageBus.h"
#include "events/season/SeasonEventRecords.h"

namespace Verantis::Pavilo {

// There is another event or none, the player's part in it has changed, or its pictures have come.
struct SeasonEventChangedMessage : MessageBase {};
struct CalendarChangedMessage : MessageBase {};
// The back end's word on a door that the player wanted to open.
struct CalendarDoorMessage : MessageBase {
    int EntryId;
    std::optional<VOSeasonEventReward> Content;  // None: it stays closed.
    bool& IsSeen;                                // Set by the popup that shows it.
};

}  // namespace Verantis::Pavilo
