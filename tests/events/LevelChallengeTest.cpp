/*
 * Plays through the challenge to reach a level in time: when it is offered, how it announces
 * itself, how it ends and what becomes of it when answers fail. The back end holds experience and
 * date; SetExperience changes them there and restarts the game, which then asks for the challenge.
 * The tests watch the button, which stands for a running challenge, and the popup, which comes
 * until it has been read. Faults replace or refuse single answers, to show that the game asks
 * again.
 */
#include <gtest/gtest.h>

#include "backend/Balance.h"
#include "backend/Statistics.h"
#include "backend/UserService.h"
#include "devserver/calls/Level.h"
#include "events/challenge/LevelChallengeManager.h"
#include "events/challenge/LevelChallengeViews.h"
#include "park/objects/AnimalDataProvider.h"
#include "tests/BackEnd.h"
#include "tests/park/PlayedPark.h"
#include "tests/tasks/Count.h"
#include "ui/OpenView.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {
namespace {

TEST(LevelChallengeRecordsTest, EachLevelHasTheSameShareOfTheBar) {
    // From level 10 to 13 each level is a third of the bar. At level 11, with 150 between 100 and
    // 200, one and a half of three are done: 0.5.
    const auto progress = [](int from, int to, const ILevel& level) {
        return LevelChallengePopup::Progress({.StartLevel = from, .TargetLevel = to}, level);
    };
    EXPECT_FLOAT_EQ(progress(10, 13, {11, 150, 100, 200}), 0.5F);
    EXPECT_FLOAT_EQ(progress(10, 13, {14, 500, 400, 600}), 1);
    // Its limits are equal, so there is no share within the level to work out: one of two levels
    // gives 0.5.
    EXPECT_FLOAT_EQ(progress(10, 12, {11, 900, 900, 900}), 0.5F) << "the highest level has no next one";
    // No level lies between start and target; the bar is full instead of dividing by zero.
    EXPECT_FLOAT_EQ(progress(10, 10, {10, 0, 0, 100}), 1);
}

class LevelChallengeTest : public PlayedPark {
protected:
    // The restart lets the game begin with the new sum. A test that needs it to run on calls the
    // function of the same name outside the class.
    void SetExperience(int64_t experience) {
        game.Server.Visit([](DevServer::World& world) { world.HasCalendar = true; });
        ::SetExperience(game.Server, experience);
        game.Restart();
    }
};

TEST_F(LevelChallengeTest, ShowsItselfUntilItIsReadAndRewardsWhoReachesTheLevel) {
    Start([](JsonObject& park, DevServer::World&) {
        // Hungry animals can be fed, which later brings the last point.
        for (auto& animal : park.at("animals").as_array()) animal.as_object()["current_food"] = 0.0;
    });
    EXPECT_EQ(game.Service<LevelChallengeManager>().CurrentLevelChallenge(), nullptr) << "too early";
    SetExperience(2100);
    game.UntilShown("LevelChallengeButton");
    game.Restart();  // Before it has shown itself.
    game.Expect("LevelChallengePopup/StartLevelLabel", "7");
    game.Expect("LevelChallengePopup/XPTextLabel", "2,100 / 3,600");
    game.TapText("OK");
    game.UntilGone("LevelChallengePopup");

    const int64_t diamonds = game.Service<IBalanceProvider>().GetBalance().Premium;
    // One point below the 3,600 of the target. The button is back after the restart, but the popup
    // has been read and must stay away.
    SetExperience(3599);
    game.UntilShown("LevelChallengeButton");
    game.Wait(2);
    EXPECT_FALSE(game.Shows("LevelChallengePopup"));
    // Feeding earns the missing point in the running game, so the success is noticed without a
    // restart.
    First<AnimalDataProvider>(GameEntityType::Animals).CommitPinAction("feed");
    game.UntilPopup("LevelChallengeSuccessPopup");
    // Or more: a task may have been solved, too.
    game.Until("the diamonds", [&] { return game.Service<IBalanceProvider>().GetBalance().Premium >= diamonds + 10; });
    EXPECT_FALSE(game.Shows("LevelChallengeButton"));
}

TEST_F(LevelChallengeTest, IsAnnouncedOnceAlsoToWhoeverReachesTheNextLevelMeanwhile) {
    game.Start();
    SetExperience(2100);
    constexpr double UntilBannersTellNews = 40;
    PopupManager::Instance()->LetWatch(UntilBannersTellNews);
    const auto isAnnounced = [&] { return game.ShowsText("Your challenge"); };
    game.Until("the banner", isAnnounced);
    game.Until("its end", [&] { return !isAnnounced(); });
    ::SetExperience(game.Server, DevServer::ExperienceOf(8) - 1);
    // The back end was set to one point below level 8 without a restart, so it is the running game
    // that goes up a level, with the challenge already announced.
    Count(game, StatisticTypes::AnimalsFed, 100);
    game.UntilShown("LevelUpNotification");
    game.ClosePopup();
    // Looks once a second, as a banner that came and went would be missed at the end.
    for (int second = 0; second < 60; ++second) {
        game.Wait(1);
        ASSERT_FALSE(isAnnounced());
    }
}

TEST_F(LevelChallengeTest, WaitsUntilALevelIsWithinReach) {
    game.Start();
    SetExperience(2100);
    game.UntilShown("LevelChallengeButton");
    // The days add up: the first look is 20 days later, the second 28. At 2200 points the next
    // level is too far away for a challenge, at 6000 it is near enough.
    for (const auto& [days, experience, isWithinReach] : {std::tuple(20, 2200, false), std::tuple(8, 6000, true)}) {
        game.Server.AdvanceTime(days * Engine::SecondsOfDay);
        SetExperience(experience);
        // Gives a button the time to appear before its absence counts.
        game.Wait(2);
        EXPECT_EQ(game.Shows("LevelChallengeButton"), isWithinReach) << experience;
    }
}

TEST_F(LevelChallengeTest, ClosesWhenTheBackEndMissesNoExperienceAnyMore) {
    game.Start();
    SetExperience(2100);
    game.UntilShown("LevelChallengePopup");
    // No experience remains to be earned, though there is time left: the challenge is over, and
    // the open popup has to notice.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "user.getLevelChallenge",
                          .Message = R"([{"challengeId": 1, "levelTarget": 7, "xpRemain": 0, "timeRemain": 900}])"});
    game.Service<LevelChallengeManager>().GetLevelChallenge();
    game.UntilGone("LevelChallengePopup");

    // The changed answer was used up, so the restart brings the challenge back. This time an empty
    // list is put straight into the client, and the button has to go, too.
    game.Restart();
    game.UntilShown("LevelChallengeButton");
    game.Service<UserService>().getLevelChallenge.SetResult(Json::List());
    game.UntilGone("LevelChallengeButton");
}

