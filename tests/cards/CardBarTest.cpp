/*
 * Taps, drags and swipes on the card bar at the lower edge of the screen, and checks which card is
 * taken in hand, which page shows and where new cards appear. The fixture starts with an empty
 * park, and its Receive brings in cards while a test runs. The names of the tiles, ending in
 * _active or _inactive, tell what can be seen, and the input manager's default mode means that no
 * card is being placed. Heights grow upwards, so a positive drag leads from the bar into the park.
 */
#include <gtest/gtest.h>

#include <map>
#include <ranges>

#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "cards/bar/CardBar.h"
#include "devserver/calls/Cards.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "park/placement/PlacementMode.h"
#include "park/view/InputManager.h"
#include "tests/Game.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"

using Verantis::Core::IMessageBus;
using Verantis::Core::Popup;
using Verantis::Core::PopupManager;
using Verantis::Pavilo::CardBar;
using Verantis::Pavilo::CardBarDragItem;
using Verantis::Pavilo::CardBarTile;
using Verantis::Pavilo::CardType;
using Verantis::Pavilo::ICardManager;
using Verantis::Pavilo::InputManager;
using Verantis::Pavilo::UseCard;
using Verantis::Pavilo::UserCardsUpdateRequired;

namespace {

class CardBarTest : public testing::Test {
protected:
    CardBarTest() { game.Start(); }

    // Enters the cards at the back end first, then lets the client know in one of two ways:
    // AddCard changes its count directly, while with isTold false a message merely says that an
    // update is required. A negative amount takes cards away. The name must be known to the card
    // manager, since the result is used unchecked.
    void Receive(const char* name, int amount, bool isTold = true) {
        auto& cards = game.Service<ICardManager>();
        const auto card = cards.GetCardByName(name);
        game.Server.Visit(
            [&](DevServer::World& world) { DevServer::AddCards(world, world.Players().back(), card->Id, amount); });
        if (isTold) return cards.AddCard(*card, amount);
        game.Service<IMessageBus>().Publish(UserCardsUpdateRequired(&listener));
    }
    std::string CountOf(const std::string& card) { return game.Read(card + "/Count"); }
    // The map sorts by horizontal position, so the names come out from left to right; two tiles at
    // the same x would become one entry.
    std::vector<std::string> InView() {
        std::map<float, std::string> places;
        for (const auto* tile :
             Engine::Application::Current().Scene.FindComponent<CardBar>()->Host().GetAllBelow<CardBarTile>()) {
            const std::string& name = tile->Host().Name();
            if (name.ends_with("_active") && game.Shows(name)) places[tile->Host().Position().x] = name;
        }
        // This view refers to the map, so the names are copied into the vector before the map goes
        // out of scope.
        const auto names = std::views::values(places);
        return {names.begin(), names.end()};
    }
    void Drag(const std::string& card, Engine::Vector2 way) { game.Drag(card + "/DragItem", way); }

    Game game{{.Park = "empty"}};
    Engine::Object listener;
};

TEST_F(CardBarTest, APulledCardStandsInTheParkAndTheLastOneLeavesAGap) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    game.Expect("tree_oak_active/Title", "Oak");
    EXPECT_FALSE(game.Shows("lion_active"));

    Drag("bench_active", {0, 120});  // A lift alone takes it in hand, too.
    EXPECT_FALSE(game.Shows("FilterList"));
    game.Tap("CancelButton");
    EXPECT_EQ(CountOf("bench_active"), "2x");
    Drag("bench_active", {0, 600});
    game.Tap("ConfirmButton");
    game.Expect("bench_active/Count", "1x");
    game.Tap("ConfirmButton");  // The next one stands beside it already.
    game.UntilGone("bench_active");
    // The second confirmation has used up the last bench, so no third one may be waiting to be
    // placed.
    EXPECT_EQ(game.Service<ICardManager>().GetCardByName("bench")->Count(), 0);
    EXPECT_FALSE(game.Shows("ConfirmButton"));
}

