/*
 * Sends single park actions to a development server as a client would and checks the answers, the
 * park that results and the counted statistics. Each test has its own `ParkPlayer`, often with the
 * empty park, so that cells, cards and coins are known beforehand. `Do` returns the result of one
 * action, `Park` reads the whole park afresh, and `Change` writes to the stored state where
 * playing up to that point would take too long. Several tests store a thing and place it again,
 * because what it has used up must not come back that way.
 */
#include <gmock/gmock.h>

#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "engine/data/Hash.h"
#include "tests/devserver/ParkPlayer.h"

namespace DevServer {
using namespace Verantis::Pavilo;
using testing::IsEmpty;

namespace {

TEST(ParkActionsTest, PlacesMovesAndRemovesWithACard) {
    ParkPlayer player("empty");
    const JsonObject stall{{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}, {"flipped", false}};
    const Json built = player.Do("createBuilding", stall);
    ASSERT_EQ(built.at("success"), true) << boost::json::serialize(built);
    // The player had one card of this stall, and building has used it up.
    EXPECT_EQ(built.at("card").at("count"), 0);
    EXPECT_EQ(built.at("granted_xp").at("xp_granted"), 24);
    EXPECT_TRUE(Read<VOBuilding>(built.at("data")).UnderConstruction());
    // Two reasons speak against this one at once, so the check doesn't tell which of them the
    // server found.
    EXPECT_EQ(player.Do("createBuilding", stall).at("success"), false) << "in its way, and no card left";

    const Json id = built.at("data").at("id");
    const auto move = [&](int64_t x) {
        return player.Do("updateBuilding", {{"id", id}, {"cell_x", x}, {"cell_y", 60}, {"flipped", true}});
    };
    EXPECT_EQ(move(61).at("data").at("cell_x"), 61);
    const Json refused = move(99);
    EXPECT_EQ(refused.at("success"), false);
    EXPECT_EQ(refused.at("data").at("cell_x"), 61) << "the client hears how it stands";
    // Cut to 32 bits, 2^32 + 61 is 61. If the check saw the short number and the park kept the
    // long one, the stall would end up far outside.
    EXPECT_EQ(move((int64_t{1} << 32) + 61).at("data").at("cell_x"), 61) << "what is checked is what is kept";

    EXPECT_EQ(player.Do("removeBuilding", {{"id", id}}).at("cards").at(0).at("count"), 1);
    EXPECT_THAT(player.Park().Buildings, IsEmpty());

    const Json again = player.Do("createBuilding", stall);
    // Removing gave the card back, but not the experience: otherwise building and removing in turn
    // would pay 24 each time.
    EXPECT_EQ(again.at("granted_xp").at("xp_granted"), 0) << "it has stood there before";
    player.Do("removeBuilding", {{"id", again.at("data").at("id")}});
    player.Change([](JsonObject& all) {
        Object(all, "level")["xp"] = ExperienceOf(2);
        Object(all, "balance")["balance"] = 1000;
    });
    // Now there are two cards, the one taken back and a bought one. The next stall pays 24 again,
    // so experience is withheld for the piece that has stood and not for its whole kind.
    player.CallOf("Payment", "buyCard", {402, 1});
    EXPECT_EQ(player.Do("createBuilding", stall).at("granted_xp").at("xp_granted"), 24) << "a new one beside the old";
}

TEST(ParkActionsTest, KeepsAnimalsWhereTheyBelong) {
    ParkPlayer player("empty");
    const Json savanna = player.Do("createEnclosure", {{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}}).at("data");
    const auto create = [&](int prototype, const Json& enclosure) {
        return player.Do("createAnimal", {{"prototype_id", prototype},
                                          {"cell_x", 61},
                                          {"cell_y", 61},
                                          {"gender", "female"},
                                          {"enclosure_id", enclosure}});
    };
    EXPECT_EQ(create(5, savanna.at("id")).at("success"), false) << "a penguin in the savanna";
    EXPECT_EQ(create(3, nullptr).at("success"), false) << "a zebra at large";
    const Json zebra = create(3, savanna.at("id"));
    EXPECT_EQ(zebra.at("data").at("gender"), "female");
    EXPECT_EQ(player.Do("removeEnclosure", {{"id", savanna.at("id")}}).at("success"), false) << "not empty";

    // The lion is tried while one zebra is inside, before the enclosure is full, so that lack of
    // room can't be what keeps it out.
    EXPECT_EQ(create(1, savanna.at("id")).at("success"), false) << "a lion beside the zebra";
    EXPECT_EQ(create(3, savanna.at("id")).at("success"), true);
    // Two zebras fit and the third doesn't. The reason is compared as text, so a change of wording
    // in the server breaks this line.
    EXPECT_EQ(create(3, savanna.at("id")).at("reason"), "The enclosure is too small.");

    const Json id = zebra.at("data").at("id");
    // Sends the enclosure and its animal in one batch, as two actions that belong together, and
    // returns where both stand afterwards. The animal goes to x + 1 because the outermost column
    // of the enclosure is its fence.
    const auto moveBoth = [&](int x) {
        const JsonObject enclosure{
            {"action", "updateEnclosure"}, {"id", savanna.at("id")}, {"cell_x", x}, {"cell_y", 60}};
        const JsonObject animal{{"action", "updateAnimal"},
                                {"id", id},
                                {"cell_x", x + 1},
                                {"cell_y", 61},
                                {"enclosure_id", savanna.at("id")}};
        player.Call("executeBatch", {JsonList{enclosure, animal}, 0, "main"});
        return std::pair(player.Park().Enclosures.at(0)->CellX, player.Park().Animals.at(0)->CellX);
    };
    EXPECT_EQ(moveBoth(50), std::pair(50, 51));
    // The enclosure can't go to 49 and stays at 50. Had the animal moved alone, it would stand at
    // 50, on the fence.
    EXPECT_EQ(moveBoth(49), std::pair(50, 51)) << "they stay together, too";

    // The client sends the whole new shape and not just the added part: 8 * 4 = 32 cells, twice
    // the 16 it had before.
    const std::string larger = Engine::Base64(CellSet(0, 0, 8, 4).Serialize());
    const JsonObject extension{{"prototype_id", 22},
                               {"enclosure_id", savanna.at("id")},
                               {"game_object_data", larger},
                               {"attachement_count", 1}};
    EXPECT_EQ(player.Do("createEnclosureAttachement", extension).at("card").at("count"), 1);
    EXPECT_EQ(player.Park().Enclosures.at(0)->Shape->Count(), 32);
    EXPECT_EQ(player.Statistic("enclosure_extensions"), 1);
}

TEST(ParkActionsTest, LaysPathsAndTakesThemUpAgain) {
    ParkPlayer player("empty");
    const auto set = [&](int prototype, int x) {
        return player.Do("setPath", {{"prototype_id", prototype}, {"cell_x", x}, {"cell_y", 30}});
    };
    // One of 60 cards is laid. The next action takes the path up again and must bring the count
    // back to 60.
    EXPECT_EQ(set(1, 30).at("card").at("count"), 59);
    EXPECT_EQ(player.Park().Path.Park.at(30).at(30).PrototypeId, 1);
    EXPECT_EQ(set(7, 30).at("cards").at(0).at("count"), 60);
    // `[30]` rather than `at(30)`: the column may have vanished with its last path, and `at` would
    // throw then.
    EXPECT_FALSE(player.Park().Path.Park[30].contains(30));
    EXPECT_EQ(set(1, 3).at("success"), false) << "outside of the park";
    EXPECT_EQ(set(21, 30).at("success"), false) << "no path";
}

TEST(ParkActionsTest, PaysForLookingAfterThePark) {
    ParkPlayer player;
    player.Park();
    player.Server.AdvanceTime(5 * SecondsOfHour);
    // Makes the first animal clearly hungry, while the second keeps what five hours have left it.
    player.Change([](auto& state) { List(Object(state, "park"), "animals").at(0).as_object()["current_food"] = 20; });
    const auto park = player.Park();
    const VOAnimal& hungry = *park.Animals.at(0);
    const VOAnimal& content = *park.Animals.at(1);
    // Shows that the second animal isn't quite full, so the missing experience below comes from it
    // being hungry too little and not from it being at 100.
    EXPECT_LT(content.CurrentFood, 95);
    const Json unwanted = player.Do("handleManyAnimalFood", {{"instances", JsonList{{{"id", content.Id}}}}});
    EXPECT_EQ(Whole(unwanted.at("granted_xp").at("xp_granted")), 0) << "it may not be stuffed each minute";
    // Nobody has the id -1. It is passed over without spoiling the feeding of the other, so just
    // one animal comes back.
    const Json fed = player.Do("handleManyAnimalFood", {{"instances", {{{"id", hungry.Id}}, {{"id", -1}}}}});
    EXPECT_EQ(fed.at("objects").at("animals").as_array().size(), 1);
    EXPECT_EQ(Number(fed.at("objects").at("animals").at(0).at("current_food")), 100);
    EXPECT_GT(Whole(fed.at("granted_xp").at("xp_granted")), 0);
    // A hundred more feedings of an animal that is full already. The count stays at the 1 from
    // before.
    player.Do("handleManyAnimalFood", {{"instances", JsonList(100, {{"id", hungry.Id}})}});
    EXPECT_EQ(player.Statistic("animals_fed"), 1) << "the others found it full";

    int tills = 0;
    for (const auto& building : park.Buildings) {
        // Coins are whole while tills hold fractions, so a till with 0.7 has nothing to give yet.
        if (building->Money < 1) continue;
        ++tills;
        const int64_t before = player.Coins();
        const Json collected = player.Do("collectBuilding", {{"id", building->Id}});
        // The fraction isn't paid: a till with 12.7 brings 12 coins.
        EXPECT_EQ(player.Coins(), before + static_cast<int64_t>(building->Money));
        EXPECT_EQ(collected.at("balance").at("balance_change"), player.Coins() - before);
        // Collected a second time at once, the till is empty. If that counted too, the statistic
        // below would be twice `tills`.
        player.Do("collectBuilding", {{"id", building->Id}});
    }
    EXPECT_EQ(player.Statistic("collected_money"), tills) << "an empty till counts for no task";
    EXPECT_GT(Whole(player.Do("collectPark", {{"id", park.Park.Id}}).at("balance").at("balance_change")), 0);
    EXPECT_EQ(player.Do("ridePony", {}).at("success"), false);
}

TEST(ParkActionsTest, NobodyBreedsWithoutAStation) {
    ParkPlayer player("small");
    // The small park is told of a breeding place even though it has no station, so there is an id
    // to try, and it is `start` that has to refuse.
    const Json places = player.CallOf("abstractSlots", "getAbstractSlots").at("breeding").at("static_building");
    const JsonList parameters{places.at(0).at("id"), 0, "", 1, "breeding", nullptr, JsonObject()};
    EXPECT_EQ(player.CallOf("abstractSlots", "start", parameters).at("detail"), "Your zoo has no breeding station.");
}

TEST(ParkActionsTest, ALandmarkIsNoFullerForBeingStored) {
    ParkPlayer player("empty");
    const auto place = [&] {
        return player.Do("createLandmark", {{"prototype_id", 1}, {"cell_x", 60}, {"cell_y", 60}}).at("data").at("id");
    };
    const auto collect = [&](const Json& id) { return player.Do("collectLandmarkReward", {{"id", id}}).at("success"); };
    const Json carousel = place();
    EXPECT_EQ(collect(carousel), true);
    player.Do("removeLandmark", {{"id", carousel}});
    // The second carousel comes from the card of the first, whose reward has just been collected.
    // A fresh one would give its reward at once, as the first did.
    EXPECT_EQ(collect(place()), false);
}

TEST(ParkActionsTest, AFeedingPlaceIsNoFullerForBeingStored) {
    static constexpr int64_t Trough = 710;
    ParkPlayer player("empty");
    player.Change([](JsonObject& all) { Object(all, "balance")["balance"] = 1000; });
    const Json home = player.Do("createEnclosure", {{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}}).at("data");
    const auto place = [&] {
        return player
            .Do("createEnclosureObject",
                {{"prototype_id", 10}, {"cell_x", 61}, {"cell_y", 61}, {"enclosure_id", home.at("id")}})
            .at("data");
    };
    const Json trough = place();
    EXPECT_EQ(trough.at("charges"), 10);
    const Json zebra = player.Do(
        "createAnimal", {{"prototype_id", 3}, {"cell_x", 62}, {"cell_y", 62}, {"enclosure_id", home.at("id")}});
    // Names no feeding place, and yet the trough in the same enclosure loses a charge, as the 9
    // below shows.
    player.Do("handleManyAnimalFood", {{"instances", {{{"id", zebra.at("data").at("id")}}}}});
    player.Do("removeEnclosureObject", {{"id", trough.at("id")}});
    const Json stored = place();
    EXPECT_EQ(stored.at("charges"), 9) << "whether the client names what has helped or not";

    player.Do("removeEnclosureObject", {{"id", stored.at("id")}});
    // Sells the card of the used trough, so that the one bought next is the only one left and
    // `place` can't pick the old one.
    EXPECT_EQ(player.CallOf("Shop", "sellCard", {Trough, 1}).at("success"), true);
    player.CallOf("Payment", "buyCard", {Trough, 1});
    EXPECT_EQ(place().at("charges"), 10) << "the new one isn't the old one";
}

TEST(ParkActionsTest, AFeedingPlaceInATankNeverRunsEmpty) {
    ParkPlayer player("vivariums");
    player.Park();
    player.Change([](JsonObject& all) {
        // Full animals take no food, and then no charge would be at stake.
        for (Json& animal : List(Object(all, "park"), "animals")) animal.as_object()["current_food"] = 0;
    });
    const auto park = player.Park();
    JsonList fed;
    for (const auto& animal : park.Animals) {
        for (const auto& object : park.EnclosureObjects) {
            // Pairs each animal with each object of its own tank, so in a tank with several
            // objects an animal is listed more than once.
            if (animal->EnclosureInstanceId != object->EnclosureInstanceId) continue;
            fed.push_back(JsonObject{{"id", animal->Id}, {"enclosure_object_id", object->Id}});
        }
    }
    player.Do("handleManyAnimalFood", {{"instances", fed}});
    for (const auto& object : player.Park().EnclosureObjects) EXPECT_EQ(object->Charges, 10) << "Nobody can refill it.";
}

TEST(ParkActionsTest, ACharacterIsNoFresherForComingAnew) {
    static constexpr int64_t Clown = 841;
    ParkPlayer player;
    player.Park();
    player.Change([](JsonObject& all) {
        // Puts the card straight into the library, so the test needs neither coins nor a purchase.
        List(Object(all, "cards"), "library").push_back(JsonObject{{"id", Clown}, {"count", 1}});
    });
    const auto come = [&] { return player.Do("addNpc", {{"card_id", Clown}}).at("npc").at("id"); };
    const auto use = [&](const Json& id) { return player.Do("useNpc", {{"id", id}}).at("success"); };
    const Json clown = come();
    EXPECT_EQ(use(clown), true);
    player.Do("removeNpc", {{"id", clown}});
    // The clown is back under a new id, but is as tired as the one sent away. So the server has to
    // remember the use beyond the life of a single instance.
    EXPECT_EQ(use(come()), false);
}

TEST(ParkActionsTest, LitterLiesUntilSomebodyCollectsIt) {
    ParkPlayer player;
    player.Park();
    player.Server.AdvanceTime(SecondsOfHour);
    const float before = player.Park().Park.Waste;
    EXPECT_GT(before, 10);
    player.Do("collectWaste", {});
    EXPECT_NEAR(player.Park().Park.Waste, before - 1, 0.5);  // Visitors go on dropping some.
    // With more than 10 pieces after an hour, a hundred attempts soon find nothing left. Those
    // must not count, or the statistic would reach 101 with the one above.
    for (int piece = 0; piece < 100; ++piece) player.Do("collectWaste", {});
    EXPECT_LT(player.Statistic("trash_picked"), 100) << "there wasn't so much";
}

}  // namespace

}  // namespace DevServer
