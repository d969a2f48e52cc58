/*
 * Checks how the tasks of a collection are fulfilled, praised and rewarded, and where the guide
 * sends a player who lacks a card. The longer tests set the player up on the server, restart so
 * that the client loads it, then place penguins and follow the popups. The tests of the guide make
 * a single task from a text, change the card or the offer it depends on, and ask the guide for its
 * state. A guide is made after such a change, so that it judges the new situation.
 */
#include "progress/collections/TaskCollectionsManager.h"

#include <gtest/gtest.h>

#include "backend/Statistics.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/World.h"
#include "engine/widgets/Button.h"
#include "events/offers/PrimeOfferService.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/view/InputManager.h"
#include "progress/collections/TaskCollectionFilter.h"
#include "progress/collections/TaskCollectionGuide.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::JsonList;
using DevServer::JsonObject;

class TaskCollectionsTest : public testing::Test {
protected:
    // All is done but for the first animal, the penguin.
    void StartNearTheEnd(int64_t experience = 0, const JsonList& fulfilled = {30201, 30301, 30302, 30401, 30402},
                         const char* collection = "3") {
        // The first start gives the server a player to change, the restart makes the client load
        // the changes. The five default tasks belong to the second, third and fourth entry, so the
        // window says "3 of 4 done" and only the penguin is open.
        game.Start();
        SetExperience(game.Server, experience);
        SetFulfilled(fulfilled, collection);
        ReleasePenguins();
        game.Restart();
    }
    void ReleasePenguins() {
        // Park and card library both record the penguins, grown and young, so both are changed in
        // one visit. Otherwise cards would count as built without any animal in the park.
        game.Server.Visit([](DevServer::World& world) {
            JsonObject& player = LastPlayer(world);
            for (const char* name : {"penguin", "penguin_baby"}) {
                const JsonObject& kind = *DevServer::FindPrototype(world, DevServer::Animals, name);
                JsonList& animals = DevServer::List(DevServer::Object(player, "park"), "animals");
                // The animals to keep are moved to the front and the rest is handed back as a
                // range, which the erase below cuts off. Without it the list would keep its old
                // length.
                const auto others =
                    std::ranges::remove(animals, kind.at("id"), [](auto& each) { return each.at("animal_id"); });
                animals.erase(others.begin(), others.end());
                JsonList& cards = DevServer::List(DevServer::Object(player, "cards"), "library");
                // A kind whose card the player doesn't hold has nothing to reset.
                if (JsonObject* card = DevServer::Find(cards, "id", kind.at("card_id"))) (*card)["built"] = 0;
            }
        });
    }
    void SetFulfilled(const JsonList& tasks, const char* collection) {
        // The list is replaced, not added to, so tasks left out become open again. The client
        // hears of it only when it next loads the collections.
        ChangePlayer(game.Server, [&](JsonObject& player) {
            DevServer::Object(DevServer::Object(player, "task_collections"), collection)["fulfilled"] = tasks;
        });
    }
    void OpenWindow() {
        game.TapText("Trophies");
        game.TapText("Collections");
        game.UntilShown("TaskCollectionsWindow");
    }
    void TakePenguins() {
        UseCard(&game.Service<InputManager>(), game.Service<ICardManager>().GetCardByName("penguin"), false);
    }
    // The next one stands beside the first already.
    void PlacePenguins() {
        game.UntilShown("ConfirmButton");
        // Not every cell has room, so the cells are tried in turn until the button can be used.
        // The step in between lets the game judge the cell before the button is asked.
        for (const Cell cell : IceEnclosure().GetInnerCells()) {
            game.Service<InputManager>().InjectCurrentCell(cell);
            game.Step();
            if (game.Get<Button>("ConfirmButton").Usable()) break;
        }
        // One tap for each of two penguins. The second needs no search, as it already has its
        // place.
        game.Tap("ConfirmButton");
        game.Tap("ConfirmButton");
        game.Tap("CancelButton");  // There is a third card.
    }
    EnclosureContainerModule& IceEnclosure() {
        const IEntityManager& park = *game.Service<IInstanceManager>().Own().EntityManager;
        for (const GameEntityPointer& entity : park.GetEntitiesOfType(GameEntityType::Enclosures)) {
            auto& enclosure = Need(entity->GetModule<EnclosureContainerModule>());
            const auto& types = entity->GetModule<EnclosureDataProvider>()->Template().EnclosureTypes;
            // The types are bits, so an enclosure for ice and something else is fine, too.
            const bool isOfIce = (types & AnimalsEnclosuresCategory::Ice) != 0;
            const std::string residents = enclosure.GetAnimalType();
            // Animals of another kind rule an enclosure out. One with penguins is accepted, so the
            // same enclosure is found again after placing.
            if (isOfIce && (residents.empty() || residents == "penguin")) return enclosure;
        }
        throw std::logic_error("there is no place for penguins");
    }
    // Looked up at each call, so that a wait sees what the last answer of the server has put
    // there.
    const VOTaskCollection& Collection() { return *game.Service<ITaskCollectionsManager>().Collections().front(); }
    // Makes a task that belongs to no collection. The text holds the deed, the animal and the
    // number: "buildanimal:dodo:2" asks for two dodos. RefreshCard has to come after the text,
    // from which it finds the card that the guide needs.
    static TaskCollectionTaskPointer About(const std::string& text) {
        const auto task = std::make_shared<VOTaskCollectionTask>();
        task->TaskString = text;
        task->RefreshCard();
        return task;
    }

