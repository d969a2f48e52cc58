/*
 * Plays the card pack game through its window with a player's taps, while the back end may lose,
 * delay, refuse or change its answers. The fixture gives the player a bronze pack and opens the
 * window; the tests then open a pack, turn cards over singly or with "Surprise me", and redeem
 * them. Progress is read from the card views in the window. Several tests end by comparing the
 * whole cards that the client shows with those in the back end's library.
 */
#include <gmock/gmock.h>

#include "cards/ICardManager.h"
#include "cards/boosters/BoosterWindow.h"
#include "devserver/calls/Boosters.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;

namespace {

class BoosterWindowTest : public testing::Test {
protected:
    BoosterWindowTest() {
        game.Start();
        ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
            DevServer::AddBooster(player, DevServer::BoosterQuality::Bronze);
        });
        Open();
    }
    void Open() {
        game.TapText("Card packs");
        game.UntilShown("BoosterWindow");
    }
    // Cards that lie face up and have come to rest.
    int Revealed() {
        int count = 0;
        // Need insists on an open window, so this must not be asked once the window has closed.
        for (const auto* card : Engine::Need(game.Find("BoosterWindow")).GetAllBelow<BoosterCardViewModel>()) {
            if (card->IsRevealed() && !card->Revealing()) ++count;
        }
        return count;
    }
    void UntilRevealed(int count) {
        game.Until(std::to_string(count) + " cards", [&] { return Revealed() == count; });
    }
    // What the player has of whole cards, as the client shows it and as the back end knows it.
    int CardsShown() {
        int count = 0;
        for (const CardPointer& card : game.Service<ICardManager>().GetCards()) {
            // Parts are left out because CardsOwned adds up the "library" alone, and parts lie in
            // a list of their own.
            if (card->Type != CardType::Part) count += card->Count();
        }
        return count;
    }
    int64_t CardsOwned() {
        int64_t count = 0;
        ChangePlayer(game.Server, [&](DevServer::JsonObject& player) {
            for (const DevServer::Json& card : DevServer::List(DevServer::Object(player, "cards"), "library")) {
                count += DevServer::Whole(card.as_object(), "count");
            }
        });
        return count;
    }

    Game game;
};

TEST_F(BoosterWindowTest, TheWonCardsAreThePlayers) {
    game.TapText("Buy for 30");
    game.TapText("Yes");
    // Of 50 diamonds the pack takes 30, which leaves 20; the fifth card below takes 3 more, which
    // leaves 17.
    game.Expect("PremiumBalance/Value", "20");
    EXPECT_TRUE(game.ShowsText("Open (1)"));
    game.Tap("BoosterPack/Button");
    game.Tap("UnrevealedState");
    UntilRevealed(1);
    game.Tap("CloseButton");
    game.UntilGone("BoosterWindow");

    Open();  // The game goes on where it was.
    UntilRevealed(1);
    game.TapText("Surprise me");
    UntilRevealed(4);
    // Four cards are free and the fifth asks for payment. Declining must leave it face down and
    // unpaid, so that the next tap can ask again.
    game.Tap("UnrevealedState");
    game.TapText("No");
    game.UntilGone("StandardNotification");
    game.Tap("UnrevealedState");
    game.TapText("Yes");
    UntilRevealed(5);
    game.Expect("PremiumBalance/Value", "17");

    game.Tap("RedeemCards");
    game.UntilGone("BoosterWindow");
    // Equality alone could hold before anything was credited, so the cards get time to arrive
    // first.
    game.Wait(5);
    EXPECT_EQ(CardsShown(), CardsOwned());
}

TEST_F(BoosterWindowTest, TheDailyOneAlsoComesWhenTheGameIsNeverClosed) {
    game.Server.Visit([](DevServer::World& world) { world.HasCalendar = true; });
    // The price has to be seen first, otherwise its absence below would hold before any price was
    // loaded.
    game.Until("the prices", [&] { return game.ShowsText("Buy for 60"); });
    game.GoAway(Engine::SecondsOfDay);
    game.Until("a golden one", [&] { return !game.ShowsText("Buy for 60"); });
    game.Press(Engine::Key::Escape);
    game.UntilGone("BoosterWindow");
    // With the window closed the news comes as a popup. OK must remove it, or the first day's text
    // would pass for the second day's.
    for (int day = 0; day < 2; ++day) {
        game.GoAway(Engine::SecondsOfDay);
        game.Until("the news", [&] { return game.ShowsTextWith("Your daily card pack!"); });
        game.TapText("OK");
    }
}

