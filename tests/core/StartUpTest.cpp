#include "core/StartUp.h"

#include <gtest/gtest.h>

#include "backend/IUserManager.h"
#include "core/Bootstrap.h"
#include "tests/Game.h"

namespace Verantis::Core {
namespace {

TEST(StartUp, ReachesTheGameCold) {
    Game game;
    game.Start();
    EXPECT_NE(game.Service<IUserManager>().User(), nullptr);
}

}  // namespace
}  // namespace Verantis::Core
