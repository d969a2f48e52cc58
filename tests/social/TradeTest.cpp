#include <gtest/gtest.h>

#include "backend/UserService.h"
#include "cards/parts/ICardPartManager.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradePayments.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"

namespace Verantis::Pavilo {
namespace {

constexpr int Lion = 1101;
constexpr int Giraffe = 1104;

// Ada plays, and Ben is at the same back end with a client of his own.
class TradeGameTest : public testing::Test {
protected:
    TradeGameTest() {
        game.Start();
        ben.LogIn("ben");
        ben.Call("user", "changeUserName", {"Ben"});
        game.Until("the slots", [&] { return trade.GetFirstEmptySlot(); });
    }
    int Has(int part) { return parts.GetCard(part)->Count(); }
    void Offer(int given, int wanted) {
        trade.Trade(
            {.Offer = parts.GetCard(given), .Request = parts.GetCard(wanted), .Slot = *trade.GetFirstEmptySlot()});
        game.TapText("Deal");
    }

    Game game;
    Caller ben{game.Server.Address()};
    CardPartTradeManager& trade = game.Service<CardPartTradeManager>();
    ICardPartManager& parts = game.Service<ICardPartManager>();
};

TEST_F(TradeGameTest, TwoPlayersTrade) {
    const int lions = Has(Lion);
    const int giraffes = Has(Giraffe);
    Offer(Lion, Giraffe);
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    EXPECT_EQ(Has(Lion), lions - 1);

    const int id = trade.TradeSlots().front().Offer.Id;
    EXPECT_EQ(ben.Call("Payment", "acceptTradeOffer", {id, Lion, Giraffe, "first"}).at("result"), 0);
    game.Service<UserService>().getNotifications();
    game.Until("the news", [&] { return game.ShowsTextWith("Ben has accepted"); });
    game.Until("her new part", [&] { return Has(Giraffe) == giraffes + 1; });
    game.Until("a rest", [&] { return trade.TradeSlots().front().IsResting(); });
    game.TapText("OK");

    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "second", false, -1, false});
    trade.RefreshOffers({Lion}, {Giraffe}, false, false);
    game.Until("his offer", [&] { return !trade.Offers().empty(); });
    game.UntilGone("TradeBackendNotification");
    trade.AcceptOffer(trade.Offers().front(), *trade.GetFirstEmptySlot());
    game.TapText("Deal");
    game.UntilShown("TradeNotification/LeftSubTitle");
    EXPECT_EQ(Has(Lion), lions - 2);
    EXPECT_EQ(Has(Giraffe), giraffes + 2);
}

TEST_F(TradeGameTest, WhatIsTakenBackOrTradedMeanwhileIsNotLost) {
    const int lions = Has(Lion);
    const int giraffes = Has(Giraffe);
    const auto cancel = [&] {
        trade.CancelOffer(trade.TradeSlots().front().Offer.Id);
        game.TapText("Yes");
    };
    Offer(Lion, Giraffe);
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    cancel();
    game.Until("her part", [&] { return Has(Lion) == lions; });
    game.Until("a rest", [&] { return trade.TradeSlots().front().IsResting(); });
    game.UntilGone("StandardNotification");
    trade.FinishTradeslotCooldown(trade.TradeSlots().front());
    game.TapText("Yes");
    game.Until("a free slot", [&] { return trade.TradeSlots().front().IsEmpty(); });

    game.UntilGone("StandardNotification");
    Offer(Lion, Giraffe);
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    ben.Call("Payment", "acceptTradeOffer", {trade.TradeSlots().front().Offer.Id, Lion, Giraffe, "first"});
    game.UntilGone("TradeNotification");
    cancel();  // Too late.
    game.Until("the giraffe", [&] { return Has(Giraffe) == giraffes + 1; });
    EXPECT_EQ(Has(Lion), lions - 1);
}

}  // namespace
}  // namespace Verantis::Pavilo