TEST_F(CardBarTest, ACardThatIsBroughtBackLiesThereAgain) {
    Engine::Input& hand = Engine::Application::Current().GetInput();
    const Engine::Vector2 place = Engine::Application::Current().GetInterface().GetCamera().WorldToScreen(
        game.Find("lion_active/DragItem")->Position());
    hand.Press(place);
    // One step before each move lets the game see every height by itself: up to 400, well into the
    // park, then down to where the press began.
    for (const float height : {100, 300, 400, 200, 0}) {
        game.Step();
        hand.Move(place + Engine::Vector2{0, height});
    }
    game.Step();
    EXPECT_FALSE(game.Service<InputManager>().IsDefaultInputMode());
    hand.Release(place);
    game.Step(3);
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
}

TEST_F(CardBarTest, WhatIsBeingPlacedCanBeDraggedBackToo) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    Drag("bench_active", {0, 600});
    // The park has a camera of its own, so the bench's place must be converted with that one. The
    // cast and value() rely on the first drag having begun a placement that covers cells.
    const Engine::Camera& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    const auto bench = std::dynamic_pointer_cast<PlacementMode>(game.Service<InputManager>().GetCurrentInputMode());
    game.DragAt(eye.WorldToScreen(bench->OccupiedCells().WorldCenter().value()), {0, -600});
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
}

// Nobody sees at once that the others have moved up.
TEST_F(CardBarTest, ATapTakesTheCardThatHasJustLainThere) {
    const auto place = [&] {
        const Engine::Vector3 cherry = game.Find("tree_cherry_active/DragItem")->Position();
        return Engine::Application::Current().GetInterface().GetCamera().WorldToScreen(cherry).x;
    };
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    game.Wait(1);
    const float before = place();
    auto& cards = game.Service<ICardManager>();
    const auto oak = cards.GetCardByName("tree_oak");
    // With all oaks gone the cherry slides to the left. A tap where it lay a moment ago must still
    // get the cherry, whatever has moved there.
    Receive("tree_oak", -oak->Count());
    game.TapAt({before, 20});
    game.UntilShown("ConfirmButton");
    // Without a real shift of the tiles the test would prove nothing, hence the 50 pixels.
    EXPECT_LT(place(), before - 50);
    const int held = game.Service<InputManager>().GetCurrentInputMode()->CardId();
    EXPECT_EQ(held, cards.GetCardByName("tree_cherry")->Id);
}

TEST_F(CardBarTest, TheBackKeyClosesWhatTheBarHasOpened) {
    game.Tap("FilterButton");
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(game.Shows("FilterList"));
    game.Tap("ShowAllButton");
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(game.Get<CardBar>("CardBar").IsOpen());
    EXPECT_FALSE(PopupManager::Instance()->HasOpenPopup());
}

TEST_F(CardBarTest, WithoutOtherPagesACardMayBePulledOutSideways) {
    game.Tap("FilterButton");
    game.Tap("FilterAnimals");
    // This leads far more sideways than up, like a swipe, yet a single page leaves nothing to turn
    // to, so the card comes along.
    Drag("lion_active", {900, 400});
    game.UntilShown("CancelButton");
}

TEST_F(CardBarTest, ASwipeTurnsThePageUnlessItLeadsIntoThePark) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    Drag("tree_oak_active", {700, 150});
    game.UntilShown("CancelButton");  // There is no page before this one.
    game.Tap("CancelButton");
    // Left by 700 and up by 200 turns the page and takes no card. Left by 800 and up by 350,
    // further below, pulls the card out, so the greater rise makes the difference.
    Drag("tree_oak_active", {-700, 200});
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    game.Wait(1);
    EXPECT_FALSE(game.Shows("tree_oak_active"));
    game.Tap("PreviousButton");
    game.Wait(1);
    Drag("tree_oak_active", {-800, 350});
    EXPECT_EQ(game.Service<InputManager>().GetCurrentInputMode()->CardId(),
              game.Service<ICardManager>().GetCardByName("tree_oak")->Id);
    game.UntilShown("tree_oak_active/SelectedSprite");
}