    Game game;
};

TEST_F(TaskCollectionsTest, TheLastAnimalBringsTheCard) {
    StartNearTheEnd();
    game.Server.AddFault({.Kind = DevServer::FaultKind::Garbage, .Call = "taskCollection.getTaskCollections"});
    OpenWindow();  // It shows what is known.
    game.Expect("TaskCollectionsWindow/ProgressText", "3 of 4 done");
    const CardPointer penguin = game.Service<ICardManager>().GetCardByName("penguin");
    const int penguins = penguin->Count();
    // Emptied on the client only, to see the mark appear. The old number is put back because the
    // penguins are placed from this stock afterwards.
    penguin->SetCount(0);
    game.UntilShown("TaskCollectionEntryViewModel/NotInStock");
    penguin->SetCount(penguins);
    game.UntilGone("TaskCollectionEntryViewModel/NotInStock");
    const CardPointer fox = game.Service<ICardManager>().GetCardByNameAndType("fox", CardType::Animal);
    EXPECT_EQ(fox->Count(), 0);
    game.Tap("TaskCollectionEntryViewModel");
    // This takes the card in hand, so PlacePenguins can follow without TakePenguins.
    game.Tap("ActionButton");
    PlacePenguins();
    game.UntilPopup("TaskCollectionRewardNotification");
    game.TapText("OK");
    game.Until("the fox", [&] { return fox->Count() == 1; });
    game.UntilGone("TaskCollectionRewardNotification");
    EXPECT_TRUE(Collection().Finished);
    game.Restart();  // The back end knows of the card, too.
    EXPECT_EQ(game.Service<ICardManager>().GetCardByNameAndType("fox", CardType::Animal)->Count(), 1);
}

TEST_F(TaskCollectionsTest, TheFirstAnimalLeadsToItsCollectionOnce) {
    StartNearTheEnd(10000, {30201});  // Nobody is told what they did long ago.
    TakePenguins();
    PlacePenguins();
    game.Until("a word", [&] { return game.ShowsTextWith("Penguin: done! The whole collection wins you"); });
    game.TapText("Have a look");
    game.Expect("CollectionTitle", "First friends");
}

TEST_F(TaskCollectionsTest, ANewLevelTellsOfWhatWasDoneBefore) {
    StartNearTheEnd(DevServer::ExperienceOf(6) - 1, {30201});
    // The game was loaded one point short of level 6, and this adds the missing one. No animal is
    // placed, so the word can only be about the task that was fulfilled before.
    SetExperience(game.Server, DevServer::ExperienceOf(6));
    game.Service<IUserLevelProvider>().RefreshLevel();
    game.Until("a word", [&] {
        // Any other popup is closed on the way. "&& false" keeps that from counting as success,
        // and the text is looked for again in the next round.
        return game.ShowsTextWith("done! The whole collection wins you") || (game.ClosePopup() && false);
    });
}

