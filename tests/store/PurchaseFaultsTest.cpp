/*
 * Plays the whole game, with its popups and a development server, while purchases go wrong, and
 * checks that the player pays at most once, learns of failures and ends up seeing what the server
 * has booked. A test puts a fault on a call, starts the purchase, taps through the explanations
 * with GoOn and then compares Shown with Owned. The last test destroys the game in mid-purchase
 * and starts another on the same folders.
 */
#include <gmock/gmock.h>

#include "core/MessageBus.h"
#include "devserver/World.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkService.h"
#include "store/IPaymentManager.h"
#include "store/StorePayments.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/TemporaryFolder.h"
#include "ui/popups/StandardPopup.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;

namespace {

using Money = std::pair<int64_t, int64_t>;  // Coins and diamonds.

Money Shown(Game& game) {
    const Balance& balance = game.Service<IBalanceProvider>().GetBalance();
    return {balance.Default, balance.Premium};
}
Money Owned(Game& game) {
    const DevServer::JsonObject player = ReadPlayer(game.Server);
    const DevServer::Json& balance = player.at("balance");
    return {DevServer::Whole(balance.at("balance")), DevServer::Whole(balance.at("balance_premium"))};
}
// Returns as soon as the request is made; whoever needs the result has to wait for it.
void ExchangeOneDiamond(Game& game) {
    auto& payments = game.Service<IPaymentManager>();
    payments.ExecuteRequest(std::make_shared<ExchangeMoneyRequest>(payments.GetBuyOption(BuyOption::Exchange), 1));
}

class PurchaseFaultsTest : public testing::Test, public Engine::Object {
protected:
    // The game has to run before its bus can be asked for. Success and failure count alike, since
    // Exchange waits for the end of a purchase, whichever it is.
    PurchaseFaultsTest() {
        game.Start();
        auto& bus = game.Service<Verantis::Core::IMessageBus>();
        bus.Subscribe<PaymentSuccessMessage<ExchangeMoneyResponse>>(this, [this](const auto&) { ++ends; });
        bus.Subscribe<PaymentFailMessage<ExchangeMoneyResponse>>(this, [this](const auto&) { ++ends; });
    }

