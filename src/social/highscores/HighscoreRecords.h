#pragma once

#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// All who have as many points share a row, and some of them are named.
struct VOHighscoreEntry {
    struct UserListEntry {
        int Id = 0;
        std::string Name;
        void Fields(JsonFields& json) { json("id", Id)("name", Name); }
    };

    int Position = 0;
    int Points = 0;
    int UsersOnLevel = 0;
    std::vector<UserListEntry> UserList;
    void Fields(JsonFields& json) {
        json("position", Position)("points", Points)("usersOnLevel", UsersOnLevel)("userList", UserList);
    }
};

// The rows around the player's own.
struct VOHighscore {
    int CurrentPosition = 0;
    std::vector<VOHighscoreEntry> Table;
    void Fields(JsonFields& json) { json("currentPosition", CurrentPosition)("table", Table); }
};

}  // namespace Verantis::Pavilo
