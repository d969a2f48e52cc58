/*
 * Plays card part trades between two clients, Ada and Ben, on a server that each test starts for
 * itself. The clients act through calls like a real game, while Visit reaches into the world
 * behind them to set up or count what no call offers, and AdvanceTime lets offers end and
 * neighbours act. A part leaves its owner as soon as it is offered and lies in the offer until
 * that is accepted, cancelled or over. The tests follow this path step by step, and one long
 * random run checks that the sum of parts stays the same even when answers get lost.
 */
#include <gmock/gmock.h>

#include <random>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/friends/Friends.h"
#include "devserver/trade/Market.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

constexpr int Lion = 1101;  // Parts that new players have.
constexpr int Giraffe = 1104;
constexpr int Elephant = 1102;  // A rare one.

// Two players at one server. What neighbours do is chance, but never more or less than one part for one.
class TradeTest : public testing::Test {
protected:
    // A player with a new account. The constructor logs in, sets the name and then asks for the
    // id, which tests need to find the same player inside the world.
    struct Client : Caller {
        Client(const Server& server, const std::string& name) : Caller(server.Address()) {
            LogIn(name);
            Call("user", "changeUserName", {name});
            Id = Whole(Call("user", "getAccountSettings").at("id"));
        }
        int64_t Has(int64_t card) {
            // The list stays in a local variable because Find returns a pointer into it. A card
            // without an entry counts as 0 parts.
            JsonList parts = Call("trade", "getCardParts").as_array();
            const JsonObject* part = Find(parts, "id", card);
            return part ? Whole(*part, "count") : 0;
        }
        Json Slot(size_t index) { return Call("trade", "getTradeSlots").at(index); }
        Json Offer(int64_t given, int64_t wanted, const char* slot, bool nowOrNever = false) {
            // A wanted card of 0 means any part, and the fourth value says so too. The -1 stands
            // where an offer to a single friend carries the id of the friendship.
            return Call("Payment", "insertTradeOffer", {given, wanted, slot, wanted == 0, -1, nowOrNever});
        }
        std::string News() { return boost::json::serialize(Call("user", "getNotifications")); }
        int64_t Id = 0;
    };

    // What both players hold, and what lies in their offers.
    int64_t AllParts() {
        // Adds the parts in both players' hands and one for each open offer of theirs. Offers by
        // neighbours are left out, as their parts never belonged to Ada or Ben.
        int64_t sum = 0;
        server.Visit([&](World& world) {
            // This must come before any cards are read. A part that returned after its owner's
            // cards were summed would be missing from the hand and from the offers.
            Offers(world);  // What has ended returns now.
            for (const Client* player : {&ada, &ben}) {
                const Json& cards = world.GetPlayer(player->Id).Read().at("cards");
                for (const Json& part : cards.at("parts").as_array()) sum += Whole(part.at("count"));
                for (const Json& offer : Offers(world)) {
                    sum += IsOpen(offer.as_object()) && offer.at("from") == player->Id;
                }
            }
        });
        return sum;
    }

    // Declared before the clients, which take its address in their constructors and are destroyed
    // before it.
    Server server{ServerOptions{}};
    Client ada{server, "Ada"};
    Client ben{server, "Ben"};
};

TEST_F(TradeTest, OnePlayerOffersAndTheOtherAccepts) {
    const int64_t lions = ada.Has(Lion);
    const int64_t giraffes = ben.Has(Giraffe);
    // The result "traded" is false because the offer has to wait for somebody. From here on Ada
    // has one Lion less, whether or not anyone accepts.
    ASSERT_EQ(ada.Offer(Lion, Giraffe, "first").at("data").at("traded"), false);
    EXPECT_EQ(ada.Has(Lion), lions - 1) << "it lies in the offer";
    EXPECT_EQ(ada.Offer(Lion, Giraffe, "first").at("result"), 1) << "the slot is taken";

    // Asks as Ben for offers by what they give and what they want, both seen from the one who made
    // the offer.
    const auto offers = [&](const Json& offered, const Json& requested) {
        return ben.Call("trade", "getOffers", {false, false, true, JsonList{offered}, JsonList{requested}}).as_array();
    };
    // The same two cards the wrong way round must not find Ada's offer.
    EXPECT_TRUE(offers(Giraffe, Lion).empty());
    Json offer;
    // Neighbours may offer the same exchange, so the name picks out Ada's.
    for (const Json& each : offers(Lion, Giraffe)) {
        if (each.at("username") == "Ada") offer = each;
    }
    ASSERT_TRUE(offer.is_object());
    // The caller names the cards along with the id, and the server compares them with the offer. A
    // result of 1 is a refusal, 0 a success.
    const auto accept = [&](Caller& who, int offered) {
        return who.Call("Payment", "acceptTradeOffer", {offer.at("id"), offered, Giraffe, "first"});
    };
    EXPECT_EQ(accept(ben, Elephant).at("result"), 1) << "not what the player has seen";
    EXPECT_EQ(accept(ada, Lion).at("result"), 1) << "her own";
    const Json traded = accept(ben, Lion);
    // The count in the answer is Ben's new total, not the number of parts gained.
    EXPECT_EQ(traded.at("data").at("gained_card").at("count"), ben.Has(Lion));
    EXPECT_EQ(ben.Has(Giraffe), giraffes - 1);
    EXPECT_EQ(accept(ben, Lion).at("result"), 1) << "only once";
    // The number giraffes was read from Ben. It serves for Ada too because new players start with
    // equally many.
    EXPECT_EQ(ada.Has(Giraffe), giraffes + 1);
    EXPECT_NE(ada.News().find(R"("friend":{"username":"Ben"},"lost_card":1101,"gained_card":1104)"), std::string::npos);

    // An accepted offer keeps its slot occupied and can no longer be cancelled. Accelerating
    // clears the slot; that call counts slots from 1, while Slot counts from 0.
    EXPECT_EQ(ada.Slot(0).at("state"), "accepted");
    EXPECT_EQ(ada.Call("trade", "cancelOffer", {offer.at("id")}).at("success"), false);
    EXPECT_EQ(ada.Call("Payment", "accelerateTradeSlot", {1}).at("result"), 0);
    EXPECT_FALSE(ada.Slot(0).as_object().contains("state"));
}

