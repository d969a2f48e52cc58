/*
 * Turns stored guild tables into the JSON that clients read, and finds the caller's own guild for
 * calls that change it.
 */
#include "devserver/guilds/GuildAnswers.h"

#include "devserver/Life.h"

namespace DevServer {

// Throws instead of returning nothing, so callers can use the result unchecked. The rank is tested
// against the name of the call, which has to be the one MayCall knows.
Guild OwnGuild(Request& request, std::string_view method) {
    const auto guild = Guild::Of(request.World, request.Player());
    if (!guild) throw ServerException("You aren't in a guild.");
    if (!MayCall(guild->RankOf(request.Player()), method)) throw ServerException("Your rank doesn't allow this.");
    return *guild;
}

// The guild is looked up at the moment of the call, so change it first and answer afterwards.
// Without a guild, "guildData" is null.
JsonObject Named(Request& request, const char* name, const Json& data) {
    const auto guild = Guild::Of(request.World, request.Player());
    return {
        {"name", name}, {"data", data}, {"guildData", guild ? Json(GuildAnswer(*guild, request.Player())) : Json()}};
}

JsonObject GuildAnswer(const Guild& guild, int64_t player) {
    JsonObject answer{{"id", guild.Id}, {"rank", guild.RankOf(player)}};
    const JsonObject& table = guild.Read();
    // at() throws on a missing key, so each guild's table needs all nine.
    for (const char* key : {"name", "description", "language", "points", "balance", "balance_premium", "block_messages",
                            "block_applications", "founder"}) {
        answer[key] = table.at(key);
    }
    const int64_t level = guild.Level();
    answer["level"] = level;
    answer["level_up"] = {{"current_level_xp", PointsOfGuildLevel(level)},
                          {"next_level_xp", PointsOfGuildLevel(level + 1)}};
    answer["created"] = DateAndTime(Whole(table, "created"));
    answer["members"] = guild.CountMembers();
    answer["max_members"] = guild.MostMembers();
    answer["max_storage"] = guild.MostAnimals();
    return answer;
}

}  // namespace DevServer
