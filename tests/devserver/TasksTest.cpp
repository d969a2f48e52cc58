/*
 * Checks which tasks the server gives a player, how it counts them and when it stops asking. There
 * are two sorts: small ones, held and done in lists under "mini_tasks", and those of the advisor
 * under "story_tasks". The tests write level, money or finished tasks straight into the player's
 * state and then ask by calls what comes next. The order matters, because the calls that tell the
 * tasks also hand them out.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Sessions.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Rewards.h"
#include "devserver/friends/FriendHelp.h"
#include "devserver/friends/Friends.h"
#include "tests/devserver/ParkPlayer.h"

namespace DevServer {

namespace {

TEST(TasksTest, CountHowTheParkGrows) {
    ParkPlayer player;
    player.CallOf("Payment", "expandPark", {"expand_park_fee0_free", "nw"});
    // The visitors are counted by this call, so it has to come before their statistic is read.
    player.Call("getParkSimulation");
    EXPECT_EQ(player.Statistic("zoo_extensions"), 1);
    EXPECT_GT(player.Statistic("visitors_at_once"), 50);
}

TEST(TasksTest, CountEachPlacingForGood) {
    ParkPlayer player("empty");
    player.Change([](JsonObject& state) {
        constexpr int FoodStall = 11;
        // Put in before the first call for tasks, so that it stands first in the list, where
        // progress() looks.
        List(Object(state, "mini_tasks"), "held")
            .push_back(JsonObject{{"id", 1}, {"task_id", FoodStall}, {"count", 0}});
    });
    const auto progress = [&] { return Whole(player.CallOf("Tasks", "getUserTasksAndProgress").at(0).at("progress")); };
    const JsonObject stall{{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}};
    EXPECT_EQ(progress(), 0);
    const Json built = player.Do("createBuilding", stall);
    EXPECT_EQ(progress(), 1);
    // Frees the cell for the second stall. The progress stays at 1, because placings are counted
    // and not the stalls that stand.
    player.Do("removeBuilding", {{"id", built.at("data").at("id")}});
    EXPECT_EQ(progress(), 1);
    player.Do("createBuilding", stall);
    EXPECT_EQ(progress(), 2);
}

// Giraffes come out of parts that new players have, long before the shop sells another, and visitors ask for toilets.
TEST(TasksTest, AskForNoSecondGiraffeNorToilet) {
    ParkPlayer player("empty");
    player.Do("createBuilding", {{"prototype_id", 3}, {"cell_x", 60}, {"cell_y", 60}});
    player.Change([](JsonObject& state) {
        Object(state, "level")["xp"] = ExperienceOf(4);
        // None left in hand but one built: such a card must count as one the player has had.
        List(Object(state, "cards"), "library").push_back(JsonObject{{"id", 104}, {"count", 0}, {"built", 1}});
    });
    JsonObject stories = player.CallOf("tasks", "getStoryTasksInfo").as_object();
    for (const std::string name : {"giraffe", "toilet"}) {
        // The way goes from the name to the sub-task's id, from there to the player's own entry,
        // and the call wants the id of that entry.
        const JsonObject* subTask = Find(List(stories, "story_sub_tasks"), "name", Json(name));
        // Stops here, for the next line would follow a null pointer.
        ASSERT_TRUE(subTask) << name;
        const JsonObject* held = Find(List(stories, "user_sub_tasks"), "story_sub_task_id", subTask->at("id"));
        ASSERT_TRUE(held) << name;
        const Json answer = player.CallOf("tasks", "evaluateUserStorySubTask", {nullptr, held->at("id")});
        EXPECT_EQ(answer.at("sub_task_done"), true) << name;
    }
}

TEST(TasksTest, OfTheAdvisorCountAnewWhenTheyAskForSomethingElse) {
    ParkPlayer player;
    player.CallOf("tasks", "getStoryTasksInfo");
    // A count far beyond what the present task could have, as if left over from another one. It
    // must be gone from the next answer.
    constexpr int OfAnotherTask = 100000;
    player.Change([](JsonObject& state) {
        for (Json& held : List(state, "story_tasks")) held.as_object()["count"] = OfAnotherTask;
    });
    const Json stories = player.CallOf("tasks", "getStoryTasksInfo");
    // With no entries the loop would check nothing and pass.
    ASSERT_FALSE(stories.at("user_sub_tasks").as_array().empty());
    for (const Json& held : stories.at("user_sub_tasks").as_array()) {
        EXPECT_LT(Number(held.as_object(), "count"), OfAnotherTask) << held;
    }
}

TEST(TasksTest, AskForNothingThatTheAdvisorAsksFor) {
    constexpr int Enlarge = 20;
    ParkPlayer player;
    player.Change([](JsonObject& state) {
        Object(state, "level")["xp"] = ExperienceOf(8);
        // Marks 1 to 19 as done, so that 20 would be the next in turn.
        for (int other = 1; other < Enlarge; ++other) List(Object(state, "mini_tasks"), "done").push_back(other);
    });
    const auto hasTask = [&] {
        const Json held = player.CallOf("Tasks", "getUserTasksAndProgress");
        return std::ranges::any_of(held.as_array(),
                                   [](const Json& each) { return each.at("user_task").at("task_id") == Enlarge; });
    };
    // Lets the advisor hand out his tasks first, as the small ones are chosen with regard to them.
    player.CallOf("tasks", "getStoryTasksInfo");
    EXPECT_FALSE(hasTask()) << "It would be praised twice in the same words.";
    player.Change([](JsonObject& state) {
        for (Json& held : List(state, "story_tasks")) held.as_object()["sub_task_done"] = true;
        // Held tasks stay until they are done, so the list is emptied to have new ones chosen.
        List(Object(state, "mini_tasks"), "held").clear();
    });
    EXPECT_TRUE(hasTask());
}

// Levels get rare. Whoever has done all that they brought still finds something new each day.
TEST(TasksTest, OfTheAdvisorComeOneADay) {
    ParkPlayer player;
    constexpr int64_t Level = 16;
    player.Change([](JsonObject& state) { Object(state, "level")["xp"] = ExperienceOf(Level); });
    const auto finishAll = [&] {
        // Hands out the tasks, so that there is something in the state to mark as fulfilled.
        player.CallOf("tasks", "getStoryTasksInfo");
        player.Change([](JsonObject& state) {
            for (Json& held : List(state, "story_tasks")) held.as_object()["was_fullfilled"] = true;
        });
    };
    const auto openTasks = [&] {
        player.CallOf("user", "getNotifications");
        JsonObject stories = player.CallOf("tasks", "getStoryTasksInfo").as_object();
        // A set of names, so several open sub-tasks of one story count as one.
        std::set<std::string> open;
        for (const Json& held : List(stories, "user_sub_tasks")) {
            if (held.at("was_fullfilled") == true) continue;
            // The last digit numbers the sub-task within its story: 1234 would belong to story
            // 123.
            const int64_t id = Whole(held.at("story_sub_task_id")) / 10;
            const JsonObject& story = *DevServer::Find(List(stories, "story_tasks"), "id", id);
            EXPECT_EQ(Whole(story, "level"), Level) << "It stands last in the advisor's list.";
            open.insert(Text(story, "name"));
        }
        return open;
    };
    finishAll();
    const std::set<std::string> first = openTasks();
    EXPECT_EQ(first.size(), 1);
    finishAll();
    // Finishing the new one brings no other on the same day. Only after the clock moves on by a
    // day does one come, and a different one.
    EXPECT_EQ(openTasks().size(), 0) << "The next one comes tomorrow.";
    player.Server.AdvanceTime(Engine::SecondsOfDay);
    const std::set<std::string> second = openTasks();
    EXPECT_EQ(second.size(), 1);
    EXPECT_NE(first, second);
}

TEST(TasksTest, BringMoneyInTheTillAndFurtherTasks) {
    ParkPlayer player;
    // The money that waits in the park, not the player's balance.
    const auto waiting = [&] { return Whole(player.Call("getCompleteParkOfUser").at("park").at("money")); };
    const int64_t before = waiting();
    JsonObject rewards;
    player.Server.Visit([&](World& world) {
        Sessions sessions;
        // Rewards need a request with a player logged in. This one is made by hand, with sessions
        // of its own, and never passes through HTTP.
        Request request(world, sessions, sessions.Begin());
        request.LogIn(world.Players().back());
        // Rewards are separated by semicolons, each as a kind and a value. The answer keeps their
        // order, so the task is at index 1 below.
        rewards = GiveRewards(request, "storedmoney:300;usertask:58");
    });
    EXPECT_EQ(waiting(), before + 300);
    const Json tasks = player.CallOf("Tasks", "getUserTasksAndProgress");
    EXPECT_TRUE(std::ranges::any_of(tasks.as_array(), [&](const Json& task) {
        return task.at("user_task") == rewards.at("rewards").at(1).at("value");
    })) << tasks;
}

// Sets the level, empties the held tasks and tells which one is handed out first, as a text such
// as "expand:1". What is done and how rich the player is stays as the caller left it, so repeated
// calls can be compared.
std::string NextSmallTaskAt(ParkPlayer& player, int64_t level) {
    player.Change([level](JsonObject& state) {
        Object(state, "level")["xp"] = ExperienceOf(level);
        List(Object(state, "mini_tasks"), "held").clear();
    });
    JsonList all = player.CallOf("Tasks", "getTasks").as_array();
    const Json task = player.CallOf("Tasks", "generateTask", {0}).at(0).at("task_id");
    return Text(*DevServer::Find(all, "id", task), "task");
}

// The names of all that come to a player of this level who does one after the other.
std::set<std::string> SmallTasksAt(ParkPlayer& player, int64_t level) {
    player.Change([level](JsonObject& state) {
        Object(state, "level")["xp"] = ExperienceOf(level);
        Object(state, "balance")["balance"] = 0;  // The rich are asked to buy land, again and again.
    });
    JsonList all = player.CallOf("Tasks", "getTasks").as_array();
    std::set<std::string> came;
    // As many rounds as there are tasks, which is enough for each to come once. Repeats do no harm
    // in a set.
    for (size_t count = 0; count < all.size(); ++count) {
        const Json task = player.CallOf("Tasks", "generateTask", {0}).at(0).at("task_id");
        came.insert(Text(*DevServer::Find(all, "id", task), "task"));
        player.Change([&](JsonObject& state) {
            JsonObject& tasks = Object(state, "mini_tasks");
            // Moves the task from held to done, so that the next round is given another.
            List(tasks, "held").clear();
            List(tasks, "done").push_back(task);
        });
    }
    return came;
}

TEST(TasksTest, AllSmallOnesComeAtTheirLevelsIfTheyCanBeDone) {
    ParkPlayer player;
    player.Park();
    // Does the same with both friends, always with the player first and the friend second. That
    // order fits Befriend and also the helper and owner below.
    const auto visitFriends = [&](const auto& action) {
        player.Server.Visit([&](World& world) {
            for (const char* name : {"Lena", "Tom"}) action(world, world.Players().back(), PlayerCalled(world, name));
        });
    };
    visitFriends(Befriend);
    std::set<std::string> came;
    // Gathers over several levels, since a task may come at one and no longer at another.
    for (const int64_t level : {4, 9, 12, 19, 29}) came.merge(SmallTasksAt(player, level));
    // Their goals are already met in this park, so they must not come. The loop checks both
    // directions: each other task has come, and none of these has.
    const std::set<std::string> reached{"kinds", "lions", "zebras"};
    const Json all = player.CallOf("Tasks", "getTasks");
    for (const Json& task : all.as_array()) {
        EXPECT_EQ(came.contains(Text(task.at("task"))), !reached.contains(Text(task.at("name")))) << task;
    }
    // Sets the park to its last extension, after which the task to enlarge it can't be done.
    player.Change([](JsonObject& state) { Object(Object(state, "park"), "park")["expansions"] = 18; });
    EXPECT_FALSE(SmallTasksAt(player, 29).contains("expand:1")) << "the park can't grow any more";
    visitFriends([](World& world, int64_t helper, int64_t owner) {
        // Reports a full day's jobs at each friend, so no help is left to give today.
        ReportJobs(world, helper, owner, JobsPerDay, Today(world));
    });
    EXPECT_FALSE(SmallTasksAt(player, 29).contains("friendstar:1")) << "there is nothing more to do today";
}

TEST(TasksTest, AFullTillAtTheEntranceIsNamedNext) {
    ParkPlayer player;
    player.Park();
    const auto fill = [&](int64_t money) {
        player.Change([&](JsonObject& state) { Object(Object(state, "park"), "park")["money"] = money; });
    };
    for (const int64_t level : {4, 15}) {
        fill(0);
        // Only the beginning is compared, because the text goes on after the name.
        EXPECT_FALSE(NextSmallTaskAt(player, level).starts_with("collect_park"));
        fill(3000);
        EXPECT_TRUE(NextSmallTaskAt(player, level).starts_with("collect_park"));
    }
}

TEST(TasksTest, LandIsNamedNextAsSoonAsItCanBeAfforded) {
    ParkPlayer player;
    player.Park();
    const auto next = [&](int64_t level, int64_t coins) {
        player.Change([&](JsonObject& state) { Object(state, "balance")["balance"] = coins; });
        return NextSmallTaskAt(player, level);
    };
    // At level 8 even a million coins don't bring the task. From level 12 on the money alone
    // decides.
    EXPECT_NE(next(8, 1'000'000), "expand:1") << "beginners have enough to look at";
    for (const int64_t level : {12, 20}) {
        EXPECT_NE(next(level, 0), "expand:1");
        EXPECT_EQ(next(level, 1'000'000), "expand:1");
    }
}

TEST(TasksTest, WhoInvitesNobodyFindsSomethingElseTheNextDay) {
    constexpr int Invitation = 58;
    ParkPlayer player;
    player.Change([](JsonObject& state) {
        Object(state, "level")["xp"] = ExperienceOf(5);
        // Marks 1 to 57 as done, so that the invitation is next in turn.
        for (int other = 1; other < Invitation; ++other) List(Object(state, "mini_tasks"), "done").push_back(other);
    });
    const auto isAskedForIt = [&] {
        const Json held = player.CallOf("Tasks", "getUserTasksAndProgress");
        // Three are held at each asking, also on the next day: the invitation is replaced and not
        // just dropped.
        EXPECT_EQ(held.as_array().size(), 3U);
        return std::ranges::any_of(held.as_array(),
                                   [](const Json& each) { return each.at("user_task").at("task_id") == Invitation; });
    };
    EXPECT_TRUE(isAskedForIt());
    // Asking again on the same day must not take it away.
    EXPECT_TRUE(isAskedForIt());
    player.Server.AdvanceTime(Engine::SecondsOfDay);
    EXPECT_FALSE(isAskedForIt());
}

TEST(TasksTest, SmallOnesAreToldApartByTheirPictures) {
    ParkPlayer player;
    JsonList all = player.CallOf("Tasks", "getTasks").as_array();
    for (const int64_t level : {1, 5, 6, 20}) {
        player.Change([level](JsonObject& state) {
            Object(state, "level")["xp"] = ExperienceOf(level);
            // Begins each level with an empty list, so that pictures are compared only within one
            // level.
            List(Object(state, "mini_tasks"), "held").clear();
        });
        std::set<std::string> pictures;
        for (size_t count = 1; count <= 5; ++count) {
            const Json task = player.CallOf("Tasks", "generateTask", {0}).at(0).at("task_id");
            pictures.insert(Text(*DevServer::Find(all, "id", task), "image"));
            // The set grows with each task only if its picture is new. Checked in each round, it
            // fails at the first picture that comes twice among five.
            EXPECT_EQ(pictures.size(), count) << level;
        }
    }
}

}  // namespace

}  // namespace DevServer
