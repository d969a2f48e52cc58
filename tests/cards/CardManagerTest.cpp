/*
 * Checks how card records are read, filtered and stored, and how the manager keeps the player's
 * counts in step with a development server. The fixture subscribes to messages, logs in, starts
 * the services one by one and waits for the first library. Tests then act through the manager, the
 * payments or the message bus and wait until an answer has had its effect. Changes records single
 * counts and Libraries whole deliveries, so a test can tell which way a count came.
 */
#include "cards/CardManager.h"

#include <gmock/gmock.h>

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "cards/CardFilter.h"
#include "cards/CardMessages.h"
#include "cards/CardNotifications.h"
#include "cards/CardPayments.h"
#include "cards/CardService.h"
#include "cards/boosters/BoosterRecords.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/World.h"
#include "engine/base/Log.h"
#include "store/IPaymentManager.h"
#include "tests/BackEnd.h"
#include "tests/backend/BackendRun.h"

namespace Verantis::Pavilo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// --- Records

TEST(CardTest, IsReadWithoutLosingACardToOneValue) {
    SetLogSilent(true);
    const auto cards = ReadJson<std::vector<CardPointer>>(R"([
        {"id": "17", "name": "lion", "type": "enclosure_object", "rarity": "rare", "price": "250", "currency": "premium",
         "level": 4, "normalized": 250, "unique": "1", "in_shop": 1, "in_trade": true, "in_booster": "true", "count": null},
        {"id": 18, "price": "much"},
        {"id": 19, "type": "enclosureobject", "rarity": "", "currency": "shells", "parts": "3", "redeem_card_id": 17},
        {"id": 20, "rarity": "odd"},
        null, 7])");
    SetLogSilent(false);
    // Of the six entries 17, 19 and 20 stay. A price that isn't a number costs 18 the whole
    // record, and null and 7 are no records.
    ASSERT_EQ(cards.size(), 3);
    const VOCard& lion = *cards[0];
    EXPECT_EQ(lion.Id, 17);
    EXPECT_EQ(lion.Type, CardType::EnclosureObject);
    EXPECT_EQ(lion.Rarity, CardRarity::Rare);
    // The string "1" and the number 1 are read as true, but the word "true" in quotes is not.
    EXPECT_TRUE(lion.Unique && lion.InShop && lion.InTrade && !lion.InBooster);
    EXPECT_EQ(lion.Price.Price, 250);
    EXPECT_EQ(lion.Price.Kind, Currency::Premium);
    EXPECT_EQ(lion.Price.MinLevel, 4);
    EXPECT_EQ(lion.ReleaseXp(), 5);

    EXPECT_EQ(cards[1]->Type, CardType::Unknown);
    EXPECT_EQ(cards[1]->Rarity, CardRarity::Common);
    EXPECT_EQ(cards[1]->Price.Kind, Currency::Default);
    EXPECT_EQ(cards[1]->Parts, 3);
    // A rarity that is empty becomes Common, while an unknown word such as "odd" leaves the enum's
    // zero value.
    EXPECT_EQ(cards[2]->Rarity, CardRarity{});
}

TEST(CardTest, FiltersByTypeAndCategory) {
    VOCard card;
    card.Type = CardType::Animal;
    card.Category = AnimalsEnclosuresCategory::Grass | AnimalsEnclosuresCategory::Savanna;
    const CardFilter savanna(CardType::Animal | CardType::Enclosure, AnimalsEnclosuresCategory::Savanna);
    EXPECT_TRUE(CardFilter().FilterCard(card));
    EXPECT_TRUE(CardFilter(CardType::Animal).FilterCard(card));
    // Grass | Savanna shares one flag with the filter, and that is enough; the type has to match
    // as well.
    EXPECT_TRUE(savanna.FilterCard(card));
    EXPECT_FALSE(CardFilter(CardType::Enclosure).FilterCard(card));
    EXPECT_FALSE(CardFilter(CardType::Animal, AnimalsEnclosuresCategory::Ice).FilterCard(card));
    EXPECT_EQ(savanna.OverwriteWith(CardFilter()), savanna);
    EXPECT_TRUE(savanna.Overlaps(CardFilter(CardType::Animal, AnimalsEnclosuresCategory::Savanna)));
    // Stricter than passing a card: the filter without a category accepts the card above, yet
    // doesn't overlap with one that asks for Savanna.
    EXPECT_FALSE(savanna.Overlaps(CardFilter(CardType::Animal)));
}

