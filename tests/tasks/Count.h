#pragma once

#include "backend/Statistics.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {

// The player has done something so often: the client and the back end know it.
inline void Count(Game& game, const char* statistic, int value) {
    ChangePlayer(game.Server, [=](auto& player) { DevServer::Object(player, "statistics")[statistic] = value; });
    game.Service<IStatistics>().SetStat(statistic, static_cast<float>(value));
}

}  // namespace Verantis::Pavilo
