/*
 * Plays the whole game against the development server to check how story tasks are unlocked,
 * counted, praised and rewarded. Tests raise statistics through Count, which the game has
 * evaluated on the server, and then wait for a banner, a popup or a changed service. The first
 * task needs 3 animals fed, 2 cleaned and 2 entertained, so a test that counts less leaves it open
 * on purpose. Whether praise opens as a popup or only as a banner depends on state that is set
 * beforehand, such as open windows and PopupManager's full hands. Server faults have to be added
 * before the call they are meant to meet.
 */
#include "tasks/story/StoryTaskManager.h"

#include <gtest/gtest.h>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "breeding/tasks/BreedingService.h"
#include "cards/ICardManager.h"
#include "core/SimTickMessage.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "engine/widgets/Input.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/tasks/Count.h"
#include "ui/OpenView.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {
namespace {

TEST(StoryTasks, AreToldByTheAdvisorAndRewardedWhenAllIsDone) {
    Game game;
    game.Start();
    const auto& tasks = game.Service<IStoryTaskManager>();
    EXPECT_TRUE(tasks.HasNewStoryTasks());
    game.Tap("AdvisorButton");
    game.UntilShown("AdvisorWindow");
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "tasks.storyTaskRead"), 0)
        << "Opening the window doesn't count as reading.";
    game.Expect("AdvisorWindow/Next", "Next task: level 2");
    // Only a tap on the task itself reports it as read. The answer isn't there at once, so the
    // test polls HasNewStoryTasks instead of checking it right after the tap.
    game.Tap("StoryTaskSelectionViewModel");
    game.Until("it is read", [&] { return !tasks.HasNewStoryTasks(); });

    // The balance is taken before anything is counted, so that the exact difference of 100 at the
    // end can only come from the task.
    const int64_t coins = game.Service<IBalanceProvider>().GetBalance().Default;
    game.Wait(1);  // What was earned before a window opened isn't praised there.
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    // Feeding and cleaning are complete now, but entertaining is still at 0. A finished part must
    // not make the whole task count as fulfilled.
    game.Until("a part is done", [&] { return tasks.GetUserStorySubTasks().front()->SubTaskDone; });
    EXPECT_FALSE(tasks.GetUnlockedTasks().front().IsFullfilled());
    // The key press, one step and the noted deed come right before the last count, in this order,
    // so that the task ends with something the player has just done.
    Engine::Input::Current()->KeyDown(Engine::Key::Space);
    game.Step(1);
    Engine::Input::NoteDeed();
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.Until("all is done", [&] { return tasks.GetUnlockedTasks().front().IsFullfilled(); });
    game.UntilShown("TeaserBanner");  // Wherever the player is, right behind the praise for a smaller goal.
    // The banner must leave the open window alone: the praise is laid over it, and the task's icon
    // in there changes afterwards.
    EXPECT_TRUE(game.Shows("AdvisorWindow"));
    game.UntilShown("StoryTaskSelectionViewModel/FulfilledIcon");
    // The coins are booked later than the task is shown as done, hence the wait. It asks for
    // equality, so a reward of any other size never ends it.
    game.Until("the reward", [&] { return game.Service<IBalanceProvider>().GetBalance().Default == coins + 100; });
}

TEST(StoryTasks, ArePraisedOnceInWindowsHoweverFastThePlayerGoesOn) {
    Game game;
    game.Start();
    game.Tap("AdvisorButton");
    // Keeps the opening of the window apart from the counting, since only what is earned after the
    // opening is praised inside it.
    game.Wait(2);
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    Engine::Input::Current()->KeyDown(Engine::Key::Space);
    game.Step(1);
    Engine::Input::NoteDeed();
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.UntilShown("TeaserBanner");
    // The player leaves for another window while the banner is still up. From here on the praise
    // may not show as a banner again, but it may not be lost either: it has to come as a popup
    // once the shop is closed.
    OpenView(game.Service<IMessageBus>(), "ShopWindow");
    for (int second = 0; second < 8; ++second) {
        game.Wait(1);
        EXPECT_FALSE(game.Shows("TeaserBanner")) << "It would lie over the title.";
    }
    game.Tap("ShopWindow/CloseButton");
    game.UntilShown("StoryTaskDoneNotification");
}

