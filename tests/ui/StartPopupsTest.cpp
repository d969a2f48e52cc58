#include <gtest/gtest.h>

#include "engine/device/Links.h"
#include "tests/Game.h"

namespace {

// The popups on the way into the game. The back key never leaves the player in front of nothing.
TEST(StartPopups, TheDownloadQuestionStaysUntilItIsAnswered) {
    Game game;
    game.Tap("SDKAndroidDefaultPopup/Refuse");
    game.UntilShown("ConfirmAssetDownloadNotification");
    game.Press(Engine::Key::Escape);
    game.Expect("TitleLabel", "Closing time?");
    game.Press(Engine::Key::Escape);
    game.UntilShown("ConfirmAssetDownloadNotification");
    game.Tap("Download");
    game.UntilGone("ConfirmAssetDownloadNotification");
    game.Expect("UserId", "Player 1000");
}

TEST(StartPopups, AnOldClientIsSentToTheStore) {
    Game game;
    std::string opened;
    const auto link = Engine::LinkOpened().Connect([&](const std::string& address) { opened = address; });
    Engine::Application::Current().Device.Version = "0.0.1";
    game.UntilShown("InvalidGameVersionNotification");
    game.Tap("ButtonContainer/PopupButton");
    EXPECT_EQ(opened, "https://example.org/store");
    EXPECT_TRUE(game.Shows("InvalidGameVersionNotification"));
    Engine::Connection(link).Disconnect();
}

}  // namespace