TEST_F(CardBarTest, ATapTakesACardInHandAndAnotherPutsItBack) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    game.Tap("tree_oak_active/DragItem");
    game.UntilShown("tree_oak_active/SelectedSprite");
    EXPECT_TRUE(game.Shows("CancelButton"));
    Drag("tree_birch_active", {-500, 0});  // No page turns meanwhile.
    EXPECT_TRUE(game.Shows("tree_oak_active"));
    game.Tap("tree_oak_active/DragItem");
    game.UntilGone("CancelButton");
    EXPECT_FALSE(game.Shows("tree_oak_active/SelectedSprite"));
    // The same drag as before now turns the page, which proves that it was the card in hand that
    // prevented it.
    Drag("tree_birch_active", {-500, 0});
    game.UntilShown("tree_oak_inactive");

    game.Tap("PreviousButton");
    game.Tap("ShowAllButton");
    game.Wait(1);
    Drag("tree_oak_active", {0, -120});  // All are up: none can be pushed down.
    EXPECT_FALSE(game.Shows("CancelButton"));
}

TEST_F(CardBarTest, WhatArrivesIsShownWhateverThePlayerWasLookingAt) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    auto& held = game.Get<CardBarDragItem>("tree_birch_active/DragItem");
    // The drag is begun on the item itself, without a pointer, so no release interferes before the
    // new cards arrive.
    held.OnDragStart({.Position = {0, 60}});
    ASSERT_TRUE(held.Carried());
    Receive("elephant", 2);
    game.Expect("elephant_active/Count", "2x");
    EXPECT_FALSE(held.Carried()) << "another card lies there now";
    game.Wait(2);
    const auto height = [&] { return game.Find("elephant_active/DragItem")->LocalPosition().y; };
    const float atRest = height();
    Receive("elephant", 1);
    game.Expect("elephant_active/Count", "3x");
    // The rise has to be seen before the fall, because the height is close to atRest before the
    // jump as well.
    game.Until("a jump", [&] { return height() > atRest + 40; });
    game.Until("its end", [&] { return height() < atRest + 1; });
}

TEST_F(CardBarTest, WhatArrivesIsShownWhenThePlayerRestsAndLeavesMostCardsInTheirPlaces) {
    // Covers both ways in which Receive informs the client. The second round begins with the
    // elephant in the last place, which the cactus then takes over.
    for (const auto& [card, isTold] : {std::pair("elephant", true), std::pair("cactus", false)}) {
        const std::string tile = std::string(card) + "_active";
        const std::vector<std::string> before = InView();
        // A tap in the park counts as activity too: one second after the arrival the card must
        // still be out of sight.
        game.TapAt({640, 400});
        Receive(card, 1, isTold);
        game.Wait(1);
        EXPECT_FALSE(game.Shows(tile));
        game.UntilShown(tile);
        game.Wait(1);
        // Just the last tile in view may give way: from a, b, c, d the elephant makes a, b, c,
        // elephant.
        std::vector<std::string> after = before;
        after.back() = tile;
        EXPECT_EQ(InView(), after);
    }
}

TEST_F(CardBarTest, WhatFindsRoomOnALaterPageComesFirstAsWell) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    game.Tap("NextButton");
    game.Wait(1);
    Receive("cactus", 1);
    game.Wait(1);
    EXPECT_TRUE(game.Shows("cactus_active"));
    // Under a popup the bar may rearrange itself. It goes back to the oak's page, where the cactus
    // must now stand to the left of the oak.
    game.Service<IMessageBus>().Publish(Popup(&listener, {.Title = "A new level", .Content = "Hooray!"}));
    game.UntilShown("tree_oak_active");
    EXPECT_LT(game.Find("cactus_active")->Position().x, game.Find("tree_oak_active")->Position().x);
}