TEST(StoryTasks, NameTheirPrizesToWhoeverHoldsTheNextTree) {
    Game game;
    game.Start();
    // Full hands keep popups from opening, so the praise has to make do with the banner. They must
    // be full before the counting, or the popup could come first.
    PopupManager::Instance()->SetHandsAreFull(true);
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.UntilShown("TeaserBanner");
    // Card 503 is the prize of the first task. The banner has to name it by its translated name,
    // because no popup is there to show the card.
    const CardPointer prize = game.Service<ICardManager>().GetCard(503);
    EXPECT_TRUE(game.ShowsTextWith("For you: " + prize->Translation()));
}

TEST(StoryTasks, ArePraisedInAWindowWhenTheHandsAreSoonFree) {
    Game game;
    game.Start();
    // Each pair holds how long the hands stay full after the banner has come, and whether the
    // popup still follows. After 1 second it opens within the next 3; after 6 or 14 seconds the
    // banner has been enough and nothing follows.
    for (const auto& [seconds, opens] : {std::pair(1, true), std::pair(6, false), std::pair(14, false)}) {
        // Each round needs a player whose first task is still open, as the round before has used
        // it up.
        game.StartAsSomebodyElse();
        PopupManager::Instance()->SetHandsAreFull(true);
        Count(game, StatisticTypes::AnimalsFed, 3);
        Count(game, StatisticTypes::AnimalsCleaned, 2);
        Count(game, StatisticTypes::AnimalsEntertained, 2);
        game.UntilShown("TeaserBanner");
        game.Wait(seconds);
        EXPECT_FALSE(game.Shows("StoryTaskDoneNotification"));
        PopupManager::Instance()->SetHandsAreFull(false);
        game.Wait(3);
        // The number of seconds is printed to tell which round failed. The banner has to be gone
        // in each of them, whether the popup has replaced it or not.
        EXPECT_EQ(game.Shows("StoryTaskDoneNotification"), opens) << seconds;
        EXPECT_FALSE(game.Shows("TeaserBanner"));
    }
}

TEST(StoryTasks, ArePraisedInAWindowAlsoAfterALevelThatWaitedLonger) {
    Game game;
    game.Start();
    game.Wait(5);
    PopupManager::Instance()->SetHandsAreFull(true);
    Object sender;
    // The level is queued 1.5 seconds before the task is done, and neither can open while the
    // hands are full. That makes the level the one that has waited longer.
    game.Service<IMessageBus>().Publish(
        Popup(&sender, {.Title = "level", .Priority = PopupPriority::PriorityLevelup, .IsPraise = true}));
    game.Wait(1.5);
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.UntilShown("TeaserBanner");
    PopupManager::Instance()->SetHandsAreFull(false);
    game.Until("the level", [&] { return game.ShowsText("level"); });
    // The level stays open for 10 seconds, longer than the 6 after which praise is dropped in the
    // test above. Time spent behind another popup must not make the praise lapse.
    game.Wait(10);
    game.ClosePopup();
    game.UntilShown("StoryTaskDoneNotification");
}

TEST(StoryTasks, ArePraisedBeforeTheLevelOfTheSameDeed) {
    Game game;
    game.Start();
    game.Wait(15);
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    // Lets the answers for the first two parts come through before the delay is added, so that it
    // meets the part that completes the task.
    game.Wait(3);
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Delay, .Call = "tasks.evaluateUserStorySubTask", .Seconds = 0.7});
    Engine::Input::Current()->KeyDown(Engine::Key::Space);
    game.Step(1);
    Engine::Input::NoteDeed();
    Object sender;
    // The level is published at once, while the answer about the last part takes 0.7 seconds more.
    // The game therefore has to hold the level back for a moment, or it would open before the
    // praise for the same deed.
    game.Service<IMessageBus>().Publish(
        Popup(&sender, {.Title = "level", .Priority = PopupPriority::PriorityLevelup, .IsPraise = true}));
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.UntilShown("StoryTaskDoneNotification");
    EXPECT_FALSE(game.ShowsText("level"));
    game.ClosePopup();
    game.Until("the level", [&] { return game.ShowsText("level"); });
}

