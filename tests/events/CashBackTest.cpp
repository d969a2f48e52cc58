/*
 * Follows the days on which a part of the spent diamonds comes back, from the news the day before
 * to the payout. The first test checks the sums on records alone; the others play a game against a
 * back end whose date they set and whose answers they can delay, lose or change. Client and back
 * end each keep a sum of what was spent, and the tests wait until both agree. Time is then moved
 * over the limits: midnight for the begin and end, noon of the next day for the payout.
 */
#include <gtest/gtest.h>

#include "core/DateUtils.h"
#include "core/GamePausedMessage.h"
#include "events/cashback/BlackFridayButton.h"
#include "events/cashback/BlackFridayManager.h"
#include "events/cashback/BlackFridayPopups.h"
#include "store/IPaymentManager.h"
#include "store/StorePayments.h"
#include "tests/events/EventGame.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;

namespace {

TEST(BlackFridayRecordsTest, WhoSpendsMoreGetsALargerPartBack) {
    // The steps come in no order, and one has small letters and numbers as text; reading must cope
    // with both.
    auto sale = Engine::ReadJson<VOBlackFriday>(
        R"({"payback":[{"Amount":500,"Payback":20},{"Amount":0,"Payback":5},{"amount":"100","payback":10}]})");
    struct Case {
        int64_t Spent;
        int Payback;
        int64_t CashBack;
        float Bar;
    };
    // The sum is rounded down: 5 percent of 50 are 2.5 and give 2. Each of the three steps has a
    // third of the bar: 300 is halfway from 100 to 500, so 1/3 + 1/6 = 0.5. The last third covers
    // another 500, so 700 gives 2/3 + 0.4/3 = 0.8, and 2000 stays at 1.
    for (const Case& each : {Case{0, 5, 0, 0}, Case{50, 5, 2, 1 / 6.0F}, Case{100, 10, 10, 1 / 3.0F},
                             Case{300, 10, 30, 0.5F}, Case{700, 20, 140, 0.8F}, Case{2000, 20, 400, 1}}) {
        sale.Amount = each.Spent;
        EXPECT_EQ(sale.CurrentPayback(), each.Payback) << each.Spent;
        EXPECT_EQ(sale.CashBack(), each.CashBack) << each.Spent;
        EXPECT_FLOAT_EQ(SaleNotification::CalculateProgressBarValue(sale.Payback, each.Spent), each.Bar) << each.Spent;
    }
    EXPECT_EQ(VOBlackFriday().CurrentPayback(), 0);
    EXPECT_EQ(SaleNotification::CalculateProgressBarValue({{0, 5}, {0, 10}}, 0), 1) << "steps without an amount";
}

class CashBackTest : public EventGame {
protected:
    // What the back end has noted, whatever the client believes.
    int64_t Spent() {
        DevServer::JsonObject player = Player();
        return DevServer::Whole(DevServer::Object(player, "shop_days"), "spent");
    }
    int64_t Diamonds() { return DevServer::Whole(Player().at("balance").at("balance_premium")); }
    void Spend(int64_t diamonds) {
        auto& payments = game.Service<IPaymentManager>();
        payments.ExecuteRequest(
            std::make_shared<ExchangeMoneyRequest>(payments.GetBuyOption(BuyOption::Exchange), diamonds));
    }
    void WaitUntilBothAgreeOn(int64_t spent) {
        // Both are read in the same look, as either may be behind for a while.
        game.Until("a sum of " + std::to_string(spent), [&] {
            const auto& event = game.Service<BlackFridayManager>().GetEvent();
            return event && event->Amount == spent && Spent() == spent;
        });
    }
};

TEST_F(CashBackTest, ClientAndBackEndCountTheSameWhateverBecomesOfTheAnswers) {
    StartOn("2027-04-10T12:00:00");
    struct Case {
        DevServer::Fault Fault;
        int64_t Spent;
    };
    // Each case spends one diamond, and the sums run on. A lost answer still counts, as the back
    // end has carried out the exchange; after an exception nothing was spent, so the sum stays at
    // 3. An answer that comes twice must not count twice.
    const std::vector<Case> cases{
        {{.Kind = FaultKind::None}, 1},
        {{.Kind = FaultKind::Delay, .Call = "Payment.exchangeMoney", .Seconds = 0.5}, 2},
        {{.Kind = FaultKind::Lose, .Call = "Payment.exchangeMoney"}, 3},
        {{.Kind = FaultKind::Exception, .Call = "Payment.exchangeMoney"}, 3},
        {{.Kind = FaultKind::Delay, .Call = "seasonalEvents.getShopDayEvent", .Seconds = 1}, 4},
        {{.Kind = FaultKind::Refuse, .Call = "seasonalEvents.getShopDayEvent"}, 5},
        {{.Kind = FaultKind::Twice, .Call = "seasonalEvents.getShopDayEvent"}, 6},
    };
    for (const Case& each : cases) {
        if (each.Fault.Kind != FaultKind::None) game.Server.AddFault(each.Fault);
        Spend(1);
        if (each.Fault.Kind == FaultKind::Exception) game.TapText("OK");
        // Longer than the longest delay: a late answer could still upset a sum on which both
        // agreed at first.
        game.Wait(2);
        WaitUntilBothAgreeOn(each.Spent);
    }
    Spend(14);
    game.Tap("BlackFridayButton");
    // 6 and 14 make 20, and 5 percent of that are 1.
    game.Expect("SaleNotification/CurrentAmountLabel", "20");
    game.Expect("SaleNotification/PaybackAmountLabel", "1");
}

TEST_F(CashBackTest, TheDayBeforeTellsWhichDayItWillBe) {
    StartOn("2027-02-13T10:00:00");
    const auto& button = *game.Find("BlackFridayButton")->Get<BlackFridayButton>();
    game.Until("the news", [&] { return game.ShowsText("The blossom days are coming"); });
    EXPECT_TRUE(button.Waits());
    game.TapText("Have a look");
    game.UntilShown("BlackFridayNotification");
    game.Until("the others in view", [&] { return !button.Waits(); });
    EXPECT_TRUE(game.ShowsText("The blossom days are coming")) << "as they are called when they are over";
    // West of Greenwich it begins the evening before.
    const auto begin = DateUtils::DateOnlyString(Engine::DateTime::Parse("2027-02-14").value().UniversalToLocal());
    EXPECT_TRUE(game.ShowsTextWith(begin)) << game.Read("BlackFridayNotification/ContentTextLabel");
}

TEST_F(CashBackTest, WhoPlaysOnHearsOfTheNextDays) {
    StartOn("2027-02-12T23:30:00");
    EXPECT_FALSE(game.Shows("BlackFridayButton"));
    // Half an hour past midnight it is the 13th, the day before the days begin, and the button
    // comes without a restart.
    game.Sleep(3600);
    game.UntilShown("BlackFridayButton");
}

TEST_F(CashBackTest, DaysThatMakeNoSenseAreNotShown) {
    StartOn("2027-04-10T12:00:00");
    auto& bus = game.Service<Verantis::Core::IMessageBus>();
    auto& manager = game.Service<BlackFridayManager>();
    for (const char* nonsense : {R"({"type": "unheard of"})", R"({"payback": []})", "null"}) {
        game.UntilShown("BlackFridayButton");
        // The changed answer serves one call. The first message makes the game ask and get the
        // nonsense; the second makes it ask again, and the proper answer brings the button back
        // for the next round.
        game.Server.AddFault(
            {.Kind = FaultKind::Change, .Call = "seasonalEvents.getShopDayEvent", .Message = nonsense});
        bus.Publish(Verantis::Core::GameResumedMessage(&manager));
        game.UntilGone("BlackFridayButton");
        bus.Publish(Verantis::Core::GameResumedMessage(&manager));
    }
}

TEST_F(CashBackTest, WhoSpentNothingDoesNotWaitForAPayout) {
    StartOn("2027-04-11T23:59:30");
    game.UntilShown("BlackFridayButton");
    // One second past the end. With nothing to pay out, the button goes at once.
    game.Sleep(31);
    game.UntilGone("BlackFridayButton");
}

TEST_F(CashBackTest, TheDaysEndWhileThePlayerLooksAndTheDiamondsComeBackOnce) {
    StartOn("2027-04-11T23:59:30");
    Spend(40);
    WaitUntilBothAgreeOn(40);
    game.Tap("BlackFridayButton");
    game.UntilShown("SaleNotification");
    game.Wait(31);
    game.UntilGone("SaleNotification");
    // Here 40 were spent, so the button stays until the payout and tells of 5 percent, which are
    // 2.
    game.Tap("BlackFridayButton");
    game.Expect("BlackFridayInfoNotification/AmountBeforePayoutLabel", "2");

    game.TapText("OK");
    SetDate("2027-04-12T11:59:00");
    game.Restart();
    // Read after the restart, a minute before noon, so that just the payout lies between the two
    // balances.
    const int64_t before = Diamonds();
    game.Sleep(60);
    game.UntilPopup("BlackFridayCreditNotification");
    game.Expect("BlackFridayCreditNotification/CoinsLabel", "2");
    EXPECT_EQ(Diamonds(), before + 2);
    // The client has to learn of the new balance, too, and must not add the 2 a second time.
    game.Until("the balance", [&] { return game.Service<IBalanceProvider>().GetBalance().Premium == before + 2; });
    game.TapText("Hooray!");
    game.UntilGone("BlackFridayCreditNotification");
    EXPECT_FALSE(game.Shows("BlackFridayButton"));
}

}  // namespace
