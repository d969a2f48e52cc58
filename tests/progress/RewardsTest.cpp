/*
 * Checks how rewards are read from JSON and from short lists, how they are handed out, and how
 * levels announce them. Reading needs no game. The other tests start one, change the player or add
 * a notification on the server and then make the client ask for it. Several of them turn on when a
 * window may appear: not while a card is held, and not over a bank window in which nothing has
 * been done.
 */
#include "progress/RewardRecords.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "backend/Balance.h"
#include "backend/ILevel.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "park/model/IInstanceManager.h"
#include "progress/IRewardManager.h"
#include "progress/LevelUpViews.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

TEST(Rewards, AreReadInAllTheirForms) {
    const auto rewards = ReadRewards(Json::Parse(R"([
        {"type": "money", "value": "500"},
        {"type": "card", "value": "812", "amount": "3"},
        {"type": "randomcard", "value": {"id": 812, "name": "ferris_wheel", "type": "landmark"}},
        {"type": "giftcard", "value": [4, 5]},
        {"type": "booster", "value": "gold"},
        {"type": "planet", "value": "1"},
        {"type": "usertask", "value": []}])"));
    // Seven entries go in and "planet" is dropped, so the seventh moves up to index 5. Its empty
    // list is read as a reward without a task and doesn't make the entry invalid.
    ASSERT_EQ(rewards.size(), 6U) << "What nobody knows is left out.";
    EXPECT_EQ(rewards[0].Value, 500);
    EXPECT_EQ(rewards[1].Amount, 3);
    EXPECT_EQ(rewards[2].Card->Id, 812);
    EXPECT_EQ(rewards[3].Gifts.size(), 2U);
    EXPECT_EQ(rewards[4].Text, "gold");
    EXPECT_FALSE(rewards[5].UserTask);

    // Of the five pieces the empty one and "nonsense" are dropped. "booster" has no value but
    // still counts, which puts the card at index 2.
    const auto list = VOReward::ParseList("money:500;booster;card:812;;nonsense:1");
    ASSERT_EQ(list.size(), 3U);
    EXPECT_EQ(list[2].Type, RewardType::Card);
    EXPECT_EQ(list[2].Value, 812);
}

TEST(Rewards, ArriveWhereTheyBelong) {
    Game game;
    game.Start();
    const CardPointer lion = game.Service<ICardManager>().GetCardByName("lion");
    const int before = lion->Count();
    const int till = game.Service<IInstanceManager>().Own().Park->ParkData().Money;
    // None of the rewards below is plain money, so 7777 can reach the client only if granting
    // makes it ask for the balance again.
    ChangePlayer(game.Server,
                 [](DevServer::JsonObject& player) { DevServer::Object(player, "balance")["balance"] = 7777; });
    // The unknown card and the task without content stand before the stored money on purpose:
    // neither may stop what comes after it. Cards and stored money are there at once, while the
    // balance needs an answer from the server.
    game.Service<IRewardManager>().GrantRewards(
        {{.Type = RewardType::Card, .Value = lion->Id, .Amount = 2},
         {.Type = RewardType::Card, .Value = 999999},  // That isn't in the catalogue.
         {.Type = RewardType::UserTask},
         {.Type = RewardType::StoredMoney, .Value = 300}});
    EXPECT_EQ(lion->Count(), before + 2);
    EXPECT_EQ(game.Service<IInstanceManager>().Own().Park->ParkData().Money, till + 300);
    game.Until("the new balance", [&] { return game.Service<IBalanceProvider>().GetBalance().Default == 7777; });
}

TEST(Rewards, OfTheNextLevelAreToldOrWhyNot) {
    Game game;
    game.Start();
    // The fault is used up by the first tap. The second one has to ask again and not repeat the
    // failure from memory.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "user.getLevelUnlockRewards"});
    game.Tap("CurrentLevel");
    game.Until("the reason", [&] { return game.ShowsText("The server misbehaves on command."); });
    game.TapText("OK");
    game.Tap("CurrentLevel");
    game.Until("the rewards", [&] { return game.ShowsText("The next level"); });
}

