#pragma once

#include <vector>

#include "engine/data/DateTime.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// Help counts by the days of the back end, whatever the device thinks of clock and zone.
Engine::DateTime TodayForHelpers();

// What the player has done in a friend's park today. It stays on the device until the back end has heard of it, so that
// a connection that is lost on the way home costs nobody a star.
struct FriendJobReport {
    int Friend = 0;    // By the user id.
    int JobsDone = 0;  // Of this day: telling it twice changes nothing.
    int64_t Day = 0;   // Of the back end.

    static FriendJobReport Of(int friendId, int jobsDone);
    void Keep() const;
    void Forget() const;
    static std::vector<FriendJobReport> Lost();  // Of today. One for each friend.
    bool operator==(const FriendJobReport&) const = default;

    void Fields(Engine::JsonFields& json) { json("friend", Friend)("jobs", JobsDone)("day", Day); }
};

}  // namespace Verantis::Pavilo