TEST_F(CardBarTest, WhatArrivesWaitsUntilThePlayerHasUsedWhatTheyLookAt) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    game.Tap("tree_oak_active/DragItem");
    // While the oak is in hand the elephant has to wait; cancelling frees the hand and lets it
    // appear.
    Receive("elephant", 1);
    game.Wait(2);
    EXPECT_TRUE(game.Shows("tree_oak_active"));
    EXPECT_FALSE(game.Shows("elephant_active"));
    game.Tap("CancelButton");
    game.UntilShown("elephant_active");
}

TEST_F(CardBarTest, AFilterWithoutAnyCardMoreGivesWayToAllCards) {
    game.Tap("FilterButton");
    game.Tap("FilterAnimals");
    auto& cards = game.Service<ICardManager>();
    const auto isAnimal = [](const auto& card) {
        return card->Type == CardType::Animal || card->Type == CardType::Baby;
    };
    for (const auto& card : cards.GetUserCards()) {
        // Adding the negative count empties a card, as 3 - 3 = 0 would for three lions. This
        // changes the client's cards alone; the back end is not told.
        if (isAnimal(card)) cards.AddCard(*card, -card->Count());
    }
    const auto shown = [this] { return game.Get<Engine::Image>("CurrentFilterIcon").SpriteName(); };
    EXPECT_EQ(shown(), "icon_filter");
    game.Tap("FilterAnimals");
    game.Until("a word", [&] { return game.ShowsTextWith("no cards of this kind"); });
    EXPECT_EQ(shown(), "icon_filter");
}

TEST_F(CardBarTest, ATapOnWhatOthersHavePutIntoTheHandKeepsItThere) {
    auto& cards = game.Service<ICardManager>();
    // Puts the oak in hand from outside the bar. The first tap on it leaves it there and the
    // second puts it back, whereas a card taken by a tap goes back at the next one.
    UseCard(game.Find("MainMenu"), cards.GetCardByName("tree_oak"), false);
    game.UntilShown("tree_oak_active/SelectedSprite");
    game.Tap("tree_oak_active/DragItem");
    game.Wait(1);
    EXPECT_TRUE(game.Shows("CancelButton"));
    game.Tap("tree_oak_active/DragItem");
    game.UntilGone("CancelButton");
}

TEST_F(CardBarTest, NoOtherCardComesUnderTheFingerOfWhoUsesTheBar) {
    game.Tap("FilterButton");
    game.Tap("FilterDecorations");
    const auto place = [&] { return game.Find("tree_oak_active")->Position().x; };
    const float before = place();
    // Taking a card and putting it back marks the player as someone who uses the bar, which weighs
    // more than a tap in the park: even twelve seconds later the cactus must not have shifted the
    // oak.
    game.Tap("tree_oak_active/DragItem");
    game.Tap("CancelButton");
    Receive("cactus", 1);
    game.Wait(12);
    EXPECT_EQ(place(), before) << "also after a rest";

    const auto receiveBeforeLevel = [&](const char* card) {
        game.Wait(1);
        game.Tap("tree_oak_active/DragItem");
        game.Tap("CancelButton");
        Receive(card, 1);
        game.Service<IMessageBus>().Publish(Popup(&listener, {.Title = "A new level", .Content = "Hooray!"}));
        game.Wait(1);
    };
    game.Wait(1);
    const float now = place();
    receiveBeforeLevel("tree_birch");
    EXPECT_EQ(place(), now) << "Whoever sees it already may be about to take it.";
    // The first popup has to go, or the next round's tap on the oak would not reach the bar.
    game.ClosePopup();
    receiveBeforeLevel("tree_palm");
    EXPECT_GT(place(), now) << "Below a popup nobody aims at it.";
}

TEST_F(CardBarTest, WhatWhoeverUsesTheBarReceivesBeginsTheNextPage) {
    game.Tap("NextButton");
    game.Tap("enc_savanna_small_active/DragItem");
    game.Tap("CancelButton");
    // The page in use stays as it is, and the palm opens the following one instead of pushing in
    // among the tiles within reach.
    Receive("tree_palm", 1);
    game.Wait(1);
    EXPECT_FALSE(game.Shows("tree_palm_active"));
    game.Tap("NextButton");
    game.UntilShown("tree_palm_active");
}

}  // namespace
