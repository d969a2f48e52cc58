/*
 * Exchanges diamonds for coins through the payment manager, with a development server behind it,
 * and compares what the client shows with what the server has booked. Requests go out through
 * Exchange, their ends arrive as messages in Heard, and Shown and Owned read the two sides of the
 * balance. Faults added to the server delay, lose or alter answers. A last test checks price
 * conditions without any server.
 */
#include <gmock/gmock.h>

#include <limits>

#include "backend/IUserManager.h"
#include "core/GamePausedMessage.h"
#include "core/Initializer.h"
#include "core/StringUtils.h"
#include "devserver/World.h"
#include "store/IPaymentManager.h"
#include "store/IPremiumStore.h"
#include "store/PriceConditions.h"
#include "store/StorePayments.h"
#include "tests/BackEnd.h"
#include "tests/backend/BackendRun.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;
using testing::ElementsAre;
using testing::IsEmpty;

using Money = std::pair<int64_t, int64_t>;  // Coins and diamonds.

// A player with 5,000 coins and 50 diamonds, of which the bank makes 75 coins each.
class PaymentTest : public testing::Test, public Object, public IPremiumStore {
protected:
    // The fixture registers itself as the premium store, so being led there ends up in Open. It
    // subscribes before LogIn, which throws away what the login caused.
    PaymentTest() {
        auto& container = dynamic_cast<ServiceManager&>(*ServiceLocator::Instance());
        container.RegisterInstance<IPremiumStore>(this);
        auto& bus = run.Get<IMessageBus>();
        bus.Subscribe<BalanceChanged>(this, [this](const auto&) { Heard.emplace_back("balance"); });
        bus.Subscribe<PaymentSuccessMessage<ExchangeMoneyResponse>>(this, [this](const auto& message) {
            EXPECT_TRUE(message.Response.Request);
            Heard.emplace_back("success");
        });
        bus.Subscribe<PaymentFailMessage<ExchangeMoneyResponse>>(
            this, [this](const auto&) { Heard.emplace_back("failure"); });
        LogIn();
    }
    // Prices and balance are there only after both waits. Clearing at the end lets a test compare
    // Heard from its very first message.
    void LogIn() {
        run.Get<IUserManager>().Login("", "English");
        run.Until([&] { return run.LoggedIn; });
        manager.Initialize();
        run.Until([&] { return manager.IsInitialized(); });
        Heard.clear();
    }
    // Leaves the manager without buy options; LogIn has to follow before the next Exchange.
    void Restart() {
        run.RestartGame();
        manager.DeInitialize();
    }
    // Looks up the price anew for each request, and therefore needs an initialized manager: an
    // unknown option throws.
    void Exchange(int64_t diamonds) {
        payments.ExecuteRequest(
            std::make_shared<ExchangeMoneyRequest>(payments.GetBuyOption(BuyOption::Exchange), diamonds));
    }
    Money Shown() {
        const Balance& balance = run.Get<IBalanceProvider>().GetBalance();
        return {balance.Default, balance.Premium};
    }
    // Reads the player straight from the server, past the client. The object is held in a local,
    // because balance refers into it.
    Money Owned() {
        const DevServer::JsonObject player = ReadPlayer(server);
        const DevServer::Json& balance = player.at("balance");
        return {DevServer::Whole(balance.at("balance")), DevServer::Whole(balance.at("balance_premium"))};
    }
    // The number is a total since Heard was last cleared, and it must be met exactly: a second
    // purchase in the same test waits for 2, not for 1 more.
    void UntilHeard(const std::string& what, int times = 1) {
        run.Until([&] { return std::ranges::count(Heard, what) == times; });
    }

    void Open(int64_t missingDiamonds) override { Heard.push_back("store for " + std::to_string(missingDiamonds)); }

    // The order counts: run needs the server, and payments comes out of run. The cast to a
    // reference throws if the payment manager can't be initialized that way.
    DevServer::Server server{{}};
    BackendRun run{server};
    IPaymentManager& payments = run.Get<IPaymentManager>();
    IInitializable& manager = dynamic_cast<IInitializable&>(payments);
    std::vector<std::string> Heard;
};

// A listener of the success may read the balance, so that has to be new by then. Ten diamonds make
// 750 coins, giving 5750 and 40; the other forty make 3000, giving 8750 and 0.
TEST_F(PaymentTest, TellsTheNewBalanceBeforeTheSuccess) {
    Exchange(10);
    UntilHeard("success");
    EXPECT_THAT(Heard, ElementsAre("balance", "success"));
    EXPECT_EQ(Shown(), (Money{5750, 40}));
    Exchange(40);
    UntilHeard("success", 2);
    EXPECT_EQ(Shown(), (Money{8750, 0})) << "exactly what was there is enough";
}

