/*
 * Follows the calendar of seasonal events and checks how players earn, spend and lose what an
 * event counts as progress. A test usually sets the date, logs in, gives the player experience and
 * money, buys through ordinary calls and then reads Event again. Some events reward steps that
 * were reached, others let the player exchange progress for rewards, and a sale offers a card a
 * day. Besides these there is the calendar with its doors. One test makes no purchase but works
 * through the data tables to show that exchanging does not pay.
 */
#include <gmock/gmock.h>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Rewards.h"
#include "devserver/friends/Friends.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

class SeasonTest : public testing::Test {
protected:
    void SetDate(const std::string& date) { ::SetDate(server, date); }
    Json Call(const char* method, const JsonList& parameters = {}) {
        return player.Call("seasonalEvents", method, parameters);
    }
    // Throws when no event is running, so tests that expect a gap ask HasEvent instead.
    Json Event() { return Call("getSeasonalEvents").at(0); }
    bool HasEvent() { return !Call("getSeasonalEvents").as_array().empty(); }
    // Replaces the whole balance, so tests can name exact sums whatever the player owned before.
    void GiveMoney(int64_t coins, int64_t diamonds) {
        ChangePlayer(server, [&](JsonObject& player) {
            player["balance"] = JsonObject{{"balance", coins}, {"balance_premium", diamonds}};
        });
    }
    // Returns just the params of matching news and does not mark it as fetched, so the same news
    // is found again by a later call.
    JsonList News(int64_t type) {
        JsonList found;
        const Json all = player.Call("user", "getNotifications");
        for (const Json& each : all.as_array()) {
            if (each.at("type") == type) found.push_back(each.at("params"));
        }
        return found;
    }

    Server server{{}};
    Caller player{server.Address()};
};

TEST_F(SeasonTest, EachWeekHasAnEventFromTuesdayToSunday) {
    player.LogIn();
    const std::pair<const char*, const char*> year[]{
        {"2026-12-23", "winter"},         {"2026-12-30", "winter"},  {"2027-01-05", "penguins"},
        {"2027-01-12", "cocoa"},          {"2027-01-19", "winter"},  {"2027-01-26", "penguins"},
        {"2027-02-28T23:59:00", "cocoa"}, {"2027-03-02", "spring"},  {"2027-08-29", "summer"},
        {"2027-08-31", "autumn"},         {"2027-11-16", "harvest"}, {"2027-11-30", "winter"}};
    for (const auto& [date, name] : year) {
        SetDate(date);
        EXPECT_EQ(Event().at("name"), name) << date;
        // From the beginning of Tuesday to the end of Sunday are six days, the most that can be
        // left. The list holds Tuesdays, days in mid-week and the last minute of a Sunday.
        EXPECT_LE(Whole(Event().at("to_delta_time")), 6 * SecondsOfDay) << date;
    }
    // A Monday, which lies between two events.
    SetDate("2027-12-06");
    EXPECT_FALSE(HasEvent());
}

TEST_F(SeasonTest, EventsTakeTurnsAndBringSomethingElseEachTime) {
    player.LogIn();
    for (const char* date : {"2027-01-05", "2027-03-02", "2027-06-08", "2027-09-07"}) {
        SetDate(date);
        const Json event = Event();
        server.AdvanceTime(7 * SecondsOfDay);
        EXPECT_NE(Event().at("name"), event.at("name")) << date;
        // One week has passed already, so this looks at the second and, if need be, the third.
        // From 5 January it takes both rounds: penguins, cocoa, winter, and penguins again on the
        // 26th.
        for (int week = 2; week <= 3 && Event().at("name") != event.at("name"); ++week) {
            server.AdvanceTime(7 * SecondsOfDay);
        }
        EXPECT_EQ(Event().at("name"), event.at("name")) << date;
        EXPECT_NE(Event().at("rewards"), event.at("rewards")) << date;
    }
}

TEST_F(SeasonTest, WhoeverEarnsMoreHasFurtherToGo) {
    SetDate("2027-12-05");
    player.LogIn();
    const auto firstStep = [&] { return Whole(Event().at("rewards").at(0).at("target")); };
    SetExperience(server, ExperienceOf(21));
    // The first step is 30 for a beginner and three times that at level 21. The login came before
    // the experience was set, so it is not the login that fixes the step.
    EXPECT_EQ(firstStep(), 3 * 30);
    SetExperience(server, ExperienceOf(31));
    EXPECT_EQ(firstStep(), 3 * 30) << "It stays as it was when the event began.";
}

