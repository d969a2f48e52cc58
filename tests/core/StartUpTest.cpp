#include "core/StartUp.h"

#include <gtest/gtest.h>

#include "backend/IUserManager.h"
#include "core/Bootstrap.h"
#include "tests/Game.h"

namespace Verantis::Core {
namespace {

bool Running() { return Bootstrap::Instance().Starting().CurrentStep() == StartUp::Step::Running; }

TEST(StartUp, DISABLED_ReachesTheGameCold) {
    Game game;
    game.Until("the game", Running);
    EXPECT_NE(game.Service<IUserManager>().User(), nullptr);
}

}  // namespace
}  // namespace Verantis::Core