TEST(StoryTasks, ArePraisedBeforeWhatTheyBringAlsoWhenTheHandsGetFree) {
    Game game;
    game.Start();
    game.Wait(15);
    PopupManager::Instance()->SetHandsAreFull(true);
    // With 99 the player is still in level 1. The task's 40 lead to 139 and so to level 2, which
    // in turn unlocks the next task: three popups come from one deed.
    SetExperience(game.Server, 99);
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    // Waits for the level in the data, not on the screen, as nothing can open while the hands are
    // full. All the news is then queued when they get free.
    game.Until("the level", [&] { return game.Service<IUserLevelProvider>().Level().Level == 2; });
    game.Wait(0.3);  // The banner is about to come.
    PopupManager::Instance()->SetHandsAreFull(false);
    for (const char* next : {"StoryTaskDoneNotification", "LevelUpNotification", "StoryTaskReceivedNotification"}) {
        // Waits for whichever popup comes first and only then compares its name. Waiting for the
        // expected one would let a wrong order pass unnoticed or end in a timeout that tells less.
        game.Until("a popup", [] { return PopupManager::Instance()->IsOverlayShown(); });
        EXPECT_TRUE(game.Shows(next)) << next;
        game.ClosePopup();
    }
}

TEST(StoryTasks, ArePraisedBeforeTheLevelThatTheyBring) {
    Game game;
    game.Start();
    SetExperience(game.Server, 99);
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.Until("the praise", [&] { return game.ShowsText("It's all done!"); });
    EXPECT_FALSE(game.Shows("LevelUpNotification"));
    // However long the praise is left open, the level has to wait behind it and must not be
    // forgotten. It opens only after the praise is closed.
    game.Wait(90);
    game.ClosePopup();
    game.UntilShown("LevelUpNotification");
}

TEST(StoryTasks, AreNotPraisedAmongNewsThatComeWithThat) {
    Game game;
    game.Start();
    game.Wait(35);
    // The invitation is put on the server without telling the game to refresh, so it arrives with
    // whatever the game fetches by itself. The praise must still get its own popup.
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Notify(world, world.Players().back(), NotificationType::FriendInvitationAccepted,
                          {{"username", "Rose"}});
    });
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.UntilShown("StoryTaskDoneNotification");
}

TEST(StoryTasks, ComeWithNewLevels) {
    Game game;
    game.Start();
    SetExperience(game.Server, 99);
    Count(game, StatisticTypes::AnimalsFed, 5);  // A small task is done: that brings the experience.
    // Level 2 unlocks a second task. The first one stays in the list, since 5 fed animals complete
    // only its feeding part.
    game.Until("the next task", [&] { return game.Service<IStoryTaskManager>().GetUnlockedTasks().size() == 2; });

    game.UntilShown("LevelUpNotification");
    game.Wait(3);                                          // Its cards fly in one after the other.
    game.Tap("LevelUpNotification/LevelUpCardViewModel");  // Whoever goes on from there has read of the level.
    game.Tap("ShopWindow/CloseButton");
    game.Tap("AdvisorButton");  // Whoever looks by themselves needs no popup.
    // The task's own text is the way to the shop. Closing the shop has to lead back to the advisor
    // with this task still chosen, which the check below reads from its text.
    game.TapText("Plant 2 trees outside enclosures");
    game.Tap("ShopWindow/CloseButton");
    game.UntilShown("AdvisorWindow");
    EXPECT_TRUE(game.ShowsText("Plant 2 trees outside enclosures")) << "The way back leads to the same task.";
    game.Tap("AdvisorWindow/CloseButton");
    // An empty list on the server means that the game has taken its news. Without this wait the
    // check below could succeed merely because the news of the task hadn't arrived yet.
    // ChangePlayer only serves to look at the player here; nothing is altered.
    game.Until("no news to be left", [&] {
        bool isOver = false;
        ChangePlayer(game.Server, [&](auto& player) { isOver = DevServer::List(player, "notifications").empty(); });
        return isOver;
    });
    game.Wait(15);
    EXPECT_FALSE(game.Shows("StoryTaskReceivedNotification"));
}

TEST(StoryTasks, OfLaterLevelsAreAnnouncedWithThem) {
    Game game;
    game.Start();
    // One point short of level 3, so the small task's experience lifts the player straight past
    // level 2. The tasks of the levels in between are unlocked together with it.
    SetExperience(game.Server, DevServer::ExperienceOf(3) - 1);
    Count(game, StatisticTypes::AnimalsFed, 5);  // A small task is done: that brings the experience.
    game.UntilShown("LevelUpNotification");
    EXPECT_TRUE(game.ShowsText("Hungry guests"));
    game.Wait(3);
    game.Tap("LevelUpNotification/PopupButton");
    // The level's popup has already named the task, so no popup of its own may follow. The wait
    // stands in the loop's step, which gives 30 looks, one second apart.
    for (int second = 0; second < 30; ++second, game.Wait(1)) EXPECT_FALSE(game.ShowsText("A new task"));
}