TEST_F(BoosterWindowTest, LosesNothingWithAnAnswer) {
    const auto lose = [&](const char* call) {
        game.Server.AddFault({.Kind = FaultKind::Lose, .Call = call, .Times = 3});  // As often as the client tries.
    };
    lose("Booster.openBooster");
    game.Tap("BoosterPack/Button");
    game.UntilShown("RevealRandom");
    lose("Booster.revealCard");
    game.Tap("UnrevealedState");
    UntilRevealed(1);
    lose("Booster.revealRandomBoosterCards");
    game.TapText("Surprise me");
    UntilRevealed(4);
    lose("Booster.endBoosterGame");
    // The lost answer ends in a message. After it the window must be back at the choice of packs,
    // with the won cards credited all the same.
    game.Tap("RedeemCards");
    game.TapText("OK");
    game.UntilGone("StandardNotification");
    game.UntilShown("BoosterPack");
    game.Until("the cards", [&] { return CardsShown() == CardsOwned(); });

    game.Tap("BoosterWindow/CloseButton");
    game.UntilGone("BoosterWindow");
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "Booster.getOpenBooster"});
    game.TapText("Card packs");
    game.TapText("OK");
    EXPECT_FALSE(game.Shows("BoosterWindow")) << "it would be empty";
}

TEST_F(BoosterWindowTest, HurryCostsNothing) {
    game.Tap("BoosterPack/Button");
    game.UntilShown("RevealRandom");
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Booster.revealRandomBoosterCards", .Seconds = 1});
    game.TapText("Surprise me");
    // This tap falls into the second in which the cards are still on their way, and must not count
    // as a wish for a paid fifth one.
    game.Tap("UnrevealedState");
    UntilRevealed(4);
    EXPECT_FALSE(game.Shows("StandardNotification")) << "nobody wants to buy another card yet";

    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Booster.endBoosterGame", .Seconds = 3});
    game.Tap("RedeemCards");
    game.Tap("RedeemCards");
    game.Tap("UnrevealedState");
    game.Tap("BoosterWindow/CloseButton");
    game.UntilGone("BoosterWindow");
    // The answer is still under way, so this is the count without the won cards. Waiting for a
    // change shows that they arrive although the window is closed.
    const int before = CardsShown();
    game.Until("the cards", [&] { return CardsShown() != before; });
    game.Until("all of them", [&] { return CardsShown() == CardsOwned(); });
    game.Wait(1);
    EXPECT_FALSE(game.Shows("StandardNotification")) << "there is nothing to buy or to complain about";
}

TEST_F(BoosterWindowTest, ATryThatIsBeingPaidForIsPlayed) {
    game.Tap("BoosterPack/Button");
    game.UntilShown("RevealRandom");
    game.TapText("Surprise me");
    UntilRevealed(4);
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Payment.buyBoosterTry", .Seconds = 1});
    game.Tap("UnrevealedState");
    game.TapText("Yes");
    game.UntilGone("StandardNotification");
    // The payment is still pending at this tap. The game must stay open until the paid card has
    // been turned over as the fifth.
    game.Tap("RedeemCards");
    UntilRevealed(5);
    game.Wait(1);
    EXPECT_FALSE(game.Shows("StandardNotification")) << "The game goes on.";
}

TEST_F(BoosterWindowTest, TheWonCardsCountBehindAnotherWindow) {
    game.Tap("BoosterPack/Button");
    game.UntilShown("RevealRandom");
    game.TapText("Surprise me");
    UntilRevealed(4);
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Booster.endBoosterGame", .Seconds = 1});
    game.Tap("RedeemCards");
    game.Tap("Balance/Button");
    game.UntilShown("BankWindow");
    const int before = CardsShown();
    game.Until("the cards", [&] { return CardsShown() != before; });
    // There is no second wait: the count must be right as soon as it changes.
    EXPECT_EQ(CardsShown(), CardsOwned());
}

TEST_F(BoosterWindowTest, AsksForCardsThatTheAnswerLacks) {
    game.Tap("BoosterPack/Button");
    game.UntilShown("RevealRandom");
    game.TapText("Surprise me");
    UntilRevealed(4);
    // The answer is an empty list instead of the won cards, so the client can learn of them only
    // by asking again.
    game.Server.AddFault({.Kind = FaultKind::Change, .Call = "Booster.endBoosterGame", .Message = "[]"});
    const int before = CardsShown();
    game.Tap("RedeemCards");
    game.Until("the cards", [&] { return CardsShown() != before && CardsShown() == CardsOwned(); });
}

TEST_F(BoosterWindowTest, ACardThatStaysDownCostsNoTry) {
    game.Tap("BoosterPack/Button");
    game.UntilShown("RevealRandom");
    game.Server.AddFault({.Kind = FaultKind::Change, .Call = "Booster.revealCard", .Message = R"({"error": "no"})"});
    game.Tap("UnrevealedState");
    game.Wait(2);
    game.Server.ClearFaults();
    // From an untouched pack "Surprise me" reaches four cards as well; a try lost on the failed
    // tap would leave three.
    game.TapText("Surprise me");
    UntilRevealed(4);
    game.UntilShown("RedeemCards");
}

}  // namespace
