/*
 * Plays breeding tasks through the whole game, from the button to the prize, against a server
 * whose records the tests change directly. A change on the server is unknown to the client until
 * it calls getBreedingTask or restarts, so most tests change, ask and then wait for what the
 * screen or the BreedingTaskManager shows. Delayed answers and failures check that old news
 * doesn't undo newer state and that nothing is paid or asked for twice.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "breeding/tasks/BreedingService.h"
#include "breeding/tasks/BreedingTaskManager.h"
#include "cards/ICardManager.h"
#include "devserver/Catalogue.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/OpenView.h"

namespace Verantis::Pavilo {
namespace {

using enum BreedingTaskManager::BreedingTaskState;

class BreedingTaskTest : public testing::Test {
protected:
    // The experience lifts the player to the level at which the button appears. It is given on the
    // server, so a restart is needed before the client knows of it.
    BreedingTaskTest() {
        game.Start();
        SetExperience(game.Server, 2800);
        game.Restart();
    }

    BreedingTaskManager& Tasks() { return game.Service<BreedingTaskManager>(); }
    void Change(const std::function<void(DevServer::JsonObject& player)>& change) { ChangePlayer(game.Server, change); }
    // The young are there: only these numbers are looked at.
    void BreedAll() {
        Change([](DevServer::JsonObject& player) {
            DevServer::JsonObject& task = DevServer::Object(player, "breeding_task");
            // Progress is counted from "before": at -1 one young counts as born, so -9 is more
            // than the tasks here ask for.
            for (DevServer::Json& each : DevServer::List(task, "subTasks")) each.as_object()["before"] = -9;
        });
    }
    // Begins at the park with no window open and ends with the window showing the running task.
    // Who wants to go on in the park has to close it.
    void StartTask() {
        game.Tap("BreedingTaskButton/EventButton");
        game.Tap("ChooseTask/StartButton");
        game.UntilShown("CurrentTask");
    }
    // Counts the parts of a card, not the whole card of the same name.
    int Parts(const std::string& name) {
        return game.Service<ICardManager>().GetCardByNameAndType(name, CardType::Part)->Count();
    }

    Game game;
};

TEST_F(BreedingTaskTest, TheFirstIsAnnouncedWithItsButton) {
    game.UntilShown("BreedingTaskButton/EventButton");
    game.Until("the banner", [&] { return game.ShowsText("A treasure to win!"); });
    game.Wait(2);
    game.Tap("TeaserBanner/PopupButton");
    game.TapText("Show me");
    game.UntilShown("BreedingTaskWindow");
}

TEST_F(BreedingTaskTest, TheFirstIsNotAnnouncedToWhoHasFoundIt) {
    game.Tap("BreedingTaskButton/EventButton");
    // Gives the visit to the window time to count before it is closed.
    game.Wait(5);
    game.Tap("BreedingTaskWindow/CloseButton");
    // Looks once a second for a minute, since a banner might come late and go again.
    for (int second = 0; second < 60; ++second) {
        game.Wait(1);
        EXPECT_FALSE(game.ShowsText("A treasure to win!"));
    }
}

TEST_F(BreedingTaskTest, WhoBreedsInTimeTakesThePrizeOfHisChoice) {
    StartTask();
    EXPECT_EQ(Tasks().CurrentAmountSum(), 2);
    std::set<int> species;
    for (const VOBreedingSubTask& each : Tasks().CurrentTask()->SubTasks) species.insert(each.CardId);
    // A set drops duplicates, so two entries mean two different species.
    EXPECT_EQ(species.size(), 2U);
    // The id of a species' card is 100 more than that of the animal: 101 belongs to animal 1.
    EXPECT_TRUE(species.contains(101) || species.contains(109)) << "One takes long: lions or tortoises.";
    game.Server.Visit([&](DevServer::World& world) {
        for (const std::string& name : Tasks().CurrentTask()->Rewards) {
            const int part = game.Service<ICardManager>().GetCardByNameAndType(name, CardType::Part)->Id;
            // The reward is a part; its record names the whole card it can be turned into. A prize
            // the player already owns as a whole would be no prize.
            const int64_t whole = DevServer::Whole(*DevServer::FindCard(world, part), "redeem_card_id");
            EXPECT_EQ(DevServer::CountOwned(world, world.Players().back(), whole), 0) << name << " is no wish.";
        }
    });
    game.Tap("CloseButton");
    game.Expect("BreedingTaskButton/ProgressLabel", "0/2");
    game.Restart();
    // After the restart the progress has to come from the server.
    game.Expect("BreedingTaskButton/ProgressLabel", "0/2");

    BreedAll();
    game.Service<BreedingService>().getBreedingTask();
    game.TapText("To the prize");
    game.UntilShown("TaskSuccessful");
    const std::string prize = Tasks().CurrentTask()->Rewards.at(1);  // The first was drawn.
    const int before = Parts(prize);
    game.TapText("Choose a prize");
    game.Until("the prizes", [&] { return game.Shows("ChangeRewardNotification/Prizes"); });
    const int chosen = game.Service<ICardManager>().GetCardByNameAndType(prize, CardType::Part)->Id;
    // The request goes out before the change but its answer comes three seconds later, when
    // another prize has been chosen. Taking it over would bring back the first prize.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "Breeding.getBreedingTask", .Seconds = 3});
    game.Service<BreedingService>().getBreedingTask();  // The answer still tells of the first.
    Tasks().OnChangeReward(chosen);
    game.Until("another prize", [&] { return Tasks().CurrentTask()->SuccessCardId == chosen; });
    game.Until("the late answer", [&] { return game.Server.DelayedAnswers() == 0; });
    // The server has sent the late answer; this second lets the client work through it before the
    // check.
    game.Wait(1);
    EXPECT_EQ(Tasks().CurrentTask()->SuccessCardId, chosen);
    game.Tap("ChangeRewardNotification/CloseButton");
    game.UntilGone("ChangeRewardNotification");
    game.TapText("Take it");
    // Waiting for the exact number proves that the chosen prize is given and not the one drawn
    // first.
    game.Until("the parts", [&] { return Parts(prize) == before + 3; });
    game.TapText("No");  // They make a card already.
    for (int seconds = 0; seconds < 10; ++seconds) {
        // The parts would be enough for a card, so the question could come up again; it is looked
        // for over ten seconds.
        game.Wait(1);
        EXPECT_FALSE(game.ShowsText("All parts collected!")) << "nobody is asked twice";
    }
    game.Restart();
    EXPECT_EQ(Parts(prize), before + 3);
    game.Until("a new choice", [&] { return Tasks().CurrentTaskState() == ChooseTask; });
    StartTask();
    // The next task must not ask for the species of the last one.
    for (const VOBreedingSubTask& each : Tasks().CurrentTask()->SubTasks) EXPECT_FALSE(species.contains(each.CardId));

    game.Tap("CloseButton");
    game.UntilGone("BreedingTaskWindow");
    // Opened by message, so that the station lies open when the news of the prize arrives.
    OpenView(game.Service<IMessageBus>(), "BreedingWindow");
    game.UntilShown("BreedingWindow");
    game.Wait(5);
    BreedAll();
    game.Service<BreedingService>().getBreedingTask();
    game.TapText("To the prize");  // The station doesn't keep it from the player.
    game.UntilShown("TaskSuccessful");
}

// A question, which no list takes, has time.
TEST_F(BreedingTaskTest, WhatIsDoneInTheMorningFollowsTheListOfNewsAtOnce) {
    StartTask();
    BreedAll();
    // Two of the same kind are gathered into one list, while the invitation below asks something
    // and gets a popup of its own.
    for (const char* name : {"Lena", "Tom"}) {
        TellPlayer(game.Server, NotificationType::FriendInvitationAccepted, {{"username", name}});
    }
    TellPlayer(game.Server, NotificationType::FriendInvitation, {{"id", 7}, {"username", "Zoë"}, {"user_level", 9}});
    game.Restart();
    game.UntilShown("NewsListNotification/PopupButton");
    game.TapText("OK");
    // One second is little on purpose: the finished task must come next, without the wait that
    // questions have.
    game.Wait(1);
    EXPECT_TRUE(game.ShowsText("Breeding task done!")) << "The player has begun to tap.";
}

TEST_F(BreedingTaskTest, ALonelyFoxNeedsNoPartnerForDiamonds) {
    constexpr int Fox = 14;
    Change([](DevServer::JsonObject& player) {
        DevServer::JsonList& animals = DevServer::List(DevServer::Object(player, "park"), "animals");
        // Copied from an animal that is there, so it has all the fields of one; only the species
        // is changed.
        DevServer::Json fox = animals.front();
        fox.at("animal_id") = Fox;
        animals.push_back(std::move(fox));
    });
    constexpr int Hard = 3;
    // Calls the service itself, because StartTask takes what the window offers at first.
    game.Service<BreedingService>().startBreedingTask(Hard);
    game.Until("a task", [&] { return Tasks().CurrentTaskState() == CurrentTask; });
    EXPECT_EQ(Tasks().CurrentTask()->SubTasks.size(), 3);
    // There is just one fox, so its young, card 114, would force the player to buy a partner.
    for (const VOBreedingSubTask& each : Tasks().CurrentTask()->SubTasks) EXPECT_NE(each.CardId, 100 + Fox);
}

TEST_F(BreedingTaskTest, WhoeverHasOneLionIsAskedForItsYoung) {
    Change([](DevServer::JsonObject& player) {
        DevServer::JsonList& animals = DevServer::List(DevServer::Object(player, "park"), "animals");
        const auto lion = std::ranges::find(
            animals, 1, [](const DevServer::Json& each) { return DevServer::Whole(each.at("animal_id")); });
        // The new list copies the lion before the assignment throws away the old list, which the
        // iterator still points into.
        animals = DevServer::JsonList(1, DevServer::Json(*lion));
    });
    StartTask();
    const auto& wanted = Tasks().CurrentTask()->SubTasks;
    // The count is used as a yes or no; the other species may be anything.
    EXPECT_TRUE(std::ranges::count(wanted, 101, &VOBreedingSubTask::CardId))
        << "A second lion costs less than two deer.";
}

TEST_F(BreedingTaskTest, EachSpeciesLeadsToItsPairOrTheShopAndBack) {
    StartTask();
    game.Tap("CurrentTask/BreedingSubtaskViewModel");
    game.UntilShown("BreedingWindow/AnimalDetail");
    // Closing goes back one step at a time: first from the animal to the pairs, then from the
    // station to the task.
    game.Tap("BreedingWindow/CloseButton");  // The pairs.
    game.Wait(1);
    game.Tap("BreedingWindow/CloseButton");
    game.UntilShown("CurrentTask");

    // Without animals there is no pair to show, so the same tap has to lead to the shop after the
    // restart.
    Change(
        [](DevServer::JsonObject& player) { DevServer::List(DevServer::Object(player, "park"), "animals").clear(); });
    game.Restart();
    game.Tap("BreedingTaskButton/EventButton");
    game.Tap("CurrentTask/BreedingSubtaskViewModel");
    game.UntilShown("ShopWindow");
}

// Of a lion and a tortoise: one pair of lions is enough.
TEST_F(BreedingTaskTest, TheStationProposesWhoIsStillMissing) {
    Change([](DevServer::JsonObject& player) {
        constexpr int Lion = 1;
        constexpr int Elephant = 2;
        for (DevServer::Json& each : DevServer::List(DevServer::Object(player, "park"), "animals")) {
            DevServer::Json& species = each.as_object().at("animal_id");
            // More than one pair of lions is possible now. A station that only looked for wanted
            // species could propose lions twice.
            if (species == Elephant) species = Lion;
        }
    });
    game.Restart();
    StartTask();
    game.Tap("CloseButton");
    game.UntilGone("BreedingTaskWindow");
    OpenView(game.Service<IMessageBus>(), "BreedingWindow");
    std::set<std::string> wanted, proposed;
    for (const VOBreedingSubTask& each : Tasks().CurrentTask()->SubTasks) {
        wanted.insert(game.Service<ICardManager>().GetCard(each.CardId)->Translation());
    }
    // Each round starts a pair at a free place, and the next round must propose another species
    // although no young has come yet.
    while (proposed.size() < wanted.size()) {
        game.TapText("Free");
        game.UntilShown("AnimalCard/Title");
        // insert tells whether the title was new, so a species proposed again ends the test here
        // instead of looping on.
        ASSERT_TRUE(proposed.insert(game.Read("AnimalCard/Title")).second);
        game.Expect("WantedYoung", "0/1");
        game.Tap("BreedButton");
        game.TapText("Yes");
        game.UntilShown("Selection/ActiveSection");
    }
    EXPECT_EQ(proposed, wanted);
}

TEST_F(BreedingTaskTest, TheStationKnowsWhoseYoungHaveCome) {
    StartTask();
    game.Tap("CurrentTask/BreedingSubtaskViewModel");
    game.UntilShown("BreedingWindow/WantedYoung");
    BreedAll();
    game.Service<BreedingService>().getBreedingTask();
    // The window stays open: the label has to go because of the answer alone, without being opened
    // again.
    game.UntilGone("BreedingWindow/WantedYoung");
}

// The lions are second in the station, and the answer about the first pair takes its time.
TEST_F(BreedingTaskTest, YoungThatCameInTimeCountWheneverThePlayerReturns) {
    StartTask();
    game.Tap("CloseButton");
    game.Server.Visit([](DevServer::World& world) {
        DevServer::JsonObject& player = LastPlayer(world);
        DevServer::JsonObject& task = DevServer::Object(player, "breeding_task");
        DevServer::JsonList& wanted = DevServer::List(task, "subTasks");
        // One species is left, so a single birth is enough to finish the task.
        wanted.resize(1);
        const int64_t wantedAnimal = DevServer::Whole(wanted.front().at("animal_id"));
        // The task ends after 600 and the young come after 300. Away for 1200, the player returns
        // when both are over, but the young were in time.
        task["ends"] = world.Now() + 600;
        // Picks an animal that isn't wanted for the first place. If 3 is wanted, the places get 1
        // and then 3; if 1 is wanted, they get 3 and then 1. After that animal is 0 and the
        // remaining places are skipped.
        int64_t animal = wantedAnimal == 3 ? 1 : 3;
        for (DevServer::Json& each : DevServer::List(player, "slots")) {
            DevServer::JsonObject& place = each.as_object();
            if (animal == 0 || place.at("type") != "breeding") continue;
            place["active"] = place["fodder"] = 1;
            place["animal_id"] = animal;
            place["ends"] = world.Now() + 300;
            animal = animal == wantedAnimal ? 0 : wantedAnimal;
        }
    });
    game.Restart();
    game.Expect("BreedingTaskButton/ProgressLabel", "0/1");
    // The births are confirmed late, when the time of the task is long over. The client must not
    // call it failed before that.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "abstractSlots.assumeFinished", .Seconds = 5});
    game.GoAway(1200);
    // Stops at the first state after the running task, so a failure that is put right later would
    // still be caught below.
    game.Until("the end",
               [&] { return Tasks().CurrentTaskState() != BreedingTaskManager::BreedingTaskState::CurrentTask; });
    EXPECT_EQ(Tasks().CurrentTaskState(), TaskSuccessful);
}

TEST_F(BreedingTaskTest, AnotherTaskIsPaidOnce) {
    StartTask();
    const int first = Tasks().CurrentTask()->SubTasks.at(0).CardId;
    // Eight seconds against the four of the restart: the answer about the old task comes after the
    // one about the new task.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "Breeding.getBreedingTask", .Seconds = 8});
    game.Service<BreedingService>().getBreedingTask();  // The answer still tells of the first.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "Breeding.restartBreedingTask", .Seconds = 4});
    // The second round taps while the first request is still under way, so it must not cost
    // anything.
    for (int time = 0; time < 2; ++time) {
        game.Tap("CurrentTask/ResetButton");
        game.TapText("OK");
        game.UntilGone("StandardNotification");
    }
    // The price has been taken once; the same number is read again after the late answer.
    game.Expect("PremiumBalance/Value", "45");
    game.Until("the late answer", [&] { return game.Server.DelayedAnswers() == 0; });
    game.Wait(1);
    EXPECT_EQ(game.Read("PremiumBalance/Value"), "45");
    // Shows that the late answer hasn't brought the first task back either.
    for (const VOBreedingSubTask& each : Tasks().CurrentTask()->SubTasks) EXPECT_NE(each.CardId, first);
}

TEST_F(BreedingTaskTest, WhatIsDoneNeedsNoOtherTask) {
    StartTask();
    game.Tap("CurrentTask/ResetButton");
    game.UntilShown("StandardNotification");
    // The young come while the player is still being asked whether to pay for another task.
    BreedAll();
    game.Service<BreedingService>().getBreedingTask();
    game.Until("the end", [&] { return Tasks().CurrentTaskState() == TaskSuccessful; });
    game.TapText("OK");
    game.Wait(1);
    // The player has said yes, but to a question that no longer matters, so nothing may be sent or
    // paid.
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "Breeding.restartBreedingTask"), 0);
}

TEST_F(BreedingTaskTest, TimeEndsTheTaskOnceEvenWhenTheBackEndFails) {
    StartTask();
    // The first two attempts to end the task fail, so the client has to ask a third time.
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Exception, .Call = "Breeding.assumeBreedingTaskFinished", .Times = 2});
    Change([](DevServer::JsonObject& player) {
        DevServer::JsonObject& task = DevServer::Object(player, "breeding_task");
        // Lies in the past, so the time is up as soon as the client reads the task.
        task["ends"] = 0;
        DevServer::List(task, "subTasks")[0].as_object()["before"] = -1;  // One of two is there.
    });
    game.Restart();
    game.Until("the end", [&] { return Tasks().CurrentTaskState() == TaskFailed; });
    game.Expect("BreedingTaskButton/ProgressLabel", "Over");
    game.Until("the news of it", [&] { return game.ShowsTextWith("Your breeding task has ended"); });
    game.ClosePopup();
    // Two failures and one success; a fourth request would mean that the end was reported again.
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "Breeding.assumeBreedingTaskFinished"), 3);
    game.Restart();
    BreedAll();  // Too late.
    // The server has noted the end, so young that come afterwards can't turn it into a success.
    game.Until("the same end", [&] { return Tasks().CurrentTaskState() == TaskFailed; });
    game.Tap("BreedingTaskButton/EventButton");
    // There is experience even for a failed task.
    game.Expect("TaskFailed/XpReward", "40");
    game.Tap("TaskFailed/OkayButton");
    game.UntilGone("BreedingTaskWindow");
    game.Restart();
    game.Tap("BreedingTaskButton/EventButton");
    // Taking the reward closes the old task for good, so after a restart there is a new choice.
    game.UntilShown("ChooseTask");
    game.Tap("ChooseTask/StartButton");
    game.UntilShown("CurrentTask");
    game.Tap("CloseButton");

    // A fresh player lacks the experience given in the fixture, and nothing of the last player's
    // task may remain on the screen.
    game.StartAsSomebodyElse();
    EXPECT_FALSE(game.Shows("BreedingTaskButton")) << "who hasn't reached its level";
}

}  // namespace
}  // namespace Verantis::Pavilo
