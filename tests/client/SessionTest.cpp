/*
 * Checks that a restart as another player leaves nothing of the old session behind. Each round
 * remembers the running tasks weakly, opens windows, restarts and expects the tasks to be gone. It
 * then compares subscriptions, engine tasks and components with those after the first restart.
 */
#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/story/StoryTaskManager.h"
#include "tests/Game.h"
#include "ui/OpenView.h"

namespace Verantis::Pavilo {
namespace {

// What a session has made. RESTARTS=50 looks longer.
struct Session {
    // Compared as text, so a failure shows which subscriptions differ and not just how many.
    std::string Subscriptions;
    size_t Tasks;
    // Counts components below the root, so one scene object may count several times.
    size_t Objects;
};

Session Measure(Game& game) {
    Engine::Application& application = Application::Current();
    return {.Subscriptions = game.Service<Core::IMessageBus>().GetSubscriptionLog(),
            .Tasks = application.Tasks.Count(),
            .Objects = application.Scene.Root().GetAllBelow<Engine::Component>(true).size()};
}

TEST(Sessions, LeaveNothingToTheNext) {
    Game game{{.Park = "small"}};
    game.Start();
    const char* wanted = std::getenv("RESTARTS");
    // Two is the least that compares anything: the first round sets the measure, the second is
    // held against it.
    const int restarts = wanted ? std::atoi(wanted) : 2;
    std::optional<Session> first;
    for (int restart = 0; restart < restarts; ++restart) {
        // Weak pointers don't keep the tasks alive, so expired() tells whether anybody else still
        // does.
        std::vector<std::weak_ptr<GameTask>> tasks;
        for (const auto& each : game.Service<IStoryTaskManager>().GetUserStorySubTasks()) {
            tasks.push_back(each->TaskEvaluator);
        }
        for (const auto& each : game.Service<IMiniTaskManager>().GetUserTasks()) tasks.push_back(each->Task);
        // Without this, an empty list would let the later check pass without having looked at a
        // task.
        ASSERT_EQ(tasks.size(), 6U);
        for (const char* window :
             {"AdvisorWindow", "TipWindow", "SystemLogWindow", "AchievementWindow", "StatisticsWindow",
              "TaskCollectionsWindow", "BreedingWindow", "BreedingTaskWindow", "MuseumWindow"}) {
            Core::OpenView(game.Service<Core::IMessageBus>(), window);
            game.UntilShown(window);
            game.Wait(0.5);
        }
        game.StartAsSomebodyElse();
        game.Wait(2);
        for (const auto& task : tasks) EXPECT_TRUE(task.expired());
        if (first) {  // Loading pictures takes some tasks for a while.
            // Fewer tasks are fine here, while subscriptions and objects must match exactly.
            game.Until("no more tasks than before", [&] { return Measure(game).Tasks <= first->Tasks; });
        }
        const Session now = Measure(game);
        if (!first) first = now;
        EXPECT_EQ(now.Subscriptions, first->Subscriptions);
        EXPECT_EQ(now.Objects, first->Objects);
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
