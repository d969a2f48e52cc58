#pragma once

#include "devserver/guilds/Guild.h"

// How players get into a guild and rise in it, whether they play or are neighbours. Where something can't be done, the
// answer is the reason, as clients know it: "guild", "level", …; empty: it is done.
namespace DevServer {

bool MayJoin(const Guild& guild, int64_t player);  // Is in no guild, and has the level.

std::string InvitePlayer(Guild& guild, int64_t player, int64_t inviter);
std::string AcceptInvitation(Guild& guild, int64_t player);
void DeclineInvitation(Guild& guild, int64_t player);
bool WithdrawInvitation(Guild& guild, int64_t player);  // False: there is none.

std::string Apply(Guild& guild, int64_t player);
std::string AcceptApplication(Guild& guild, int64_t application);

void ChangeRank(Guild& guild, int64_t player, const std::string& rank, int64_t by);

}  // namespace DevServer
