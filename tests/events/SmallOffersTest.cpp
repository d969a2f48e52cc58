/*
 * Plays the small offers of the shop through the real client and a development server: a daily
 * bargain, a chest of coins and a package for the first diamonds. StartAtLevel must come first,
 * since it prepares the player on the server and then starts the game. After that the tests tap
 * and type like a player, while faults and jumps of the server's clock make client and server
 * disagree. Balances and card counts, read from the client's services, tell whether a purchase
 * went through exactly as promised.
 */
#include <gmock/gmock.h>

#include "backend/ILevel.h"
#include "cards/ICardManager.h"
#include "core/StringUtils.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "engine/app/Application.h"
#include "engine/data/DateTime.h"
#include "engine/data/Settings.h"
#include "events/bargain/BargainManager.h"
#include "events/bargain/BargainService.h"
#include "events/bonus/FirstPremium.h"
#include "store/IPaymentManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"

using namespace Verantis::Pavilo;

namespace {

class SmallOffersTest : public testing::Test {
protected:
    // The player has been here before, and has heard all news.
    void StartAtLevel(int64_t level) {
        // Everything up to game.Start() happens without the client, so its first loading already
        // finds the level, the money and the news as they are set here.
        Caller player(game.Server.Address());
        player.LogIn("test-device");
        ChangePlayer(game.Server, [&](DevServer::JsonObject& state) {
            DevServer::Object(state, "level")["xp"] = DevServer::ExperienceOf(level);
            // Tests count on these sums: 20,000 coins become 21,200 with the chest and 30,000 with
            // the package.
            DevServer::Object(state, "balance") = {{"balance", 20'000}, {"balance_premium", 1000}};
        });
        SetDate(game.Server, "2027-03-02T09:00:00");
        player.Call("user", "getStartData");
        const DevServer::Json all = player.Call("user", "getNotifications");
        for (const auto& news : all.as_array()) {
            player.Call("user", "setNotificationFetched", {news.at("id"), DevServer::JsonObject()});
        }
        const int64_t contest = DevServer::Whole(player.Call("voting", "getNextRestart"));
        // The settings key ends with the id of the last player and its value is the contest's next
        // restart, so this has to follow the login and precede the start.
        std::string announced = "Tamb_Voting_last_teaser_";
        game.Server.Visit([&](DevServer::World& world) { announced += std::to_string(world.Players().back()); });
        Engine::Application::Current().GetSettings().SetText(announced, std::to_string(contest));
        game.Start();
    }
    // A copy, so a balance kept in a variable stays as it was. Bargain() below returns a reference
    // instead and needs a bargain to be there.
    Balance Money() { return game.Service<IBalanceProvider>().GetBalance(); }
    const VOBargain& Bargain() { return game.Service<BargainManager>().GetBargain().value(); }

    Game game;
};

TEST_F(SmallOffersTest, ABargainCostsWhatItSaysAndTellsOfItselfOnce) {
    StartAtLevel(10);
    // Nothing may show after 60 seconds, and the popup is awaited only after 120, so the pause
    // before it lies beyond the first minute.
    game.Wait(60);
    EXPECT_FALSE(game.Shows("BargainNotification")) << "the player has just come";
    game.Wait(60);
    game.UntilPopup("BargainNotification");
    const CardPointer card = game.Service<ICardManager>().GetCard(Bargain().CardId);
    const Balance before = Money();
    const int cards = card->Count();
    game.TapText("Buy");
    game.Type("BuyCardNotification/AmountInput", "7");
    const int64_t price = Bargain().PriceOf(*card, 7).Price;
    game.Expect("BuyCardNotification/PriceLabel", Verantis::Core::StringUtils::FormatNumber(price));
    auto till = std::make_shared<int>();  // It has been emptied, but the back end doesn't know.
    // The 50 coins count as unbooked while the token lives. The purchase is held back until
    // till.reset(), and only then do the cards arrive.
    game.Service<IBalanceProvider>().AddUnbooked(50, till);
    game.TapText("Buy");
    game.Wait(1);
    EXPECT_EQ(card->Count(), cards) << "the player may spend the coins of the till";
    till.reset();
    // An amount is a number of stacks: seven stacks of 3 would add 21 cards.
    game.Until("the cards", [&] { return card->Count() == cards + 7 * card->StackSize; });
    EXPECT_EQ(Money().Get(card->Price.Kind), before.Get(card->Price.Kind) - price);

    game.Restart();
    // Waiting for the button first makes sure that the bargain is loaded; otherwise the missing
    // popup would prove nothing.
    game.Until("the button", [&] { return game.Find("BargainButton")->Active(); });
    game.Wait(5);
    EXPECT_FALSE(game.Shows("BargainNotification"));

    const CardPointer sold = game.Service<ICardManager>().GetCard(Bargain().CardId);
    game.TapText("Shop");
    game.UntilShown("ShopWindow");
    game.Type("SearchField", sold->Translation());
    const std::string today = Verantis::Core::StringUtils::FormatNumber(Bargain().PriceOf(*sold, 1).Price);
    EXPECT_TRUE(game.ShowsText(today));
    // Discount is the share that is still to be paid: 0.75 gives 100 - 75 = 25, shown with a
    // minus.
    const std::string less =
        Verantis::Core::StringUtils::FormatPercent(static_cast<float>(100 - 100 * Bargain().Discount));
    EXPECT_TRUE(game.ShowsText("-" + less)) << less;
    game.Tap("ButtonBuy");
    EXPECT_TRUE(game.ShowsTextWith("Bargain of the day!"));
    game.Expect("BuyCardNotification/PriceLabel", today);
}

TEST_F(SmallOffersTest, WhatChangesBehindThePopupIsNotBought) {
    StartAtLevel(10);
    game.Wait(121);
    game.UntilPopup("BargainNotification");
    game.TapText("Buy");
    game.UntilShown("BuyCardNotification");
    Balance before = Money();
    // This must be a copy, because a reference would change along with the bargain and IsSame
    // could not tell the two apart.
    const VOBargain seen = Bargain();
    game.Server.AdvanceTime(Engine::SecondsOfDay);
    // Makes the client learn of the new bargain while the dialog for the old one is still open.
    game.Service<BargainService>().getCurrentBargain();
    game.Until("another bargain", [&] { return !Bargain().IsSame(seen); });
    game.TapText("Buy");
    game.Until("the excuse", [&] { return game.ShowsText("Too late"); });
    EXPECT_GE(Money().Default, before.Default) << "or more: a trophy for visitors";
    EXPECT_EQ(Money().Premium, before.Premium);
    game.TapText("OK");
    game.Wait(1);
    EXPECT_FALSE(game.Shows("BargainNotification")) << "it doesn't speak up every day";
    game.Service<BargainManager>().OpenPopup();
    game.UntilPopup("BargainNotification");

    // The client hasn't heard yet that this one is over, too.
    before = Money();  // With the trophy that the day's visitors have brought.
    // This time nobody asks for the current bargain, so the client still believes in the old one
    // and the purchase has to be refused by the back end.
    game.Server.AdvanceTime(Engine::SecondsOfDay);
    game.TapText("Buy");
    game.UntilShown("BuyCardNotification");
    game.TapText("Buy");
    game.Until("the refusal", [&] { return game.ShowsTextWith("This bargain is over."); });
    EXPECT_EQ(Money().Default, before.Default);
    EXPECT_EQ(Money().Premium, before.Premium);
}

TEST_F(SmallOffersTest, AChestOfCoinsCanBeBoughtWhileItIsThere) {
    using enum DevServer::FaultKind;  // The prices come late.
    // Twice, because the caller in StartAtLevel asks for the start data once before the client
    // does.
    game.Server.AddFault(
        {.Kind = Change, .Call = "user.getStartData", .Times = 2, .Message = R"({"Payment_getBuyOptions": 0})"});
    game.Server.AddFault({.Kind = Refuse, .Call = "Payment.getBuyOptions"});
    StartAtLevel(5);
    game.Until("the prices", [&] { return game.Service<IPaymentManager>().HasBuyOption("buy_coin_chest"); });
    game.Service<IBalanceProvider>().RefreshBalance();
    game.UntilShown("CoinChestButton");
    EXPECT_THAT(game.Read("CoinChestButton/TimerLabel"), testing::StartsWith("gone in "));
    // With an empty answer to the purchase, the reward window and the coins still have to appear.
    game.Server.AddFault({.Kind = Change, .Call = "CoinChest.buyCoinChest", .Message = "null"});  // Says nothing more.
    game.Tap("CoinChest");
    game.Tap("CoinChestNotification/BuyPriceAmount");
    game.UntilShown("CoinChestRewardNotification");
    game.TapText("OK");
    game.Until("the coins", [&] { return Money().Default == 21'200; });
    game.UntilGone("CoinChestButton");

    game.Server.AdvanceTime(Engine::SecondsOfDay);
    game.Service<IBalanceProvider>().RefreshBalance();
    game.UntilShown("CoinChestButton");
    game.Tap("CoinChest");
    game.UntilShown("CoinChestNotification");
    // The client isn't refreshed after this half day, so its window still offers a chest that the
    // server has taken away. The delay below keeps the sign of the running purchase up long enough
    // to be seen.
    game.Server.AdvanceTime(Engine::SecondsOfDay / 2);
    game.Server.AddFault({.Kind = Delay, .Call = "CoinChest.buyCoinChest", .Seconds = 3});
    game.Tap("CoinChestNotification/BuyPriceAmount");
    game.UntilShown("PurchaseSign/Sign");
    game.Until("the excuse", [&] { return game.ShowsText("The chest is gone"); });
    EXPECT_EQ(Money().Default, 21'200);
}

TEST_F(SmallOffersTest, TheFirstDiamondsBringAPackage) {
    StartAtLevel(2);
    EXPECT_FALSE(game.Find("FirstPremiumWidget")->Active()) << "the player is new";
    // The package must be hidden at level 2 and shown at level 7, once the client has asked for
    // its level again.
    SetExperience(game.Server, DevServer::ExperienceOf(7));
    game.Service<Verantis::Core::IUserLevelProvider>().RefreshLevel();
    game.Until("the package", [&] { return game.Find("StartPackage")->Active(); });
    const CardPointer kangaroo = game.Service<ICardManager>().GetCard(113);
    const int before = kangaroo->Count();
    game.Find("FirstPremiumWidget")
        ->Get<FirstPremiumWidget>()
        ->Invoke("OnClickStarterGift", {*game.Find("Rabbit"), ""});
    game.UntilPopup("BonusActionNotification");
    game.Expect("BonusActionNotification/Coins", "10,000");
    game.TapText("To the diamonds");
    game.UntilShown("PaymentGUI");
    game.Drag("Packages", {600, 0});
    game.TapText("$4.99");
    game.TapText("Pay");
    game.Until("the thanks", [&] { return game.ShowsText("Thank you!"); });
    EXPECT_TRUE(game.ShowsTextWith("10,000 coins"));
    EXPECT_TRUE(game.ShowsTextWith("2x "));
    game.TapText("OK");
    // The widget has to go at once, before the coins and the card that are awaited next.
    EXPECT_FALSE(game.Find("FirstPremiumWidget")->Active());
    game.Until("the package", [&] { return kangaroo->Count() == before + 1 && Money().Default == 30'000; });
    game.Wait(70);  // The client may have asked once more.
    EXPECT_FALSE(game.Find("FirstPremiumWidget")->Active());
}

}  // namespace
