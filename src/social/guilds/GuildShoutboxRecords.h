#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/JsonRecord.h"

// What members write on the guild's wall, and what the back end writes into its log.
namespace Verantis::Pavilo {

struct VOGuildShoutboxEntry {
    static constexpr const char* Shouted = "guild_shout";

    int Id = 0;
    std::string Type;  // Shouted, or what has happened: "donation".
    Json Params;
    int Pinned = 0;  // Above 0: it is.
    std::optional<int> UserId;

    bool IsShout() const { return Type == Shouted; }
    std::string Created() const;  // In local time, as the player reads it.

    // Of a shout.
    std::string Member() const { return Params["member"].Text(); }
    std::string MemberName() const { return Params["memberName"].Text(); }
    std::string MemberRank() const { return Params["memberRank"].Text(); }
    std::string Shout() const { return Params["shout"].Text(); }

    std::string LogEntry() const;  // The line that tells what has happened.

    void Fields(JsonFields& json) {
        json("id", Id)("type", Type)("created", created)("params", Params)("pinned", Pinned)("user_id", UserId);
    }

private:
    std::string created;  // Universal time.
};

// One page of either.
struct VOGuildShoutbox {
    std::optional<std::vector<VOGuildShoutboxEntry>> Entries;  // None: not known yet.
    int Offset = 0;
    int Total = 0;
    void SetRawData(const Json& data);
};

// What the log shows.
struct GuildLogFilter {
    bool MembersFilter = true;
    bool GuildFilter = true;
    bool DonationFilter = true;
    bool ContestsFilter = true;
    std::vector<std::string> GetFilter() const;  // What it doesn't show, by the back end's names.
};

}  // namespace Verantis::Pavilo
