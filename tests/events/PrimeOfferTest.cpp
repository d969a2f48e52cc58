/*
 * Checks the offers of one Saturday from the button to the purchase, with a server that delays,
 * changes or refuses its answers. The first two tests open an offer, read or change its price and
 * confirm the question, then compare cards and diamonds with what was shown. The last one counts
 * the requests that reach the server, to show that odd answers don't make the client ask without
 * pause.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "backend/Balance.h"
#include "cards/ICardManager.h"
#include "events/offers/PrimeOfferManager.h"
#include "tests/BackEnd.h"
#include "tests/events/EventGame.h"

using namespace Verantis::Pavilo;

namespace {

// The card whose number tells whether the purchase has arrived.
constexpr int Lion = 101;

// On a Saturday: there are two offers, one for coins and one for diamonds.
class PrimeOfferTest : public EventGame {
protected:
    void Start() { StartOn("2027-05-08T12:00:00"); }
    int Lions() { return game.Service<ICardManager>().GetCard(Lion)->Count(); }
    int64_t Diamonds() { return game.Service<IBalanceProvider>().GetBalance().Premium; }
    // Either of the two offers may be in front, so one step to the next is enough to reach this
    // one. The popup stays open on it, and PriceLabel then belongs to it.
    void OpenSavanna() {
        game.Tap("PrimeOfferButton");
        game.UntilShown("PrimeOfferPopup");
        if (!game.ShowsText("Savanna in a box")) game.Tap("NextBtn");
        game.Until("the savanna", [&] { return game.ShowsText("Savanna in a box"); });
    }
    // Counts since the server began, so tests compare it with an earlier count.
    auto Asked() { return std::ranges::count(game.Server.Received(), "primeOffer.getOffers"); }
};

TEST_F(PrimeOfferTest, ThePlayerBuysWhatIsShownForThePriceThatIsShown) {
    Start();
    game.Expect("PrimeOfferButton/TimerLabel", "New!");
    OpenSavanna();
    const int lions = Lions();
    const int64_t diamonds = Diamonds();
    // Taken from the screen and not from the server, because the player has to pay what they saw.
    const int64_t price = std::stoi(game.Read("PriceLabel"));
    // The delay keeps the purchase pending long enough for its sign to be seen.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "primeOffer.buyOffer", .Seconds = 3});
    game.Tap("PriceLabel");
    game.TapText("Yes");
    game.UntilShown("PurchaseSign/Sign");
    game.UntilShown("PrimeOfferBoughtPopup");
    game.Expect("PrimeOfferBoughtPopup/PrimeOfferEntry/Value", "2x");
    EXPECT_EQ(Lions(), lions + 2);
    game.Until("the new balance", [&] { return Diamonds() == diamonds - price; });
    EXPECT_NE(game.Read("PrimeOfferButton/TimerLabel"), "New!") << "the player has seen it";
}

TEST_F(PrimeOfferTest, WhatHasChangedBehindTheQuestionIsNotBought) {
    Start();
    OpenSavanna();
    const int64_t diamonds = Diamonds();
    game.Tap("PriceLabel");
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        // Each offer gets the new price, so it doesn't matter which one is in front when the test
        // checks for it.
        for (DevServer::Json& offer : DevServer::List(DevServer::Object(player, "prime_offers"), "offers")) {
            offer.as_object()["price"] = 40;
        }
    });
    const auto asked = Asked();
    game.Service<PrimeOfferService>().getOffers();
    // The request has reached the server and its answer has been taken over. Only then does the
    // open question differ from what the client knows.
    game.Until("new offers", [&] {
        const auto& offers = game.Service<PrimeOfferManager>().CurrentOffers();
        return Asked() > asked && offers.front().Price == 40;
    });
    game.TapText("Yes");
    game.Until("an explanation", [&] { return game.ShowsText("This offer has ended."); });
    EXPECT_EQ(Diamonds(), diamonds);
}

TEST_F(PrimeOfferTest, NobodyAsksWithoutPauseWhateverTheAnswerSays) {
    Start();
    // The next three answers are spoilt: two give a time in the past, and one is refused. An
    // answer of -5 must not lead to a new question at once, so 10 seconds later there is still
    // only one more request. The button returns with the fourth, the first good answer.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "primeOffer.getOffers",
                          .Times = 2,
                          .Message = R"({"offers": [], "time_till_next_offer": -5})"});
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "primeOffer.getOffers", .Times = 1});
    const auto asked = Asked();
    game.Service<PrimeOfferService>().getOffers();
    game.UntilGone("PrimeOfferButton");
    game.Wait(10);
    EXPECT_EQ(Asked(), asked + 1);
    game.UntilShown("PrimeOfferButton");
    EXPECT_EQ(Asked(), asked + 4);

    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "primeOffer.getOffers",
                          .Times = 3,
                          .Message = R"({"offers": [], "time_till_next_offer": 30})"});
    for (int question = 0; question < 2; ++question) game.Service<PrimeOfferService>().getOffers();
    // Both answers ask for a pause of 30 seconds, so 45 lies after the first repetition and before
    // a second. That makes 4 + 2 + 1 = 7 requests; a timer for each answer would make 8.
    game.Wait(45);
    EXPECT_EQ(Asked(), asked + 7) << "one question follows, not one for each";
}

}  // namespace
