/*
 * Taps through the bank window, where a diamond becomes 75 coins, and compares its labels with the
 * balances. One test types amounts and exchanges them; the other comes with a price the player
 * can't pay. Both start with 5,000 coins and 50 diamonds.
 */
#include <gtest/gtest.h>

#include "backend/Balance.h"
#include "engine/widgets/Button.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;

namespace {

TEST(BankTest, DiamondsBecomeCoinsAndNeverMoreThanThereAre) {
    Game game;
    game.Start();
    game.Expect("PremiumBalance/Value", "50");
    game.Tap("Balance/Button");
    game.UntilShown("BankWindow");
    game.Wait(0.5);  // It opens.
    game.Tap("IncreaseButton");
    game.Expect("ExchangeLabel", "75");

    const auto type = [&](const std::string& text, const std::string& shown, const std::string& coins) {
        game.Type("BankWindow/Input", text);
        EXPECT_EQ(game.Read("BankWindow/Input"), shown) << text;
        EXPECT_EQ(game.Read("ExchangeLabel"), coins) << text;
        EXPECT_EQ(game.Get<Engine::Button>("ExchangeButton").Usable(), coins != "0") << text;
    };
    // 50 diamonds are all there are, so 99 becomes 50, and 50 * 75 = 3,750.
    type("99", "50", "3,750");
    type("007", "7", "525");
    type("", "", "0");
    type("moles", "", "0");
    type("3", "3", "225");

    game.Tap("ExchangeButton");
    // The first exchange sets the input to 0, so a second tap changes nothing: 3 diamonds go, not
    // 6.
    game.Tap("ExchangeButton");
    game.Expect("Balance/Value", "5,225");
    game.Expect("PremiumBalance/Value", "47");
    EXPECT_EQ(game.Read("BankWindow/Input"), "0");
    EXPECT_FALSE(game.Get<Engine::Button>("ExchangeButton").Usable());
}

TEST(BankTest, ProposesWhatIsMissingForAPurchase) {
    Game game;
    game.Start();
    const auto want = [&](int64_t missingCoins) {
        game.Service<IBalanceProvider>().ShowShortage(Currency::Default, 5000 + missingCoins);
        game.TapText("To the bank");
        game.UntilShown("BankWindow");
        game.Wait(0.5);  // It opens.
    };
    // 3,001 / 75 is just over 40, so 41 are proposed; they bring 3,075 and leave 9.
    want(75 * 40 + 1);
    game.Expect("BankWindow/Heading", "You still need 3,001 coins");
    EXPECT_EQ(game.Read("BankWindow/Input"), "41");
    game.Tap("ExchangeButton");
    game.Expect("BankWindow/Heading", "Exchange diamonds for coins");
    game.Expect("Balance/Value", "8,075");

    // The price is 9,500, and 8,075 are there. The missing 1,425 need 19 diamonds, 10 more than
    // the 9 left.
    want(75 * 60);  // 3,075 of these are there now.
    EXPECT_EQ(game.Read("BankWindow/Input"), "0") << "those that are there don't suffice";
    game.TapText("Buy diamonds");
    game.UntilShown("PaymentGUI");
    EXPECT_TRUE(game.ShowsTextWith("Still missing: 10"));
}

}  // namespace
