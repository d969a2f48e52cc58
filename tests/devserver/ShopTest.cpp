/*
 * Buys cards, gifts and land from a running server and compares what was paid, what was got and
 * why something was refused. The fixture logs in one player with a known sum of coins. Purchases
 * go through calls like those of a client, while levels, friendships and the date are set directly
 * in the server's world, since earning them would take long. Each test has a server of its own, so
 * sums and news start afresh.
 */
#include <gmock/gmock.h>

#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/friends/Friends.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

// What the server sells: cards, and room for them.
class ShopTest : public testing::Test {
protected:
    ShopTest() {
        player.LogIn();
        Change([](JsonObject& state) {
            // Replaces the whole balance, so that tests can reckon with exact sums.
            state["balance"] = JsonObject{{"balance", 100'000}, {"balance_premium", 100}};
        });
    }
    Json Call(const char* source, const char* method, const JsonList& parameters = {}) {
        return player.Call(source, method, parameters);
    }
    void Change(const std::function<void(JsonObject& state)>& change) {
        // Takes the first player in the list to be the one the fixture logged in.
        server.Visit([&](World& world) { change(world.GetPlayer(world.Players().front()).Change()); });
    }
    int64_t Coins() { return Call("user", "getBalance").at("balance").as_int64(); }
    JsonObject Card(const std::string& name) {
        // Cards are looked up by name, so the tests don't depend on ids. An unknown name throws,
        // and the test fails with that name.
        const Json cards = Call("Shop", "getAllCards", {nullptr, true});
        for (const Json& card : cards.as_array()) {
            if (Text(card.at("name")) == name) return card.as_object();
        }
        throw std::runtime_error("no card " + name);
    }

    // Declared before the player, who needs its address when constructed.
    Server server{{}};
    Caller player{server.Address()};
};

TEST_F(ShopTest, SellsCardsFromTheirLevelOnOrWhenTheyAreUnlocked) {
    const JsonObject lion = Card("lion");
    const Json& id = lion.at("id");
    ASSERT_EQ(lion.at("level"), 5);
    // The lion needs level 5 and the player is new, which gives reason 1. Reason 4 stands for
    // several other refusals below.
    EXPECT_EQ(Call("Payment", "buyCard", {id, 1}).at("error_reason"), 1) << "the level";
    const int64_t saved = Coins();
    EXPECT_EQ(Call("Payment", "unlockCard", {id}).at("data").at("card").at("id"), id);
    // Of the 23,627 coins 1000 are fixed, and 22,627 are for the four levels from 1 to 5.
    EXPECT_EQ(saved - Coins(), 23'627) << "1000, and the rest for four levels";
    EXPECT_EQ(Call("Payment", "unlockCard", {id}).at("error_reason"), 4);

    const int64_t before = Coins();
    const Json bought = Call("Payment", "buyCard", {id, 2});
    // One card came with the unlocking and two are bought now.
    EXPECT_EQ(bought.at("data").at("count"), 3);
    EXPECT_EQ(bought.at("balance").at("balance"), before - 2 * Whole(lion, "price"));
    // Nothing, less than nothing and far too many. A negative amount must not pay coins out, which
    // the balance after the loop confirms.
    for (const int amount : {0, -1, 1000}) {
        EXPECT_EQ(Call("Payment", "buyCard", {id, amount}).at("error_reason"), 4);
    }
    EXPECT_EQ(Coins(), before - 2 * Whole(lion, "price"));

    // Enough experience that the level no longer stands in the way of the station.
    Change([](JsonObject& state) { Object(state, "level")["xp"] = 5000; });
    const JsonList station{Card("breeding_station").at("id"), 1};
    Call("Payment", "buyCard", station);
    EXPECT_EQ(Call("Payment", "buyCard", station).at("error_reason"), 4) << "One is enough.";
}

TEST_F(ShopTest, BringsGiftsToFriends) {
    Caller other(server.Address());
    other.LogIn("a friend");
    const Json friendId = other.Call("user", "getAccountSettings").at("id");
    const Json zebra = Card("zebra").at("id");
    const Json self = Call("user", "getAccountSettings").at("id");
    const auto give = [&](const Json& receiver) {
        // 0 means that the gift was given and 1 that it was refused.
        return Whole(Call("Payment", "buyGiftCardForFriend", {zebra, receiver, 2}).at("result"));
    };
    EXPECT_EQ(give(self), 1);
    EXPECT_EQ(give(friendId), 1) << "a stranger yet";
    server.Visit([&](World& world) { Befriend(world, Whole(self), Whole(friendId)); });
    // Fetches what there is so far, so that the gift is the last news afterwards.
    other.Call("user", "getNotifications");
    EXPECT_EQ(give(friendId), 0);
    const Json news = other.Call("user", "getNotifications").as_array().back();
    EXPECT_EQ(news.at("type"), 122);
    EXPECT_EQ(news.at("params").at("cardId"), zebra);
    EXPECT_EQ(news.at("params").at("amount"), 2);
}

TEST_F(ShopTest, EnlargesTheParkAtItsEdges) {
    // Lifts the level, so that the refusals below come from the step or the direction.
    Change([](JsonObject& state) { Object(state, "level")["xp"] = 100000; });
    // Steps are bought in order, beginning with fee0.
    EXPECT_EQ(Call("Payment", "expandPark", {"expand_park_fee1", "nw"}).at("result"), 1) << "not the next";
    EXPECT_EQ(Call("Payment", "expandPark", {"expand_park_fee0", "sw"}).at("result"), 1) << "the street";
    EXPECT_EQ(Coins(), 100'000);
    const Json park = Call("Payment", "expandPark", {"expand_park_fee0", "nw"}).at("data");
    EXPECT_EQ(park.at("cell_x"), 30);
    EXPECT_EQ(park.at("cell_width"), 70);
    // The first step costs 2000, and the two refused attempts cost nothing.
    EXPECT_EQ(Coins(), 98'000);
}

TEST_F(ShopTest, WelcomesThoseWhoComeBackOnAnotherDay) {
    // Asks for the start data first, as that call is what makes the day's news, and then lists the
    // types of all that is there.
    const auto types = [this] {
        Call("user", "getStartData");
        std::vector<int64_t> found;
        const Json all = Call("user", "getNotifications");
        for (const Json& news : all.as_array()) found.push_back(Whole(news.at("type")));
        return found;
    };
    EXPECT_THAT(types(), testing::IsEmpty());
    // Four more days, each with a visit whose news are not looked at. The check after the loop
    // still takes place on the fifth day, so packs of earlier days would show up there if they
    // were kept.
    for (int day = 2; day <= 5; ++day) {
        server.Visit([](World& world) { world.TimeOffset += SecondsOfDay; });
        types();
    }
    EXPECT_THAT(types(), testing::ElementsAre(140, 171)) << "Only today's card pack is news.";
}

}  // namespace

}  // namespace DevServer
