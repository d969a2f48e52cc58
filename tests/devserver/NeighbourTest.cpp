#include <gmock/gmock.h>

#include "devserver/Players.h"
#include "devserver/Server.h"
#include "devserver/World.h"

using namespace DevServer;

namespace {

// The players whom the server plays.
class NeighbourTest : public testing::Test {
protected:
    template <class Result>
    Result Ask(Result (*question)(World&)) {
        Result result{};
        server.Visit([&](World& world) { result = question(world); });
        return result;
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
    server.AdvanceTime(int64_t{23} * 24 * 3600);
    EXPECT_EQ(Ask<int64_t>(level), 23);
}

TEST(PlainText, KeepsWhatPlayersWriteAsTextOnly) {
    EXPECT_EQ(PlainText("  <b>שלום</b> \x01\u202E%name%\n", 100), "<b>שלום</b> %name%");
    EXPECT_EQ(PlainText("one\ntwo", 100), "onetwo");
    EXPECT_EQ(PlainText("one\ntwo", 100, Lines::Many), "one\ntwo");
    EXPECT_EQ(PlainText("Zoë!", 3), "Zoë");
}

}  // namespace
