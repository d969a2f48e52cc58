/*
 * Follows boosters from purchase to the cards won. A booster is opened, its game is fetched for
 * the booster_id, cards are revealed under that id, and ending the game hands them over. What a
 * booster holds is left to chance, so most tests open many of them and check a rule that has to
 * hold for each or show up at least once. To save time they put boosters straight into the
 * player's state instead of buying them.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <map>
#include <set>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Boosters.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

TEST(BoosterTest, ABoosterIsPlayedOnceAndBringsWhatIsFaceUp) {
    Server server{{}};
    Caller player{server.Address()};
    player.LogIn();
    const auto call = [&](const char* method, const JsonList& parameters = {}) {
        return player.Call("Booster", method, parameters);
    };
    const auto diamonds = [&] { return player.Call("user", "getBalance").at("balance_premium"); };

    // A new player has no booster to open.
    EXPECT_EQ(call("openBooster", {1}).at("success"), false);
    EXPECT_EQ(player.Call("Payment", "buyBooster", {2}).at("data").at("booster").at("count"), 1);
    EXPECT_EQ(diamonds(), 20);
    EXPECT_EQ(call("getOpenBooster").at("boosters").at(0).at("quality"), 2);
    EXPECT_EQ(call("openBooster", {2}).at("success"), true);
    EXPECT_EQ(call("getBoosterCount").at("booster_count"), 1) << "its cards wait";

    const Json game = call("getOpenBooster");
    // This reference points into game, which therefore has to stay alive until the last use of id.
    const Json& id = game.at("cards").at(0).at("booster_id");
    EXPECT_EQ(game.at("cards").at(0).at("id"), 0) << "face down";
    const Json first = call("revealCard", {id, 5});
    EXPECT_EQ(first.at("nr"), 5);
    // There are four tries. One is spent here and the random reveal takes the other three, so the
    // next card is refused until a further try is bought for 20 - 17 = 3 diamonds.
    EXPECT_EQ(first.at("reveals_left"), 3);
    EXPECT_EQ(player.Call("Payment", "buyBoosterTry", {id}).at("result"), 1) << "there are tries left";
    EXPECT_EQ(call("revealRandomBoosterCards", {id}).as_array().size(), 3);
    EXPECT_NE(call("revealCard", {id, 1}).at("error"), "");
    EXPECT_EQ(player.Call("Payment", "buyBoosterTry", {id}).at("data").at("reveal_left"), true);
    EXPECT_EQ(diamonds(), 17);
    // Now 1 + 3 + 1 = 5 cards are face up and 3 are left of 8. The five are what the player wins
    // below.
    EXPECT_EQ(call("revealCard", {id, 1}).at("cards_left"), 3);

    const Json won = call("endBoosterGame", {id});
    EXPECT_EQ(won.as_array().size(), 5);
    EXPECT_EQ(call("getOpenBooster").at("available"), false);
    // An opened booster counts until its game has ended: the count was still 1 after opening.
    EXPECT_EQ(call("getBoosterCount").at("booster_count"), 0);
    // A second end yields no list of cards, so either the call or the access to its first element
    // throws.
    EXPECT_THROW(call("endBoosterGame", {id}).at(0), std::exception);
}

TEST(BoosterTest, TheFirstOneBringsANewAnimal) {
    for (int time = 0; time < 5; ++time) {
        // Only a player's first booster is in question, so each round needs a new server and
        // player.
        Server server{{}};
        Caller player{server.Address()};
        player.LogIn();
        ChangePlayer(server, [](JsonObject& all) { AddBooster(all, BoosterQuality::Bronze); });
        player.Call("Booster", "openBooster", {1});
        // The id is copied, because the answer it comes from is gone at the end of the statement.
        const Json id = player.Call("Booster", "getOpenBooster").at("cards").at(0).at("booster_id");
        const Json revealed = player.Call("Booster", "revealRandomBoosterCards", {id});
        EXPECT_TRUE(std::ranges::any_of(revealed.as_array(),
                                        [](const Json& each) { return each.at("card").at("type") == "animal"; }));
    }
}

TEST(BoosterTest, ABronzeOneHasAnAnimalToHopeFor) {
    Server server{{}};
    Caller player{server.Address()};
    player.LogIn();
    ChangePlayer(server, [](JsonObject& all) {
        // Unlike the player in the test before, this one has been greeted already. The check looks
        // at the names that the game lists and not at revealed cards, since an animal need only be
        // possible here.
        all["was_greeted"] = true;
        AddBooster(all, BoosterQuality::Bronze);
    });
    player.Call("Booster", "openBooster", {1});
    const Json game = player.Call("Booster", "getOpenBooster");
    server.Visit([&game](World& world) {
        EXPECT_TRUE(std::ranges::any_of(game.at("names").as_array(), [&world](const Json& card) {
            return Text(*FindCard(world, Whole(card.at("id"))), "type") == "animal";
        }));
    });
}

TEST(BoosterTest, AGoldenOneBringsAnAnimalOrSomethingRare) {
    Server server{{}};
    Caller player{server.Address()};
    player.LogIn();
    ChangePlayer(server, [](JsonObject& all) { all["was_greeted"] = true; });
    for (int time = 0; time < 20; ++time) {
        ChangePlayer(server, [](JsonObject& all) { AddBooster(all, BoosterQuality::Gold); });
        player.Call("Booster", "openBooster", {3});
        const Json id = player.Call("Booster", "getOpenBooster").at("cards").at(0).at("booster_id");
        const Json revealed = player.Call("Booster", "revealRandomBoosterCards", {id});
        EXPECT_TRUE(std::ranges::any_of(revealed.as_array(), [](const Json& each) {
            const Json& card = each.at("card");
            // Any rare card will do, but an animal must merely be better than common. A unique
            // card that is no animal doesn't count.
            return card.at("rarity") == "rare" || (card.at("type") == "animal" && card.at("rarity") != "common");
        }));
        // Closes this game, so that the next round fetches the cards of its own booster.
        player.Call("Booster", "endBoosterGame", {id});
    }
}

TEST(BoosterTest, NobodyGetsTheSameUniqueThingAgain) {
    Server server{{}};
    Caller player{server.Address()};
    player.LogIn();
    ChangePlayer(server, [](JsonObject& all) { Object(all, "level")["xp"] = ExperienceOf(9); });
    std::map<std::string, int> unique;
    int chancesOfAnother = 40;
    for (int time = 0; time < 400 && chancesOfAnother > 0; ++time) {  // What is in them is left to chance.
        // Once an npc has been won, 40 more boosters are opened in which a second could turn up.
        // Without one the loop gives up after 400.
        if (unique.contains("npc")) --chancesOfAnother;
        ChangePlayer(server, [](JsonObject& all) { AddBooster(all, BoosterQuality::Gold); });
        player.Call("Booster", "openBooster", {3});
        const Json id = player.Call("Booster", "getOpenBooster").at("cards").at(0).at("booster_id");
        player.Call("Booster", "revealRandomBoosterCards", {id});
        const Json won = player.Call("Booster", "endBoosterGame", {id});
        for (const Json& card : won.as_array()) {
            // Counts by type and not by card, so two different unique cards of one type would
            // count as 2.
            if (Text(card.as_object(), "rarity") == "unique") ++unique[Text(card.as_object(), "type")];
        }
    }
    // Fails when an npc came twice, and also when none came at all, as then nothing was tested.
    EXPECT_THAT(unique, testing::Contains(testing::Pair("npc", 1)));
}

TEST(BoosterTest, WhoHasEnoughOfSomethingFindsOtherThings) {
    constexpr int64_t Sheep = 111, Fountain = 543, PartOfFountain = 1543;
    Server server{{}};
    Caller player{server.Address()};
    player.LogIn();
    server.Visit([=](World& world) {
        // The player starts with four sheep and a fountain. After that, neither these cards nor
        // the part of the fountain may appear.
        AddCards(world, world.Players().back(), Sheep, 4);
        AddCards(world, world.Players().back(), Fountain, 1);
    });
    SetExperience(server, ExperienceOf(9));
    for (int time = 0; time < 80; ++time) {
        // Even rounds open bronze and odd ones golden boosters, 40 of each.
        const auto quality = time % 2 == 0 ? BoosterQuality::Bronze : BoosterQuality::Gold;
        ChangePlayer(server, [=](JsonObject& all) { AddBooster(all, quality); });
        player.Call("Booster", "openBooster", {static_cast<int64_t>(quality)});
        server.Visit([&](World& world) {
            JsonObject& game = Object(LastPlayer(world), "booster_game");
            // Looks at the server's own list, where face-down cards have their real ids, while
            // clients see 0.
            for (const int64_t card : {Sheep, Fountain, PartOfFountain}) {
                EXPECT_EQ(Find(List(game, "cards"), "id", card), nullptr) << card;
            }
            // Drops the game without ending it, so the player wins nothing and owns the same cards
            // in each round.
            game.clear();
        });
    }
}

TEST(BoosterTest, PartsComeOnceClientsShowWhereTheyLie) {
    Server server{{}};
    Caller player{server.Address()};
    player.LogIn();
    // Tells whether a part turns up within 40 golden boosters. It stops at the first one, so a
    // true answer is quick and a false one takes all 40.
    const auto bringsParts = [&](int64_t level) {
        SetExperience(server, ExperienceOf(level));
        for (int time = 0; time < 40; ++time) {
            ChangePlayer(server, [](JsonObject& all) { AddBooster(all, BoosterQuality::Gold); });
            player.Call("Booster", "openBooster", {3});
            bool hasPart = false;
            server.Visit([&](World& world) {
                JsonObject& game = Object(LastPlayer(world), "booster_game");
                hasPart = std::ranges::any_of(List(game, "cards"), [&](const Json& card) {
                    return FindCard(world, Whole(card.at("id")), "part");
                });
                game.clear();
            });
            if (hasPart) return true;
        }
        return false;
    };
    // Level 3 is tried first, as the same player then rises to level 4.
    EXPECT_FALSE(bringsParts(3));
    EXPECT_TRUE(bringsParts(4));
}

TEST(BoosterTest, CoinsBuyTheFirstOfADayForLess) {
    Server server{{}};
    Caller player{server.Address()};
    player.LogIn();
    ChangePlayer(server, [](JsonObject& all) { Object(all, "balance")["balance"] = 10'000; });
    // Buys a bronze booster at the price shown just before and returns that price. The balance of
    // 10,000 covers all three purchases, 1500 + 2000 + 1500 = 5000.
    const auto buy = [&] {
        const Json price = player.Call("Booster", "getOpenBooster").at("booster_prices").at(0).at("price");
        const Json before = player.Call("user", "getBalance").at("balance");
        const Json after = player.Call("Payment", "buyBooster", {1}).at("balance").at("balance");
        EXPECT_EQ(Whole(before) - Whole(after), price) << "as it was shown";
        return Whole(price);
    };
    EXPECT_EQ(buy(), 1500);
    EXPECT_EQ(buy(), 2000);
    // The lower price returns with the new day, although the player has bought before.
    server.AdvanceTime(SecondsOfDay);
    EXPECT_EQ(buy(), 1500);
}

}  // namespace

}  // namespace DevServer
