#pragma once

#include "devserver/guilds/Guild.h"

namespace DevServer {

// The guild of a player who does something in it. Whoever is in none, or may not do it, reads why not.
Guild OwnGuild(Request& request, std::string_view method);

// Most answers bring the player's guild along, and are told apart by their name: {"name", "data", "guildData"}.
JsonObject Named(Request& request, const char* name, const Json& data = nullptr);

JsonObject GuildAnswer(const Guild& guild, int64_t player);

}  // namespace DevServer
