#include <gtest/gtest.h>

#include "core/MessageBus.h"
#include "devserver/World.h"
#include "store/IPaymentManager.h"
#include "store/StorePurchases.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;

namespace {

using Money = std::pair<int64_t, int64_t>;  // Coins and diamonds.

class PurchaseFaultsTest : public testing::Test, public Engine::Object {
protected:
    PurchaseFaultsTest() {
        game.Start();
        auto& bus = game.Service<Verantis::Core::IMessageBus>();
        bus.Subscribe<PaymentSuccessMessage<ExchangeMoneyResponse>>(this, [this](const auto&) { ++ends; });
        bus.Subscribe<PaymentFailMessage<ExchangeMoneyResponse>>(this, [this](const auto&) { ++ends; });
    }

    Money Shown() {
        const Balance& balance = game.Service<IBalanceProvider>().GetBalance();
        return {balance.Default, balance.Premium};
    }
    Money Owned() {
        Money owned;
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::JsonObject player = world.GetPlayer(world.Players().back()).Read();
            DevServer::JsonObject& balance = DevServer::Object(player, "balance");
            owned = {DevServer::Whole(balance, "balance"), DevServer::Whole(balance, "balance_premium")};
        });
        return owned;
    }
    // One diamond for coins, from the tap to the end of it.
    void Exchange() {
        auto& payments = game.Service<IPaymentManager>();
        ends = 0;
        payments.ExecuteRequest(std::make_shared<ExchangeMoneyRequest>(payments.GetBuyOption(BuyOption::Exchange), 1));
        game.Until("the end of the purchase", [&] { return ends > 0; });
        game.Wait(1);
    }
    // Reads what the game explains, and plays on. False: there was nothing to explain.
    bool GoOn() {
        if (!game.Shows("PopupOverlay")) return false;
        while (game.Shows("PopupOverlay")) {
            const bool hasEnded = game.Shows("ErrorNotification");
            game.TapText("OK");
            game.Wait(1);
            if (hasEnded) game.Start();
        }
        return true;
    }

    Game game;
    int ends = 0;
};

TEST_F(PurchaseFaultsTest, ThePlayerPaysOnceAndHearsOfWhatFailed) {
    struct Case {
        DevServer::Fault Fault;
        bool Pays;
        bool Explains;
    };
    constexpr int Always = -1;
    const std::vector<Case> cases{
        {{.Kind = FaultKind::Delay, .Seconds = 0.5}, true, false},
        {{.Kind = FaultKind::Drop}, true, false},
        {{.Kind = FaultKind::Lose, .Times = 2}, true, false},
        {{.Kind = FaultKind::Drop, .Times = Always}, false, true},
        {{.Kind = FaultKind::Lose, .Times = Always}, true, true},
        {{.Kind = FaultKind::Refuse}, false, true},
        {{.Kind = FaultKind::Exception}, false, true},
        {{.Kind = FaultKind::Garbage}, true, true},
        {{.Kind = FaultKind::Twice}, true, true},
        {{.Kind = FaultKind::Change, .Message = "[]"}, true, true},
        {{.Kind = FaultKind::Change, .Message = R"({"balance": "much"})"}, true, true},
        {{.Kind = FaultKind::Change, .Message = R"({"balance": []})"}, true, false},
    };
    for (const Case& each : cases) {
        const std::string name =
            Engine::EnumName(each.Fault.Kind) + " " + std::to_string(each.Fault.Times) + " times " + each.Fault.Message;
        const auto [coins, diamonds] = Owned();
        DevServer::Fault fault = each.Fault;
        fault.Call = "Payment.exchangeMoney";
        game.Server.AddFault(fault);
        Exchange();
        game.Server.ClearFaults();
        EXPECT_EQ(GoOn(), each.Explains) << name;
        EXPECT_EQ(Owned(), each.Pays ? Money(coins + 500, diamonds - 1) : Money(coins, diamonds)) << name;
        game.Until("what " + name + " has left", [&] { return Shown() == Owned(); });
        game.Errors.clear();
    }
}

}  // namespace
