#pragma once

#include <string>
#include <vector>

#include "social/friends/FriendRecords.h"

// Players of whom nobody wants to hear: the back end keeps their letters and invitations away.
namespace Verantis::Pavilo {

struct GetIgnoredUsersResult {
    int Offset = 0;
    int Total = 0;
    std::vector<VOFriend> Data;
    void Fields(JsonFields& json) { json("offset", Offset)("total", Total)("data", Data); }
};
struct IgnoreUserByNameResult {
    bool Success = false;
    std::string Reason;  // Why not.
    void Fields(JsonFields& json) { json("success", Success)("reason", Reason); }
};

}  // namespace Verantis::Pavilo
