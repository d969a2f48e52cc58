/*
 * Checks that planned and daily happenings take place when a world's clock moves on. The two
 * constants hold handlers that both write to the shared list `happened`. The fixture shifts
 * `TimeOffset` and then calls `LetTimePass`, so that days go by without waiting, and what goes
 * wrong on the way is gathered in `problems`.
 */
#include "devserver/Life.h"

#include <gmock/gmock.h>

#include "devserver/Folders.h"
#include "devserver/World.h"

namespace DevServer {
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> happened;

const Later Ringing("test: ring", [](World& world, int64_t, const JsonObject& plan) {
    world.GetShared("bell").Change()["rung"] = true;
    happened.push_back(Text(plan, "what"));
    if (Text(plan, "what") == "broken") throw std::runtime_error("no sound");
});
const Daily knownLifeTest([](World&, int64_t) { happened.emplace_back("morning"); });

class LifeTest : public testing::Test {
protected:
    LifeTest() {
        happened.clear();
        Pass(0);
    }
    void Pass(int64_t seconds) {
        world.TimeOffset += seconds;
        LetTimePass(world, [this](const std::string& problem) { problems.push_back(problem); });
    }
    void Ring(int64_t seconds, const char* what) { Ringing.Plan(world, world.Now() + seconds, {{"what", what}}); }

    World world{{.Data = DataFolder()}};
    std::vector<std::string> problems;
};

TEST_F(LifeTest, LetsEverythingHappenOnceInItsOrder) {
    // If 3600 seconds of the day are over, this adds 82800, so that the sums below count from
    // midnight.
    world.TimeOffset += SecondsOfDay - world.Now() % SecondsOfDay;  // Midnight.
    Pass(0);
    happened.clear();
    Ring(2 * SecondsOfDay, "later");
    Ring(600, "first");
    Pass(599);
    EXPECT_THAT(happened, IsEmpty());
    // 599 and 86400 make 86999 seconds: past 600 and one midnight, but short of the second day.
    Pass(SecondsOfDay);
    EXPECT_THAT(happened, ElementsAre("first", "morning"));
    Pass(SecondsOfDay);
    EXPECT_THAT(happened, ElementsAre("first", "morning", "morning", "later"));
}

TEST_F(LifeTest, ForgetsWhatGoesWrongAndGoesOn) {
    Ring(1, "broken");
    Ring(2, "whole");
    Pass(2);
    Pass(0);
    EXPECT_THAT(happened, ElementsAre("broken", "whole"));
    EXPECT_THAT(problems, ElementsAre("by itself: no sound"));
}

TEST_F(LifeTest, HasNoFloodAfterALongPause) {
    Pass(400 * SecondsOfDay);
    // Of 400 missed mornings, just seven are made up for.
    EXPECT_EQ(happened.size(), 7);
}

}  // namespace

}  // namespace DevServer
