/*
 * Follows video films from the question to the reward in a game whose player has reached level 3.
 * The tests give consent, open the popup and watch, skip or spoil the film, then compare the films
 * left and the parts of the reward card with the numbers read before. Problems are set up through
 * settings of the trial films or a fault in the server. The last test looks at the sign above the
 * screen in the park.
 */
#include <gtest/gtest.h>

#include "backend/ILevel.h"
#include "devserver/calls/Level.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/ParkEntranceModule.h"
#include "services/IAdsManager.h"
#include "services/consent/SDKConsentManagementModule.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

class FilmsTest : public testing::Test {
protected:
    FilmsTest() {
        game.Start();
        game.Server.Visit([](DevServer::World& world) {
            for (const int64_t player : world.Players()) {
                DevServer::Object(world.GetPlayer(player).Change(), "level")["xp"] = DevServer::ExperienceOf(3);
            }
        });
        auto& levels = game.Service<IUserLevelProvider>();
        // The experience was changed on the server alone. The game has to ask for its level, and
        // the answer comes later, so the tests may begin only when level 3 has arrived.
        levels.RefreshLevel();
        game.Until("level 3", [&] { return levels.Level().Level == 3; });
    }
    IAdsManager& Films() { return game.Service<IAdsManager>(); }
    void Allow() {
        // Gives the consent directly, without the popups that the first test goes through.
        game.Service<Tessaly::SDKConsentManagementModule>().SetUserHasAllowedToTrack(Tessaly::SDKIdentifier::StageAds,
                                                                                     true);
    }
    void Watch() {
        // Leads to the film at once only if films were activated before; otherwise another popup
        // has to be confirmed.
        Films().OnShowVideoAdPopup();
        game.TapText("Watch a film");
    }

    Game game;
};

TEST_F(FilmsTest, BringAPartOfACardOnceTheyWereAllowedAndWatched) {
    Films().OnShowVideoAdPopup();
    game.TapText("To the settings");  // Nothing is allowed yet.
    // The colour tags belong to the text that is looked for, so they must be given along with the
    // words.
    game.TapText("[c0392b]StageAds: shows films about other apps, and each film brings you a card part[-]");
    game.TapText("Save");
    game.UntilGone("SDKAndroidDefaultPopup");

    // Read after the consent and before the film, so the differences below come from this one
    // film.
    const int left = Films().GetVideosLeft();
    const int parts = Films().GetRewardCard()->Count();
    Watch();
    // Asked for with the first film. The other tests write "Tessaly.VideoAdsActivated" beforehand
    // and do without this step.
    game.Tap("TessalyVideoAdHandler/Activate");
    game.UntilShown("TrialFilm");
    // Long enough for the film to run to its end, since a skipped one brings nothing.
    game.Wait(22);
    game.Expect("StandardNotification/TitleLabel", "Thank you!");
    EXPECT_TRUE(game.ShowsTextWith("You have " + std::to_string(parts + 1) + " of "));
    game.TapText("OK");
    // The notification already promises the new part, while the card and the history may follow
    // later.
    game.Until("the part", [&] { return Films().GetRewardCard()->Count() == parts + 1; });
    game.Until("the history", [&] { return Films().GetVideosLeft() == left - 1; });
}

TEST_F(FilmsTest, BeginAfterASimpleQuestionToo) {
    Allow();
    Engine::Application::Current().GetSettings().SetText("Tessaly.VideoAdsActivated", "true");
    Films().OnShowNewVideoAdPopup();
    game.Expect("VideoAdsConfirmPopup/YesButtonLabel", "Yes, please");
    game.Tap("VideoAdsConfirmPopup/Yes");
    // The player leaves for ten minutes before the film has appeared, and it must still be shown
    // afterwards.
    game.GoAway(600);  // While it loads.
    game.UntilShown("TrialFilm");
    game.Tap("TrialFilm/Skip");
}

TEST_F(FilmsTest, BringNothingWhenTheyAreSkippedOrFail) {
    Allow();
    Engine::Settings& settings = Engine::Application::Current().GetSettings();
    settings.SetText("Tessaly.VideoAdsActivated", "true");
    // One number for three failures in a row: a skipped film, one that jams and one that cannot be
    // had. It is compared once at the end, so a film counted in any of them would show.
    const int left = Films().GetVideosLeft();
    Watch();
    game.Tap("TrialFilm/Skip");
    game.UntilGone("TrialFilm");
    settings.SetText("trial_films_jam", "yes");
    Watch();
    game.Expect("StandardNotification/TitleLabel", "No film today");
    game.TapText("OK");
    game.UntilGone("StandardNotification");
    settings.SetText("trial_films_problem", "NoFill");
    Watch();
    // The notification carries the reason behind a bar, in the words of the setting.
    game.Until("the reason", [this] { return game.ShowsTextWith(" | NoFill"); });
    EXPECT_EQ(Films().GetVideosLeft(), left);
}

TEST_F(FilmsTest, SayWhenTheBackEndDoesNotTakeThem) {
    Allow();
    Engine::Application::Current().GetSettings().SetText("Tessaly.VideoAdsActivated", "true");
    const int left = Films().GetVideosLeft();
    // The film itself runs to its end; it is the report of it that the server turns down, so
    // neither thanks nor a used film may follow.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "videoAds.registerVideoView"});
    Watch();
    game.UntilShown("TrialFilm");
    game.Wait(22);
    game.Expect("StandardNotification/TitleLabel", "No film today");
    game.Until("the history", [&] { return Films().GetVideosLeft() == left; });
}

TEST_F(FilmsTest, TheScreenAsksWhoAllowsFilmsAsLongAsThereAreAny) {
    const auto hasSign = [this] {
        const auto entities = game.Service<IInstanceManager>().Own().EntityManager->GetEntities();
        // HasModule is asked first because other entities need not have pins. An entity counts
        // when it is a screen for films and at least one of its pins is visible.
        return std::ranges::any_of(entities, [](const GameEntityPointer& entity) {
            return entity->HasModule<VideoAdScreenModule>() && !entity->GetModule<PinModule>()->VisiblePins().empty();
        });
    };
    // There is no event to wait for when nothing should happen, so the sign is given some time to
    // appear by mistake.
    game.Wait(5);
    EXPECT_FALSE(hasSign()) << "Nothing is allowed yet.";
    Allow();
    game.Until("the sign", hasSign);
    game.Server.Visit([](DevServer::World& world) {
        DevServer::JsonList& seen = DevServer::List(LastPlayer(world), "films");
        // Ten films seen at the server's present time use up all that the player may watch; the
        // restart then loads this history.
        for (int film = 0; film < 10; ++film) seen.push_back({{"id", film}, {"seen", world.Now()}});
    });
    game.Restart();
    game.Wait(10);
    EXPECT_EQ(Films().GetVideosLeft(), 0);
    EXPECT_FALSE(hasSign());
}

}  // namespace
}  // namespace Verantis::Pavilo