TEST_F(LevelChallengeTest, BrokenAnswersCostNothing) {
    game.Start();
    // An object in place of a list, a list with a number and with text for a level, and a bare
    // text. All three calls get the same one, so that none is helped by a proper answer to
    // another.
    for (const char* broken : {R"({"timeRemain": 5})", R"([7, {"levelStart": "x"}])", "\"\""}) {
        for (const char* call : {"user.getLevelChallenge", "events.getCurrentEvents", "Payment.getPaymentEvent"}) {
            game.Server.AddFault({.Kind = DevServer::FaultKind::Change, .Call = call, .Message = broken});
        }
        SetExperience(2100);
        game.Wait(2);
        EXPECT_FALSE(game.Shows("LevelChallengePopup"));
        EXPECT_FALSE(game.Shows("MiniEventInfoButton"));
    }
    game.UntilShown("LevelChallengeButton");  // It is asked for again.
}

TEST_F(LevelChallengeTest, IsAskedForAgainAfterAFailure) {
    game.Start();
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "user.getLevelChallenge"});
    SetExperience(2100);
    EXPECT_FALSE(game.Shows("LevelChallengeButton"));
    // Time enough to ask again by itself; nothing restarts the game after the refusal.
    game.Wait(60);
    game.UntilShown("LevelChallengeButton");
}

// They may have waited for a window to close, while what they tell of ended.
TEST_F(LevelChallengeTest, PopupsOfWhatIsOverCloseAtOnce) {
    game.Start();
    for (const char* popup : {"LevelChallengePopup", "PrimeOfferPopup", "SaleNotification"}) {
        // Nothing of what these popups tell is going on, so each finds nothing to show when it
        // opens.
        Core::OpenView(game.Service<IMessageBus>(), popup);
        game.UntilGone(popup);
        // The overlay must go with its popup, or it would stay over the game.
        EXPECT_FALSE(game.Shows("PopupOverlay")) << popup;
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