// When an offer takes any part, the server chooses which one the accepting player gives. It has to
// spare parts that make up a whole card.
TEST_F(TradeTest, WhoTakesAnyPartBreaksUpNoWholeCard) {
    ada.Offer(Lion, 0, "first");
    const Json offer = ada.Slot(0).at("trade_offer_id");
    server.Visit([&](World& world) {
        // The number of parts that make one whole Lion.
        const Json all = FindCard(world, Lion)->at("parts");
        // Replaces all of Ben's parts, so that the server can choose between a complete Lion and a
        // single Giraffe and nothing else. The Giraffe has to go.
        Object(world.GetPlayer(ben.Id).Change(), "cards")["parts"] =
            JsonList{JsonObject{{"id", Lion}, {"count", all}}, JsonObject{{"id", Giraffe}, {"count", 1}}};
    });
    ASSERT_EQ(ben.Call("Payment", "acceptTradeOffer", {offer, Lion, 0, "first"}).at("result"), 0);
    EXPECT_EQ(ben.Has(Giraffe), 0);
}

// Nobody calls the server during the three days. What happened in between must show in the first
// answers afterwards.
TEST_F(TradeTest, NeighboursDecideWhileThePlayerIsAway) {
    const int64_t lions = ada.Has(Lion);
    ada.Offer(Lion, 0, "first");
    server.AdvanceTime(3 * SecondsOfDay);
    EXPECT_FALSE(ada.Slot(0).as_object().contains("state")) << "its rest is long over";
    EXPECT_NE(ada.News().find("\"lost_card\":1101"), std::string::npos);
    // Which part came in return is chance. Even if it was another Lion, one given and one gained
    // leave no more than before.
    EXPECT_LE(ada.Has(Lion), lions);
}

// Follows an offer made to one friend through a cancel and through the end of the friendship.
// Either way the part returns and Ben is not left with news of an offer that is gone.
TEST_F(TradeTest, FriendsOnlyHearOfOffersThatStand) {
    server.Visit([&](World& world) { Befriend(world, ada.Id, ben.Id); });
    const Json friendship = ada.Call("friends", "getBuddies").at("friends").at(0).at("id");
    const auto offer = [&] {
        ada.Call("Payment", "insertTradeOffer", {Lion, Giraffe, "first", false, friendship, false});
    };
    // Tells whether Ben has news of type 112 and of type 114. The first is there while the offer
    // stands; after the cancel neither may be.
    const auto news = [&] {
        const std::string all = ben.News();
        return std::pair(all.find("\"type\":112") != all.npos, all.find("\"type\":114") != all.npos);
    };
    offer();
    EXPECT_EQ(news(), std::pair(true, false));
    EXPECT_EQ(ada.Call("trade", "cancelOffer", {ada.Slot(0).at("trade_offer_id")}).at("success"), true);
    EXPECT_EQ(news(), std::pair(false, false)) << "he has read neither";

    // Counted after the cancel has returned the Lion, so the same number must come back when the
    // friendship ends.
    const int64_t lions = ada.Has(Lion);
    // Empties the slot after the cancel, so that the next offer can use it.
    EXPECT_EQ(ada.Call("Payment", "accelerateTradeSlot", {1}).at("result"), 0);
    offer();
    EXPECT_EQ(ada.Has(Lion), lions - 1);
    // Ben ends the friendship with the same id that Ada's offer carries. Her slot is then free
    // without accelerating, and the Lion is back.
    ben.Call("friends", "removeFriend", {friendship});
    EXPECT_FALSE(ada.Slot(0).as_object().contains("state")) << "nobody could accept it";
    EXPECT_EQ(ada.Has(Lion), lions);
}