TEST_F(TaskCollectionsTest, LaterAnimalsArePraisedToo) {
    StartNearTheEnd(10000, {30201});
    // Once the player has seen the window, a finished animal brings the short praise with the
    // count and not the long word about the prize that the tests above wait for.
    OpenWindow();
    game.Tap("TaskCollectionsWindow/CloseButton");
    TakePenguins();
    PlacePenguins();
    const auto isPraised = [&] { return game.ShowsTextWith("Penguin: done! 2 of 4."); };
    game.Until("praise", isPraised);
    game.Wait(1);  // Nobody has read it by then.
    // The shop covers praise that was up for just a second, so it has to come back once the shop
    // is closed.
    game.TapText("Shop");
    game.UntilShown("ShopWindow");
    EXPECT_FALSE(isPraised());
    game.Tap("ShopWindow/CloseButton");
    game.Until("the same praise again", isPraised);

    game.TapText("Shop");
    // All seven tasks, the two of the penguin included, are now done on the server. Opening the
    // window makes the client load that, and "2 of 4" is out of date.
    SetFulfilled({30101, 30102, 30201, 30301, 30302, 30401, 30402}, "3");
    game.Tap("ShopWindow/CloseButton");
    OpenWindow();
    game.Expect("TaskCollectionsWindow/ProgressText", "4 of 4 done");
    game.Tap("TaskCollectionsWindow/CloseButton");
    game.UntilPopup("TaskCollectionRewardNotification");
    game.TapText("OK");
    // Looks ten times, a second apart, because praise that was put off might return late.
    for (int second = 0; second < 10; ++second, game.Wait(1)) EXPECT_FALSE(isPraised());
}

TEST_F(TaskCollectionsTest, ATaskIsAsFarAsTheBackEndSays) {
    game.Start();
    const int sheep = game.Service<ICardManager>().GetCardByNameAndType("sheep", CardType::Animal)->Id;
    // Finds the task anew each time, as the answer may replace the objects. The check of the text
    // below makes sure that the two indexes still lead to the sheep.
    const auto release = [&]() -> const VOTaskCollectionTask& { return *Collection().Entries.at(2)->Tasks.at(1); };
    ASSERT_EQ(release().TaskString, "release:sheep:1");
    // Only the message is sent and no sheep is released. The client marks the task as done at
    // once, and the server, which knows of no release, takes that back.
    game.Service<IMessageBus>().Publish(
        UpdateStatActionMessage(game.Find("MainMenu"), AnimalActions::Released, sheep, 1));
    EXPECT_TRUE(release().IsDone());
    game.Until("the answer", [&] { return !release().IsDone(); });
}

TEST_F(TaskCollectionsTest, ACardIsNotRedeemedForNoParts) {
    game.Start();
    const TaskCollectionTaskPointer task = About("buildanimal:snow_leopard:2");
    const CardPointer part = game.Service<ICardManager>().GetCardPartByRedeemId(task->Card->Id);
    part->GetCardInfo<CardPartInfo>()->Parts = 0;  // The catalogue doesn't tell how many it takes.
    // None held is as many as none needed, so a bare comparison would call the parts complete. An
    // unknown number has to lead to the shop.
    EXPECT_EQ(TaskCollectionGuide(task).State(), TaskCollectionTaskState::Shop);
}

TEST_F(TaskCollectionsTest, PartsCanBeCompletedFromTheMinimumOn) {
    game.Start();
    const TaskCollectionTaskPointer task = About("buildanimal:dodo:2");
    auto& cards = game.Service<ICardManager>();
    const CardPointer part = cards.GetCardPartByRedeemId(task->Card->Id);
    // Exactly the minimum, which is the lowest number that has to be enough.
    cards.AddCard(*part, *part->GetCardInfo<CardPartInfo>()->MinimumParts);
    EXPECT_EQ(TaskCollectionGuide(task).State(), TaskCollectionTaskState::PartsComplete);
    EXPECT_TRUE(TaskCollectionGuide(task).MayGo());
}

TEST_F(TaskCollectionsTest, TheMuseumBringsWhatNobodyElseHas) {
    game.Start();
    const TaskCollectionTaskPointer task = About("buildanimal:mammoth:2");
    // With trade ruled out, the museum is what remains for this card.
    game.Service<ICardManager>().GetCardPartByRedeemId(task->Card->Id)->InTrade = false;
    EXPECT_EQ(TaskCollectionGuide(task).State(), TaskCollectionTaskState::Museum);
}

