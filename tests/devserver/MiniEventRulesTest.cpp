/*
 * Plays a logged-in client against a server in the same process while mini events run, and checks
 * what each rule changes in boosters, breeding and the calendar. The tests reach the server in two
 * ways: `player` calls it as clients do, while `Begin` and `Change` go through `Visit` to start an
 * event or rewrite the stored state. Time moves through `AdvanceTime` alone, so a test decides
 * whether an event is still running when the next call comes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "devserver/events/MiniEvents.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

class MiniEventRulesTest : public testing::Test {
protected:
    MiniEventRulesTest() { player.LogIn(); }
    void Begin(const char* rule) {
        server.Visit([=](World& world) { StartMiniEvent(world, rule); });
    }
    void Change(const std::function<void(World& world, JsonObject& player)>& change) {
        server.Visit([&](World& world) { change(world, LastPlayer(world)); });
    }

    Server server{{}};
    Caller player{server.Address()};
};

TEST_F(MiniEventRulesTest, BoostersAreMoreOrBetter) {
    const auto buy = [&](int quality) {
        return player.Call("Payment", "buyBooster", {quality}).at("data").at("booster").as_object();
    };
    Begin("booster_multiply_amount");
    EXPECT_EQ(buy(2).at("count"), 2);
    EXPECT_EQ(player.Call("Booster", "getBoosterCount").at("booster_count"), 2);
    // More than an hour goes by, which ends the first event: the last purchase below has a count
    // of 1 again.
    server.AdvanceTime(3605);
    Begin("booster_set_quality");
    EXPECT_EQ(buy(1).at("quality"), 2);
    EXPECT_EQ(buy(1).at("count"), 1);
}

TEST_F(MiniEventRulesTest, TheNextDailyBoosterIsTheOneThatWasPromised) {
    // Lets one day pass and logs in again. The stored boosters are emptied first, so that the one
    // at index 0 is the one this day has brought.
    const auto comeBack = [&] {
        server.AdvanceTime(SecondsOfDay);
        Change([](World&, JsonObject& state) { Object(state, "cards")["boosters"] = JsonList(); });
        player.Call("user", "getStartData");
        return player.Call("Booster", "getOpenBooster").at("boosters").at(0).at("quality");
    };
    player.Call("user", "getStartData");
    EXPECT_EQ(comeBack(), 3) << "the second day in a row";
    Begin("booster_set_loyalty_quality");
    // Asked again because this is the first such call while the event runs, so only here can the
    // player be promised something by it.
    player.Call("user", "getStartData");
    EXPECT_EQ(comeBack(), 3) << "though the event has ended meanwhile";
    // The first call was day one and the two threes were days two and three, so these are days
    // four to six, and the three after them falls on day seven.
    for (const int quality : {1, 1, 2}) EXPECT_EQ(comeBack(), quality);
    EXPECT_EQ(comeBack(), 3) << "a week in a row";
    EXPECT_EQ(comeBack(), 1);
}

TEST_F(MiniEventRulesTest, BabiesComeAsTwinsAndFailuresAreWorthMoreAlsoForWhoLooksLater) {
    Begin("breeding_set_birth_amount");
    Begin("breeding_set_failed_breeding_xp_factor");
    const Json place = player.Call("abstractSlots", "getAbstractSlots").at("breeding").at("static_building").at(0);
    player.Call("park", "getCompleteParkOfUser");
    std::set<int64_t> homes;
    int64_t born = 0;
    Change([&](World& world, JsonObject& state) {
        for (const Json& animal : List(Object(state, "park"), "animals")) {
            homes.insert(Whole(animal.at("enclosure_instance_id")));
        }
        // A moment at which both events are running. It serves below as the time at which each
        // breeding ends.
        born = world.Now();
    });
    std::set<std::pair<int, bool>> seen;
    int64_t births = 0;
    std::string species;
    std::set<std::string> unlucky;
    for (const int hoursAway : {0, 2}) {
        server.AdvanceTime(hoursAway * SecondsOfHour);
        while (!seen.contains({hoursAway, true}) || !seen.contains({hoursAway, false})) {  // Half of them fail.
            Change([](World&, JsonObject& state) {
                Object(state, "balance")["balance"] = 100'000;
                // Without this, `Find` could return the news of an earlier round.
                List(state, "notifications").clear();
                for (Json& slot : List(state, "slots")) slot.as_object()["ends"] = 0;
            });
            // Not every home has to accept a breeding: the search stops at the first one that
            // answers with result 0.
            ASSERT_TRUE(std::ranges::any_of(homes, [&](int64_t home) {
                return player.Call("Payment", "breed", {place.at("id"), home}).at("result") == 0;
            }));
            // The breeding is over while the events ran, even if the player looks two hours later.
            // The reward must depend on this time and not on the time of the call.
            Change([=](World&, JsonObject& state) { Find(List(state, "slots"), "active", 1)->at("ends") = born; });
            player.Call("abstractSlots", "assumeFinished", {place.at("id"), "breeding", ""});
            JsonList all = player.Call("user", "getNotifications").as_array();
            const Json news = Find(all, "type", static_cast<int>(NotificationType::BreedingFinished))->at("params");
            const bool success = news.at("success").as_bool();
            seen.insert({hoursAway, success});
            births += success ? 1 : 0;
            Change([&](World& world, JsonObject&) {
                species = Text(*FindCard(world, Whole(news.at("breeding_card"))), "name");
            });
            EXPECT_EQ(news.at("granted_card_count"), success ? 2 : 0);
            if (!success) EXPECT_EQ(news.at("granted_xp"), 50);
            // `insert` runs for failures only and gives false if the species is still in the set,
            // that is, if its previous attempt failed too. A success takes it out again.
            EXPECT_TRUE(success || unlucky.insert(species).second) << "twice in a row";
            if (success) unlucky.erase(species);
        }
    }
    Change([&](World&, JsonObject& state) {
        // 1000 is far more than a few rounds bring, and the task ends a day after `born`, so it is
        // still open after the two hours.
        const JsonObject wanted{{"game_object_type", species}, {"amount", 1000}, {"before", 0}};
        state["breeding_task"] = JsonObject{{"id", 1}, {"ends", born + SecondsOfDay}, {"subTasks", JsonList{wanted}}};
    });
    const Json task = player.Call("Breeding", "getBreedingTask");
    EXPECT_EQ(task.at("subTasks").at(0).at("progress"), 2 * births) << "Who wants young gets both.";
}

TEST_F(MiniEventRulesTest, TheCalendarHasAnHourEveryFewHours) {
    const auto events = [&] { return player.Call("events", "getCurrentEvents").as_array(); };
    EXPECT_TRUE(events().empty());
    std::set<std::string> kinds;
    int hours = 0;
    server.Visit([](World& world) { world.HasCalendar = true; });
    for (int hour = 0; hour < 35; ++hour) {
        server.AdvanceTime(SecondsOfHour);
        for (const Json& event : events()) {
            // An event with start -60 and end 3540 is running; one with start 600 is merely
            // announced.
            const bool isRunning = Number(event.at("startDeltaTime")) <= 0 && Number(event.at("endDeltaTime")) > 0;
            if (isRunning) kinds.insert(Text(event.at("name")));
            if (isRunning && event.at("name") != "booster_set_loyalty_quality") ++hours;
        }
    }
    // Together with the six hours below, seven kinds mean that the loyalty event was seen and that
    // no other kind came twice.
    EXPECT_EQ(kinds.size(), 7);
    EXPECT_EQ(hours, 6);
}

}  // namespace

}  // namespace DevServer