TEST_F(SeasonTest, FromDecemberToNewYearEachDayHasItsDoor) {
    player.LogIn();
    for (const std::string date : {"2027-12-01", "2027-12-24", "2027-12-25", "2027-12-31", "2028-01-17"}) {
        SetDate(date);
        const Json calendar = Call("getCalendarEvents").at(0);
        const auto& doors = calendar.at("entries").as_array();
        // The door with the status "default" is the one that can be opened today without paying.
        const auto today =
            std::ranges::find(doors, "default", [](const Json& door) { return Text(door.at("open_status")); });
        ASSERT_NE(today, doors.end()) << date;
        // Doors are named after the day of the month: "2027-12-01" gives "01" and so 1. The
        // calendar goes on into January, where the 17th is the last day.
        EXPECT_EQ(Whole(today->at("name")), Whole(Json(date.substr(8)))) << date;
        EXPECT_EQ(Call("openCalendarEntry", {today->at("id"), false}).at("result"), 0) << date;
    }
    SetDate("2028-01-18");
    EXPECT_TRUE(Call("getCalendarEvents").as_array().empty());
}

TEST_F(SeasonTest, LaterParksFindMoreCoinsBehindADoor) {
    SetDate("2027-12-01");
    player.LogIn();
    SetExperience(server, ExperienceOf(21));
    GiveMoney(0, 0);
    const Json calendar = Call("getCalendarEvents").at(0);
    // The first door has the id of the calendar itself, and the following days count on from
    // there.
    Call("openCalendarEntry", {calendar.at("id"), false});
    // A hundred coins for each level. The balance was emptied before, so it shows the door's coins
    // alone.
    EXPECT_EQ(player.Call("user", "getBalance").at("balance"), 21 * 100);
}

