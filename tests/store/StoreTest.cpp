/*
 * Plays through purchases in a running game, from the tap on the balance to the credited amount
 * and the popup that reports it. Buy opens the store, picks a price and chooses how the payment
 * ends; Confirm then waits for the resulting popup and closes it. Faults on the game's server make
 * answers late, refused or absent, and the tests wait for what the screen shows in the end. The
 * crediting test runs several games over the same two folders, so that each run finds what the
 * last one left behind.
 */
#include <gmock/gmock.h>

#include "cards/ICardManager.h"
#include "core/IGameRestarter.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Slider.h"
#include "store/PaymentGUI.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/TemporaryFolder.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;

namespace {

// The faults and the checks of Received share this text, so that both speak of the same requests.
constexpr const char* PaymentServer = "pay/central_payment/mobile/";

// Pays a package and ends the payment in one of the ways that the trial store offers.
void Buy(Game& game, const std::string& price, const std::string& end) {
    game.Tap("PremiumBalance/Button");
    game.UntilShown("PaymentGUI");
    game.TapText(price);
    game.UntilGone("PaymentGUI");
    // An empty end closes the dialog by its close button; any other end is itself the text to tap.
    end.empty() ? game.Tap("StandardNotification/CloseButton") : game.TapText(end);
}
// Waits until the title has gone as well, so that the next tap does not meet the old popup.
void Confirm(Game& game, const std::string& title) {
    game.Until(title, [&] { return game.ShowsText(title); });
    game.TapText("OK");
    game.Until("the end of it", [&] { return !game.ShowsText(title); });
}

TEST(StoreTest, SellsNothingToAQuickRowOfTaps) {
    Game game;
    game.Start();
    game.Tap("PremiumBalance/Button");
    game.UntilShown("Item/Price");
    const Engine::Vector3 price = game.Find("Item/Price")->Position();
    // Worked out once, before the first tap: all five taps strike the same point, whatever lies
    // there by then.
    const Engine::Vector2 place = Engine::Application::Current().GetInterface().GetCamera().WorldToScreen(price);
    for (int tap = 0; tap < 5; ++tap) {
        game.TapAt(place);
        game.Wait(0.3);
    }
    EXPECT_TRUE(game.Shows("PaymentGUI"));
}

TEST(StoreTest, ExplainsWhatBecomesOfAPayment) {
    Game game;
    game.Start();
    game.Tap("PremiumBalance/Button");
    game.UntilShown("Item/Price");
    EXPECT_TRUE(game.ShowsText("$49.99"));
    EXPECT_TRUE(game.Shows("Action")) << "the offer for the first purchase";
    EXPECT_LT(Engine::Need(game.Find("Packages")->GetBelow<Engine::ScrollBar>()).Part(), 1)
        << "there are more packages";
    // Set up directly, without a payment, to try both ways out of the popup: its button and
    // Escape. Escape must close the popup alone and leave the store below it open.
    PaymentInfoGUI::Instance()->Setup("A message of the store", "Fine");
    game.TapText("Fine");
    EXPECT_FALSE(game.ShowsText("A message of the store"));
    PaymentInfoGUI::Instance()->Setup("Another one", "Fine");
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(game.ShowsText("Another one"));
    EXPECT_TRUE(game.Shows("PaymentGUI"));
    game.Tap("CloseButton");
    game.UntilGone("PaymentGUI");

    Buy(game, "$4.99", "");
    Confirm(game, "Nothing bought");
    Buy(game, "$4.99", "Card declined");
    Confirm(game, "The payment did not work");
    Buy(game, "$4.99", "Pay later");
    Confirm(game, "Your payment is on its way");
    // The closed, the declined and the postponed payment have left the balance at 50. When the
    // postponed one goes through, it becomes 625, a gain of 575.
    EXPECT_EQ(game.Read("PremiumBalance/Value"), "50");
    game.Wait(60);
    Confirm(game, "Thank you!");
    game.Expect("PremiumBalance/Value", "625");
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "user.getNotifications", .Seconds = 3});
    game.TapText("Shop");  // It stays open meanwhile.
    game.UntilShown("ShopWindow");
    Buy(game, "$4.99", "Pay");
    game.UntilShown("BannerNotification");
    EXPECT_TRUE(game.ShowsText("Your diamonds are here!")) << "at once";
    Confirm(game, "Thank you!");
    EXPECT_FALSE(game.Shows("Action")) << "it was the first purchase";
}

