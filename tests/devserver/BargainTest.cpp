/*
 * Tests the daily bargain and the chest of coins through the calls that a client would make. The
 * fixture gives each test its own server and a player who is logged in but new, and reaches into
 * the server's world to set level and money. Offers depend on the day, so the tests advance the
 * server's clock, and the order of looking and buying matters.
 */
#include <gtest/gtest.h>

#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "src/events/bargain/BargainPrice.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

class BargainTest : public testing::Test {
protected:
    BargainTest() { player.LogIn(); }

    JsonObject& State(World& world) { return LastPlayer(world); }
    void SetLevel(int64_t level) {
        server.Visit([&](World& world) {
            // The money is reset along with the level, so a purchase never fails for lack of it,
            // whatever the rounds before have cost.
            Object(State(world), "level")["xp"] = ExperienceOf(level);
            Object(State(world), "balance") = {{"balance", 100'000'000}, {"balance_premium", 100'000}};
        });
    }
    std::pair<int64_t, int64_t> Money() {
        const Json balance = player.Call("user", "getBalance");
        return {Whole(balance.at("balance")), Whole(balance.at("balance_premium"))};
    }

    Server server{{}};
    Caller player{server.Address()};
};

TEST_F(BargainTest, NobodyEarnsByABargain) {
    // Puts both currencies on one scale, so that a bargain bought with diamonds and sold for coins
    // can be judged too.
    constexpr int64_t CoinsPerDiamond = 500;
    SetDate(server, "2027-08-28T12:00:00");  // Soon much of what is sold brings the money of an event.
    for (int day = 0; day < 60; ++day) {
        // Levels run from 10 to 39 and amounts from 1 to 7. Day 8, for example, has level 14 and
        // amount 2.
        SetLevel(10 + day / 2);
        const Json bargain = player.Call("bargain", "getCurrentBargain");
        const int64_t amount = 1 + day % 7;
        const auto [coins, diamonds] = Money();
        const Json card = player.Call("bargain", "buyBargain", {amount}).at("data");
        const auto [coinsLeft, diamondsLeft] = Money();
        const int64_t paid = card.at("currency") == "premium" ? diamonds - diamondsLeft : coins - coinsLeft;
        const double factor = Number(bargain.at("faktor"));
        // The reduction applies to the sum and not to the single price, which matters for
        // rounding.
        EXPECT_EQ(paid, Verantis::Pavilo::BargainPrice(factor, amount * Whole(card.at("price"))));
        EXPECT_LT(paid, amount * Whole(card.at("price")));
        // A price buys a whole stack, so as many pieces are sold as the amount times the stack
        // size.
        player.Call("Shop", "sellCard", {card.at("id"), amount * Whole(card.at("stack_size"))});
        const auto [coinsBack, diamondsBack] = Money();
        EXPECT_LT(coinsBack + diamondsBack * CoinsPerDiamond, coins + diamonds * CoinsPerDiamond) << bargain;
        EXPECT_EQ(player.Call("seasonalEvents", "getSeasonalEventProgress").at("progress"), 0) << bargain;
        server.AdvanceTime(SecondsOfDay);
    }
}

TEST_F(BargainTest, SellsOnlyWhatWasOfferedToday) {
    EXPECT_EQ(player.Call("bargain", "getCurrentBargain").at("timer_delta_time"), 0) << "the player is new";
    SetLevel(10);
    const Json bargain = player.Call("bargain", "getCurrentBargain");
    SetLevel(20);
    EXPECT_EQ(player.Call("bargain", "getCurrentBargain").at("card_id"), bargain.at("card_id"));
    for (const int64_t amount : {0, -5, 1000}) {
        // A refusal arrives as a normal result with an exception member, so Call() doesn't throw.
        EXPECT_NE(player.Call("bargain", "buyBargain", {amount}).as_object().if_contains("exception"), nullptr);
    }
    server.AdvanceTime(SecondsOfDay);
    const auto before = Money();
    // The new day's bargain hasn't been asked for yet, and yesterday's no longer counts.
    EXPECT_NE(player.Call("bargain", "buyBargain", {1}).as_object().if_contains("exception"), nullptr);
    EXPECT_EQ(Money(), before);
}

TEST_F(BargainTest, AChestOfCoinsIsSoldOnceADay) {
    // Asking is more than a check: the chest can be bought only after this call has shown it.
    const auto isThere = [&] { return Flag(player.Call("CoinChest", "getCoinChest").at("success")); };
    const auto buy = [&] { return Flag(player.Call("CoinChest", "buyCoinChest").at("success")); };
    EXPECT_FALSE(isThere()) << "the player is new";
    SetLevel(5);
    EXPECT_FALSE(isThere()) << "it is worth nothing to the rich";
    server.Visit([&](World& world) { Object(State(world), "balance")["balance"] = 500; });
    EXPECT_FALSE(buy()) << "nobody has seen it yet";
    EXPECT_TRUE(isThere());
    const auto [coins, diamonds] = Money();
    EXPECT_TRUE(buy());
    EXPECT_FALSE(buy());
    EXPECT_FALSE(isThere());
    EXPECT_EQ(Money(), std::pair(coins + 1200, diamonds - 10));
    server.AdvanceTime(SecondsOfDay);
    EXPECT_TRUE(isThere());
    // Six hours after it was shown, the new chest can no longer be bought.
    server.AdvanceTime(SecondsOfDay / 4);
    EXPECT_FALSE(buy()) << "it is gone";
}

}  // namespace

}  // namespace DevServer
