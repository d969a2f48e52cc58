/*
 * Makes the server refuse calls that only ask for the state of things, and checks that the game
 * carries on. One test goes through several such calls and looks for a loading screen or popup;
 * the other checks that a failed question is asked again.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "backend/ILevel.h"
#include "backend/Statistics.h"
#include "backend/UserService.h"
#include "park/staff/EmployeeService.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;
using namespace Verantis::Core;

namespace {

// How things stand is asked for again and again, also when the player does nothing.
TEST(QuestionsTest, CostNobodyTheGameWhenTheyFail) {
    Game game;
    game.Start();
    const std::map<const char*, std::function<void()>> questions{
        {"user.getStatistic", [&] { game.Service<IStatistics>().RefreshStat(StatisticTypes::Traded); }},
        {"user.getStatistics", [&] { game.Service<IStatistics>().RefreshStatistics(); }},
        {"user.getLevelInfo", [&] { game.Service<IUserLevelProvider>().RefreshLevel(); }},
        {"user.getAccountSettings", [&] { game.Service<UserService>().getAccountSettings(); }},
        {"user.getBuffs", [&] { game.Service<UserService>().getBuffs(); }},
        {"employees.getEmployeeSlots", [&] { game.Service<EmployeeService>().getEmployeeSlots(); }},
    };
    for (const auto& [call, ask] : questions) {
        // The key names the call to refuse and the value sends it, so the two must match.
        // Otherwise the fault would hit nothing and the check would pass without testing anything.
        game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = call});
        ask();
        game.Wait(2);
        EXPECT_FALSE(game.Shows("LoadingScreen") || game.Shows("PopupOverlay")) << call;
    }
}

TEST(QuestionsTest, AboutBonusesAreAskedAgain) {
    Game game;
    game.Start();
    const auto questions = [&] { return std::ranges::count(game.Server.Received(), "user.getBuffs"); };
    const auto before = questions();
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "user.getBuffs"});
    game.Service<UserService>().getBuffs();
    // Starting the game may have asked already, so the count is relative: one for the refused
    // question and one more for the repeat.
    game.Until("the next question", [&] { return questions() >= before + 2; });
}

}  // namespace
