/*
 * Checks the sign-in to the game service and what is passed on to it, from the button in the
 * settings window that the fixture opens. Statistics are set or counted up, and the tests read the
 * progress from the settings, where it is stored as text. Signing out, a withdrawn permission and
 * a service that does not answer are covered as well.
 */
#include <gtest/gtest.h>

#include "backend/Statistics.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "services/IGooglePlayGamesManager.h"
#include "services/consent/SDKConsentManagementModule.h"
#include "tests/Game.h"
#include "tests/tasks/Count.h"

namespace Verantis::Pavilo {
namespace {

class GameServiceTest : public testing::Test {
protected:
    GameServiceTest() {
        game.Start();
        game.Tap("SettingsButton");
    }

    bool SignedIn() { return game.Service<IGooglePlayGamesManager>().Auth(); }
    void SignIn() {
        game.Tap("GooglePlayButton");
        // The tap only starts the sign-in; Auth turns true some time later.
        game.Until("the game service", [this] { return SignedIn(); });
        game.Wait(1);  // The goals arrive.
    }
    void Feed(int animals) {
        // Sets the total and adds nothing: after 7 a call with 20 makes 20, not 27.
        game.Service<IStatistics>().SetStat(StatisticTypes::AnimalsFed, static_cast<float>(animals));
    }
    static std::string Progress() {
        // The stored text is the count and whether the goal is reached, as in "7|False" and
        // "20|True".
        return Application::Current().GetSettings().Text("tambmobile_google_play_achievement_happy_meals");
    }

    Game game;
};

TEST_F(GameServiceTest, ShowsWhatThePlayerHasAchievedSinceTheySignedIn) {
    SignIn();
    Feed(7);
    EXPECT_EQ(Progress(), "7|False");
    game.Restart();
    // Nobody taps the button after the restart, so the sign-in has to be remembered.
    game.Until("the game service", [this] { return SignedIn(); });
    game.Wait(1);
    Feed(20);
    EXPECT_EQ(Progress(), "20|True");
    game.TapText("Trophies");
    game.Tap("AchievementWindow/GameService");
    game.Until("the achievement", [this] { return game.ShowsText("100%"); });
}

TEST_F(GameServiceTest, HearsOfTrophies) {
    SignIn();
    Count(game, StatisticTypes::AnimalsFed, 25);
    const Engine::Settings& achieved = Application::Current().GetSettings();
    // Trophies reach the service by another way than the statistic above, under a key of their own
    // with 100 for a finished one.
    game.Until("the trophy", [&] { return achieved.Whole("trial_games_first_achievement") == 100; });
}

TEST_F(GameServiceTest, HearsNothingOfWhoHasSignedOut) {
    SignIn();
    game.Tap("GooglePlayButton");
    game.TapText("Yes");
    game.Until("nobody", [this] { return !SignedIn(); });
    Feed(20);
    game.Restart();
    // Gives an automatic sign-in the time to happen, so that its absence means something.
    game.Wait(2);
    EXPECT_FALSE(SignedIn());
    // Twenty fed animals would have reached the goal, but they were counted after the sign-out.
    EXPECT_EQ(Progress(), "");
}

TEST_F(GameServiceTest, IsNotStartedWithoutPermission) {
    game.Service<Tessaly::SDKConsentManagementModule>().SetUserHasAllowedToTrack(
        Tessaly::SDKIdentifier::GooglePlayGamesSDK, false);
    game.TapText("No");  // It is asked whether to end the game.
    game.Tap("GooglePlayButton");
    // The tap must lead to nothing, so there is no state to wait for, only time to let pass.
    game.Wait(2);
    EXPECT_FALSE(SignedIn());
}

TEST_F(GameServiceTest, SaysWhenItDoesNotAnswer) {
    Application::Current().GetSettings().SetText("trial_games_problem", "closed");
    game.Tap("GooglePlayButton");
    game.Until("the problem", [this] { return game.ShowsTextWith("The game service does not answer"); });
    EXPECT_FALSE(SignedIn());
}

}  // namespace
}  // namespace Verantis::Pavilo