    void Exchange() {
        ends = 0;
        ExchangeOneDiamond(game);
        game.Until("the end of the purchase", [&] { return ends > 0; });
        // Gives a popup time to open, because GoOn looks for the first one just once.
        game.Wait(1);
    }
    // Reads what the game explains, and plays on. False: there was nothing to explain.
    bool GoOn() {
        if (!game.Shows("PopupOverlay")) return false;
        while (game.Shows("PopupOverlay")) {
            // Has to be read before the tap, which closes the popup. After an ErrorNotification
            // the game is over and must be started again, while other popups let it go on. The
            // loop takes several in a row.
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

// Paying and explaining are independent. Faults that pass are overcome silently with one payment.
// If the answer never arrives, it depends on whether the request did: Drop leaves the money alone,
// Lose has spent it. An unreadable answer comes after the booking, so the player has paid and is
// told; an empty list as balance is put up with.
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
        // Taken from the server for each case, because the money carries over from one to the
        // next.
        const auto [coins, diamonds] = Owned(game);
        DevServer::Fault fault = each.Fault;
        fault.Call = "Payment.exchangeMoney";
        game.Server.AddFault(fault);
        Exchange();
        // Faults with Always would go on into the next case, so they end before the player plays
        // on.
        game.Server.ClearFaults();
        EXPECT_EQ(GoOn(), each.Explains) << name;
        EXPECT_EQ(Owned(game), each.Pays ? Money(coins + 75, diamonds - 1) : Money(coins, diamonds)) << name;
        // Even after an unreadable answer the display has to catch up with the server, without
        // another purchase.
        game.Until("what " + name + " has left", [&] { return Shown(game) == Owned(game); });
        game.Errors.clear();
    }
}

// An answer that lacks the park is no reason to show a small one.
TEST_F(PurchaseFaultsTest, ThePlayerGetsTheRoomThatWasPaidFor) {
    auto& payments = game.Service<IPaymentManager>();
    // Fetches the park afresh on each call, since the game is started again in between.
    const auto width = [&] { return game.Service<IInstanceManager>().Own().Park->ParkData().CellWidth; };
    const int before = width();
    const auto expand = [&](const char* option, const char* answer) {
        game.Server.AddFault({.Kind = FaultKind::Change, .Call = "Payment.expandPark", .Message = answer});
        const VOPrice price = payments.GetBuyOption(option);
        payments.ExecuteRequest(std::make_shared<ExpandBuildingZoneRequest>(std::vector{price}, "nw"));
        // The game asks before it spends diamonds; the button is found by the price written on it.
        game.TapText(std::to_string(price.Price));
        game.UntilShown("ErrorNotification");
        EXPECT_TRUE(GoOn());
    };
    // The room is booked although the answer has no park, so it shows after the restart: 20 cells
    // more, and 50 - 15 = 35 diamonds left. The second answer has an empty object instead of null
    // and must end the same way, at 40 more.
    expand("expand_park_fee0_free", R"({"data": null})");
    EXPECT_EQ(width(), before + 20);
    EXPECT_EQ(Shown(game), Money(5000, 35));
    expand("expand_park_fee1_free", R"({"data": {}})");
    EXPECT_EQ(width(), before + 40);
    game.Errors.clear();
}

TEST_F(PurchaseFaultsTest, WhoeverHasPaidSeesThatItIsWorkedOn) {
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Payment.exchangeMoney", .Seconds = 12});
    // Not Exchange, which would wait for the end and miss what is shown on the way.
    ExchangeOneDiamond(game);
    Object sender;
    const ShowPopupMessage praise = Popup(&sender, {.Title = "Well done"});
    // The message is const, but Data is a pointer, so the mark can still be set; it has to be
    // there before publishing.
    praise.Config.Data->IsPraise = true;
    game.Service<IMessageBus>().Publish(praise);
    game.Wait(1);
    // A quick purchase shows no sign; it comes up only when the answer takes longer, and its words
    // change as the wait goes on.
    EXPECT_FALSE(game.Shows("PurchaseSign/Sign"));
    game.Until("a sign", [&] { return game.ShowsTextWith("Your purchase is on its way"); });
    game.Until("a word", [&] { return game.ShowsTextWith("There is no need to buy again"); });
    // Praise is held back while the purchase runs, and must still come once the sign has gone.
    EXPECT_FALSE(game.ShowsTextWith("Well done"));
    game.UntilGone("PurchaseSign/Sign");
    EXPECT_EQ(Shown(game), Owned(game));
    game.Until("praise", [&] { return game.ShowsTextWith("Well done"); });

    // The sign isn't tied to the payment service: a slow call of the park's service brings it up
    // too.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.rechargeLandmark", .Seconds = 12});
    game.Service<ParkService>().rechargeLandmark(1);
    game.UntilShown("PurchaseSign/Sign");
}

TEST(KilledGameTest, FindsItsPurchaseDoneOrNotBegun) {
    // Declared before both games, so that the folders outlive the first one and hand its state to
    // the second.
    TemporaryFolder device, backEnd;
    const Game::Options options{.Data = device.Path, .State = backEnd.Path};
    {
        Game game(options);
        game.Start();
        game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Payment.exchangeMoney", .Seconds = 5});
        ExchangeOneDiamond(game);
        // Stops short of the 5 seconds of delay, so the game is destroyed at the closing brace
        // while the answer is still due.
        game.Step(3);
    }
    Game game(options);
    game.Start();
    EXPECT_EQ(Shown(game), Owned(game));
    // Either nothing has happened or the whole exchange, 1 diamond for 75 coins. A diamond gone
    // without its coins, or a second exchange, would fail here.
    EXPECT_THAT(Shown(game), testing::AnyOf(Money(5000, 50), Money(5075, 49)));
}

}  // namespace
