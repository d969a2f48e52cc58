#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/DateTime.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// What the back end remembers of the player's days.
struct VOSystemNotification {
    int Id = 0;
    DateTime Created;  // Universal time.
    std::optional<DateTime> Viewed;
    std::map<std::string, std::string> Params;  // For the text.
    std::string Type;                           // Names the text.
    void Fields(JsonFields& json) {
        json("id", Id)("created", Created)("viewed", Viewed)("params", Params)("type", Type);
    }
};

struct GetSystemNotificationsResponse {
    std::vector<VOSystemNotification> Data;  // One page.
    int Total = 0;
    int Offset = 0;
    void Fields(JsonFields& json) { json("data", Data)("total", Total)("offset", Offset); }
};

}  // namespace Verantis::Pavilo