// Who leaves the game open over night finds another offer, or none, and the sign says so at midnight.
TEST(StoreTest, OffersOnlyWhatTheNextPurchaseBrings) {
    // Only the pointer to the name is kept, so the text must outlive the returned function, as the
    // literals below do.
    const auto offer = [](const char* name) {
        return [name](DevServer::JsonObject& player) {
            DevServer::Object(player, "payments")["event"] = name;
            DevServer::Object(player, "account")["hasPaidPremium"] = true;
        };
    };
    Game game;
    game.Start();
    ChangePlayer(game.Server, offer("coinsOnTop"));
    // One minute before midnight. The restart makes the client load this state, and the day then
    // changes while the game is running.
    SetDate(game.Server, "2027-03-01T23:59:00");
    game.Restart();
    game.Tap("BankButtonAction");
    game.Until("the offer", [&] { return game.ShowsText("+50"); });
    game.Tap("CloseButton");
    game.UntilGone("PaymentGUI");
    // Changes the server's record without a restart: the sign has to follow by itself.
    ChangePlayer(game.Server, offer("none"));
    game.UntilShown("BankButtonDefault");
    game.ClosePopup();  // The news of the night.
    game.Tap("BankButtonDefault");
    game.UntilShown("PaymentGUI");
    // Gives the store time to fill, since a missing "+50" proves nothing before that.
    game.Wait(1);
    EXPECT_FALSE(game.ShowsText("+50"));
}

TEST(StoreTest, CreditsAPaymentOnceWhateverEndsInBetween) {
    TemporaryFolder device, backEnd;
    // Both folders are declared before the games and outlive them, so a payment left open in one
    // run is found by the next.
    const Game::Options options{.Data = device.Path, .State = backEnd.Path};
    const auto untilAsked = [](Game& game) {
        game.Until("the payment server",
                   [&] { return testing::Value(game.Server.Received(), testing::Contains(PaymentServer)); });
    };
    {
        Game game(options);
        game.Start();
        // Set before Buy, so that the first request already meets it. With Times at -1 repeated
        // requests do not use it up.
        game.Server.AddFault({.Kind = FaultKind::Lose, .Call = PaymentServer, .Times = -1});
        Buy(game, "$9.99", "Pay");
        untilAsked(game);
    }
    {
        Game game(options);
        // This time the fault precedes Start, because the open payment is sent again without any
        // tap.
        game.Server.AddFault({.Kind = FaultKind::Status, .Call = PaymentServer, .Times = -1, .Code = 503});
        game.Start();
        untilAsked(game);
        game.Service<Verantis::Core::IGameRestarter>().RestartGame();
        game.Server.ClearFaults();
        game.Start();
        const Engine::Settings& settings = Engine::Application::Current().GetSettings();
        // An empty list means that no payment is left to confirm.
        game.Until("the confirmation", [&] { return settings.Text("TrialStore_payments") == "[]"; });
        game.Expect("PremiumBalance/Value", "1,250");
    }
    Game game(options);
    game.Start();
    // Time enough for a request to show up, if one were still open. The balance must not grow by a
    // second credit either.
    game.Wait(20);
    EXPECT_THAT(game.Server.Received(), testing::Not(testing::Contains(PaymentServer)));
    game.Expect("PremiumBalance/Value", "1,250");
}

TEST(StoreTest, LetsThePlayerChooseTheCardsOfAPackage) {
    Game game;
    game.Start();
    // Refused twice, so that the store is still closed at the first tap and opens at the second.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.getPaymentConfig", .Times = 2});
    game.Restart();
    game.Tap("PremiumBalance/Button");
    Confirm(game, "The store is closed");
    game.Tap("PremiumBalance/Button");
    game.UntilShown("Item/Price");
    game.Drag("Packages", {-800, 0});
    game.TapText("$19.99");
    game.UntilGone("PaymentGUI");
    game.TapText("Pay");
    game.UntilShown("PaymentSelectionNotification");
    // The choice is still open, and it has to come back after a restart.
    game.Restart();
    game.UntilShown("PaymentSelectionNotification");
    EXPECT_TRUE(game.ShowsTextWith("And these cards: 1x Kangaroo")) << "of the first purchase";
    game.Tap("OkayButton");
    game.Wait(1);
    ASSERT_TRUE(game.Shows("PaymentSelectionNotification")) << "something must be chosen";
    const auto fox = game.Service<ICardManager>().GetCardByNameAndType("fox", CardType::Animal);
    const int before = fox->Count();
    game.UntilShown("WholePackage");
    game.TapText("2x Red fox");
    game.Tap("OkayButton");
    game.UntilGone("PaymentSelectionNotification");
    game.Until("the cards", [&] { return fox->Count() == before + 2; });
}

TEST(StoreTest, SaysWhenThePlatformsStoreIsClosed) {
    Game game;
    // Written before Start, so that the problem is there from the beginning; the popup must wait
    // until the player opens the store.
    Engine::Application::Current().GetSettings().SetText("TrialStore_problem", "PurchasingUnavailable");
    game.Start();
    game.Wait(5);
    EXPECT_FALSE(game.Shows("PopupOverlay")) << "nobody has asked for it";
    game.Tap("PremiumBalance/Button");
    game.Wait(32);
    game.Until("the explanation", [&] { return game.ShowsText("The store is closed"); });
}

}  // namespace
