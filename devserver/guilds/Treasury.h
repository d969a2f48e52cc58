#pragma once

#include "devserver/guilds/Guild.h"

// What members give their guild: money, which counts for its goal too, and animals. Their honour grows with it.
namespace DevServer {

void PayIntoTreasury(Guild& guild, int64_t player, int64_t amount, bool premium);
bool GiveAnimals(Guild& guild, int64_t player, int64_t card, int64_t amount);  // False when there is no room.
std::string BuyGuildCard(Guild& guild, int64_t player, int64_t card);          // Empty, or why not.

// Goals: {"id", "amount", "duration" in hours, "reward_factor", "reward_duration" in minutes, "currency"}
const JsonList& Goals(World& world);
bool StartGoal(Guild& guild, int64_t player, int64_t goal);
void EndGoalWhenDue(Guild& guild);    // When its time is over.
Json GoalAnswer(const Guild& guild);  // As clients read it; false without one.

}  // namespace DevServer
