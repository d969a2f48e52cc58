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
    ~RatingTest() override { links.Disconnect(); }

    bool AsksAt(int level) {
        ILevel reached;
        reached.Level = level;
        game.Service<IMessageBus>().Publish(LevelUp(&player, level - 1, reached));
        game.Wait(7);
        return game.Shows("RatingPopup");
    }
    void Choose(int stars) {
        game.Get<Engine::Button>("RatingPopup/Star" + std::to_string(stars)).Clicked();
        game.Tap("RatingPopup/Button");
        game.UntilGone("RatingPopup");
    }

    Game game;
    Engine::Object player;
    Connection links;
    std::vector<std::string> opened;
};

TEST_F(RatingTest, AsksWithEverySecondLevelUntilTheStoreHasHeardIt) {
    EXPECT_FALSE(AsksAt(4));
    EXPECT_FALSE(AsksAt(7));
    ASSERT_TRUE(AsksAt(6));
    EXPECT_FALSE(game.Get<Engine::Button>("RatingPopup/Button").Usable());
    Choose(3);
    ASSERT_TRUE(AsksAt(8));
    Choose(5);
    EXPECT_THAT(opened, testing::ElementsAre("https://example.org/feedback", "https://example.org/store"));
    EXPECT_FALSE(AsksAt(10));
}

TEST_F(RatingTest, AsksNobodyWhoWantsToHearNoMoreOfIt) {
    ASSERT_TRUE(AsksAt(6));
    game.Tap("RatingPopup/Later");
    game.UntilGone("RatingPopup");
    ASSERT_TRUE(AsksAt(8));
    game.Tap("RatingPopup/Toggle");
    game.Tap("RatingPopup/Later");
    game.UntilGone("RatingPopup");
    EXPECT_FALSE(AsksAt(10));
}

}  // namespace
}  // namespace Verantis::Pavilo