TEST_F(PaymentTest, LeadsToTheStoreWhenThereIsTooLittle) {
    // One too many, a number beyond 32 bits and the largest there is, which would overflow if it
    // were multiplied by 75. Cut down to 32 bits, the second would be 0 and look affordable.
    for (const int64_t amount : {int64_t{51}, int64_t{1} << 32, std::numeric_limits<int64_t>::max()}) {
        Heard.clear();
        Exchange(amount);
        // There is no waiting in between: the client decides this by itself, within the call.
        EXPECT_THAT(Heard, ElementsAre("store for " + std::to_string(amount - 50), "failure"));
    }
    // Now the server has 5 diamonds while the client still shows 50. The request for 10 gets past
    // the client and is refused by the server. By the shown balance nothing is missing, hence
    // "store for 0".
    ChangePlayer(server,
                 [](DevServer::JsonObject& player) { DevServer::Object(player, "balance")["balance_premium"] = 5; });
    Heard.clear();
    Exchange(10);
    UntilHeard("failure");
    EXPECT_THAT(Heard, ElementsAre("store for 0", "failure")) << "the back end knows better";
    // The refusal also has to put the shown balance right, and being led to the store replaces an
    // error text.
    run.Until([&] { return Shown() == Owned(); });
    EXPECT_THAT(run.TakeTexts(), IsEmpty());
}

// The service is given its answer beforehand, so no wait is needed. A detail counts for Invalid
// only; Level has its own text, and a failure without a reason gets the general one.
TEST_F(PaymentTest, ExplainsWhatWentWrong) {
    struct Answer {
        PaymentFailure Reason;
        std::string Detail;
        std::string Text;
    };
    PaymentService& service = run.Get<PaymentService>();
    for (const auto& [reason, detail, text] : {Answer{PaymentFailure::Level, "ignored", "purchase_fail_level"},
                                               {PaymentFailure::Invalid, "Not today.", "Not today."},
                                               {PaymentFailure::None, "", "purchase_fail_unknown"}}) {
        ExchangeMoneyResponse answer;
        answer.Result = PaymentResultIdent::Fault;
        answer.ErrorReason = reason;
        answer.Detail = detail;
        // A failed purchase may bring a balance as well, and it is taken over. It is told anew in
        // each round although it stays at 1 and 2, which is enough for the next Exchange(1).
        answer.Balance = Balance{1, 2};
        service.exchangeMoney.SetResult(answer);
        Exchange(1);
        EXPECT_THAT(run.TakeTexts(), ElementsAre(text));
        EXPECT_EQ(Shown(), (Money{1, 2}));
        EXPECT_THAT(Heard, ElementsAre("balance", "failure"));
        Heard.clear();
    }
}

// What the player sees is what the player has, whatever becomes of the answers.
TEST_F(PaymentTest, PaysOnceWhateverHappensToTheAnswer) {
    int purchases = 0;
    for (const FaultKind kind : {FaultKind::Delay, FaultKind::Drop, FaultKind::Lose, FaultKind::Cut}) {
        server.AddFault({.Kind = kind, .Call = "Payment.exchangeMoney", .Seconds = 0.3});
        // Both are sent without a pause, so the second meets the first while its answer is held
        // up.
        Exchange(2);
        Exchange(1);
        purchases += 2;
        UntilHeard("success", purchases);
        EXPECT_EQ(Shown(), Owned());
        // Each round costs 2 + 1 diamonds in two purchases: after the first 50 - 2 / 2 * 3 = 47
        // are left, after the fourth 50 - 8 / 2 * 3 = 38.
        EXPECT_EQ(Shown().second, 50 - purchases / 2 * 3);
    }
}

TEST_F(PaymentTest, ABalanceThatComesLateIsAskedForAgain) {
    server.AddFault({.Kind = FaultKind::Delay, .Call = "user.getBalance", .Seconds = 0.3});
    run.Get<IBalanceProvider>().RefreshBalance();
    run.Until([&] { return std::ranges::count(server.Received(), "user.getBalance") == 2; });
    Exchange(10);
    UntilHeard("success");
    // A purchase tells one balance, so the second comes from the refresh. It must not bring back
    // the 5000 and 50 from before the purchase.
    UntilHeard("balance", 2);
    EXPECT_EQ(Shown(), (Money{5750, 40}));
}