TEST(StoryTasks, SurpriseTheAdvisorWhenTheyAreDoneBeforeAnybodyHasHeardOfThem) {
    Game game;
    game.Start();
    const auto& tasks = game.Service<IStoryTaskManager>();
    // With full hands neither the level nor the new task can be announced, so the player hasn't
    // heard of the task when it is reported as done.
    PopupManager::Instance()->SetHandsAreFull(true);
    SetExperience(game.Server, 99);
    Count(game, StatisticTypes::AnimalsFed, 5);  // A small task is done: that brings the experience.
    game.Until("the next task", [&] { return tasks.GetUnlockedTasks().size() == 2; });
    // Reports the newest task as done on the server's side, without doing its parts. Its id is
    // taken from the end of the game's list, so the wait for two tasks has to come first; before
    // that, the last one would be the first task.
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Notify(world, world.Players().back(), NotificationType::StoryTaskDone,
                          {{"story_task_id", tasks.GetUnlockedTasks().back().Task->Id}});
    });
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.Until("the surprise", [&] { return game.ShowsText("Done before I could ask!"); });
    PopupManager::Instance()->SetHandsAreFull(false);
    game.UntilShown("StoryTaskDoneNotification");
    const std::string story = game.Read("StoryTaskDoneNotification/Text");
    // The story follows an introduction, separated by an empty line. A position of 0 would mean
    // that the introduction is missing and the text starts with blank lines; npos would mean that
    // the story itself is missing.
    EXPECT_NE(story.find("\n\nDo you hear the birds?"), 0U) << story;
    EXPECT_NE(story.find("\n\nDo you hear the birds?"), std::string::npos) << story;
}

TEST(StoryTasks, AreNotNewWhenTheyAreDone) {
    Game game;
    game.Start();
    Count(game, StatisticTypes::AnimalsFed, 3);
    Count(game, StatisticTypes::AnimalsCleaned, 2);
    Count(game, StatisticTypes::AnimalsEntertained, 2);
    game.Tap("StoryTaskDoneNotification/PopupButton");
    // Announces task 1 as new although its praise has just been closed. Such late news still has
    // to be taken off the server's list, or it would come back with each refresh.
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Notify(world, world.Players().back(), NotificationType::NewStoryTask, {{"story_task_id", 1}});
    });
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.Until("the old news to be over", [&] {
        bool isOver = false;
        ChangePlayer(game.Server, [&](auto& player) { isOver = DevServer::List(player, "notifications").empty(); });
        return isOver;
    });
}

// The prize of a breeding task brings a level, but not its tasks.
TEST(StoryTasks, AreToldWithWhatIsToBeDoneHoweverLateItComes) {
    Game game;
    game.Start();
    game.Server.Visit([](DevServer::World& world) {
        DevServer::JsonObject& player = LastPlayer(world);
        // The breeding task's 40 on top of 90 make 130, enough for level 2. It ends at the
        // server's present time, so it can be finished at once.
        DevServer::Object(player, "level")["xp"] = 90;
        player["breeding_task"] = DevServer::JsonObject{{"id", 5001},
                                                        {"difficulty", 1},
                                                        {"ends", world.Now()},
                                                        {"reward_xp", 40},
                                                        {"counter", 0},
                                                        {"subTasks", DevServer::JsonList{}},
                                                        {"success_card_id", 1557},
                                                        {"rewardCards", DevServer::JsonList{}}};
    });
    // The list of tasks arrives 2 seconds late, after the level is known. The popup has to wait
    // for it: the path at the end asks for a part inside the popup, so an empty one wouldn't do.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "tasks.getStoryTasksInfo", .Seconds = 2});
    game.Service<BreedingService>().finishBreedingTask();
    game.TapText("No");  // The parts of the prize may wait.
    game.Tap("LevelUpNotification/PopupButton");
    game.UntilShown("StoryTaskReceivedNotification/StorySubTaskViewModel");
}

