/*
 * Reads ReceivedXp from the JSON of an answer and checks when there is none and which of its
 * numbers count.
 */
#include <gmock/gmock.h>

#include "backend/ILevel.h"

using namespace Verantis::Core;

namespace {

// Holds the experience as a field, the way an answer would, so that 0 and null can stand in its
// place.
struct Answer {
    std::shared_ptr<ReceivedXp> Xp;
    void Fields(Engine::JsonFields& json) { json("granted_xp", Xp); }
};

TEST(ReceivedXp, IsNoneForZeroAndNull) {
    EXPECT_FALSE(Engine::ReadJson<Answer>(R"({"granted_xp": 0})").Xp);
    EXPECT_FALSE(Engine::ReadJson<Answer>(R"({"granted_xp": null})").Xp);
    EXPECT_THROW(Engine::ReadJson<Answer>(R"({"granted_xp": "much"})"), Engine::JsonError);
}

TEST(ReceivedXp, TellsTheLevelAfterTheAction) {
    const auto xp = Engine::ReadJson<Answer>(R"({"granted_xp": {"xp": 90, "level": 1, "new_xp": 110, "new_level": 2,
        "next_level_xp": {"level": 3, "xp_needed": 300}, "level_up": true}})")
                        .Xp;
    ASSERT_TRUE(xp);
    EXPECT_EQ(xp->Level, 2);
    // The JSON tells 90 from before and 110 from after; the latter is kept.
    EXPECT_EQ(xp->Xp, 110);
    EXPECT_EQ(xp->NextLevelXp, 300);
    EXPECT_EQ(xp->CurrentLevelXp, -1) << "it was not told";
    EXPECT_TRUE(xp->LevelUp);
}

}  // namespace
