/*
 * Checks the players whom the server itself plays, and the cleaning of text that players write.
 * The neighbour tests look straight into the world through `Visit`: one reads profiles and lets
 * days pass, the other walks through a sample of parks and hands each to `CheckPark`. The text
 * test needs no server.
 */
#include <gmock/gmock.h>

#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/Players.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/ParkSimulation.h"

namespace DevServer {

namespace {

// The players whom the server plays.
class NeighbourTest : public testing::Test {
protected:
    // Brings an answer out of `Visit`, whose callback writes it to a local variable. The type
    // needs a default value, and the question must have run before `Visit` returns.
    template <class Result>
    Result Ask(Result (*question)(World&)) {
        Result result{};
        server.Visit([&](World& world) { result = question(world); });
        return result;
    }

    static void CheckPark(World& world, const JsonObject& park) {
        EXPECT_GE(park.at("enclosures").as_array().size(), 2);
        for (const Json& each : park.at("enclosures").as_array()) {
            const JsonObject& enclosure = each.as_object();
            const int64_t habitats = Whole(PrototypeOf(world, Enclosures, enclosure), "enclosure_types");
            // Takes the footprint to be eight cells deep: 64 cells give a width of 8, and without
            // the fence 6 * 6 = 36 cells of room.
            const size_t width = Footprint(world, Enclosures, enclosure).size() / 8;
            int64_t room = static_cast<int64_t>((width - 2) * 6);  // Inside of the fence.
            std::set<int64_t> species;
            int64_t count = 0;
            for (const Json& animal : park.at("animals").as_array()) {
                if (animal.at("enclosure_instance_id") != enclosure.at("id")) continue;
                const JsonObject& kind = PrototypeOf(world, Animals, animal.as_object());
                // Variants count as the species they descend from, so a parent and its variant may
                // live together.
                species.insert(Whole(kind, kind.contains("parent_id") ? "parent_id" : "id"));
                room -= Whole(kind, "required_space");
                EXPECT_LE(++count, Whole(kind, "max_roommates"));
                // Both numbers are sets of bits; one common bit is enough.
                EXPECT_NE(Whole(kind, "allowed_enclosure_types") & habitats, 0);
            }
            // This also fails for an enclosure without animals.
            EXPECT_EQ(species.size(), 1);
            EXPECT_GE(room, 0);
        }
    }

    Server server{{}};
};

TEST_F(NeighbourTest, HasNamePictureAndLevelAndGrowsSlowly) {
    const auto level = [](World& world) { return ReadProfile(world, PlayerCalled(world, "grandma rose")).Level; };
    server.Visit([](World& world) {
        EXPECT_GE(Neighbours(world).size(), 40);
        for (const Json& neighbour : Neighbours(world)) {
            const Profile profile = ReadProfile(world, Whole(neighbour.at("id")));
            EXPECT_EQ(PlayerCalled(world, profile.Name), profile.Id);
            EXPECT_GT(profile.Avatar, 0) << profile.Name;
        }
    });
    EXPECT_EQ(Ask<int64_t>(level), 22);
    server.AdvanceTime(25 * SecondsOfDay);
    EXPECT_EQ(Ask<int64_t>(level), 23);
}

// What clients refuse to build must not stand in their parks either. The ground is checked where things are put.
TEST_F(NeighbourTest, HasAParkThatKeepsTheRules) {
    std::set<std::string> parks;
    server.Visit([&](World& world) {
        // Visits 3, 7, 11 and so on up to 39, which makes the ten parks expected below.
        for (int64_t id = 3; id <= 40; id += 4) {
            const JsonObject& park = ParkOf(world, id);
            CheckPark(world, park);
            parks.insert(boost::json::serialize(park.at("path")) + boost::json::serialize(park.at("park")) +
                         Text(FindNeighbour(world, id)->at("landscape")));
        }
    });
    EXPECT_EQ(parks.size(), 10) << "no two are the same";
}

TEST(PlainText, KeepsWhatPlayersWriteAsTextOnly) {
    EXPECT_EQ(PlainText("  <b>שלום</b> \x01\u202E%name%\n", 100), "<b>שלום</b> %name%");
    EXPECT_EQ(PlainText("one\ntwo", 100), "onetwo");
    EXPECT_EQ(PlainText("one \u3000 two", 100), "one two");
    EXPECT_EQ(PlainText("one\ntwo", 100, Lines::Many), "one\ntwo");
    // The limit counts characters and not bytes: "Zoë" takes four bytes in UTF-8 and still fits
    // into 3.
    EXPECT_EQ(PlainText("Zoë!", 3), "Zoë");
}

}  // namespace

}  // namespace DevServer