// Makes 500 random moves by both players, some with faults on the way, and counts all parts after
// each. Moves the server refuses, such as accepting one's own offer, belong to the mix and must
// leave the sum alone too.
TEST_F(TradeTest, NobodyLosesOrDoublesAPart) {
    server.Visit([&](World& world) {
        for (const Client* player : {&ada, &ben}) {
            Object(world.GetPlayer(player->Id).Change(), "balance")["balance"] = 1'000'000;
        }
    });
    const int64_t all = AllParts();
    // A fixed seed gives the same stream of numbers in every run.
    std::mt19937 chance(7);
    // Turns its arguments into Json, so that texts and truth values can share one helper, and
    // returns one of them.
    const auto pick = [&](auto... choice) {
        const std::vector<Json> values{Json(choice)...};
        return values[chance() % values.size()];
    };
    int request = 1000;
    int trades = 0;
    for (int step = 0; step < 500; ++step) {
        Client& player = chance() % 2 ? ada : ben;
        const Json slot = pick("first", "second", "third");
        Json card, other;
        // Stays a number while there are no offers. The checks for an object below rely on that.
        Json offer = 0;
        server.Visit([&](World& world) {
            const auto partOf = [&](const Client& owner) {
                // Needs at least one entry in the owner's list, or the remainder would divide by
                // zero.
                const JsonList& parts = world.GetPlayer(owner.Id).Read().at("cards").at("parts").as_array();
                return parts[chance() % parts.size()].at("id");
            };
            card = partOf(player);
            // Taken from Ada's cards whoever plays, so a player may also ask for the very card he
            // offers.
            other = partOf(ada);
            const JsonList& offers = Offers(world);
            if (!offers.empty()) offer = offers[chance() % offers.size()];
        });
        std::string source = "Payment";
        std::string method = "insertTradeOffer";
        JsonList parameters{card, other, slot, false, -1, pick(true, false)};
        // If an offer was found, half of the steps accept it, a quarter cancel it and a quarter
        // make a new one. Without one, the step always makes a new offer.
        if (offer.is_object() && chance() % 2) {
            method = "acceptTradeOffer";
            parameters = {offer.at("id"), offer.at("offered"), offer.at("requested"), slot};
        } else if (offer.is_object() && chance() % 2) {
            source = "trade";
            method = "cancelOffer";
            parameters = {offer.at("id")};
        }
        constexpr FaultKind Faults[] = {FaultKind::Lose, FaultKind::Drop, FaultKind::Cut, FaultKind::Garbage};
        // About every fourth step prepares a fault for just the call that follows, for example
        // "trade.cancelOffer". It must be set before the request is posted.
        if (chance() % 4 == 0)
            server.AddFault({.Kind = Faults[chance() % 4], .Call = std::string(source).append(".").append(method)});
        ++request;
        Json answer = player.Post(request, source, method, parameters);
        // Without an answer the client can't know whether the server acted. It repeats the request
        // under the same number, and the count below must be right in both cases.
        if (answer.is_null()) answer = player.Post(request, source, method, parameters, true);
        trades += boost::json::serialize(answer).find(R"("traded":true)") != std::string::npos;
        // Up to 7199 seconds pass, so offers also end and neighbours decide in the middle of the
        // run.
        if (step % 4 == 0) server.AdvanceTime(chance() % 7200);
        ASSERT_EQ(AllParts(), all) << method << " in step " << step;
    }
    // Guards against a run in which nearly everything was refused, which would prove nothing about
    // trades.
    EXPECT_GT(trades, 20);
    // Three days let the offers that are still open come to their end, and the sum must hold once
    // more.
    server.AdvanceTime(3 * SecondsOfDay);
    EXPECT_EQ(AllParts(), all);
    EXPECT_EQ(server.Problems(), std::vector<std::string>());
}

TEST_F(TradeTest, NeighboursTradeWhatIsFairAndReturnWhatIsNot) {
    ada.Offer(Giraffe, 0, "first");  // For anything as rare.
    server.AdvanceTime(SecondsOfHour);
    EXPECT_NE(ada.News().find(R"("lost_card":1104)"), std::string::npos);

    // Counted together because chance decides the outcome. With 1 Elephant and 3 Lions the sum is
    // 4, and it is 4 again after a trade (0 and 4) or a return (1 and 3).
    const int64_t parts = ada.Has(Elephant) + ada.Has(Lion);
    ASSERT_EQ(ada.Offer(Elephant, Lion, "second").at("result"), 0);
    server.AdvanceTime(3 * SecondsOfDay);
    EXPECT_EQ(ada.Has(Elephant) + ada.Has(Lion), parts) << "traded or returned";

    JsonList all;
    server.Visit([&](World& world) {
        for (const Json& card : Cards(world)) all.push_back(card.at("id"));
    });
    // The first list allows any card to be offered, the second limits what is wanted to three
    // cards.
    const Json wishes = ada.Call("trade", "getOffers", {true, false, true, all, JsonList{Lion, Giraffe, Elephant}});
    EXPECT_GE(wishes.as_array().size(), 5) << "neighbours look for what she has";
}

}  // namespace

}  // namespace DevServer