TEST(Rewards, OfTheNextLevelLeaveOutWhatIsUnlockedAlready) {
    Game game;
    game.Start();
    auto& cards = game.Service<ICardManager>();
    const int next = game.Service<IUserLevelProvider>().Level().Level + 1;
    const auto isNext = [next](const CardPointer& card) { return card->InShop && card->Price.MinLevel == next; };
    // The catalogue must hold a shop card for exactly the next level, because the search result is
    // used unchecked. Only the id is kept, since the card objects may be others after the refresh.
    const int id = (*std::ranges::find_if(cards.GetCards(), isNext))->Id;
    const auto isListed = [&](const auto* tile) { return tile->Card() && tile->Card()->Id == id; };
    const auto listsIt = [&] {
        const auto* popup = game.Find("LevelUpPreviewNotification");
        return popup && std::ranges::any_of(popup->GetAllBelow<LevelUpCardViewModel>(), isListed);
    };
    game.Tap("CurrentLevel");
    game.Until("the card", listsIt);
    game.TapText("Close");
    game.UntilGone("LevelUpPreviewNotification");
    ChangePlayer(game.Server, [id](DevServer::JsonObject& player) {
        DevServer::List(DevServer::Object(player, "cards"), "unlocked").push_back(id);
    });
    cards.RefreshCards();  // As presents do, and events: there is another catalogue now.
    game.Until("the unlocked card", [&] { return cards.GetCard(id)->ManuallyUnlocked; });
    game.Tap("CurrentLevel");
    // Without this wait the check below would pass for the wrong reason, as listsIt is also false
    // when there is no window.
    game.UntilShown("LevelUpPreviewNotification");
    EXPECT_FALSE(listsIt());
}

TEST(Rewards, OfLevelsReachedAtOnceAreToldTogether) {
    Game game;
    game.Start();
    game.Server.Visit([](DevServer::World& world) {
        // Two notifications wait at once, with 200 coins for level 2 and 300 for level 3. The one
        // window has to name the higher level and the sum, 500.
        for (const int level : {2, 3}) {
            Notify(world, world.Players().back(), DevServer::NotificationType::LevelUp,
                   DevServer::JsonObject{{"new_level", level}, {"money_granted", 100 * level}});
        }
    });
    // With a card in hand the window must not come up; the player is asked to place it first.
    // Cancelling empties the hand and lets the window through.
    UseCard(game.Find("MainMenu"), game.Service<ICardManager>().GetCardByName("ground_path_sand"), false);
    game.Service<Core::IBackendNotificationManager>().RefreshNotifications();
    game.Until("a word", [&] { return game.ShowsTextWith("Place what you are holding"); });
    game.Tap("CancelButton");
    game.Wait(1.2);
    EXPECT_TRUE(game.Shows("LevelUpNotification")) << "The word has become untrue.";
    game.Expect("LevelUpNotification/NextLevel", "Level 3");
    EXPECT_TRUE(game.ShowsText("500"));
    game.Tap("LevelUpNotification/PopupButton");
    // A notification that was read must not come back with the next start.
    game.Restart();
    game.Wait(15);
    EXPECT_FALSE(game.Shows("LevelUpNotification"));
}

// As when the staff has earned it.
TEST(Rewards, OfALevelThatComesByItselfWaitUntilTheWindowIsClosed) {
    Game game;
    game.Start();
    game.Tap("Balance/Button");
    game.Wait(5);
    game.Tap("IncreaseButton");
    // The level arrives just after a tap, so the two calls below differ in the button tapped and
    // in nothing else that matters.
    const auto tapAndReach = [&](const char* button, int level) {
        game.Tap(button);
        TellPlayer(game.Server, DevServer::NotificationType::LevelUp, {{"new_level", level}});
        game.Service<Core::IBackendNotificationManager>().RefreshNotifications();
        game.Wait(4);
    };
    // An exchange is a deed, so its level is told even over the open bank window.
    tapAndReach("ExchangeButton", 2);
    game.Tap("LevelUpNotification/PopupButton");
    game.Wait(3);  // That was a deed, too.
    // Changing the amount is no deed, so level 3 stays back until the bank window is closed.
    tapAndReach("IncreaseButton", 3);
    EXPECT_FALSE(game.Shows("LevelUpNotification"));
    game.Tap("BankWindow/CloseButton");
    game.UntilShown("LevelUpNotification");
}

}  // namespace
}  // namespace Verantis::Pavilo