TEST(StoryTasks, OfANewDayComeToWhoeverHasStayed) {
    Game game;
    game.Start();
    // Changes the player behind the game's back. There is no restart and no deed afterwards, so
    // the refreshed notifications alone have to make the game load the new task.
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(8);
        player.erase("story_task_day");
    });
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.Until("it to be known", [&] {
        return std::ranges::any_of(game.Service<IStoryTaskManager>().GetUnlockedTasks(),
                                   [](const StoryTaskInfo& each) { return each.Task->Name == "picnic"; });
    });
}

// A task that nobody understands, and one that isn't in the catalogue.
TEST(StoryTasks, LeftOpenAreNamedOnceMoreOnAnotherDay) {
    Game game;
    game.Start();
    SetExperience(game.Server, 2000);
    // The experience was set on the server only, so a restart loads the tasks of the higher level.
    // On this first day they are no reminder's business yet, hence the 70 seconds without one.
    game.Restart();
    game.Wait(70);
    EXPECT_FALSE(game.ShowsText("Still open"));
    const auto untilRemindedNextDay = [&game] {
        game.Server.AdvanceTime(SecondsOfDay);
        game.Restart();
        game.Wait(10);
        game.ClosePopup();  // The news of the night.
        game.Wait(50);
        // Closes whatever else is open and goes on polling: the "&& false" keeps a closed popup
        // from ending the wait. The reminder itself is never closed here, because its text is
        // checked first.
        game.Until("the reminder", [&] { return game.ShowsText("Still open") || (game.ClosePopup() && false); });
    };
    untilRemindedNextDay();
    game.TapText("Have a look");
    game.UntilShown("AdvisorWindow");
    auto& tasks = game.Service<IStoryTaskManager>();
    const auto read = [&tasks](size_t most) {
        for (const StoryTaskInfo& task : tasks.GetUnlockedTasks()) {
            if (!task.Read() && most-- > 0) tasks.StoryTaskRead(task.Task->Id);
        }
    };

    game.Server.AdvanceTime(SecondsOfDay);
    game.Restart();
    game.TapText("Shop");
    game.Wait(70);  // The reminder waits for the park.
    read(1);
    game.Wait(2);
    game.Tap("ShopWindow/CloseButton");
    for (int seconds = 0; seconds < 20; ++seconds) {
        game.Wait(1);
        EXPECT_FALSE(game.ShowsText("Still open")) << "one of them is known by now";
    }
    // Being read isn't being done. Even when no task is unread any more, the next day has to bring
    // the reminder again.
    read(tasks.GetUnlockedTasks().size());
    untilRemindedNextDay();
}

TEST(StoryTasks, StayOpenWhenNobodyCanCountThem) {
    Game game;
    const char* list = "tasks.getStoryTasksInfo";
    // Takes the tasks out of the login's answer, so that the game has to ask for the list by
    // itself and meets the second fault. Both have to be in place before Start.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "user.getStartData",
                          .Message = R"({"Tasks_getStoryTasksInfo": 0})"});
    // Part 11 is understood and done, "dance" is no kind of task the game can count, and 99 refers
    // to a part that isn't in the list. If the game just left out what it can't use, part 11 alone
    // would make the task look fulfilled.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change, .Call = list, .Times = -1, .Message = R"({
        "story_tasks": [{"id": 1, "name": "first_steps", "level": 1, "character": "advisor"}],
        "story_sub_tasks": [{"id": 11, "name": "feed", "story_task_id": 1, "task": "feed:3"},
                            {"id": 12, "name": "dance", "story_task_id": 1, "task": "dance"}],
        "user_sub_tasks": [{"id": 1, "story_sub_task_id": 11, "sub_task_done": true},
                           {"id": 2, "story_sub_task_id": 12}, {"id": 3, "story_sub_task_id": 99}]})"});
    game.Start();
    game.Tap("AdvisorButton");
    game.UntilShown("AdvisorWindow");
    EXPECT_FALSE(game.Service<IStoryTaskManager>().GetUnlockedTasks().front().IsFullfilled());
    const auto asked = [&] { return std::ranges::count(game.Server.Received(), list); };
    Engine::Object clock;
    // Four ticks give the game four occasions to ask again. It may use one of them: the request at
    // the start and one retry make 2, and then it has to give up instead of asking forever.
    for (int tick = 0; tick < 4; ++tick) {
        game.Service<Core::IMessageBus>().Publish(Core::SimTickMessage(&clock));
        game.Wait(1);
    }
    EXPECT_EQ(asked(), 2) << "The second answer was no better.";
    std::erase_if(game.Errors,
                  [](const auto& error) { return error.starts_with("[Loca]"); });  // Its texts are invented.
}

