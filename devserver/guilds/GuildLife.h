#pragma once

#include "devserver/guilds/Guild.h"
#include "engine/data/DateTime.h"

// Neighbours have guilds of their own, and join those of players. They talk, pay, give animals, pursue goals and take
// part in contests, a little every hour.
namespace DevServer {

void MeetGuilds(World& world);  // For who looks at all guilds: from then on there are those of neighbours.

// What neighbours do after some minutes.
void AnswerInvitationLater(const Guild& guild, int64_t neighbour);
void AnswerApplicationLater(const Guild& guild, int64_t application);  // Unless its leader is a player.
void ApplyLater(const Guild& guild);                                   // To a guild that is new.
// Who looks for a guild is noticed, and not again before the pause is over.
void InviteLater(World& world, int64_t player, int64_t pause = Engine::SecondsOfDay);
void WelcomeLater(const Guild& guild, int64_t player);
void ReplyLater(const Guild& guild, const std::string& shout);
void SendToStartLater(const Guild& guild, int64_t giver);  // What they gave for the guild's contest.

}  // namespace DevServer