// --- The player's cards

class CardManagerTest : public testing::Test, public Object {
protected:
    static constexpr int Lion = 101;
    static constexpr int Tree = 501;

    // Subscribes before the login, so that no message is missed, and returns only once the first
    // library is in. Libraries is therefore 1 when a test begins, and the next delivery has come
    // when it reaches 2.
    CardManagerTest() {
        run.Get<IMessageBus>().Subscribe<UserCardChangedMessage>(this, [this](const auto& message) {
            Changes.emplace_back(message.ChangedCard->Id, message.OldCount, message.NewCount);
        });
        run.Get<IMessageBus>().Subscribe<UserCardsReceivedMessage>(this, [this](const auto&) { ++Libraries; });
        run.Get<IUserManager>().Login("", "English");
        run.Until([&] { return run.LoggedIn; });
        for (IInitializable* service : std::initializer_list<IInitializable*>{
                 dynamic_cast<IInitializable*>(&run.Get<IPaymentManager>()),
                 dynamic_cast<IInitializable*>(&run.Get<IGameConstants>()), &manager}) {
            service->Initialize();
            run.Until([&] { return service->IsInitialized(); });
        }
        run.Until([&] { return Libraries == 1; });
    }
    VOCard& Card(int id) { return Need(manager.GetCard(id).get()); }
    // Asks the server itself, past the client. A card missing from the library counts as 0, and
    // parts aren't looked for.
    int Owned(int card) {
        DevServer::JsonObject player = ReadPlayer(server);
        DevServer::JsonList& library = DevServer::List(DevServer::Object(player, "cards"), "library");
        const DevServer::JsonObject* holding = DevServer::Find(library, "id", card);
        return holding ? static_cast<int>(DevServer::Whole(*holding, "count")) : 0;
    }

    // Members are built in this order: run needs server, and manager comes from run.
    DevServer::Server server{{}};
    BackendRun run{server};
    CardManager& manager = dynamic_cast<CardManager&>(run.Get<ICardManager>());
    std::vector<std::tuple<int, int, int>> Changes;
    int Libraries = 0;
};

TEST_F(CardManagerTest, KnowsWhatThePlayerHas) {
    EXPECT_EQ(Card(Tree).Count(), 3);
    EXPECT_THAT(Changes, IsEmpty()) << "the library arrives as a whole";
    EXPECT_THAT(manager.GetUserCards(), testing::Contains(manager.GetCard(Tree)));
    EXPECT_EQ(manager.GetCardByNameAndType("tree_oak", CardType::Decoration)->Id, Tree);
    EXPECT_EQ(manager.GetCard(-1), nullptr);

    const CardPointer old = manager.GetCard(Tree);
    manager.RefreshCards();
    run.Until([&] { return manager.GetCard(Tree) != old; });
    // The new catalogue is there before its library, so the counts must be carried over from the
    // old cards in the meantime.
    EXPECT_EQ(Libraries, 1);
    EXPECT_EQ(Card(Tree).Count(), 3) << "they are not gone until the library comes";
    run.Until([&] { return Libraries == 2; });
    EXPECT_EQ(Card(Tree).Count(), 3);
}

TEST_F(CardManagerTest, ABrokenRecordCostsOneCard) {
    manager.RegisterCardInfoHandler(
        [](const Json& record) { return std::make_shared<CardPartInfo>(record["part"].As<CardPartInfo>()); });
    // Hands in the answer directly, and the manager has dealt with it when the call returns. In
    // record 7 the part is a list instead of an object, which costs this card alone; the empty
    // object of 8 will do.
    run.Get<CardService>().getAllCards.Prime(Json::Parse(R"([{"id": 7, "part": [7]}, {"id": 8, "part": {}}])"));
    EXPECT_FALSE(manager.GetCard(7));
    EXPECT_TRUE(manager.GetCard(8));
}

