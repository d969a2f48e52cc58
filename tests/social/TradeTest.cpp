/*
 * Runs the real game client as Ada against a development server and lets Ben act through bare back
 * end calls, to check that card parts change hands correctly. A step usually starts something in
 * the client or at the back end, waits with Until for its effect and only then looks at counts,
 * slots or texts, because the answers arrive later. The helpers of the fixture cover friendship,
 * news, popups and the comparison of both sides. What Ben does reaches Ada as news, which the
 * tests ask for with getNotifications when they need it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>
#include <random>

#include "backend/IUserManager.h"
#include "backend/UserService.h"
#include "cards/parts/ICardPartManager.h"
#include "core/IGameRestarter.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "devserver/calls/Cards.h"
#include "devserver/trade/Market.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/TextInput.h"
#include "social/friends/IFriendsManager.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradeAcceptViewModel.h"
#include "social/trade/TradeCards.h"
#include "social/trade/TradeMessages.h"
#include "social/trade/TradePayments.h"
#include "social/trade/TradeWindow.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"
#include "ui/OpenView.h"

namespace Verantis::Pavilo {
namespace {

// Client and back end share these ids, so the same number serves for GetCard and for the arguments
// of Ben's calls.
constexpr int Lion = 1101;
constexpr int Giraffe = 1104;
constexpr int Elephant = 1102;

// Ada plays, and Ben is at the same back end with a client of his own.
class TradeGameTest : public testing::Test {
protected:
    // The members below are built before this body runs, so the references to the services are
    // taken before the game starts. The wait at the end matters because tests dereference
    // GetFirstEmptySlot without asking whether there is one.
    TradeGameTest() {
        game.Start();
        ben.LogIn("ben");
        ben.Call("user", "changeUserName", {"Ben"});
        game.Until("the slots", [&] { return trade.GetFirstEmptySlot(); });
    }
    // Returns the id of the friendship as Ben's list gives it. It stays Json so that it can go
    // straight into his insertTradeOffer calls, where it marks an offer as meant for Ada.
    DevServer::Json BefriendBen() {
        game.Service<UserService>().changeUserName("Ada");
        // Ben invites her by name, so the back end must know the new name before he does. His
        // validateInvite tells when that is so: it answers with state 0.
        game.Until("Ada's name", [&] { return ben.Call("friends", "validateInvite", {"Ada"}).at("state") == 0; });
        ben.Call("friends", "createInviteByUsername", {"Ada"});
        game.Service<UserService>().getNotifications();
        game.Until("his question", [&] { return game.ShowsTextWith("Ben (level 1)"); });
        game.TapText("Yes");
        game.Until("the answer", [&] { return game.ShowsTextWith("Ben is your friend now."); });
        DevServer::Json friends;
        // That Ada's client shows the friendship doesn't prove that Ben's list has it yet. Asking
        // until the list has an entry also keeps at(0) below from failing on an empty one.
        game.Until("the friendship", [&] {
            friends = ben.Call("friends", "getBuddies").at("friends");
            return !friends.as_array().empty();
        });
        return friends.at(0).at("id");
    }
    // The count as the client holds it, which can lag behind the back end while an answer or news
    // is under way.
    int Has(int part) { return parts.GetCard(part)->Count(); }
    // Until the client agrees with the back end about every part of Ada's.
    void ExpectTheSameParts() {
        game.Service<UserService>().getNotifications();
        game.Until("the same parts on both sides", [&] {
            // Built anew in each try, so no count from an earlier try survives. A part the back
            // end doesn't list reads as 0 through operator[], so the client must have none of it
            // either.
            std::map<int64_t, int64_t> kept;
            game.Server.Visit([&](DevServer::World& world) {
                const int64_t ada = game.Service<IUserManager>().User()->Id;
                for (const DevServer::Json& part : world.GetPlayer(ada).Read().at("cards").at("parts").as_array()) {
                    kept[DevServer::Whole(part.at("id"))] = DevServer::Whole(part.at("count"));
                }
            });
            const auto isSame = [&](const CardPointer& part) { return kept[part->Id] == part->Count(); };
            return std::ranges::all_of(parts.AllCardParts(), isSame);
        });
    }
    // What Ada and Ben hold, and what lies in their offers. Neighbours give one for one.
    int64_t AllParts() {
        // An open offer counts as one part of the player who made it, since that part has already
        // left their cards. With 3 lions and one of them offered, 2 + 1 is still 3. Once the offer
        // is accepted it no longer counts, and the part appears with its new owner instead.
        int64_t sum = 0;
        game.Server.Visit([&](DevServer::World& world) {
            const DevServer::JsonList& offers = DevServer::Offers(world);
            for (const int64_t player : world.Players()) {
                for (const DevServer::Json& part : world.GetPlayer(player).Read().at("cards").at("parts").as_array()) {
                    sum += DevServer::Whole(part.at("count"));
                }
                for (const DevServer::Json& offer : offers) {
                    sum += DevServer::IsOpen(offer.as_object()) && offer.at("from") == player;
                }
            }
        });
        return sum;
    }
    // Goes the way a player would, from the news to the offer. The decline button has to be there
    // before the list is read, as front() needs an entry. The offer is returned as a copy, so it
    // outlives later changes to the list.
    VOTradeOffer FollowNewsOfOffer() {
        game.Service<UserService>().getNotifications();
        game.TapText("Have a look");
        game.TapText("Go to trade");
        game.UntilShown("DeclineOfferButton");
        return trade.Offers().front();
    }
    // Closes the news without following it, in contrast to FollowNewsOfOffer. The words must have
    // been seen first, or CalmDown could finish before the popup is there.
    void ReadNews(const std::string& words) {
        game.Service<UserService>().getNotifications();
        game.Until(words, [&] { return game.ShowsTextWith(words); });
        CalmDown();
    }
    void CalmDown() {
        game.Wait(2);  // What can't be survived ends the game a moment later.
        // A try that still found a popup to close doesn't count as calm, so popups that follow one
        // another are closed too. The other conditions make it wait through a restart until the
        // services are ready again.
        game.Until("calm", [&] {
            game.ConfirmDownload();
            return !game.ClosePopup() && game.Shows("MainMenu") && !game.Shows("LoadingScreen") &&
                   game.Service<IInitializer>().AllInitialized();
        });
    }
    // Needs an empty slot, and returns as soon as the question is answered. The offer isn't at the
    // back end yet by then, so callers wait until the slot is filled.
    void Offer(int given, int wanted) {
        trade.Trade(
            {.Offer = parts.GetCard(given), .Request = parts.GetCard(wanted), .Slot = *trade.GetFirstEmptySlot()});
        game.TapText("Deal");
    }

    // Must stay the first member: the others take their address or service from it when they are
    // built, and they are destroyed before it.
    Game game;
    Caller ben{game.Server.Address()};
    CardPartTradeManager& trade = game.Service<CardPartTradeManager>();
    ICardPartManager& parts = game.Service<ICardPartManager>();
};

TEST_F(TradeGameTest, TwoPlayersTrade) {
    std::string slot;
    // Subscribed before the price is asked for, so the answer can't be missed.
    game.Service<IMessageBus>().Subscribe<InsertPriceReceivedMessage>(
        &trade, [&slot](const auto& price) { slot = price.Identifier; });
    trade.GetInsertPrice();
    game.Until("the price of the first slot", [&] { return slot == "first"; });

    const int lions = Has(Lion);
    const int giraffes = Has(Giraffe);
    Offer(Lion, Giraffe);
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    // The part leaves her cards when she offers it, not when somebody accepts.
    EXPECT_EQ(Has(Lion), lions - 1);

    const int id = trade.TradeSlots().front().Offer.Id;
    // After the id come the part Ada gives, the part she wants and the slot Ben uses up. That slot
    // is his own, which is why his offer further down goes into his second.
    EXPECT_EQ(ben.Call("Payment", "acceptTradeOffer", {id, Lion, Giraffe, "first"}).at("result"), 0);
    game.Service<UserService>().getNotifications();
    game.Until("the news", [&] { return game.ShowsTextWith("Ben has accepted"); });
    game.Until("her new part", [&] { return Has(Giraffe) == giraffes + 1; });
    game.Until("a rest", [&] { return trade.TradeSlots().front().IsResting(); });
    game.TapText("OK");

    // The part he gives comes before the one he wants. The -1 stands where other tests pass the
    // friendship, so this offer is for nobody in particular.
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "second", false, -1, false});
    // The first list is what Ada would give and the second what she would get, so it mirrors the
    // order in Ben's offer.
    trade.RefreshOffers({parts.GetCard(Lion)}, {parts.GetCard(Giraffe)}, false, false);
    game.Until("his offer", [&] { return !trade.Offers().empty(); });
    game.UntilGone("TradeBackendNotification");
    // Accepting takes a slot as well. Her first one is resting, so this uses the second, and the
    // third is the next one free.
    trade.AcceptOffer(trade.Offers().front(), *trade.GetFirstEmptySlot());
    game.TapText("Deal");
    game.UntilShown("TradeNotification/LeftSubTitle");
    // One lion went with her own offer and one with his, and each brought a giraffe.
    EXPECT_EQ(Has(Lion), lions - 2);
    EXPECT_EQ(Has(Giraffe), giraffes + 2);

    EXPECT_EQ(trade.GetFirstEmptySlot()->Identifier, "third");
    game.Until("two slots at rest", [&] { return trade.TradeSlots().at(1).IsResting(); });
    // Long enough for the first slot to finish its rest. The search goes by the order of the
    // slots, so the first is found again before the third, which was free all along.
    game.Sleep(1801);
    EXPECT_EQ(trade.GetFirstEmptySlot()->Identifier, "first") << "the free one has rested";
}

TEST_F(TradeGameTest, WhoGetsTheLastPartCanPutTheCardTogether) {
    OpenView(game.Service<IMessageBus>(), "TradeWindow");
    ben.Call("Payment", "insertTradeOffer", {Lion, Giraffe, "first", false, -1, false});
    trade.RefreshOffers({parts.GetCard(Giraffe)}, {parts.GetCard(Lion)}, false, false);
    game.Until("his offer", [&] { return !trade.Offers().empty(); });
    trade.AcceptOffer(trade.Offers().front(), *trade.GetFirstEmptySlot());
    game.TapText("Deal");
    game.UntilShown("TradeNotification/LeftSubTitle");
    // She started with two, and the third completes the card. Without it the question answered
    // with Yes below wouldn't come, so there is no point in going on.
    ASSERT_EQ(Has(Lion), 3);
    game.TapText("OK");
    game.TapText("Yes");
    // Putting the card together uses up the three parts.
    game.Until("the lion", [&] { return Has(Lion) == 0; });
}

TEST_F(TradeGameTest, WhatIsTakenBackOrTradedMeanwhileIsNotLost) {
    const int lions = Has(Lion);
    const int giraffes = Has(Giraffe);
    // Reads the id at the time of the call, since the slot holds a different offer later in the
    // test.
    const auto cancel = [&] {
        trade.CancelOffer(trade.TradeSlots().front().Offer.Id);
        game.TapText("Yes");
    };
    Offer(Lion, Giraffe);
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    // The back end refuses one call and then serves the next, so the second cancel below gets
    // through without any clearing of faults.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "trade.cancelOffer"});
    cancel();
    game.Until("the failure", [&] { return game.ShowsTextWith("That did not work."); });
    CalmDown();
    // This time the offer is taken back, but the question about the slots is refused. Her part
    // must return and the slot must go to rest all the same.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "trade.getTradeSlots"});
    cancel();
    game.Until("her part", [&] { return Has(Lion) == lions; });
    game.Until("a rest", [&] { return trade.TradeSlots().front().IsResting(); });
    game.UntilGone("StandardNotification");
    // Ends the rest early after a question, so the first slot can take the next offer.
    trade.FinishTradeslotCooldown(trade.TradeSlots().front());
    game.TapText("Yes");
    game.Until("a free slot", [&] { return trade.TradeSlots().front().IsEmpty(); });

    game.UntilGone("StandardNotification");
    Offer(Lion, Giraffe);
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    // Nobody asks for news after this, so Ada's client still takes the offer for open when she
    // cancels it.
    ben.Call("Payment", "acceptTradeOffer", {trade.TradeSlots().front().Offer.Id, Lion, Giraffe, "first"});
    game.UntilGone("TradeNotification");
    const auto questions = [&] { return std::ranges::count(game.Server.Received(), "user.getNotifications"); };
    // Counted before the late cancel, because the client itself has to ask for news when the
    // cancel fails. The test doesn't do it for her here.
    const auto before = questions();
    cancel();  // Too late.
    game.Until("the giraffe", [&] { return Has(Giraffe) == giraffes + 1; });
    EXPECT_EQ(Has(Lion), lions - 1);
    EXPECT_GT(questions(), before) << "the news tell her why";
}

TEST_F(TradeGameTest, WhateverEndsMeanwhileNoPartIsLostOrDoubled) {
    using enum DevServer::FaultKind;
    constexpr int Rounds = 10;
    const std::array slots{"first", "second", "third"};
    // A fixed seed, and plain remainders instead of a standard distribution, give the same draws
    // on each platform. What happens in a round still depends on when answers arrive.
    std::mt19937 chance(11);
    // The list must not be empty, as the remainder would divide by zero. The result is a copy and
    // stays valid when the list it came from is refreshed.
    const auto pick = [&](const auto& list) { return list[chance() % list.size()]; };
    // Makes both players rich, so that rounds don't come to nothing for lack of money.
    game.Server.Visit([](DevServer::World& world) {
        for (const int64_t player : world.Players()) {
            world.GetPlayer(player).Change()["balance"] =
                DevServer::JsonObject{{"balance", 1'000'000}, {"balance_premium", 1'000'000}};
        }
    });
    // The balance was changed at the back end only, and the client reads it when it starts again.
    game.Service<IGameRestarter>().RestartGame();
    CalmDown();
    bool done = false;
    // Success and failure both count as the end of a call, since either can follow from a fault.
    // What matters is the number of parts afterwards.
    const auto end = [&done](const auto&) { done = true; };
    auto& bus = game.Service<IMessageBus>();
    bus.Subscribe<PaymentSuccessMessage<InsertTradeOfferResponse>>(&trade, end);
    bus.Subscribe<PaymentSuccessMessage<AcceptTradeOfferResponse>>(&trade, end);
    bus.Subscribe<PaymentFailMessage<InsertTradeOfferResponse>>(&trade, end);
    bus.Subscribe<PaymentFailMessage<AcceptTradeOfferResponse>>(&trade, end);
    game.Service<TradeService>().cancelOffer.OnComplete.Connect(&trade, end);
    game.Service<TradeService>().cancelOffer.OnError.Connect(&trade, end);
    // Taken while nothing is under way. Each round has to come back to this sum.
    const int64_t before = AllParts();
    for (int round = 0; round < Rounds; ++round) {
        if (!trade.GetFirstEmptySlot()) {
            // Three days, or 259,200 seconds, free a slot whether it was resting or held an offer.
            // Offers that ended in that time give their parts back, so both sides are compared
            // before the round begins.
            game.Server.AdvanceTime(int64_t{3} * 24 * 60 * 60);
            trade.RefreshTradeSlots();
            game.Until("a free slot", [&] { return trade.GetFirstEmptySlot(); });
            ExpectTheSameParts();  // Some have come back.
        }
        // A copy, because the list of slots can be refreshed before the slot is used.
        const VOTradeSlot slot = *trade.GetFirstEmptySlot();
        const std::vector<CardPointer> owned = parts.FilterCards({}, {}, true, "", true);
        const std::vector<CardPointer> all = parts.FilterCards({}, {}, false, "", true);
        const CardPointer given = pick(owned);
        // Half of the draws stay among the parts she owns, so that parts already in play are
        // traded back and forth. The others can also ask for one she has never had.
        const CardPointer wanted = pick(chance() % 2 ? owned : all);
        // The mirror of what Ada might offer. His answer isn't looked at: the slot drawn may be
        // taken, or he may not have the part, and then she simply finds no such offer.
        ben.Call("Payment", "insertTradeOffer", {wanted->Id, given->Id, pick(slots), false, -1, false});
        trade.RefreshOffers({given}, all, false, false);
        game.Step(20);

        std::string call = "Payment.insertTradeOffer";
        std::string button = "Deal";
        const auto isOpen = [](const VOTradeSlot& each) { return each.Offer.State == TradeStates::New; };
        const auto own = std::ranges::find_if(trade.TradeSlots(), isOpen);
        // The draws happen only where the choice exists. With an open offer of her own and one to
        // accept, a third of the rounds cancel, half of the other two thirds accept, and the last
        // third makes a new offer.
        if (own != trade.TradeSlots().end() && chance() % 3 == 0) {
            call = "trade.cancelOffer";
            button = "Yes";
            trade.CancelOffer(own->Offer.Id);
        } else if (!trade.Offers().empty() && chance() % 2) {
            call = "Payment.acceptTradeOffer";
            trade.AcceptOffer(pick(trade.Offers()), slot);
        } else {
            trade.Trade({.Offer = given, .Request = wanted, .Slot = slot});
        }
        const DevServer::FaultKind fault = pick(std::array{None, Delay, Lose, Drop, Garbage});
        // Set before the button is tapped, since the call goes out only after the answer. It names
        // the call of this round, so the others are served as usual.
        if (fault != None) game.Server.AddFault({.Kind = fault, .Call = call});
        game.Until("the question", [&] {  // News of earlier trades may come before it.
            // Only popups that lack the button are closed, or the question itself would be gone.
            if (!game.ShowsText(button)) game.ClosePopup();
            return game.ShowsText(button);
        });
        // Cleared at the last moment, because a late answer from an earlier round may have set it.
        done = false;
        game.TapText(button);
        if (chance() % 3 == 0) {
            // Restarts 0 to 9 steps after the tap, so the call can be on its way, served or
            // already answered when the client goes down.
            game.Step(static_cast<int>(chance() % 10));
            game.Service<IGameRestarter>().RestartGame();
        }
        // After a restart or a lost connection the answer may never come, so the loading screen
        // also counts as an end.
        game.Until("the end of it", [&] { return done || game.Shows("LoadingScreen"); });
        CalmDown();
        ExpectTheSameParts();
        // A restart can come before the call was made, which leaves the fault unused. It must not
        // strike in the next round.
        game.Server.ClearFaults();
        ASSERT_EQ(AllParts(), before) << call << ", " << EnumName(fault) << " in round " << round;
    }
    game.Errors.clear();  // Of the faults.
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
    // With only her own part chosen there is nothing to ask for yet.
    EXPECT_FALSE(usable("TradeButton"));
    game.Tap("RequestedCards/giraffe_part");
    game.Tap("TradeButton");
    game.Until("Ben", [&] { return game.ShowsText("Ben"); });
    game.TapText("Ben");
    // The list of friends is refreshed while Ben is selected. The choice has to survive that,
    // which the name in the finished offer shows.
    game.Service<IFriendsManager>().RefreshBuddies();
    game.Wait(1);
    game.TapText("OK");
    game.TapText("Deal");
    game.Until("the offer", [&] { return !trade.TradeSlots().front().IsEmpty(); });
    EXPECT_EQ(trade.TradeSlots().front().Offer.Username, "Ben");
    game.UntilShown("TradeWindow/PartsOverview");

    // The exact counterpart of the offer Ada has just made to him, so the back end joins the two
    // and she hears that he accepted. The same call again finds nothing to join and stands as a
    // new offer.
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, friendship, false});
    ReadNews("Ben has accepted");
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "second", false, friendship, false});
    ReadNews("Ben offers you");
    game.Tap("OffersTab");
    EXPECT_FALSE(usable("AcceptOfferButton"));
    game.TapText("From Ben");
    // Refreshing the list must not undo her selection, or the accept button would be unusable.
    trade.RefreshOffers();
    game.Wait(1);
    game.Tap("AcceptOfferButton");
    game.TapText("Deal");
    game.Until("her parts", [&] { return Has(Lion) == lions - 2 && Has(Giraffe) == giraffes + 2; });
    CalmDown();

    // The third slot of Ben's has a state only while his offer lies in it, so this tells whether
    // the offer still stands.
    const auto bensThird = [&] { return ben.Call("trade", "getTradeSlots").at(2).as_object().contains("state"); };
    const auto& all = parts.AllCardParts();
    // A part that can be traded but that she has none of, so that she can see an offer for it
    // without being able to accept.
    const auto missing =
        std::ranges::find_if(all, [](const auto& part) { return part->InTrade && part->Count() == 0; });
    ben.Call("Payment", "insertTradeOffer", {Giraffe, (*missing)->Id, "third", false, friendship, false});
    EXPECT_TRUE(bensThird());
    game.Service<UserService>().getNotifications();
    game.TapText("Go to trade");
    game.UntilGone("TradeBackendNotification");
    game.TapText("From Ben");
    EXPECT_FALSE(usable("AcceptOfferButton")) << "she has no such part";
    // The part is added at the back end only. After the client fetches its parts, the button has
    // to become usable without a new selection.
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::AddCards(world, game.Service<IUserManager>().User()->Id, (*missing)->Id, 1);
    });
    parts.RetrieveCardParts();
    game.Until("her first one", [&] { return usable("AcceptOfferButton"); });
    // The refused decline must leave the offer selected, so that she can simply try again. Only
    // the second try frees Ben's slot.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "trade.declineOffer"});
    game.Tap("DeclineOfferButton");
    game.TapText("Yes");
    game.Until("the failure", [&] { return game.ShowsTextWith("That did not work."); });
    game.TapText("OK");
    game.Tap("DeclineOfferButton");
    game.TapText("Yes");
    game.Until("no offer", [&] { return !bensThird(); });

    constexpr int64_t Refunded = 77'777;
    const int friendshipId = static_cast<int>(DevServer::Whole(friendship));
    trade.Trade({.Offer = parts.GetCard(Giraffe),
                 .Request = parts.GetCard(Elephant),
                 .Slot = *trade.GetFirstEmptySlot(),
                 .FriendId = friendshipId});
    game.TapText("Deal");
    // Two trades have used the first two slots, so this offer lies in the third, at index 2.
    game.Until("her offer", [&] { return trade.TradeSlots().at(2).Offer.IsPersonalOffer; });
    EXPECT_TRUE(game.Shows("TradeOffersSelection")) << "she looks at those of others";
    game.Server.Visit([&](DevServer::World& world) {
        auto& ada = world.GetPlayer(game.Service<IUserManager>().User()->Id).Change();
        // Put in place behind the client's back. It can show this amount only if it asks for the
        // balance again after Ben declines.
        DevServer::Object(ada, "balance")["balance"] = Refunded;
    });
    ben.Call("trade", "declineOffer", {trade.TradeSlots().at(2).Offer.Id});
    ReadNews("Ben doesn't want to trade");
    game.Until("her money", [&] { return game.Service<IBalanceProvider>().GetBalance().Default == Refunded; });

    game.Tap("SlotsTab");
    game.TapText("Make an offer");
    // Sent while the selection for a new offer is open, which has to stay open afterwards. The
    // offer before it was sent from the list of others' offers and had to leave her there.
    trade.Trade(
        {.Offer = parts.GetCard(Giraffe), .Request = parts.GetCard(Elephant), .Slot = trade.TradeSlots().back()});
    game.TapText("Deal");
    game.Until("it", [&] { return !trade.TradeSlots().back().IsEmpty() && game.ShowsText("Your offer is up"); });
    EXPECT_TRUE(game.Shows("TradeSelection")) << "she composes another one";
}

TEST_F(TradeGameTest, WhoFindsAnOfferGoneIsNotToldAgain) {
    const DevServer::Json friendship = BefriendBen();
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, friendship, false});
    ReadNews("Ben offers you");
    trade.RefreshOffers();
    game.Until("his offer", [&] { return !trade.Offers().empty() && trade.Offers().front().IsPersonalOffer; });
    trade.AcceptOffer(trade.Offers().front(), *trade.GetFirstEmptySlot());
    game.Until("the question", [&] { return game.ShowsText("Deal"); });
    // Ben takes the offer back while her question is open, so she learns of it from the refusal
    // and not from news.
    EXPECT_EQ(ben.Call("trade", "cancelOffer", {trade.Offers().front().Id}).at("success"), true);
    game.TapText("Deal");
    game.Until("the refusal", [&] { return game.ShowsTextWith("This offer is gone."); });
    game.Service<UserService>().getNotifications();
    game.Until("what she knows to count as read", [&] {
        DevServer::JsonList news;
        game.Server.Visit([&](DevServer::World& world) {
            const int64_t ada = game.Service<IUserManager>().User()->Id;
            // Copied inside Visit, so the check below doesn't touch the world from outside. No
            // entry of type 114 may be left once the client has reported what she already knows.
            news = DevServer::List(world.GetPlayer(ada).Change(), "notifications");
        });
        return std::ranges::none_of(news, [](const auto& each) { return each.at("type") == 114; });
    });
}

TEST_F(TradeGameTest, WhoWasToldThatAnOfferIsGoneDoesntFindItGone) {
    const DevServer::Json friendship = BefriendBen();
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, friendship, false});
    const VOTradeOffer offer = FollowNewsOfOffer();
    trade.AcceptOffer(offer, *trade.GetFirstEmptySlot());
    game.Until("the question", [&] { return game.ShowsText("Deal"); });
    ben.Call("trade", "cancelOffer", {offer.Id});
    game.Service<UserService>().getNotifications();
    // The news has to arrive while the question is still open. Her answer then leads to the news
    // instead of a call that would be refused.
    game.Until("the news", [&] { return trade.IsKnownAsGone(offer.Id); });
    game.TapText("Deal");
    game.Until("the news", [&] { return game.ShowsText("Ben has taken the offer back."); });
    game.TapText("OK");
    // Gives a second message time to appear, or its absence would prove nothing.
    game.Wait(3);
    EXPECT_FALSE(game.ShowsText("This offer is gone."));
}

TEST_F(TradeGameTest, WhoFollowsNewsOfAnOfferLearnsThatItWasTakenBack) {
    const DevServer::Json friendship = BefriendBen();
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, friendship, false});
    game.Service<UserService>().getNotifications();
    game.Until("his offer", [&] { return game.ShowsTextWith("Ben offers you"); });
    // The id comes from Ben's first slot, as the answer to his insert wasn't kept.
    ben.Call("trade", "cancelOffer", {ben.Call("trade", "getTradeSlots").at(0).at("trade_offer_id")});
    game.Service<UserService>().getNotifications();
    // The later news has arrived and taken the offer out of the count, but the first popup is
    // still there and can be followed.
    game.Until("nothing left in the menu", [&] { return trade.NewOffers() == 0; });
    game.TapText("Have a look");
    game.TapText("Go to trade");
    game.Until("the truth", [&] { return game.ShowsText("An offer for you was taken back."); });
}

TEST_F(TradeGameTest, NewsOfAnOfferLeadToIt) {
    const DevServer::Json friendship = BefriendBen();
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, friendship, false});
    // The helper does the checking: it waits for the offer to be open with its decline button.
    FollowNewsOfOffer();
}

TEST_F(TradeGameTest, AnOfferOfWhichNobodyReadTheNewsWaitsInTheMenu) {
    const DevServer::Json friendship = BefriendBen();
    const size_t complete = parts.GetCompleteParts().size();
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, friendship, false});
    ReadNews("Ben offers you");
    // The counter adds complete cards and new offers. With no complete card it reads 1 now, with
    // two it reads 3.
    game.Expect("TradeCounter/Count", std::to_string(complete + 1));
    game.TapText("Trade");
    game.UntilShown("DeclineOfferButton");
    // Seeing the offer is enough for it to stop counting as new, even without an answer.
    EXPECT_EQ(trade.NewOffers(), 0);
}

TEST_F(TradeGameTest, OffersEndWhileThePlayerLooksAtThem) {
    OpenView(game.Service<IMessageBus>(), "TradeWindow");
    game.Tap("OffersTab");
    game.UntilShown("TradeOfferEntry");
    game.Server.Visit([](DevServer::World& world) {
        // From 70 seconds the label first begins with a 5 at 59. Waiting 60 more from there passes
        // the end, and the entry has to vanish along with the right to accept it.
        for (DevServer::Json& offer : DevServer::Offers(world)) offer.at("ends") = world.Now() + 70;
    });
    trade.RefreshOffers();
    game.Until("their last minute", [&] { return game.Read("TradeOfferEntry/TimerLabel").starts_with("5"); });
    game.Tap("TradeOfferEntry");
    EXPECT_TRUE(game.Get<Engine::Button>("AcceptOfferButton").Usable());
    game.Wait(60);
    EXPECT_FALSE(game.Shows("TradeOfferEntry"));
    EXPECT_FALSE(game.Get<Engine::Button>("AcceptOfferButton").Usable());
}

TEST_F(TradeGameTest, WhoLooksForAPartBeginsWithTheirOwn) {
    // Opened with a part to look for, the window starts at her own parts instead of the offers of
    // others.
    game.Service<IMessageBus>().Publish(OpenWindow<TradeWindow>(&trade, std::make_shared<TradeWindowAction>(Lion)));
    game.UntilShown("TradeWindow/PartsOverview");
}

TEST_F(TradeGameTest, TheSearchSaysWhichPartItLooksFor) {
    OpenView(game.Service<IMessageBus>(), "TradeWindow");
    game.Tap("OffersTab");
    const auto& search = game.Get<Engine::TextInput>("TextFilter");
    // The placeholder holds a key and not the text itself, so it is looked up before the
    // comparison.
    EXPECT_EQ(Loca::Get(search.Placeholder()), "Part you give");
    game.Tap("AllFilter");
    EXPECT_EQ(Loca::Get(search.Placeholder()), "Part you would like");
    game.Tap("RequestsFilter");
    EXPECT_EQ(Loca::Get(search.Placeholder()), "Part you give");
}

TEST_F(TradeGameTest, ALateAnswerDoesntBringBackWhatWasLookedForBefore) {
    ben.Call("Payment", "insertTradeOffer", {Giraffe, Lion, "first", false, -1, false});
    OpenView(game.Service<IMessageBus>(), "TradeWindow");
    // Holds back the first answer, which would contain Ben's offer. The filter is changed after 6
    // seconds, so the newer question overtakes it.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "trade.getOffers", .Seconds = 12});
    game.Tap("OffersTab");
    game.Wait(6);  // The next question comes at once.
    game.Tap("FriendsFilter");
    game.UntilShown("NoOffersLabel");
    // Together with the 6 seconds before, this goes well past the delay of 12, so the old answer
    // has arrived and must have been dropped.
    game.Wait(12);
    EXPECT_TRUE(trade.Offers().empty()) << "she has no friends";

    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "trade.getOffers", .Seconds = 12});
    game.Tap("FriendsFilter");
    game.Wait(6);
    // The same race with a search text: the delayed answer belongs to the question before it and
    // must not fill the list again.
    game.Type("TextFilter", "no such animal");
    game.Press(Engine::Key::Return);
    game.Wait(18);
    game.UntilShown("NoOffersLabel");
}

TEST_F(TradeGameTest, ThePlayerChoosesWhatToGiveForAnOfferThatTakesAnyPart) {
    OpenView(game.Service<IMessageBus>(), "TradeAcceptViewModel");
    auto& view = game.Get<TradeAcceptViewModel>("TradeAcceptViewModel");
    const CardPointer lion = parts.GetCard(Lion);
    // Built by hand and never sent to the back end. RandomPart of the lion stands for a wish that
    // any part as rare can meet.
    view.SetSelectedOffer({.Username = "Ben", .Offer = lion, .Request = RandomPart(*lion)});
    game.Expect("TradeAcceptViewModel/OfferLabel", "Ben gives");
    // The view replaces the open wish with a real part at once, so there is a choice even before
    // she taps a tile.
    EXPECT_EQ(view.SelectedOffer()->Request, lion) << "the first one as rare";
    const auto tiles = view.Host().GetAllBelow<TradeOfferCardViewModel>(false);
    ASSERT_EQ(tiles.size(), 2) << "lions and giraffes";
    game.Tap("TradeAcceptViewModel/Parts/lion_part");
    EXPECT_EQ(view.SelectedOffer()->Request, lion);

    OpenView(game.Service<IMessageBus>(), "TradeWindow");
    // Gets the offer with the part she chose filled in, and the title has to ask about giving that
    // part.
    game.Get<TradeWindow>("TradeWindow").AcceptTradeConfirm(*view.SelectedOffer());
    game.Expect("TradeNotification/TitleLabel", "Offer this part?");
}

}  // namespace
}  // namespace Verantis::Pavilo