TEST(StoryTasks, AreRewardedOnceWhateverBecomesOfTheAnswers) {
    using enum DevServer::FaultKind;
    const char* evaluate = "tasks.evaluateUserStorySubTask";
    const char* list = "tasks.getStoryTasksInfo";
    struct Case {
        DevServer::Fault Fault;
        bool Restarts = false;  // As soon as all is done.
    };
    // Each case spoils the evaluation of parts or the list of tasks, and the player has to end up
    // with the same reward. Three times is enough for one evaluation of each of the three parts.
    // The restarts check that the result comes from the server and not from what the game
    // remembers.
    const Case cases[] = {
        {{.Kind = None}, true},
        {{.Kind = Exception, .Call = evaluate}},
        {{.Kind = Garbage, .Call = evaluate, .Times = 3}},
        {{.Kind = Lose, .Call = evaluate, .Times = 3}, true},
        {{.Kind = Twice, .Call = evaluate, .Times = 3}},
        {{.Kind = Delay, .Call = evaluate, .Times = 3}},
        {{.Kind = Change, .Call = evaluate, .Times = 3, .Message = "[]"}},
        {{.Kind = Change, .Call = evaluate, .Times = 3, .Message = R"({"sub_task_done": false, "rewards": 5})"}},
        {{.Kind = Exception, .Call = list}},
        {{.Kind = Change, .Call = list, .Message = R"({"story_tasks": 7, "user_sub_tasks": [null, 3, {"id": []}]})"}},
        {{.Kind = Change, .Call = list, .Message = R"({"story_sub_tasks": [{"id": 11, "task": "dance"}]})"}},
    };
    Game game;
    game.Start();
    Engine::Object clock;
    int number = 0;
    for (const auto& [fault, restarts] : cases) {
        SCOPED_TRACE("case " + std::to_string(number++));
        if (fault.Call == list) {  // Otherwise the tasks come with the login.
            game.Server.AddFault(
                {.Kind = Change, .Call = "user.getStartData", .Message = R"({"Tasks_getStoryTasksInfo": 0})"});
        }
        // The fault has to be there before the new player logs in, as the list of tasks is already
        // asked for at the start.
        game.Server.AddFault(fault);
        game.StartAsSomebodyElse();
        const auto& card = Engine::Need(game.Service<ICardManager>().GetCard(503).get());
        const auto& balance = game.Service<IBalanceProvider>();
        // Coins and cards are compared with what this player had before, so the cases don't depend
        // on what a new player starts with.
        const int64_t coins = balance.GetBalance().Default;
        const int cards = card.Count();
        Count(game, StatisticTypes::AnimalsFed, 3);
        Count(game, StatisticTypes::AnimalsCleaned, 2);
        Count(game, StatisticTypes::AnimalsEntertained, 2);
        if (restarts) {
            game.Restart();
        }
        game.Wait(2);  // The answers that come, have come.
        // The ticks are the game's occasions to ask again after a spoiled answer. The wait before
        // them keeps answers that are merely late from being taken for lost ones.
        for (int tick = 0; tick < 3; ++tick) {
            game.Service<Core::IMessageBus>().Publish(Core::SimTickMessage(&clock));
            game.Wait(1);
        }
        game.UntilShown("StoryTaskDoneNotification");
        const auto& tasks = game.Service<IStoryTaskManager>();
        // Ends the test if the list is empty, because the next line takes its first element.
        ASSERT_EQ(tasks.GetUnlockedTasks().size(), 1U);
        EXPECT_TRUE(tasks.GetUnlockedTasks().front().IsFullfilled());
        game.Until("the card", [&] {
            const auto& holding = Engine::Need(game.Service<ICardManager>().GetCard(503).get());
            return holding.Count() == cards + 1;
        });
        game.Until("experience", [&] { return game.Service<IUserManager>().Level().Xp != 0; });
        // One second more, so that a reward paid twice has time to show. It would be 80 experience
        // and 200 coins instead of 40 and 100.
        game.Wait(1);
        EXPECT_EQ(game.Service<IUserManager>().Level().Xp, 40);
        EXPECT_EQ(balance.GetBalance().Default, coins + 100);
        EXPECT_FALSE(game.Shows("ErrorNotification"));
        // A fault may have been met fewer times than it allows. What is left of it must not spoil
        // the next case.
        game.Server.ClearFaults();
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