TEST_F(CardManagerTest, CardsCanBeKeptOnTheDevice) {
    run.Get<ICardPartManager>();  // Knows what is told of parts.
    VOCard& lion = Card(Lion);
    lion.ManuallyUnlocked = true;
    lion.Price.Kind = Currency::Premium;
    const auto info = std::make_shared<CardPartInfo>();
    info->RedeemCardId = Tree;
    info->Parts = 3;
    lion.AddCardInfo(info);

    // Writes the card and reads it back. The result is another object than the manager's, so the
    // two are compared by their written form.
    const auto kept = ReadJson<VOBoosterCard>(WriteJson(VOBoosterCard{manager.GetCard(Lion), true, 5}));
    EXPECT_TRUE(kept.Revealed);
    EXPECT_EQ(kept.BoosterId, 5);
    EXPECT_NE(kept.Card, manager.GetCard(Lion));
    EXPECT_EQ(WriteJson(StoredCard{kept.Card}), WriteJson(StoredCard{manager.GetCard(Lion)}));
    EXPECT_EQ(kept.Card->Type, CardType::Animal);
    EXPECT_EQ(kept.Card->Price.Kind, Currency::Premium);
    EXPECT_EQ(kept.Card->GetCardInfo<CardPartInfo>()->Parts, 3);
}

TEST_F(CardManagerTest, CountsWhatIsBought) {
    auto& payments = run.Get<IPaymentManager>();
    payments.ExecuteRequest(std::make_shared<BuyCardRequest>(manager.GetCard(Tree), 2));
    payments.ExecuteRequest(std::make_shared<BuyCardRequest>(manager.GetCard(Tree), 1));
    run.Until([&] { return Changes.size() == 2; });
    EXPECT_THAT(Changes, ElementsAre(std::tuple(Tree, 3, 5), std::tuple(Tree, 5, 6)));
    EXPECT_EQ(Owned(Tree), 6);
}

TEST_F(CardManagerTest, KeepsWhatIsBoughtWhileTheLibraryIsOnItsWay) {
    const auto questions = [this] { return std::ranges::count(server.Received(), "Shop.getLibraryCards"); };
    const auto before = questions();
    server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "Shop.getLibraryCards", .Seconds = 0.5});
    run.Get<IMessageBus>().Publish(UserCardsUpdateRequired(this));
    // Buys only after the question has reached the server, so that the library can still be on its
    // way while the count changes.
    run.Until([&] { return questions() > before; });
    run.Get<IPaymentManager>().ExecuteRequest(std::make_shared<BuyCardRequest>(manager.GetCard(Tree), 2));
    run.Until([&] { return Libraries == 2 && !Changes.empty(); });
    // 3 + 2 = 5: the library that arrives late neither takes the purchase back nor adds it again.
    EXPECT_EQ(Card(Tree).Count(), 5);
}

TEST_F(CardManagerTest, CountsOnceWhatTheLibraryKnewAlready) {
    // Only the client counts this card, 4 against the server's 3, and it returns to the server's
    // count without the test asking for a refresh.
    manager.AddCard(Card(Tree), 1);
    EXPECT_EQ(Card(Tree).Count(), Owned(Tree) + 1);
    run.Until([&] { return Card(Tree).Count() == Owned(Tree); });
}