// A refusal and an answer of null stand in the way of a single RefreshBalance; the client has to
// go on asking by itself until the 625 arrive.
TEST_F(PaymentTest, AsksForTheBalanceUntilAnAnswerComes) {
    ChangePlayer(server,
                 [](DevServer::JsonObject& player) { DevServer::Object(player, "balance")["balance_premium"] = 625; });
    server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.getBalance"});
    server.AddFault({.Kind = FaultKind::Change, .Call = "user.getBalance", .Message = "null"});
    run.Get<IBalanceProvider>().RefreshBalance();
    run.Until([&] { return Shown() == Money(5000, 625); });
}

// What the park earns is told as a difference, purchases tell the sum: the one may be in the other already.
TEST_F(PaymentTest, CountsMoneyOnceThatCrossesAPurchase) {
    Exchange(10);
    UntilHeard("success");
    const BalanceChange earned{.Default = 100};
    EXPECT_EQ(earned.ToString(), "Default: 100\nPremium: 0\n");
    // Added on the client at once, 5750 + 100 = 5850. Premium is not given and counts as 0. Then
    // the shown sum may differ from the server's until the two agree again.
    run.Get<IBalanceProvider>().UpdateBalance(earned);
    EXPECT_EQ(run.Get<IBalanceProvider>().GetBalance().ToString(), "Default: 5850\nPremium: 40\n");
    EXPECT_EQ(Shown(), (Money{5850, 40}));
    run.Until([&] { return Shown() == Owned(); });
}

// The first purchase has reached the server and may or may not be booked; the second still waits
// in the client. That leaves 48 or 50 diamonds, whereas 47 or 49 would mean that the waiting one
// was sent after all.
TEST_F(PaymentTest, ARestartForgetsTheWaitingPurchasesOnly) {
    server.AddFault({.Kind = FaultKind::Delay, .Call = "Payment.exchangeMoney", .Seconds = 0.5});
    Exchange(2);
    Exchange(1);
    run.Until([&] { return testing::Value(server.Received(), testing::Contains("Payment.exchangeMoney")); });
    Restart();
    EXPECT_FALSE(payments.HasBuyOption(BuyOption::Exchange));
    LogIn();
    EXPECT_EQ(Shown(), Owned());
    EXPECT_THAT(Shown().second, testing::AnyOf(48, 50));
    // The forgotten purchases must not block the queue for new ones.
    Exchange(1);
    UntilHeard("success");
    EXPECT_EQ(Shown(), Owned());
}

// The faults are added after the restart so that they meet the new login. It completes without
// prices and balance, and both follow later without ending the game.
TEST_F(PaymentTest, StartsWithoutPricesAndAsksAgain) {
    Restart();
    server.AddFault({.Kind = FaultKind::Refuse, .Call = "Payment.getBuyOptions"});
    server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.getBalance"});
    LogIn();
    run.Until([&] { return payments.HasBuyOption(BuyOption::Exchange) && Shown().second == 50; });
    EXPECT_THAT(run.Terminations, IsEmpty());
    EXPECT_THROW(payments.GetBuyOption("nonsense"), std::out_of_range);
}

TEST_F(PaymentTest, AsksForTheBalanceWhenTheGameComesBack) {
    // Changed behind the client's back, as it might happen while the game is in the background;
    // the message alone must lead to a new balance.
    ChangePlayer(server, [](DevServer::JsonObject& player) { DevServer::Object(player, "balance")["balance"] = 7; });
    run.Get<IMessageBus>().Publish(GameResumedMessage(this));
    UntilHeard("balance");
    EXPECT_EQ(Shown(), (Money{7, 50}));
}

// --- Conditions of prices

TEST(PriceConditionTest, AsksForTheLevelOfABuilding) {
    struct Museum : Object, IStaticBuildings {
        std::optional<int> GetLevel(const std::string& id) const override {
            // Tells an unknown building apart from one at level 0.
            return id == "building_museum" ? std::optional(3) : std::nullopt;
        }
    } museum;
    ServiceManager container;
    container.RegisterInstance<IStaticBuildings>(&museum);
    ServiceLocator::Publish(&container);
    // Conditions are separated by semicolons, their parts by colons, and the whole list has to be
    // met.
    const auto met = [](const std::string& text) {
        const auto conditions = StringUtils::StringToJson(text).As<std::vector<PriceCondition>>();
        return std::ranges::all_of(conditions, &PriceCondition::IsMet);
    };
    // Level 3 is enough for a demand of 3, and the part about the dynamic price doesn't stand in
    // the way.
    EXPECT_TRUE(met("staticbuildinglevel:building_museum:3;dynamicprice:compound_interest:5:0.5"));
    EXPECT_FALSE(met("staticbuildinglevel:building_museum:4"));
    // Even a demand of 0 fails for a building that has no level.
    EXPECT_FALSE(met("staticbuildinglevel:breeding:0"));
}

}  // namespace
}  // namespace Verantis::Pavilo
