#include <gtest/gtest.h>

#include "backend/UserService.h"
#include "cards/parts/CardPartDetailViewModel.h"
#include "cards/parts/ICardPartManager.h"
#include "engine/widgets/Button.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradeAcceptViewModel.h"
#include "social/trade/TradePayments.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"
#include "ui/OpenView.h"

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
    DevServer::Json BefriendBen() {
        game.Service<UserService>().changeUserName("Ada");
        game.Until("Ada's name", [&] { return ben.Call("friends", "validateInvite", {"Ada"}).at("state") == 0; });
        ben.Call("friends", "createInviteByUsername", {"Ada"});
        game.Service<UserService>().getNotifications();
        game.Until("his question", [&] { return game.ShowsTextWith("Ben (level 1)"); });
        game.TapText("Yes");
        game.UntilGone("StandardBackendNotification");
        DevServer::Json friends;
        game.Until("the friendship", [&] {
            friends = ben.Call("friends", "getBuddies").at("friends");
            return !friends.as_array().empty();
        });
        return friends.at(0).at("id");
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
    trade.RefreshOffers({parts.GetCard(Lion)}, {parts.GetCard(Giraffe)}, false, false);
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

TEST_F(TradeGameTest, TheWindowLeadsToANewOfferAndToThoseOfOthers) {
    const int lions = Has(Lion);
    const int giraffes = Has(Giraffe);
    const auto usable = [&](const std::string& button) { return game.Get<Engine::Button>(button).Usable(); };
    const DevServer::Json friendship = BefriendBen();

    OpenView(game.Service<IMessageBus>(), "TradeWindow");
    game.Tap("SlotsTab");
    game.TapText("Make an offer");
    game.Tap("OwnCards/lion_part");
    EXPECT_FALSE(usable("TradeButton"));
    game.Tap("RequestedCards/giraffe_part");
    game.Tap("TradeButton");
    game.Until("Ben", [&] { return game.ShowsText("Ben"); });
    game.TapText("Ben");
    game.TapText("OK");
    game.TapText("Deal");
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    EXPECT_EQ(trade.TradeSlots().front().Offer.Username, "Ben");
    game.UntilShown("TradeWindow/PartsOverview");

    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, friendship, false});
    game.Until("a trade", [&] { return trade.TradeSlots().front().IsResting() || (trade.RefreshTradeSlots(), false); });
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "second", false, friendship, false});
    game.Tap("OffersTab");
    EXPECT_FALSE(usable("AcceptOfferButton"));
    game.TapText("From Ben");
    game.Tap("AcceptOfferButton");
    game.TapText("Deal");
    game.Until("her parts", [&] { return Has(Lion) == lions - 2 && Has(Giraffe) == giraffes + 2; });
}

TEST_F(TradeGameTest, ThePlayerChoosesWhatToGiveForAnOfferThatTakesAnyPart) {
    OpenView(game.Service<IMessageBus>(), "TradeAcceptViewModel");
    auto& view = game.Get<TradeAcceptViewModel>("TradeAcceptViewModel");
    const CardPointer lion = parts.GetCard(Lion);
    view.SetSelectedOffer({.Username = "Ben", .Offer = lion, .Request = RandomPart(*lion)});
    game.Expect("TradeAcceptViewModel/OfferLabel", "Ben gives");
    EXPECT_EQ(view.SelectedOffer()->Request, lion) << "the first one as rare";
    const auto tiles = view.Host().GetAllBelow<CardPartSelectionViewModel>(false);
    ASSERT_EQ(tiles.size(), 2) << "lions and giraffes";
    game.Tap("TradeAcceptViewModel/Parts/CardPartSelectionViewModel");
    EXPECT_EQ(view.SelectedOffer()->Request, lion);
}

}  // namespace
}  // namespace Verantis::Pavilo
