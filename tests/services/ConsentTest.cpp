/*
 * Runs the consent popup in a whole game and checks which SDKs may track after each answer. The
 * fixture collects the log lines that begin with "[Analytics]", so a test sends a transaction and
 * then looks at what was logged to see whether it was reported. Answers are given through the
 * popup's buttons and read back from the consent module. Two smaller tests start the game in
 * French and compare language codes.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/IGameRestarter.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Settings.h"
#include "engine/device/Analytics.h"
#include "engine/device/Links.h"
#include "services/consent/SDKConsentManagementModule.h"
#include "services/languages/LanguageHelper.h"
#include "tests/Game.h"

namespace Tessaly {
namespace {

class ConsentTest : public testing::Test {
protected:
    ConsentTest() {
        log = Engine::Logged().Connect([this](auto, const std::string& text, const auto&) {
            if (text.starts_with("[Analytics]")) told.push_back(text);
        });
    }
    // The handler writes into `told`, which is destroyed before `game`, so it has to be cut off
    // before the members go.
    ~ConsentTest() override { log.Disconnect(); }

    void Answer(const std::string& button) {
        game.Tap("SDKAndroidDefaultPopup/" + button);
        // Later steps tap other parts of the screen, so the popup must be gone before a test goes
        // on.
        game.UntilGone("SDKAndroidDefaultPopup");
    }
    bool Allows(SDKIdentifier software) {
        return game.Service<SDKConsentManagementModule>().HasUserAllowedToTrack(software);
    }
    // The price is in millionths of the currency: 990000 is logged as 0.99 EUR.
    void TrackSomething() { game.Service<Engine::Analytics>().AddTransaction("coins", 990000, "EUR"); }

    Game game;
    Engine::Connection log;
    std::vector<std::string> told;
};

TEST_F(ConsentTest, NothingTracksWhoRefusesAndNobodyAsksAgain) {
    game.UntilShown("SDKAndroidDefaultPopup");
    game.Press(Engine::Key::Escape);  // Is no answer.
    game.Expect("TitleLabel", "Closing time?");
    game.Press(Engine::Key::Escape);
    Answer("Refuse");
    game.Start();
    TrackSomething();
    EXPECT_THAT(told, testing::IsEmpty());
    game.Service<Verantis::Core::IGameRestarter>().RestartGame();
    // Nobody answers the popup during this start, so the menu has to come up on the strength of
    // the stored refusal.
    game.Until("the next start", [this] { return game.Shows("MainMenu") && !game.Shows("LoadingScreen"); });
    EXPECT_FALSE(Allows(SDKIdentifier::StageAnalytics));
}

TEST(Consent, IsAskedForInTheLanguageOfTheDevice) {
    Game game({.Language = "French"});
    game.Expect("SDKAndroidDefaultPopup/Refuse", "Non, merci");
    game.Start();
    EXPECT_TRUE(game.ShowsText("Shop")) << "The game itself speaks English and German.";
}

TEST_F(ConsentTest, WhatWasAllowedEndsAtOnceWhenItIsWithdrawn) {
    Answer("Accept");
    game.Start();
    TrackSomething();
    EXPECT_THAT(told, testing::Contains("[Analytics] Sold coins for 0.99 EUR"));
    game.Tap("SettingsButton");
    game.Tap("ConsentSettings");
    Answer("Refuse");
    // Drops the sale logged while tracking was allowed; otherwise it would count against the
    // refusal.
    told.clear();
    TrackSomething();
    EXPECT_THAT(told, testing::IsEmpty());
    game.Expect("StandardNotification/TitleLabel", "Switched off");
    game.TapText("No");
    EXPECT_FALSE(Allows(SDKIdentifier::StageAds));
}

TEST_F(ConsentTest, EachMayBeAllowedByItselfAndWhatIsNewIsAskedFor) {
    game.UntilShown("SDKAndroidDefaultPopup");
    game.TapText("Choose one by one");
    EXPECT_TRUE(game.ShowsText("Advertising"));
    game.TapText("StageAds: shows films about other apps, and each film brings you a card part");
    // The failed link puts a notification over the popup. The choice made before it must still be
    // there when "Save" is tapped.
    Engine::LinkFailed()("https://example.org/privacy");
    game.UntilShown("StandardNotification");
    game.TapText("OK");
    game.TapText("Save");
    game.Start();
    EXPECT_TRUE(Allows(SDKIdentifier::StageAds));
    EXPECT_FALSE(Allows(SDKIdentifier::StageAnalytics));
    EXPECT_FALSE(Allows(SDKIdentifier::GoogleAdmob)) << "is not in use";
    // Without its stored answer StageAnalytics counts as new, so the popup comes back after the
    // restart.
    Engine::Application::Current().GetSettings().Remove("tessaly_zoo_StageAnalytics_allowed_to_track");
    game.Service<Verantis::Core::IGameRestarter>().RestartGame();
    Answer("Accept");
    game.Start();
    EXPECT_TRUE(Allows(SDKIdentifier::StageAnalytics));
}

TEST(LanguageHelper, KnowsTheCodesOfWebAddresses) {
    // Joins the codes of both helpers with a space: "Portuguese" is PT to the first and BR to the
    // second. An unknown language gives EN in both.
    const auto codes = [](const std::string& language) {
        return LanguageHelper::GetLanguageCode(language) + " " + TessalyLanguageHelper::GetLanguageCode(language);
    };
    EXPECT_EQ(codes("Portuguese"), "PT BR");
    EXPECT_EQ(codes("Greek"), "EL GR");
    EXPECT_EQ(codes("ChineseTraditional"), "ZH ZH");
    EXPECT_EQ(codes("Klingon"), "EN EN");
    EXPECT_EQ(LanguageHelper::GetDefaultCultureInfo("Greek"), "el-GR");
}

}  // namespace
}  // namespace Tessaly