TEST_F(TaskCollectionsTest, AnimalsAreBroughtTogetherOnlyWhereItHelps) {
    game.Start();
    About("buildanimal:giraffe:9")->AnimalsInPark().front()->SetEnclosureEntity(nullptr);  // It lives elsewhere.
    EXPECT_EQ(TaskCollectionGuide(About("animalsinenclosure:giraffe:9")).State(), TaskCollectionTaskState::BuiltMove);
    // Moving a giraffe doesn't change how many live in the park. It helps a task that wants them
    // in one enclosure, but not one that merely counts them.
    EXPECT_NE(TaskCollectionGuide(About("buildanimal:giraffe:9")).State(), TaskCollectionTaskState::BuiltMove);
}

TEST_F(TaskCollectionsTest, TheShopOffersToSetFreeWhoIsBoughtForThat) {
    game.Start();
    const TaskCollectionTaskPointer task = About("release:elephant:1");
    // Made while the card is still lacking, so that it leads to the shop. With the elephant in
    // stock, a new guide could choose another way.
    const TaskCollectionGuide toShop(task);
    game.Service<ICardManager>().AddCard(*task->Card, 1);
    toShop.Go(game.Find("MainMenu"));
    game.Tap("ButtonSell");
    game.Expect("RewardLabel", std::to_string(task->Card->ReleaseXp()));
}

TEST_F(TaskCollectionsTest, WhoLivesInTheParkIsSetFreeOnlyWhenTheShopHasNoOther) {
    game.Start();
    const TaskCollectionTaskPointer task = About("release:elephant:1");
    EXPECT_EQ(TaskCollectionGuide(task).State(), TaskCollectionTaskState::Shop);
    // The elephant in the park is the same as before; only the shop's offer goes, and the answer
    // changes from Shop to Release.
    task->Card->InShop = false;
    const TaskCollectionGuide guide(task);
    EXPECT_EQ(guide.State(), TaskCollectionTaskState::Release);
    EXPECT_TRUE(guide.MayGo());
    guide.Go(game.Find("MainMenu"));
    game.Until("what the box does", [&] { return game.ShowsTextWith("set it free"); });
}

// The first that hasn't ended yet. It may bring coins, too: as many as the card's number.
TEST_F(TaskCollectionsTest, ACardInTheCurrentOfferLeadsThere) {
    game.Start();
    const TaskCollectionTaskPointer task = About("buildanimal:dodo:2");
    const std::string dodo = std::to_string(task->Card->Id);
    // The first payout has the card's number as a sum of money and must not match. The second
    // names the card behind some coins and with an amount, so the whole list has to be read.
    for (const auto& [payout, isOffered] : {std::pair("money:" + dodo, false), {"money:5;card:" + dodo + ":2", true}}) {
        // A fault serves one answer, so each round adds its own before asking. "savanna" has run
        // out by the time of the check, which leaves "garden" as the current offer.
        game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                              .Call = "primeOffer.getOffers",
                              .Message = R"({"offers": [{"name": "savanna", "payout": "money:5", "expires": 1},
                                             {"name": "garden", "expires": 99, "payout": ")" +
                                         payout + "\"}]}"});
        game.Service<PrimeOfferService>().getOffers();
        game.Wait(2);
        EXPECT_EQ(TaskCollectionGuide(task).State() == TaskCollectionTaskState::PrimeOffer, isOffered) << payout;
    }
}

TEST_F(TaskCollectionsTest, ACardThatAnotherCollectionBringsLeadsToThatOne) {
    game.Start();
    const auto& cards = game.Service<ICardManager>();
    const std::vector both{cards.GetCardByName("penguin"), cards.GetCardByName("giraffe")};
    const auto filter = [&](TaskCollectionFilterType type) {
        const auto& collection = game.Service<ITaskCollectionsManager>().Collections().front();
        return TaskCollectionFilter(type, "", "", "", collection).FilterCards(both);
    };
    // The filter of the first collection keeps the penguin, which it asks for, and drops the
    // giraffe.
    EXPECT_EQ(filter(TaskCollectionFilterType::Collection), std::vector{both.front()});
    EXPECT_EQ(filter(TaskCollectionFilterType::NoFilter), both);

    OpenWindow();
    // The window is open at the first collection. The dodo is the prize of another one, so the
    // guide has to switch the window to that and not send the player to the shop.
    TaskCollectionGuide(About("buildanimal:dodo:2")).Go(game.Find("MainMenu"));
    game.Expect("CollectionTitle", "Feathers");
}

}  // namespace
}  // namespace Verantis::Pavilo
