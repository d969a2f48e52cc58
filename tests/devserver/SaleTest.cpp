/*
 * Checks two promises of the shop: diamonds spent during the shop days come back in part, and
 * offers cost more than their contents sell for. The constructor logs the player in; the tests
 * then set balance or level in the world, move the date, and buy through ordinary calls. Dates may
 * also go backwards, so each step depends on what was spent before it.
 */
#include <gtest/gtest.h>

#include <set>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "engine/data/Text.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

class SaleTest : public testing::Test {
protected:
    SaleTest() { player.LogIn(); }

    // The member hides the free function of the same name, hence the leading colons.
    void SetDate(const std::string& date) { ::SetDate(server, date); }
    JsonObject& Change(World& world) { return LastPlayer(world); }
    int64_t Diamonds() { return Whole(player.Call("user", "getBalance").at("balance_premium")); }
    // Drops the answer, so a refused purchase goes unnoticed here and shows just in the balance
    // and in ShopDays.
    void Spend(int64_t diamonds) { player.Call("Payment", "exchangeMoney", {diamonds}); }
    Json ShopDays() { return player.Call("seasonalEvents", "getShopDayEvent"); }

    Server server{ServerOptions{}};
    Caller player{server.Address()};
};

TEST_F(SaleTest, OnlyWhatIsPaidWhileTheDaysLastComesBack) {
    server.Visit([&](World& world) { Object(Change(world), "balance")["balance_premium"] = 1000; });
    SetDate("2027-04-08T12:00:00");
    EXPECT_TRUE(ShopDays().is_null());
    SetDate("2027-04-09T12:00:00");
    Spend(50);
    // Half a day before the start at midnight; the 60 seconds allow for the time that the test
    // itself takes.
    EXPECT_NEAR(static_cast<double>(Whole(ShopDays().at("startDeltaTime"))), SecondsOfDay / 2.0, 60);
    SetDate("2027-04-12T01:00:00");
    EXPECT_TRUE(ShopDays().is_null()) << "nothing was spent in time";
    SetDate("2027-04-10T12:00:00");
    Spend(100);
    Spend(100'000);  // Refused.
    Spend(120);
    EXPECT_EQ(ShopDays().at("amount"), 220);
    SetDate("2027-04-12T01:00:00");
    Spend(30);
    EXPECT_EQ(ShopDays().at("amount"), 220);
    // 1000 - 50 - 100 - 120 - 30. Of these, 100 + 120 = 220 were spent in time, and a tenth of
    // that, 22, is there by noon and is not paid again two days later.
    EXPECT_EQ(Diamonds(), 700);
    SetDate("2027-04-12T12:00:00");
    EXPECT_EQ(Diamonds(), 722);
    SetDate("2027-04-14T12:00:00");
    EXPECT_EQ(Diamonds(), 722);
    EXPECT_TRUE(ShopDays().is_null());
}

TEST_F(SaleTest, ItDoesNotMatterWhatTheDiamondsBuy) {
    SetDate("2027-04-10T12:00:00");
    server.Visit([&](World& world) {
        Object(Change(world), "level")["xp"] = ExperienceOf(10);
        Object(Change(world), "balance")["balance_premium"] = 1000;
    });
    player.Call("CoinChest", "getCoinChest");
    player.Call("CoinChest", "buyCoinChest");
    // Makes sure that the chest was really bought, as otherwise the next comparison would say
    // nothing.
    EXPECT_LT(Diamonds(), 1000);
    EXPECT_EQ(ShopDays().at("amount"), 1000 - Diamonds());
}

// Whoever sells what came with an offer gets less than was paid.
TEST_F(SaleTest, NobodyEarnsByBuyingOffers) {
    // Gives the resale value in the offer's own currency. "money:50;card:542:3" counts 50 plus
    // three times the sale price of card 542, and an offer for diamonds has the sum divided by the
    // coins that a diamond stands for. Payouts of other kinds count as nothing.
    const auto valueOf = [&](const Json& offer) {
        double coins = 0;
        server.Visit([&](World& world) {
            const Json& constants = world.Data("constants");
            for (const std::string& thing : Engine::Split(Text(offer.at("payout")), ';')) {
                const std::vector<std::string> parts = Engine::Split(thing, ':');
                const int64_t value = Engine::ParseWhole(parts.at(1)).value();
                if (parts[0] == "money") coins += static_cast<double>(value);
                if (parts[0] != "card") continue;
                coins += Number(constants.at("sell_price_factor")) * Number(*FindCard(world, value), "normalized") *
                         static_cast<double>(Engine::ParseWhole(parts.at(2)).value());
            }
            if (offer.at("currency") == "premium") coins /= Number(constants.at("premium_to_dollar_factor"));
        });
        return coins;
    };
    std::set<std::string> names;
    for (const int64_t level : {5, 14, 30}) {
        server.Visit([&](World& world) { Object(Change(world), "level")["xp"] = ExperienceOf(level); });
        for (int day = 0; day < 14; ++day) {
            server.AdvanceTime(SecondsOfDay);
            const Json answer = player.Call("primeOffer", "getOffers");
            EXPECT_FALSE(answer.at("offers").as_array().empty());
            for (const Json& offer : answer.at("offers").as_array()) {
                names.insert(Text(offer.at("name")));
                EXPECT_GT(Number(offer.at("price")), valueOf(offer)) << offer;
                EXPECT_LT(Whole(offer.at("price")), Whole(offer.at("original_price"))) << offer;
            }
        }
    }
    // Guards against three fortnights of the same few offers, which would prove little.
    EXPECT_GT(names.size(), 6U);
}

}  // namespace

}  // namespace DevServer
