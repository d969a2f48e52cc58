/*
 * Ranks neighbours and players by experience and answers with the top of the table and the rows
 * around whoever asks. Players with equal experience share a row. The walk goes through every row,
 * even those left out, because the positions depend on how many players stand above.
 */
#include <functional>
#include <map>

#include "devserver/Calls.h"
#include "devserver/Players.h"
#include "engine/base/Contains.h"

namespace DevServer {

namespace {

// All players who are known by a name, and who asks: by their experience.
using Ranks = std::map<int64_t, std::vector<Profile>, std::greater<>>;
Ranks RankAll(Request& request) {
    Ranks ranks;
    const auto add = [&](int64_t player) {
        const Profile profile = ReadProfile(request.World, player);
        // Who asks is added even without a name, since GetTableForUser looks for their row.
        if (player == request.Player() || !profile.Name.empty()) ranks[profile.Experience].push_back(profile);
    };
    for (const Json& neighbour : Neighbours(request.World)) add(Whole(neighbour.at("id")));
    for (const int64_t player : request.World.Players()) {
        if (IsPlayer(request.World, player)) add(player);
    }
    return ranks;
}

// Three of those who share a row. The client names the player by itself.
JsonList Names(const std::vector<Profile>& players, int64_t reader) {
    // A row with the reader names two others, which leaves the third place to the reader.
    const size_t most = Engine::Contains(players, reader, &Profile::Id) ? 2 : 3;
    JsonList names;
    for (const Profile& each : players) {
        if (each.Id != reader && names.size() < most) names.push_back(JsonObject{{"id", each.Id}, {"name", each.Name}});
    }
    return names;
}

// The best, and those around the player.
JsonObject GetTableForUser(Request& request) {
    constexpr int64_t Best = 3;
    constexpr int64_t Around = 12;
    const Ranks ranks = RankAll(request);
    const int64_t own = ReadProfile(request.World, request.Player()).Experience;
    // Counts rows from 0, not players.
    const auto ownRow = std::distance(ranks.begin(), ranks.find(own));
    JsonList table;
    int64_t position = 1;
    int64_t ownPosition = 0;
    int64_t row = 0;
    for (const auto& [experience, players] : ranks) {
        if (row == ownRow) ownPosition = position;
        // Up to 12 rows on either side: for row 20 these are 8 to 32, after the best three.
        if (row < Best || std::abs(row - ownRow) <= Around) {
            table.push_back(JsonObject{{"position", position},
                                       {"points", experience},
                                       {"usersOnLevel", players.size()},
                                       {"userList", Names(players, request.Player())}});
        }
        // Rows of 2, 1 and 3 players get the positions 1, 3 and 4.
        position += static_cast<int64_t>(players.size());
        ++row;
    }
    return {{"currentPosition", ownPosition}, {"table", table}};
}

}  // namespace

static const Answers knownHighscores([](Calls& calls) {
    calls.Add("shardHighscores", "getTableForUser", GetTableForUser);

    // Nothing in the game needs these yet.
    for (const char* method : {"uploadFacebookScreenshot", "likeFacebookPage"})
        calls.Add("social", method, [](Request&) {});
});

}  // namespace DevServer
