/*
 * Follows an achievement from counted statistics through the server's evaluation to the trophy,
 * the news and the window. Count raises a statistic, the game asks the server, and the tests wait
 * for the answer with Until. The later tests disturb this path, with a changed reply or with a
 * task that leads nowhere.
 */
#include <gtest/gtest.h>

#include "backend/Statistics.h"
#include "core/ILocalization.h"
#include "progress/achievements/AchievementManager.h"
#include "progress/achievements/AchievementRecords.h"
#include "progress/achievements/AchievementWindow.h"
#include "tests/Game.h"
#include "tests/tasks/Count.h"

namespace Verantis::Pavilo {
namespace {

TEST(Achievements, AreWonOnceAndStayWon) {
    // This zone is nine hours ahead of UTC. If local time and UTC were mixed up between winning
    // and restarting, the two times would differ by hours and fail the limit of 60 seconds below.
    setenv("TZ", "JST-9", true);
    Game game;
    game.Start();
    const auto& achievements = game.Service<IAchievementManager>().GetUserAchievements();
    const auto feeder = std::ranges::find_if(achievements, [](const auto& each) { return !each->IsFinished(); });
    ASSERT_EQ((*feeder)->Template->Name, "feeder");
    Count(game, StatisticTypes::AnimalsFed, 25);
    // Counting on past the goal must not ask the server a second time.
    Count(game, StatisticTypes::AnimalsFed, 26);
    game.Until("the trophy", [&] { return (*feeder)->IsFinished(); });
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "Achievements.evaluateUserAchievement"), 1);
    game.Until("the news", [&] {
        return game.ShowsText("Task done: “Feed 5 animals”\nAnd you win a trophy: “Feeding time: Bronze”");
    });
    const DateTime won = *(*feeder)->Finished;
    game.Restart();
    // The list is searched anew after the restart, and the time is compared with the copy taken
    // before it.
    const auto same = std::ranges::find_if(achievements, [](const auto& each) { return each->IsFinished(); });
    ASSERT_NE(same, achievements.end());
    EXPECT_NEAR((*(*same)->Finished - won).TotalSeconds, 0, 60);
}

TEST(Achievements, AreShownAsTheBackEndKnowsThem) {
    Game game;
    game.Start();
    const auto& achievements = game.Service<IAchievementManager>().GetUserAchievements();
    const auto done = [&] {
        return std::ranges::count_if(achievements, [](const auto& each) { return each->IsFinished(); });
    };
    const auto before = done();
    // The changed reply denies the win, so the count of finished ones stays as it was after the
    // wait.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "Achievements.evaluateUserAchievement",
                          .Message = R"({"achievement_done": false})"});
    Count(game, StatisticTypes::AnimalsFed, 25);
    game.Wait(1);
    EXPECT_EQ(done(), before);
    // Opening the window has to bring in the achievement that the reply kept back.
    game.Service<Core::IMessageBus>().Publish(OpenWindow<AchievementWindow>(game.Find("MainMenu")));
    game.Until("the trophy", [&] { return done() == before + 1; });
    game.TapText(Core::Loca::Get("achievements_window_title_finished"));
    game.Until("it", [&] { return game.ShowsText("Feeding time: Bronze"); });
}

TEST(Achievements, StayOpenWhenNothingLeadsToTheirGoal) {
    Game game;
    game.Start();
    const auto& achievements = game.Service<IAchievementManager>().GetUserAchievements();
    achievements.front()->Template->Task.clear();  // One that makes no sense costs only itself.
    // Looks the achievement up by the name in its template at each call and hands out what the
    // list holds at that moment.
    const auto cleaner = [&] {
        return *std::ranges::find(achievements, "cleaner", [](const auto& each) { return each->Template->Name; });
    };
    game.Service<Core::IMessageBus>().Publish(
        OpenWindow<AchievementWindow>(game.Find("MainMenu"), std::make_shared<AchievementWindowAction>(cleaner())));
    game.Wait(1);  // It asks how far they are.
    // Emptied after the window has opened and asked for progress, so the tap that follows finds no
    // action to start and has to leave the window open.
    cleaner()->Task->ActionFinder = {};
    game.TapText(cleaner()->Template->Description());
    game.Wait(1);
    EXPECT_TRUE(game.Shows("AchievementWindow"));
}

}  // namespace
}  // namespace Verantis::Pavilo
