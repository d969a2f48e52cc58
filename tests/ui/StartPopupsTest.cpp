/*
 * Plays the start of a whole game against the test server and stops at the popups that can come
 * before the park: the question about the download, the way to the support during a long login,
 * and the notice for outdated clients. Links are caught by a listener, which keeps the address in
 * a string.
 */
#include <gtest/gtest.h>

#include "core/ILocalization.h"
#include "engine/base/Contains.h"
#include "engine/device/Links.h"
#include "tests/Game.h"

namespace {

// The popups on the way into the game. The back key never leaves the player in front of nothing.
TEST(StartPopups, TheDownloadQuestionStaysUntilItIsAnswered) {
    Game game;
    game.Tap("SDKAndroidDefaultPopup/Refuse");
    game.Expect("ConfirmAssetDownloadNotification/TitleLabel", "Your zoo is waiting");
    // The first press brings the question about leaving, the second takes it away again, and the
    // download question has to come back by itself.
    game.Press(Engine::Key::Escape);
    game.Expect("TitleLabel", "Closing time?");
    game.Press(Engine::Key::Escape);
    game.UntilShown("ConfirmAssetDownloadNotification");
    game.Tap("Download");
    game.UntilGone("ConfirmAssetDownloadNotification");
    game.Expect("UserId", "Player no. 1000");
}

TEST(StartPopups, WhoeverWaitsInVainReachesTheSupport) {
    Game game;
    std::string opened;
    const Engine::Object listener;
    Engine::LinkOpened().Connect(&listener, [&](const std::string& address) { opened = address; });
    EXPECT_FALSE(game.Shows("SupportLink")) << "before the texts are there nobody knows its address";
    // Holds back the answer to the login for 20 seconds, which leaves time to reach the support
    // link.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "user.loginAction", .Seconds = 20});
    game.Until("the login", [&] {
        // Confirming is part of the condition, so it is repeated until the server has received the
        // login call.
        game.ConfirmDownload();
        return Engine::Contains(game.Server.Received(), "user.loginAction");
    });
    game.Tap("SupportLink/Button");
    game.Tap("StandardNotification/PopupButton");
    EXPECT_EQ(opened, game.Service<Verantis::Core::ILocalization>().GetString("url_support"));
    // After the delay the game must still start as usual.
    game.Start();
}

TEST(StartPopups, AnOldClientIsSentToTheStore) {
    Game game;
    std::string opened;
    const Engine::Object listener;
    Engine::LinkOpened().Connect(&listener, [&](const std::string& address) { opened = address; });
    Engine::Application::Current().Device.Version = "0.0.1";
    game.UntilShown("InvalidGameVersionNotification");
    game.Tap("ButtonContainer/PopupButton");
    EXPECT_EQ(opened, "https://example.org/store");
    // A visit to the store does not let the old client in: the notice stays.
    EXPECT_TRUE(game.Shows("InvalidGameVersionNotification"));
}

}  // namespace
