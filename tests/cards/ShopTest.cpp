/*
 * Plays through the shop in a whole game with a server behind it: finding, buying, unlocking,
 * placing and giving away cards. Most tests share a fixture that starts the game and can open the
 * window by message, with an action that says which filter, card or library to show; the others
 * start a small park. What the player sees is read from the widgets, while stock and purchases are
 * checked on the card manager and the server. Whatever ChangePlayer alters on the server is
 * followed by a restart before a test relies on it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "backend/ILevel.h"
#include "cards/CardFilterList.h"
#include "cards/CardMessages.h"
#include "cards/CardNotifications.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "devserver/friends/Friends.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/PageView.h"
#include "engine/widgets/View.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkSimulator.h"
#include "park/view/InputManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/parts/TutorialButton.h"

namespace Verantis::Pavilo {

// Declared outside the unnamed namespace on purpose: inside it they would be new types of their
// own, and OpenWindow would be given those instead of the real windows. An incomplete type is
// enough for a template argument.
class GiftShopWindow;
class ShopWindow;

namespace {

class ShopWindowTest : public testing::Test {
protected:
    // GoogleTest makes a new fixture for each test, so every test here gets a fresh game and sees
    // nothing of what another has bought or sold.
    ShopWindowTest() { game.Start(); }

    // The action is copied into the message, so a test may change its own and open the shop again
    // with it. The half second after the window shows lets it settle before anything is tapped or
    // read.
    void Open(const ShopWindowAction& action) {
        auto& bus = game.Service<IMessageBus>();
        bus.Publish(OpenWindow<ShopWindow>(game.Find("MainMenu"), std::make_shared<ShopWindowAction>(action)));
        game.UntilShown("ShopWindow");
        game.Wait(0.5);
    }
    std::string Selected() { return game.Read("CardSelection/Title"); }
    bool Usable(const std::string& button) { return game.Get<Engine::Button>(button).Usable(); }

    Game game;
};

TEST_F(ShopWindowTest, SellsAsManyAsOneWantsOfTheCardThatOneWasAskedAbout) {
    game.TapText("Shop");
    game.UntilShown("ShopWindow");
    game.Wait(0.5);
    game.Tap("ShopWindow/sheep_active");
    game.Expect("CardSelection/Title", "Sheep");
    game.Tap("ButtonBuy");
    const std::string ownsHome = "You have a home for it among your cards.";
    EXPECT_TRUE(game.ShowsTextWith(ownsHome));
    const CardPointer zebra = game.Service<ICardManager>().GetCardByName("zebra");
    // The text is built directly, without opening a popup, and shows that the promise of a home
    // depends on the animal.
    EXPECT_FALSE(BuyCardNotificationData(zebra).Content.ends_with(ownsHome));
    game.Type("BuyCardNotification/AmountInput", "0");
    game.Expect("BuyCardNotification/AmountInput", "1");
    // The field keeps to 1 through 999. At 140 coins each, 999 sheep cost 139,860, far more than
    // the player has, so the purchase below ends in the notification about missing coins.
    game.Type("BuyCardNotification/AmountInput", "1000");
    game.Expect("BuyCardNotification/AmountInput", "999");
    game.Tap("BuyCardNotification/PopupButton");
    game.UntilPopup("StandardNotification");
    EXPECT_TRUE(game.ShowsText("Not enough coins"));
    game.ClosePopup();
    game.Tap("ButtonBuy");
    game.Type("BuyCardNotification/AmountInput", "3");
    // Three sheep at 140 each make 420, and 5,000 less 420 leaves the 4,580 expected below. The
    // count of 5x includes the two sheep owned before.
    game.Expect("BuyCardNotification/PriceLabel/Value", "420");
    game.Tap("BuyCardNotification/PopupButton");
    game.Expect("Balance/Value", "4,580");
    game.Expect("ShopWindow/sheep_active/Count", "5x");
    // The button can't be used until the purchase is through, so the test waits for it before
    // going on to other cards.
    game.Until("the buy button", [&] { return Usable("ButtonBuy"); });

    const CardPointer fish = game.Service<ICardManager>().GetCardByName("clownfish");
    EXPECT_EQ(CardUtils::LaterHomeText(*fish), "") << "there is room in her aquarium";
    EXPECT_EQ(CardUtils::LaterHomeText(*zebra), "");
    game.Tap("ShopWindow/penguin_active");  // For higher levels.
    EXPECT_FALSE(game.Shows("ButtonBuy"));
    game.Tap("ButtonUnlock");
    game.TapText("Yes");
    game.UntilShown("ButtonBuy");
    game.UntilGone("StandardNotification");

    game.Type("SearchField", "Burger");
    game.Expect("CardSelection/Title", "Burger stall");
    EXPECT_TRUE(game.ShowsTextWith("Serves 30 visitors. It brings your zoo about "));
    EXPECT_TRUE(game.ShowsTextWith(" more coins a minute. Its till holds 500."));
    game.Type("SearchField", "Balloon");
    EXPECT_TRUE(game.ShowsTextWith("your other stalls serve them already.")) << "they would share them";
    game.Type("SearchField", "office");
    EXPECT_TRUE(game.ShowsTextWith("Staff costs extra: from 1,054 coins for 7 days."));
    game.Type("SearchField", "hot-air");
    EXPECT_TRUE(game.ShowsTextWith("every 12h. After 10 rides, more gas costs 15 diamonds."));
    const std::string tree = game.Service<ICardManager>().GetCardByName("tree_cherry_inside")->Description();
    EXPECT_TRUE(tree.ends_with("feeding earns a little more experience.")) << tree;
    game.Type("SearchField", "path");
    game.Expect("ShopWindow/ProgressBar", "3/5");  // Two in stock, and one that only lies in the park.
    game.Type("SearchField", "Pepe");
    const CardPointer clown = game.Service<ICardManager>().GetCardByName("npc_clown");
    // Sets the count on the card object itself, without a purchase, so that there is one to place.
    // The clown is still not placed from the shop: the answer sends the player to the row at the
    // bottom.
    clown->SetCount(1);
    game.Tap("ButtonPlace");
    game.Expect("StandardNotification/TextLabel", "You use this card in your zoo: tap it in the row at the bottom.");
    game.ClosePopup();
    // Part of a word in the wrong case must be enough to find the bench.
    game.Type("SearchField", "BENC");
    game.Expect("CardSelection/Title", "Bench");
    game.Tap("ButtonPlace");
    game.UntilGone("ShopWindow");
    EXPECT_TRUE(game.Shows("CancelButton"));
}

TEST(ShopPromiseTest, KnowsInTheFirstMinuteWhatAStallBrings) {
    Game game({.Park = "small"});
    game.Start();
    // The forecast is only asked for once somebody is in the park. The toilets must then promise
    // coins right away, although hardly any time has passed to measure earnings.
    game.Until("the visitors", [&] { return game.Service<ParkSimulator>().GetCurrentParkState().CountVisitors() > 0; });
    game.TapText("Shop");
    game.Type("SearchField", "Toilets");
    EXPECT_TRUE(game.ShowsTextWith(" more coins a minute."));
}

// Before they save up for it.
TEST(ShopShortageTest, TellsWhoIsShortOfCoinsWhatElseAnAnimalNeeds) {
    Game game({.Park = "small"});
    game.Start();
    const CardPointer fish = game.Service<ICardManager>().GetCardByName("clownfish");
    EXPECT_EQ(CardUtils::LaterHomeText(*fish), "The home it needs is sold from level 16.");
    // This changes the player on the server only. The running game still shows the frog as locked,
    // and not until the restart does it know the new level and the 900 coins.
    ChangePlayer(game.Server, [](auto& player) {
        DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(11);
        DevServer::Object(player, "balance")["balance"] = 900;
    });
    game.TapText("Shop");
    game.Type("SearchField", "frog");
    game.UntilShown("ButtonUnlock");
    game.Restart();  // The shop is still open.
    game.TapText("Shop");
    game.Type("SearchField", "frog");
    game.Tap("ButtonBuy");
    // With 900 coins in hand, a shortage of 400 means that the frog costs 1,300. The price of its
    // home is named in the same popup, apart from that shortage.
    game.Until("the reason", [&] { return game.ShowsTextWith("You still need 400 coins."); });
    EXPECT_TRUE(game.ShowsTextWith("It still needs a home of its own, which costs 9,000 coins."));
}

TEST(ShopShortageTest, TellsHowManyTheFirstHomeHasRoomFor) {
    Game game({.Park = "small"});
    game.Start();
    ChangePlayer(game.Server, [](auto& player) {
        DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(11);
        DevServer::Object(player, "balance")["balance"] = 90000;
    });
    game.Restart();
    // Counts the enclosures in the player's own park afresh at each call, so that the numbers
    // before and after the popup can be compared.
    const auto countHomes = [&game] {
        const IEntityManager& park = *game.Service<IInstanceManager>().Own().EntityManager;
        return park.GetEntitiesOfType(GameEntityType::Enclosures).size();
    };
    const size_t homes = countHomes();
    game.TapText("Shop");
    game.Type("SearchField", "deer");
    game.Tap("ButtonBuy");
    game.UntilShown("BuyCardNotification");
    EXPECT_FALSE(game.ShowsTextWith("Room for"));
    game.Type("BuyCardNotification/AmountInput", "9");
    // For a single deer nothing is said about room; only a larger amount brings the hint up.
    // Working it out must leave the park alone, hence the second count of homes.
    game.Until("the room", [&] { return game.ShowsTextWith("Room for"); });
    EXPECT_EQ(countHomes(), homes) << "nothing has been built";
}

TEST_F(ShopWindowTest, SellsNoTwoThingsThatLookTheSame) {
    // Maps each sprite to the first card that uses it. Sprites are compared by address, so this
    // finds cards that share one sprite object, not separate pictures that happen to look alike.
    // When emplace finds the key taken it keeps the old entry, and the message can name both
    // cards.
    std::map<const void*, std::string> pictures;
    for (const CardPointer& card : game.Service<ICardManager>().GetShopCards()) {
        if (card->RedeemCardId) continue;  // A part shows the whole.
        const auto [known, isNew] = pictures.emplace(CardUtils::GetCardImageSprite(*card), card->Name);
        EXPECT_TRUE(isNew) << card->Name << " and " << known->second;
    }
}

TEST_F(ShopWindowTest, OpensWhereOthersLeadTo) {
    auto& cards = game.Service<ICardManager>();
    ShopWindowAction action;
    action.Filter = CardFilter(CardType::Enclosure | CardType::EnclosureObject, AnimalsEnclosuresCategory::Ice);
    action.CardId = cards.GetCardByName("enclitem_ice_toy")->Id;
    Open(action);
    EXPECT_EQ(Selected(), cards.GetCard(action.CardId)->Translation());
    game.Tap("CloseButton");
    game.UntilGone("ShopWindow");

    const CardPointer elephant = cards.GetCardByName("elephant");  // At home in two habitats.
    const auto isForSale = [](const CardPointer& card) { return card->Type == CardType::Animal && card->InShop; };
    Open(ShopWindowAction(elephant));
    EXPECT_EQ(Selected(), elephant->Translation());
    // Only the elephant was passed, yet the progress must be out of all animals for sale, and not
    // just those of one of its habitats.
    const auto all = std::ranges::count_if(cards.GetShopCards(), isForSale);
    EXPECT_TRUE(game.Read("ShopWindow/ProgressBar").ends_with("/" + std::to_string(all))) << "as its tab says";
    game.Tap("CloseButton");
    game.UntilGone("ShopWindow");

    // Starts from an empty action, since the filter and the card of the first opening would
    // otherwise still be in it.
    action = {};
    action.IsOpenLibrary = true;
    Open(action);
    const std::string latest = Selected();
    EXPECT_TRUE(game.Shows("LibraryFilters"));
    const CardPointer card = cards.GetCardByName("lion");
    // An assertion that stops the test: the step below takes away the lion, which proves nothing
    // unless the lion is what the library has selected.
    ASSERT_EQ(card->Translation(), latest);
    // Adding the negative count takes away every lion. The selection must then move on by itself
    // to a card that is still there.
    cards.AddCard(*card, -card->Count());
    game.Until("the next card", [&] { return Selected() != latest; });
}

TEST_F(ShopWindowTest, SaysWhyThereIsNothingToPlaceOrSell) {
    // Neither card can be placed or sold, but for different reasons: one kind is all in use in the
    // zoo, the other isn't owned. Both buttons must give the same answer for the same card.
    for (const auto& [card, answer] : {std::pair("icecream_stand", "All of yours are in your zoo already."),
                                       std::pair("restaurant", "You don't have this card right now.")}) {
        Open(ShopWindowAction(game.Service<ICardManager>().GetCardByName(card)));
        for (const char* button : {"ButtonPlace", "ButtonSell"}) {
            game.Tap(button);
            game.Until(answer, [&] { return game.ShowsText(answer); });
            game.ClosePopup();
            game.Wait(1);
        }
    }
}

TEST_F(ShopWindowTest, ForgetsTheTabThatOthersHaveOpened) {
    const CardFilter trees(CardType::Decoration, DecorationsCategory::Trees);
    const CardFilter bushes(CardType::Decoration, DecorationsCategory::Bushes);
    const auto leave = [this] {
        game.Tap("ShopWindow/CloseButton");
        game.UntilGone("ShopWindow");
    };
    // Of decorations, when the player goes there.
    const auto openTab = [&]() -> Engine::Toggle& {
        // Goes in as the player would, with no action that names a filter. The main tab is then
        // chosen by calling its handler on the host, and the result is the toggle that is chosen
        // in the filter list.
        game.TapText("Shop");
        game.UntilShown("ShopWindow");
        for (const auto* tab : game.Find("ShopWindow")->GetAllBelow<TutorialButton>()) {
            if (tab->Id == "shopDecorations") CallOperation(tab->Host(), "SelectMainTab");
        }
        return game.Find("ShopWindow")->GetBelow<CardFilterList>()->Chosen();
    };
    openTab();
    // The reference is used again after the window has been closed and reopened, so this test
    // counts on the window keeping its widgets.
    Engine::Toggle& tab = *game.Find("ShopWindow")->GetBelow<CardFilterList>()->Find(trees);
    tab.SetValue(true);
    leave();
    Open(ShopWindowAction(bushes));
    EXPECT_FALSE(tab.Value());
    leave();
    // Compares addresses: the very toggle for trees must be chosen again. The bushes were opened
    // by an action and mustn't replace the player's own choice.
    EXPECT_EQ(&openTab(), &tab);
}

TEST_F(ShopWindowTest, SaysWhatATaskNeedsBeforeThePlayerPays) {
    const CardPointer flowers = game.Service<ICardManager>().GetCardByName("flowers_red");
    ShopWindowAction action(flowers);
    // Four more than the player owns, so the popup must ask for exactly 4, whatever the starting
    // stock. The amount still begins at 1 and is left to the player.
    action.Wanted = flowers->Count() + 4;
    Open(action);
    game.Tap("ButtonBuy");
    EXPECT_TRUE(game.ShowsTextWith("Your task needs 4 more."));
    game.Expect("BuyCardNotification/AmountInput", "1");
    game.ClosePopup();

    game.Service<ICardManager>().AddCard(*flowers, 1);
    // With a card just added there is at least one in stock, so a task that wants one is already
    // met. The popup button then leads to placing the card instead of paying: the shop closes and
    // the hands are full.
    action.Wanted = 1;
    Open(action);
    game.Tap("ButtonBuy");
    EXPECT_TRUE(game.ShowsTextWith("You have enough for your task"));
    game.Tap("BuyCardNotification/PopupButton");
    game.UntilGone("ShopWindow");
    EXPECT_TRUE(game.Service<InputManager>().HandsAreFull());
}

TEST_F(ShopWindowTest, StaysAsItIsWhileThePlayerLooksForMoney) {
    ShopWindowAction action;
    action.Filter = CardFilter(CardType::Animal);
    action.CardId = game.Service<ICardManager>().GetCardByName("deer")->Id;
    Open(action);
    // Chooses another card than the deer the action named. If coming back from the money windows
    // applied the action again, the deer would be selected and the check at the end would notice.
    game.Tap("ShopWindow/sheep_active");
    game.Expect("CardSelection/Title", "Sheep");
    for (const auto& [button, window] :
         {std::pair("PremiumBalance/Button", "PaymentGUI"), std::pair("Balance/Button", "BankWindow")}) {
        game.Tap(button);
        game.UntilShown(window);
        game.Wait(0.5);
        game.Press(Engine::Key::Escape);
        game.UntilGone(window);
        game.Wait(0.5);
        EXPECT_EQ(Selected(), "Sheep") << window;
    }
}

// After each sale the cards are asked for.
TEST_F(ShopWindowTest, TurnsNoPageWhenTheCardsAreKnownAnew) {
    // Set by the message that the cards have arrived. It is cleared right before each sale, so
    // that an earlier message can't pass for the answer to that sale.
    bool isKnown = false;
    game.Service<IMessageBus>().Subscribe<UserCardsReceivedMessage>(game.Find("MainMenu"),
                                                                    [&](const auto&) { isKnown = true; });
    // The lamp is looked up in the shop and the bench in the library, as both lists are filled
    // anew when the cards arrive.
    for (const std::string name : {"lamp", "bench"}) {
        ShopWindowAction action;
        action.IsOpenLibrary = name == "bench";
        if (!action.IsOpenLibrary) action.Filter = CardFilter(CardType::Decoration);
        Open(action);
        auto& pages = game.Get<Engine::PageView>("ShopWindow/Pages");
        // Turns pages until the card is in view, and stops at the last page so that a missing card
        // can't keep the loop going forever.
        while (!game.Shows("ShopWindow/" + name + "_active") && pages.Page() + 1 < pages.PageCount()) {
            pages.TurnTo(pages.Page() + 1);
            game.Wait(1);
        }
        game.Tap("ShopWindow/" + name + "_active");
        const int page = pages.Page();
        // On the first page a jump back to the start would go unnoticed, so the card has to lie
        // further on.
        EXPECT_GT(page, 0);
        isKnown = false;
        auto& cards = game.Service<ICardManager>();
        cards.SellCard(cards.GetCardByName(name), 1);
        game.Until("the cards", [&] { return isKnown; });
        EXPECT_EQ(pages.Page(), page);
        // A page that is still sliding in would be off zero, even if the page number were right.
        EXPECT_EQ(pages.Shown()->LocalPosition().x, 0);
        EXPECT_EQ(Selected(), cards.GetCardByName(name)->Translation());
    }
}

TEST_F(ShopWindowTest, NoticesANewLevel) {
    ShopWindowAction action;
    action.Filter = CardFilter(CardType::Animal);
    action.CardId = game.Service<ICardManager>().GetCardByName("deer")->Id;
    Open(action);
    ASSERT_TRUE(game.Shows("ButtonUnlock"));
    // Reports the new level straight to the level provider, without the server. The next line
    // doesn't wait, so the open window has to swap its button within this call.
    game.Service<IUserLevelProvider>().GrantedXp(
        Engine::ReadJson<std::shared_ptr<ReceivedXp>>(R"({"new_xp": 100000, "new_level": 20})"));
    EXPECT_TRUE(game.Shows("ButtonBuy"));
}

TEST_F(ShopWindowTest, QuickClicksOnALockedCardAreOnePurchase) {
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::Object(player, "level")["xp"] = 5000;
        DevServer::Object(player, "balance")["balance"] = 1000000;
    });
    game.Restart();
    const auto purchases = [&] { return std::ranges::count(game.Server.Received(), "Payment.buyCard"); };
    ShopWindowAction action;
    action.CardId = game.Service<ICardManager>().GetCardByName("gorilla")->Id;
    action.Filter = CardFilter(CardType::Animal);
    Open(action);
    // Calls the handler directly, three times with no game time in between, so that nothing on
    // screen can change and block the later clicks. No request has reached the server right after
    // them.
    for (int click = 0; click < 3; ++click) CallOperation(*game.Find("ButtonBuy"), "OnBuyClicked");
    EXPECT_EQ(purchases(), 0);
    game.Until("the purchase", [&] { return purchases() > 0; });
    // Waiting for the refusal gives a second request time to arrive before the final count. A
    // refused call still counts as received, so exactly one is right.
    game.UntilShown("StandardNotification");  // The back end doesn't sell it yet.
    EXPECT_EQ(purchases(), 1);
}

TEST_F(ShopWindowTest, SellsNoSecondStation) {
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) { DevServer::Object(player, "level")["xp"] = 5000; });
    game.Restart();
    Open(ShopWindowAction(game.Service<ICardManager>().GetCardByName("breeding_station")));
    game.Tap("ButtonBuy");
    game.Until("the reason", [&] { return game.ShowsTextWith("one is enough"); });
}

TEST_F(ShopWindowTest, SellsGiftsThatTheFriendGets) {
    constexpr int Tom = 2;
    // The friendship is made in the server's world before the gift window opens, because the gift
    // is for this friend.
    game.Server.Visit([](DevServer::World& world) { Befriend(world, Tom, world.Players().front()); });
    const CardPointer sheep = game.Service<ICardManager>().GetCardByName("sheep");
    const int own = sheep->Count();
    auto action = std::make_shared<ShopWindowAction>();
    action->Friend = {.UserId = Tom, .Name = "Tom"};
    action->Filter = CardFilter(CardType::Animal);
    game.Service<IMessageBus>().Publish(OpenWindow<GiftShopWindow>(game.Find("MainMenu"), action));
    game.Expect("GiftShopWindow/TitleLabel", "A gift for Tom");
    game.Wait(0.5);
    game.Tap("GiftShopWindow/deer_active");
    EXPECT_FALSE(Usable("ButtonBuy")) << "it is for higher levels";
    // The button is greyed out for the deer, but a tap on it still has to explain from which level
    // on it can be given.
    game.Tap("ButtonBuy");
    game.Expect("StandardNotification/TextLabel", "You can give this away from level 6 on.");
    game.TapText("OK");
    game.UntilGone("StandardNotification");
    game.Tap("GiftShopWindow/sheep_active");
    EXPECT_FALSE(game.Shows("GiftShopWindow/sheep_active/Count")) << "the player's own don't matter";
    game.Tap("ButtonBuy");
    EXPECT_FALSE(game.ShowsTextWith("needs a home")) << "nor does the player's zoo";
    game.Type("BuyCardNotification/AmountInput", "2");
    game.Tap("BuyCardNotification/PopupButton");
    // Two sheep at 140 each cost 280, which leaves 4,720 of 5,000. The player pays, but the
    // player's own number of sheep stays the same.
    game.Expect("Balance/Value", "4,720");
    game.Expect("StandardNotification/TextLabel", "Tom gets 2x Sheep from you.");
    EXPECT_EQ(sheep->Count(), own);
}

}  // namespace
}  // namespace Verantis::Pavilo