TEST_F(CardManagerTest, GivesCardsAwayForWhatTheyAreWorth) {
    std::shared_ptr<ReceivedXp> experience;
    run.Get<IMessageBus>().Subscribe<XpReceivedMessage>(this, [&](const auto& message) { experience = message.Xp; });
    const auto coins = [this] { return run.Get<IBalanceProvider>().GetBalance().Default; };
    const int64_t before = coins();
    manager.SellCard(manager.GetCard(Tree));
    // Without an amount SellCard opens a popup first; the number chosen there is what gets sold,
    // and 3 - 2 = 1 remains.
    dynamic_cast<SellCardNotificationData&>(*run.Popups.back().Data).Amount = 2;
    run.PressButton();
    run.Until([&] { return coins() > before; });
    EXPECT_EQ(Card(Tree).Count(), 1);

    manager.ReleaseCard(manager.GetCard(Lion), 1);
    run.Until([&] { return experience != nullptr; });
    EXPECT_EQ(Card(Lion).Count(), 0);
    EXPECT_GT(experience->XpGranted, 0);

    manager.SellCard(manager.GetCard(Tree), 2);  // There is only one.
    run.Step(30);
    // Whether the server sells one or none is left open; the client has to show the same count.
    EXPECT_EQ(Card(Tree).Count(), Owned(Tree));
}

TEST_F(CardManagerTest, AsksBeforeItUnlocks) {
    VOCard& lion = Card(Lion);
    lion.Price.MinLevel = 2;
    const VOPrice price = manager.CalcUnlockPriceForCard(lion).value();
    // 200 to the power of 1.5 is about 2828.4; adding 1000 and dropping the fraction gives 3828.
    EXPECT_EQ(price.Price, 3828) << "200 to the power of 1.5, and 1000";
    EXPECT_EQ(price.Kind, Currency::Default);
    const auto request = std::make_shared<UnlockCardRequest>(manager.GetCard(Lion), price);
    run.Get<IPaymentManager>().ExecuteRequest(request);
    EXPECT_FALSE(request->IsUnderWay());

    UnlockCardResponse answer;
    answer.Result = PaymentResultIdent::Success;
    answer.Data.Card = manager.GetCard(Lion);
    // Puts the answer in place before the button asks for it. It holds the client's own card,
    // still locked, so the client itself has to set ManuallyUnlocked.
    run.Get<CardPaymentService>().unlockCard.SetResult(answer);
    run.PressButton();
    EXPECT_TRUE(lion.ManuallyUnlocked);
    // The count stays the same, but the message goes out, so that listeners hear of the unlocking
    // too.
    EXPECT_THAT(Changes, ElementsAre(std::tuple(Lion, 0, 0)));
}

TEST_F(CardManagerTest, ChangesCountsByItself) {
    Card(Tree).LastAction = 5;
    manager.AddCard(Card(Tree), 2);
    EXPECT_EQ(Card(Tree).Count(), 5);
    EXPECT_EQ(Card(Tree).LastAction, 5);
    manager.AddCard(Card(Tree), -1);
    // Taking a card away renews LastAction, while adding some has left it alone.
    EXPECT_GT(Card(Tree).LastAction, 5);
    EXPECT_THAT(Changes, ElementsAre(std::tuple(Tree, 3, 5), std::tuple(Tree, 5, 4)));
}

TEST_F(CardManagerTest, ListsTheCardsOfAGift) {
    ChangePlayer(server, [](DevServer::JsonObject& player) {
        DevServer::List(player, "notifications")
            .push_back(DevServer::JsonObject{{"id", 5},
                                             {"type", 171},
                                             {"delay", 0},
                                             {"params", DevServer::JsonObject{{"cards", {501, "101", 99999}}}}});
    });
    auto& notifications = run.Get<IBackendNotificationManager>();
    dynamic_cast<IInitializable&>(notifications).Initialize();
    notifications.RefreshNotifications();
    run.Until([&] { return !run.Popups.empty(); });
    const auto& gift = dynamic_cast<FreeCardNotificationData&>(*run.Popups.back().Data);
    // Ids may be numbers or strings and keep their order; 99999 is in no catalogue and is left
    // out.
    EXPECT_THAT(gift.Cards, ElementsAre(manager.GetCard(Tree), manager.GetCard(Lion)));
    EXPECT_EQ(gift.Id, 5);
}

}  // namespace
}  // namespace Verantis::Pavilo
