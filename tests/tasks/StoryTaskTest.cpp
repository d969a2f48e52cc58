#include "tasks/story/StoryTaskManager.h"

#include <gtest/gtest.h>

#include "backend/IUserManager.h"
#include "core/IGameRestarter.h"
#include "devserver/World.h"
#include "engine/app/Application.h"
#include "engine/widgets/Interface.h"
#include "progress/Statistics.h"
#include "store/Balance.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

void Count(Game& game, const char* statistic, int value) {
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Object(world.GetPlayer(world.Players().back()).Change(), "statistics")[statistic] = value;
    });
    game.Service<IStatistics>().SetStat(statistic, static_cast<float>(value));
}

TEST(StoryTasks, AreToldByTheAdvisorAndRewardedWhenAllIsDone) {
    Game game;
    game.Start();
    const auto& tasks = game.Service<IStoryTaskManager>();
    EXPECT_TRUE(tasks.HasNewStoryTasks());
    game.Tap("AdvisorButton");
    game.UntilShown("AdvisorWindow");
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "tasks.storyTaskRead"), 0)
        << "Opening the window doesn't count as reading.";
    game.Tap("StoryTaskSelectionViewModel");
    game.Until("it is read", [&] { return !tasks.HasNewStoryTasks(); });

    const int64_t coins = game.Service<IBalanceProvider>().GetBalance().Default;
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    game.Until("a part is done", [&] { return tasks.GetUserStorySubTasks().front()->SubTaskDone; });
    EXPECT_FALSE(tasks.GetUnlockedTasks().front().IsFullfilled());
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.UntilShown("StoryTaskDoneNotification");
    EXPECT_TRUE(tasks.GetUnlockedTasks().front().IsFullfilled());
    game.Until("the reward", [&] { return game.Service<IBalanceProvider>().GetBalance().Default == coins + 250; });
}

TEST(StoryTasks, ComeWithNewLevels) {
    Game game;
    game.Start();
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Object(world.GetPlayer(world.Players().back()).Change(), "level")["xp"] = 99;
    });
    Count(game, StatisticTypes::AnimalsFed, 5);  // A small task is done: that brings the experience.
    game.Until("the next task", [&] { return game.Service<IStoryTaskManager>().GetUnlockedTasks().size() == 2; });
}

TEST(StoryTasks, GoWithTheirPlayerLikeAllOthers) {
    Game game;
    game.Start();
    const auto tasks = [&game] {
        std::vector<std::weak_ptr<GameTask>> all;
        for (const auto& each : game.Service<IStoryTaskManager>().GetUserStorySubTasks()) {
            all.push_back(each->TaskEvaluator);
        }
        for (const auto& each : game.Service<IMiniTaskManager>().GetUserTasks()) all.push_back(each->Task);
        return all;
    };
    const auto widgets = [] {
        return Application::Current().GetInterface().Host().GetAllBelow<Engine::Widget>(true).size();
    };
    size_t atFirst = 0;
    for (int restart = 0; restart < 4; ++restart) {
        const auto before = tasks();
        ASSERT_EQ(before.size(), 6U);
        game.Server.Visit([](DevServer::World& world) {  // The device belongs to somebody else now.
            world.GetShared("accounts").Change().clear();
        });
        game.Service<Core::IGameRestarter>().RestartGame();
        game.Start();
        game.Wait(2);
        for (const auto& task : before) EXPECT_TRUE(task.expired());
        if (atFirst == 0) atFirst = widgets();
        EXPECT_EQ(widgets(), atFirst);
    }
}

TEST(SystemLog, IsAskedForPageByPage) {
    Game game;
    game.Start();
    game.Server.Visit([](DevServer::World& world) {
        DevServer::JsonList& journal = DevServer::List(world.GetPlayer(world.Players().back()).Change(), "journal");
        for (int day = 1; day <= 41; ++day) {
            journal.push_back(DevServer::JsonObject{{"type", "level_up"},
                                                    {"params", {{"level", std::to_string(day)}}},
                                                    {"created", "2026-12-24 18:00:00"}});
        }
    });
    game.Tap("AdvisorButton");
    game.Tap("AdvisorTabs/LogTab");
    game.Until("the latest", [&] { return game.ShowsText("You have reached level 41."); });
    game.Expect("PagerLabel", "1/3");
    game.Tap("SystemLogWindow/NextButton");
    game.Tap("SystemLogWindow/NextButton");
    game.Until("the first", [&] { return game.ShowsText("You have reached level 1."); });
    game.Expect("PagerLabel", "3/3");
}

}  // namespace
}  // namespace Verantis::Pavilo
