/*
 * Checks how experience becomes levels, what levels bring, and when a purchase is declined. The
 * functions are called directly with a request of a logged-in player, without a server or JSON
 * calls between them. Each test gets a new world and reads the results from the player's state.
 */
#include "devserver/calls/Level.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "devserver/Catalogue.h"
#include "devserver/Folders.h"
#include "devserver/Sessions.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Payment.h"

namespace DevServer {

namespace {

// A player of a world that is kept nowhere.
class LevelTest : public testing::Test {
protected:
    LevelTest() { request.LogIn(world.AddPlayer()); }

    // The order of these three matters: the request is built from the world and the sessions, so
    // both must exist before it and outlive it.
    World world{{.Data = DataFolder()}};
    Sessions sessions;
    Request request{world, sessions, sessions.Begin()};
};

TEST_F(LevelTest, ExperienceBringsLevelsWithTheirCoins) {
    Money(request, Currency::Coins) = 0;
    EXPECT_EQ(GrantExperience(request, 99).at("level_up"), false);
    // Together with the 99 this makes 300, which passes two levels in one call. Each of them must
    // pay its own coins.
    const JsonObject granted = GrantExperience(request, 201);
    EXPECT_EQ(granted.at("new_level"), 3);
    EXPECT_EQ(granted.at("next_level_xp").at("xp_needed"), 600);
    EXPECT_EQ(Money(request, Currency::Coins), 250) << "100 for level 2 and 150 for level 3";
    EXPECT_EQ(List(request.State(), "notifications").size(), 4) << "Each brings news, and a task of the advisor.";
}

TEST_F(LevelTest, StaysWhenLevelsMoveApart) {
    constexpr int64_t LevelTwentyOnce = 45'400;  // When nobody noted it.
    JsonObject& state = request.State();
    // Replaces the whole object, so that only the experience is left and no level is noted.
    // Further down just "xp" is overwritten, and what KeepLevel has noted stays.
    state["level"] = JsonObject{{"xp", LevelTwentyOnce}};
    KeepLevel(state);
    EXPECT_EQ(Level(request), 20);
    Object(state, "level")["xp"] = LevelTwentyOnce;  // As if the next levels had moved once more.
    KeepLevel(state);
    EXPECT_EQ(Level(request), 20);
}

TEST_F(LevelTest, EveryFifthOneBringsAChoiceOfLikeAnimalsHoweverHighItIs) {
    GrantExperience(request, ExperienceOf(60));
    int choices = 0;
    for (const Json& news : List(request.State(), "notifications")) {
        if (TypeOf(news.as_object()) != NotificationType::LevelCardSelection) continue;
        const JsonList& cards = news.at("params").at("cards").as_array();
        ASSERT_EQ(cards.size(), 3) << news;
        const auto worth = [&](const Json& id) { return Whole(*FindCard(world, Whole(id)), "normalized"); };
        // The dearest animal comes first and may be worth at most three times the last one: 300
        // beside 100 passes, 301 doesn't.
        EXPECT_GE(3 * worth(cards.back()), worth(cards.front())) << news;
        ++choices;
    }
    // One call leads from the first level to 60 and mustn't skip a choice on the way: 60 / 5 = 12.
    EXPECT_EQ(choices, 12);
}

// Placing a card brings the root of its price, so the cheapest ones are the cheapest way to the next level.
TEST_F(LevelTest, NoneBringsMoreCoinsThanItsExperienceCosts) {
    double cheapest = 1000;
    for (const Json& card : Cards(world)) {
        const double price = Number(card.at("price"));
        const bool isPlant = Text(card.at("type")) == "decoration" && Text(card.at("currency")) == "default";
        // Coins for one point of experience: a plant for 100 brings 10, so a point costs 10. Free
        // ones are left out, since they would divide by zero.
        if (isPlant && price > 0) cheapest = std::min(cheapest, price / std::round(std::sqrt(price)));
    }
    for (const int64_t level : {10, 25, 40, 60, 150}) {
        // Grants only what is missing, because the experience of the earlier rounds remains.
        GrantExperience(request, ExperienceOf(level) - Whole(Object(request.State(), "level"), "xp"));
        const int64_t experience = ExperienceOf(level + 1) - ExperienceOf(level);
        Money(request, Currency::Coins) = 0;
        GrantExperience(request, experience);
        EXPECT_LT(static_cast<double>(Money(request, Currency::Coins)), cheapest * static_cast<double>(experience))
            << "for level " << level + 1;
    }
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
    // Also shows that the declined attempts took nothing, or 100 coins wouldn't have been left for
    // the last one.
    EXPECT_EQ(Money(request, Currency::Coins), 0);
}

}  // namespace

}  // namespace DevServer
