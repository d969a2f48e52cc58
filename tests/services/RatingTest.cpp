/*
 * Checks when the game asks for a rating and where the stars lead. The fixture announces level-ups
 * by message without earning them, and collects the links that are opened. AsksAt reports whether
 * the question came, Choose answers it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/UserMessages.h"
#include "engine/device/Links.h"
#include "engine/widgets/Button.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

class RatingTest : public testing::Test {
protected:
    RatingTest() {
        game.Start();
        links = LinkOpened().Connect([this](const std::string& address) { opened.push_back(address); });
    }
    // `opened` is destroyed before `game`, so the handler must not outlive this line.
    ~RatingTest() override { links.Disconnect(); }

    bool AsksAt(int level) {
        game.LetAnnounce();
        ILevel reached;
        reached.Level = level;
        game.Service<IMessageBus>().Publish(LevelUp(&player, level - 1, reached));
        const auto speaksUp = [this] { return game.ShowsText("Have a look") || game.Shows("RatingPopup"); };
        // Looks once a second and gives up after 30, so each expected "no" costs the full time.
        for (int second = 0; second < 30 && !speaksUp(); ++second) game.Wait(1);
        if (!speaksUp()) return false;
        // The announcement "Have a look" may come first; the popup has to be open before stars can
        // be chosen.
        game.UntilPopup("RatingPopup");
        return true;
    }
    void Choose(int stars) {
        game.Get<Engine::Button>("RatingPopup/Star" + std::to_string(stars)).Clicked();
        game.Tap("RatingPopup/Button");
        game.UntilShown("BannerNotification");  // Thanks.
    }

    Game game;
    Engine::Object player;
    Connection links;
    std::vector<std::string> opened;
};

TEST_F(RatingTest, AsksWithEverySecondLevelUntilTheStoreHasHeardIt) {
    // Level 8 is too early and 11 is odd. The question comes at 10 and 12.
    EXPECT_FALSE(AsksAt(8));
    EXPECT_FALSE(AsksAt(11));
    ASSERT_TRUE(AsksAt(10));
    // Without a star there is nothing to send yet.
    EXPECT_FALSE(game.Get<Engine::Button>("RatingPopup/Button").Usable());
    Choose(3);
    ASSERT_TRUE(AsksAt(12));
    Choose(5);
    // Three stars lead to the feedback page and five to the store, after which level 14 brings no
    // question.
    EXPECT_THAT(opened, testing::ElementsAre("https://example.org/feedback", "https://example.org/store"));
    EXPECT_FALSE(AsksAt(14));
}

TEST_F(RatingTest, AsksNobodyWhoWantsToHearNoMoreOfIt) {
    ASSERT_TRUE(AsksAt(10));
    game.Tap("RatingPopup/Later");
    game.UntilGone("RatingPopup");
    // "Later" alone only puts the question off; with the toggle set it ends it for good.
    ASSERT_TRUE(AsksAt(12));
    game.Tap("RatingPopup/Toggle");
    game.Tap("RatingPopup/Later");
    game.UntilGone("RatingPopup");
    EXPECT_FALSE(AsksAt(14));
}

}  // namespace
}  // namespace Verantis::Pavilo