TEST_F(SeasonTest, WhatWasGatheredIsRewardedAtTheEnd) {
    SetDate("2027-12-05");
    player.LogIn();
    GiveMoney(10'000, 0);
    player.Call("Payment", "buyCard", {542, 30});  // Each brings 5.
    EXPECT_EQ(Event().at("progress"), 150);
    SetExperience(server, ExperienceOf(5));  // From which on events are shown.

    // The Monday after the event: 30 cards at 5 each made 150, which passes the steps at 30 and
    // 100.
    SetDate("2027-12-06");
    const JsonList news = News(230);
    ASSERT_EQ(news.size(), 1);
    EXPECT_EQ(news[0].at("seasonal_event").at("progress"), 150);
    EXPECT_EQ(news[0].at("rewards").at("rewards").as_array().size(), 2) << "the steps at 30 and 100";
    SetDate("2027-12-07");
    EXPECT_EQ(Event().at("progress"), 0) << "of the next one";
    // The news was not fetched, so it is still there, and the start of the next event must not add
    // a second one.
    EXPECT_EQ(News(230).size(), 1);
}

TEST_F(SeasonTest, WhatIsSoldAgainBringsNothing) {
    constexpr int64_t Bench = 542;
    SetDate("2027-12-05");
    player.LogIn();
    GiveMoney(10'000, 0);
    player.Call("Payment", "buyCard", {Bench, 10});
    // Progress follows the bought cards that are left, at 5 each. Of 2 + 10 benches, selling 2
    // leaves 10 bought ones and 50, selling 4 more leaves 6 and 30, and the last 6 take it to 0.
    const auto progressAfterSelling = [&](int64_t amount) {
        EXPECT_EQ(player.Call("Shop", "sellCard", {Bench, amount}).at("success"), true);
        return Event().at("progress");
    };
    EXPECT_EQ(progressAfterSelling(2), 50) << "The two that the player had before go first.";
    EXPECT_EQ(progressAfterSelling(4), 30);
    EXPECT_EQ(progressAfterSelling(6), 0);
}

TEST_F(SeasonTest, PresentsBargainsAndOffersBringWhatTheirCardsShow) {
    constexpr int64_t Snowman = 554, Bench = 542, Lena = 1;
    SetDate("2027-12-05");
    player.LogIn();
    SetExperience(server, 1000);
    GiveMoney(10'000, 0);
    // The present needs a friend to receive it, so the friendship is made first.
    server.Visit([](World& world) { Befriend(world, Lena, world.Players().back()); });
    EXPECT_EQ(player.Call("Payment", "buyGiftCardForFriend", {Snowman, Lena, 2}).at("result"), 0);
    // Two snowmen at 60 each. From here on the sum grows: two benches from the bargain add 10, and
    // three from the offer add 15. Card 544 adds nothing.
    EXPECT_EQ(Event().at("progress"), 120);

    server.Visit([=](World& world) {
        // Written directly, so that the test knows which card it gets. The id is the number of the
        // current day, as is "day" of the offers below.
        LastPlayer(world)["bargain"] =
            JsonObject{{"id", world.Now() / SecondsOfDay}, {"card_id", Bench}, {"faktor", 0.8}};
    });
    player.Call("bargain", "buyBargain", {2});
    EXPECT_EQ(Event().at("progress"), 130);

    const JsonObject offer{
        {"id", 7}, {"price", 100}, {"currency", "default"}, {"payout", "money:50;card:542:3;card:544:8"}};
    server.Visit([&](World& world) {
        LastPlayer(world)["prime_offers"] =
            JsonObject{{"day", world.Now() / SecondsOfDay}, {"offers", JsonList{offer}}};
    });
    player.Call("primeOffer", "buyOffer", {7});
    EXPECT_EQ(Event().at("progress"), 145);
}

TEST_F(SeasonTest, RewardsAreTakenForTheEventsMoney) {
    SetDate("2027-04-15");
    player.LogIn();
    GiveMoney(10'000, 0);
    player.Call("Payment", "buyCard", {537, 15});  // Each brings 6.
    const Json id = Event().at("id");
    // 15 cards at 6 each give 90. So 200 is more than there is, 81 could be paid but is no
    // reward's price, and 80 leaves 10, too little for a second time.
    EXPECT_EQ(Call("redeemReward", {id, 200}).at("success"), 0) << "too much";
    EXPECT_EQ(Call("redeemReward", {id, 81}).at("success"), 0) << "no reward";
    EXPECT_EQ(Call("redeemReward", {id, 80}).at("success"), 1);
    EXPECT_EQ(Event().at("progress"), 10);
    EXPECT_EQ(Call("redeemReward", {id, 80}).at("success"), 0);
}

TEST_F(SeasonTest, TheRichComeBackForTheMainPrizeToo) {
    SetDate("2027-01-05");
    player.LogIn();
    const Json prize = Event().at("reward_card_id");
    const Json price = Event().at("rewards").at(2).at("target");
    // Far more than all the parts cost, so that a refusal comes from the supply and not from the
    // price.
    ChangePlayer(server, [](JsonObject& state) { Object(state, "season_event")["progress"] = 100'000; });
    // Takes parts until one is refused and returns how many it got; the limit of 100 ends the loop
    // even if none is.
    const auto takeAll = [&] {
        const auto take = [&] { return Call("redeemReward", {Event().at("id"), price}).at("success") == 1; };
        int parts = 0;
        while (parts < 100 && take()) ++parts;
        return parts;
    };
    EXPECT_EQ(takeAll(), 2);
    EXPECT_EQ(Event().at("rewards").as_array().size(), 3) << "sold out";
    SetDate("2027-01-08");
    EXPECT_EQ(takeAll(), 6) << "those of three days, and no more than make the card";
    // Together with the 2 + 6 taken above, this is enough to redeem twice. After the first time a
    // remainder is left and the prize stays; after the second the event turns to another card.
    server.Visit([&](World& world) { AddCards(world, world.Players().back(), Whole(prize), 8); });
    player.Call("trade", "redeemParts", {prize});
    EXPECT_EQ(Event().at("reward_card_id"), prize) << "Another one has been begun.";
    player.Call("trade", "redeemParts", {prize});
    EXPECT_NE(Event().at("reward_card_id"), prize);
    EXPECT_EQ(Event().at("rewards").as_array().size(), 3) << "of this one, too, there is more tomorrow";
}

// Whoever buys what brings the event's money, sells it again and exchanges the money loses by it.
TEST_F(SeasonTest, NobodyLivesByExchangingTheEventsMoney) {
    // Counts the comparisons made, since the loops would also pass if the tables held no event to
    // check.
    int exchanges = 0;
    server.Visit([&](World& world) {
        const double sale = Number(world.Data("constants").at("sell_price_factor"));
        const auto worth = [&](const Json& card) { return Number(*FindCard(world, Whole(card)), "normalized"); };
        // Qualities count from 1 and the table from 0, so quality 1 is the first entry.
        const auto worthOfBooster = [&](const Json& quality) {
            constexpr double ForLatePlayers = 1.5;  // They find dearer things in it.
            const Json& booster = world.Data("boosters").at(static_cast<size_t>(Whole(quality)) - 1);
            return ForLatePlayers * Number(booster.at("price")) *
                   (booster.at("currency") == "premium" ? CoinsPerDiamond(world) : 1);
        };
        for (const Json& event : world.Data("season-events").at("events").as_array()) {
            if (event.at("type") != 2) continue;
            // The fewest coins that a player loses for one unit of the event's money, found as a
            // minimum over single cards and offers. It starts high, so that the first candidate
            // replaces it.
            double coinsForOne = 1e9;
            for (const auto& [card, brought] : event.at("cards").as_object()) {
                // Landmarks are ready to be collected from when they are placed.
                const double times = FindCard(world, Whole(Json(card)), "landmark") ? 2 : 1;
                // Buying a card and selling it again loses worth * (1 - sale). If sale were 0.2, a
                // card worth 100 that brings 5 would cost 80 / 5 = 16 coins for each unit.
                coinsForOne = std::min(coinsForOne, worth(Json(card)) * (1 - sale) / (Number(brought) * times));
            }
            for (const Json& offer : ReadTable(world, "offers")) {
                const JsonObject contents = ReadRewards(Text(offer.at("payout")));
                double paid = 0, brought = 0;
                for (const Json& thing : contents.at("rewards").as_array()) {
                    if (thing.at("type") != "card") continue;
                    const std::string card = std::to_string(Whole(thing.at("value")));
                    const double amount = Number(thing.at("amount"));
                    // The discount lowers the price but not what a sale returns, so both are taken
                    // off. With a sale share of 0.2 and 30 percent discount, half of the worth
                    // would be lost.
                    paid += worth(thing.at("value")) * amount * (1 - sale - Number(offer.at("discount")) / 100);
                    brought += Number(event.at("cards").as_object(), card) * amount;
                }
                // Offers without a card of this event bring nothing, and dividing by zero has to
                // be avoided.
                if (brought > 0) coinsForOne = std::min(coinsForOne, paid / brought);
            }
            for (const Json& rewards : event.at("rewards").as_array()) {
                for (const auto& [price, reward] : rewards.as_object()) {
                    const Json thing = ReadRewards(Text(reward)).at("rewards").at(0);
                    const Json& value = thing.at("value");
                    const double gain = thing.at("type") == "card" ? worth(value) * sale : worthOfBooster(value);
                    // What the player gave up to gather the price must be more than the reward
                    // returns. A card counts with its resale value, a booster with its raised
                    // price in coins.
                    EXPECT_GT(Number(Json(price)) * coinsForOne, gain) << event.at("name") << " " << reward;
                    ++exchanges;
                }
            }
        }
    });
    EXPECT_GT(exchanges, 0);
}

TEST_F(SeasonTest, WhoDoesNotExchangeTheirMoneyGetsTheDearestReward) {
    SetDate("2027-05-30T12:00:00");
    player.LogIn();
    SetExperience(server, 1000);
    GiveMoney(10'000, 0);
    player.Call("Payment", "buyCard", {537, 160});
    // Read while the event still runs, on its last Sunday; a day later Event would find none to
    // ask.
    const Json dearest = Event().at("rewards").at(2).at("reward");
    SetDate("2027-05-31");
    const JsonList end = News(230);
    ASSERT_EQ(end.size(), 1);
    EXPECT_EQ(end[0].at("rewards").at("rewards"), ReadRewards(Text(dearest)).at("rewards"));
}

TEST_F(SeasonTest, DecorationsOfTheSeasonAreSoldWhileItLasts) {
    constexpr int64_t Snowman = 554;
    SetDate("2027-12-05");
    player.LogIn();
    GiveMoney(1000, 0);
    EXPECT_EQ(player.Call("Payment", "buyCard", {Snowman, 1}).at("result"), 1) << "not to new players";
    SetExperience(server, 1000);
    // One snowman costs 700 of the 1000 coins. The refusals before and after happen with 1000
    // coins as well, so they are not for lack of money.
    EXPECT_EQ(player.Call("Payment", "buyCard", {Snowman, 1}).at("balance").at("balance"), 300);
    EXPECT_GT(Whole(Event().at("progress")), 0) << "the event's popup leads to them";
    GiveMoney(1000, 0);
    SetDate("2027-07-05");
    EXPECT_EQ(player.Call("Payment", "buyCard", {Snowman, 1}).at("result"), 1);
}

TEST_F(SeasonTest, StandsOfEventsAreSoldButNotGivenAway) {
    constexpr int64_t CocoaHut = 824, Lena = 1;
    SetDate("2027-01-12");
    player.LogIn();
    SetExperience(server, 1000);
    GiveMoney(10'000, 0);
    server.Visit([](World& world) { Befriend(world, Lena, world.Players().back()); });
    // The two are friends and the player has money, so what is refused is the kind of card.
    EXPECT_EQ(player.Call("Payment", "buyGiftCardForFriend", {CocoaHut, Lena, 1}).at("result"), 1);
    EXPECT_EQ(player.Call("Payment", "buyCard", {CocoaHut, 1}).at("result"), 0);
    // The one hut that was bought brings 100; the refused present must add nothing.
    EXPECT_EQ(Event().at("progress"), 100);
}

TEST_F(SeasonTest, TheSaleHasACardEachDay) {
    SetDate("2027-11-16");
    player.LogIn();
    GiveMoney(50'000, 0);
    // Refused are a card that is not on sale and, in the next line, two of the right one at once.
    EXPECT_EQ(Call("buySeasonalEvent", {101, 1}).at("result"), 1);
    EXPECT_EQ(Call("buySeasonalEvent", {549, 2}).at("result"), 1);
    // Runs until the event is over. One card a day makes the count equal to the day, and a second
    // one on the same day is refused.
    for (int64_t day = 1; HasEvent(); ++day) {
        const Json bought = Call("buySeasonalEvent", {549, 1});
        ASSERT_EQ(bought.at("result"), 0) << "day " << day;
        EXPECT_EQ(bought.at("data").at("card").at("count"), day);
        EXPECT_EQ(bought.at("data").at("event").at("buyable").at(0).at("buyed"), 1);
        EXPECT_EQ(Call("buySeasonalEvent", {549, 1}).at("result"), 1);
        server.AdvanceTime(SecondsOfDay);
    }
}

TEST_F(SeasonTest, ADoorOpensOnItsDayAndLaterForDiamonds) {
    SetDate("2027-12-05T12:00:00");
    player.LogIn();
    GiveMoney(0, 5);
    // The calendar's id is that of the door of the 1st, so the 5th lies 4 further.
    const int64_t today = Whole(Call("getCalendarEvents").at(0).at("id")) + 4;
    const auto result = [&](int64_t day, bool paid) { return Call("openCalendarEntry", {day, paid}).at("result"); };
    EXPECT_EQ(result(today, false), 0);
    EXPECT_EQ(result(today, false), 1) << "open already";
    EXPECT_EQ(result(today + 1, true), 1) << "tomorrow's";
    EXPECT_EQ(result(today - 1, false), 1) << "yesterday's is free no more";
    // Opening yesterday's door costs 4 of the 5 diamonds, so the one before it can no longer be
    // paid for, and the refusal leaves the last diamond untouched.
    EXPECT_EQ(result(today - 1, true), 0);
    EXPECT_EQ(result(today - 2, true), 1) << "one diamond is left";
    EXPECT_EQ(player.Call("user", "getBalance").at("balance_premium"), 1);
}

}  // namespace

}  // namespace DevServer
