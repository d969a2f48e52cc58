#include <gmock/gmock.h>

#include "core/IGameRestarter.h"
#include "devserver/World.h"
#include "engine/data/DateTime.h"
#include "events/season/SeasonEventManager.h"
#include "events/season/SeasonEventPopups.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;

namespace {

std::vector<VOSeasonEventReward> Steps(const std::vector<int>& targets) {
    std::vector<VOSeasonEventReward> steps;
    for (const int target : targets) steps.push_back({.Target = target});
    return steps;
}

TEST(SeasonEventRecordsTest, TheBarsFollowTheSteps) {
    const auto along = [](const std::vector<int>& targets, int progress) {
        return SeasonEventPopup::CalculateProgressBarValue(Steps(targets), progress);
    };
    EXPECT_FLOAT_EQ(along({100, 250, 500, 1000, 2000}, 0), 0);
    EXPECT_FLOAT_EQ(along({100, 250, 500, 1000, 2000}, 400), 0.4F);
    EXPECT_FLOAT_EQ(along({100, 250, 500, 1000, 2000}, 2000), 1);
    EXPECT_FLOAT_EQ(along({1, 2, 3, 4, 5, 6, 7}, 5), 1) << "more steps than places";
    const auto equally = [](const std::vector<int>& targets, int progress) {
        return SeasonEventPopup2::CalculateProgressBarValue(Steps(targets), progress);
    };
    EXPECT_FLOAT_EQ(equally({100, 200, 400}, 250), 0.5625F);
    EXPECT_FLOAT_EQ(equally({100, 200, 400}, 400), 1);
    EXPECT_FLOAT_EQ(equally({}, 10), 0);
}

TEST(SeasonEventRecordsTest, RewardsComeAsShortTexts) {
    const auto read = [](const char* text) {
        return Engine::ReadJson<VOSeasonEventReward>(std::string(R"({"reward":")") + text + "\"}");
    };
    EXPECT_EQ(read("booster:3").Type, RewardType::Booster);
    EXPECT_EQ(read("card:1207").Value, 1207);
    EXPECT_EQ(read("card:1207").Type, RewardType::Card);
    EXPECT_EQ(read("coins:50").Type, RewardType::Money);
    EXPECT_EQ(read("coins:50").Value, 50);
    EXPECT_EQ(read("nonsense").Value, 0);
}

class SeasonEventTest : public testing::Test {
protected:
    void StartOn(const std::string& date) {
        game.Server.Visit([&](DevServer::World& world) {
            world.TimeOffset += Engine::DateTime::Parse(date)->UnixSeconds() - world.Now();
        });
        game.Start();
    }
    void SetProgress(int64_t progress) {
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::Object(world.GetPlayer(world.Players().back()).Change(), "season_event")["progress"] = progress;
        });
    }

    Game game;
};

TEST_F(SeasonEventTest, ThePlayerSeesHowFarTheyAre) {
    StartOn("2027-12-05T12:00:00");
    game.UntilShown("SeasonEventButton");
    SetProgress(200);
    game.Tap("SeasonEventButton/Sparkle");
    game.Expect("SeasonEventPopup/Currency", "200");
    EXPECT_TRUE(game.ShowsText("Winter magic"));
    game.Tap("SeasonEventPopup/CloseButton");
    game.UntilGone("SeasonEventPopup");
}

TEST_F(SeasonEventTest, TheEventsMoneyBuysARewardAndTheWayBackShowsWhatIsLeft) {
    StartOn("2027-04-01T12:00:00");
    game.UntilShown("SeasonEventButton");
    SetProgress(100);
    game.Tap("SeasonEventButton/Sparkle");
    game.TapText("Choose a reward");
    game.Tap("SeasonEventChooseRewardPopup/SeasonEventRewardViewModel/Button");
    game.TapText("Take it");
    game.Expect("SeasonEventPopup2/Currency", "20");
}

TEST_F(SeasonEventTest, ADoorThatTheBackEndRefusesIsClosedAgain) {
    StartOn("2027-12-05T12:00:00");
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Object(world.GetPlayer(world.Players().back()).Change(), "level")["xp"] = 2000;
    });
    game.Service<Verantis::Core::IGameRestarter>().RestartGame();
    game.Start();
    auto& manager = game.Service<SeasonEventManager>();
    game.Until("a calendar", [&] { return manager.CurrentCalendar() != nullptr; });
    const int today = manager.CurrentCalendar()->Id + 4;
    const auto state = [&] { return manager.CurrentCalendar()->Find(today)->CurrentOpenState; };
    manager.OpenCalendarEntry(today + 1, false);
    game.UntilShown("StandardNotification");
    EXPECT_EQ(state(), VOCalendarEntry::OpenState::Openable);
    manager.OpenCalendarEntry(today, false);
    game.Until("an open door", [&] { return state() == VOCalendarEntry::OpenState::Open; });
}

}  // namespace
