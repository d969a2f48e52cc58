#pragma once

#include "devserver/guilds/Guild.h"

// Neighbours have guilds of their own, and are members of those of players. They talk, pay, give animals, pursue goals
// and take part in contests. What they did since somebody looked last is worked out then; the same hour always goes the
// same way.
namespace DevServer {

void LetGuildsLive(World& world);
void MeetGuilds(World& world);  // The same for who looks at all guilds: now they have to be there.

// What happens after some minutes. Neighbours need time to answer.
void PlanAnswerToInvitation(Guild& guild, int64_t neighbour);
void PlanAnswerToApplication(Guild& guild, int64_t application);  // Unless its leader is a player.
void PlanApplications(Guild& guild);                              // To a guild that is new.
void PlanInvitation(World& world, int64_t player);                // Who looks for a guild is noticed.
void PlanWelcome(Guild& guild, int64_t player);
void PlanReply(Guild& guild, const std::string& shout);

}  // namespace DevServer
