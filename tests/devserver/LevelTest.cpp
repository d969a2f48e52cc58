#include "devserver/calls/Level.h"

#include <gtest/gtest.h>

#include "devserver/Sessions.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Payment.h"

using namespace DevServer;

namespace {

// A player of a world that is kept nowhere.
class LevelTest : public testing::Test {
protected:
    LevelTest() { request.LogIn(world.AddPlayer()); }

    World world{{.Data = DEVSERVER_DATA}};
    Sessions sessions;
    Request request{world, sessions, sessions.Begin()};
};

TEST_F(LevelTest, ExperienceBringsLevelsWithTheirCoins) {
    Money(request, Currency::Coins) = 0;
    EXPECT_EQ(GrantExperience(request, 99).at("level_up"), false);
    const JsonObject granted = GrantExperience(request, 201);
    EXPECT_EQ(granted.at("new_level"), 3);
    EXPECT_EQ(granted.at("next_level_xp").at("xp_needed"), 600);
    EXPECT_EQ(Money(request, Currency::Coins), 250) << "100 for level 2 and 150 for level 3";
    EXPECT_EQ(List(request.State(), "notifications").size(), 4) << "Each brings news, and a task of the advisor.";
}

TEST_F(LevelTest, EveryFifthOneBringsAChoiceOfCardsHoweverHighItIs) {
    GrantExperience(request, ExperienceOf(60));
    int choices = 0;
    for (const Json& news : List(request.State(), "notifications")) {
        if (TypeOf(news.as_object()) != NotificationType::LevelCardSelection) continue;
        EXPECT_EQ(news.at("params").at("cards").as_array().size(), 5) << news;
        ++choices;
    }
    EXPECT_EQ(choices, 12);
}

TEST_F(LevelTest, PurchasesFailForTheReasonThatClientsKnow) {
    Money(request, Currency::Coins) = 100;
    Money(request, Currency::Premium) = 0;
    const auto reason = [&](Currency currency, int price, int level) {
        try {
            Pay(request, currency, price, level);
            return int64_t{0};
        } catch (const Decline& decline) {
            return Whole(decline.Result.at("error_reason"));
        }
    };
    EXPECT_EQ(reason(Currency::Coins, 100, 2), 1);
    EXPECT_EQ(reason(Currency::Coins, 101, 1), 2);
    EXPECT_EQ(reason(Currency::Premium, 1, 1), 3);
    EXPECT_EQ(reason(Currency::Coins, 100, 1), 0);
    EXPECT_EQ(Money(request, Currency::Coins), 0);
}

}  // namespace
