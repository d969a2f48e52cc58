/*
 * Follows mini tasks from the back end's offer to the reward: a statistic moves their progress,
 * the back end confirms it, experience is added and another task takes the free place. The tests
 * hold the manager's list by reference, so it changes while the game runs. Count raises a
 * statistic on both sides, whereas SetStat alone changes only the client. The later tests spoil
 * single answers and demand that rewards and tasks still come right.
 */
#include "tasks/mini/MiniTaskManager.h"

#include <gtest/gtest.h>

#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "core/SimTickMessage.h"
#include "engine/base/Contains.h"
#include "engine/widgets/Widget.h"
#include "park/model/IInstanceManager.h"
#include "tasks/mini/MiniTaskRecords.h"
#include "tests/Game.h"
#include "tests/tasks/Count.h"

namespace Verantis::Pavilo {
namespace {

TEST(MiniTasks, AreDoneOnceTheBackEndAgreesAndMakeRoomForOthers) {
    Game game;
    game.Start();
    const auto& tasks = game.Service<IMiniTaskManager>().GetUserTasks();
    game.Until("tasks", [&] { return tasks.size() == 3; });
    // A pointer of its own, so that the task can still be compared after it has left the list.
    const UserMiniTaskPointer feeding = tasks.front();
    ASSERT_EQ(feeding->TaskTemplate->Name, "feed");

    game.Service<IStatistics>().SetStat(StatisticTypes::AnimalsFed, 5);  // Here only: the back end knows better.
    game.Until("its objection", [&] { return feeding->Task->CurrentProgress() == 0; });
    EXPECT_EQ(tasks.size(), 3U);

    const int64_t before = game.Service<IUserManager>().Level().Xp;
    Count(game, StatisticTypes::AnimalsFed, 6);
    game.Until("experience", [&] { return game.Service<IUserManager>().Level().Xp == before + 15; });
    EXPECT_EQ(tasks.size(), 3U) << "Another one has taken its place.";
    EXPECT_NE(tasks.front(), feeding);
    game.UntilShown("MiniTaskFinishedNotification");
    game.Tap("MiniTaskViewModel/IconButton");
    game.Wait(3);
    EXPECT_FALSE(game.Shows("MiniTaskFinishedNotification")) << "It would lie over the next task, which is being read.";
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(game.Shows("TaskInfo"));
    // The notification was held back while the task was being read, and it returns once that
    // window is closed.
    game.UntilShown("MiniTaskFinishedNotification");
    EXPECT_FALSE(game.Shows("PopupOverlay")) << "The player goes on.";
    const auto& board = game.Get<Engine::Widget>("MiniTaskFinishedNotification/Board");
    EXPECT_FALSE(board.HitBox) << "A tap is still meant for the park.";
    game.Until("taps", [&] { return board.HitBox; });
    game.Tap("MiniTaskFinishedNotification/Trophy");
    game.UntilShown("AchievementWindow");
}

TEST(MiniTasks, ShowFromTheBeginningWhatTheParkHas) {
    Game game;
    game.Start();
    auto& tasks = game.Service<IMiniTaskManager>();
    const auto reachedAtOnce = [&](const std::string& id) {
        // The answer is made up, so the id is known beforehand. Each call needs a new id, or the
        // second wait would find the first task.
        game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                              .Call = "Tasks.generateTask",
                              .Message = R"([{"task_id": 25, "count": 0, "id": )" + id + "}]"});  // Kinds of trees.
        tasks.GenerateTask();
        game.Until("the task", [&] { return tasks.GetUserTask(std::stoi(id)) != nullptr; });
        return tasks.GetUserTask(std::stoi(id))->Task->CurrentProgress();
    };
    EXPECT_GT(reachedAtOnce("9998"), 0);
    auto& park = *game.Service<IInstanceManager>().Own().EntityManager;
    for (const GameEntityPointer& each : park.GetEntitiesOfType(GameEntityType::Decorations)) park.RemoveEntity(each);
    // The answer says count 0 both times. Only the decorations are gone now, so the progress above
    // came from the park itself.
    EXPECT_EQ(reachedAtOnce("9999"), 0);
}

// In the order in which the back end hands them out.
TEST(MiniTasks, CountOnceWhateverBecomesOfTheAnswer) {
    using enum DevServer::FaultKind;
    const std::pair<DevServer::FaultKind, const char*> cases[] = {
        {Exception, StatisticTypes::AnimalsFed},    {Garbage, StatisticTypes::AnimalsCleaned},
        {Lose, StatisticTypes::AnimalsEntertained}, {Twice, StatisticTypes::PlantsWatered},
        {Change, StatisticTypes::CollectedMoney},   {Delay, StatisticTypes::CollectedMoneyPark}};
    Game game;
    game.Start();
    const auto& level = game.Service<IUserManager>().Level();
    const auto& tasks = game.Service<IMiniTaskManager>().GetUserTasks();
    constexpr int64_t StoryTask = 40;  // It asks for the same, and comes in between.
    // The story task may be done at any moment, so its 40 points are in the sum from the start,
    // and the loop does not insist on them. With a first task worth 15, earned is 55 and the loop
    // goes on from 15.
    int64_t earned = StoryTask;
    for (const auto& [fault, statistic] : cases) {
        const UserMiniTaskPointer task = tasks.front();
        game.Server.AddFault({.Kind = fault, .Call = "Tasks.evaluateUserTask", .Message = "[]"});
        Count(game, statistic, 5);
        Count(game, statistic, 6);
        earned += task->TaskTemplate->Xp;
        game.Until(statistic, [&] { return !Engine::Contains(tasks, task) && level.Xp >= earned - StoryTask; });
        EXPECT_FALSE(game.Shows("ErrorNotification")) << statistic;
    }
    game.Until("all experience", [&] { return level.Xp >= earned; });
    // Two more minutes in which a repeated answer could add points; the sum must not move.
    game.Wait(120);
    EXPECT_EQ(level.Xp, earned);
}

TEST(MiniTasks, ComeLaterWhenTheirCatalogueIsMissing) {
    using enum DevServer::FaultKind;
    // The last answer is well formed, but its table has no column besides the id.
    const DevServer::Fault cases[] = {
        {.Kind = Exception}, {.Kind = Change, .Message = "[]"}, {.Kind = Change, .Message = R"([["id"], [99]])"}};
    Game game;
    game.Start();
    Engine::Object clock;
    for (DevServer::Fault fault : cases) {
        SCOPED_TRACE(EnumName(fault.Kind) + fault.Message);
        fault.Call = "Tasks.getTasks";
        game.Server.AddFault(  // Otherwise it comes with the login.
            {.Kind = Change, .Call = "user.getStartData", .Message = R"({"Tasks_getTasks": 0})"});
        // Both faults are needed: the one above takes the catalogue out of the login, so that it
        // is asked for by its own call, and this one spoils that answer.
        game.Server.AddFault(fault);
        game.StartAsSomebodyElse();
        game.Wait(2);  // The answers that come, have come.
        const auto& tasks = game.Service<IMiniTaskManager>().GetUserTasks();
        EXPECT_TRUE(tasks.empty());
        // The tick is sent by hand and gives the manager a reason to ask again.
        game.Service<Core::IMessageBus>().Publish(Core::SimTickMessage(&clock));
        game.Until("tasks", [&] { return tasks.size() == 3; });
        EXPECT_FALSE(game.Shows("ErrorNotification"));
        // Leaves no fault behind that could mix with those of the next case.
        game.Server.ClearFaults();
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
