/*
 * Checks how tasks count and where they lead the player. The first tests pull the trigger of a
 * single GameTask by hand, without a game. The others run in a played park and have the factory
 * turn texts such as "feed:20" into tasks, which then count from messages and statistics; their
 * FindAction opens a window, moves the focus or explains why there is nothing to find. Start has
 * to come before Make, since the factory is a service of the running game.
 */
#include "tasks/Task.h"

#include <gmock/gmock.h>

#include "backend/Statistics.h"
#include "breeding/museum/MuseumManager.h"
#include "cards/ICardManager.h"
#include "devserver/Catalogue.h"
#include "park/life/TrashManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "tests/park/PlayedPark.h"

namespace Verantis::Pavilo {
namespace {

// A task with a trigger that the test pulls.
struct Counted {
    // Without a count function each pull is one step. With one, progress is what the function
    // returns beyond the start value.
    explicit Counted(float target, float start = 0, float progress = 0, GameTask::Count count = {})
        : Goal(target, start, progress, std::move(count)) {
        // The raw pointer is taken before the trigger is moved into the task. It stays valid
        // because the task owns the trigger from then on and lives as long as Pull does.
        auto trigger = std::make_unique<TaskTrigger>(&bus);
        Pull = [raw = trigger.get()] { raw->OnTrigger(); };
        Goal.AddTrigger(std::move(trigger));
        Goal.OnTaskProgress.Connect(&owner, [this](GameTask&) { ++Progresses; });
        Goal.OnTaskFulfilled.Connect(&owner, [this](GameTask&) { ++Fulfilments; });
    }
    // The bus and the owner stand before the task so that they are destroyed after it, as its
    // trigger and connections refer to them. The connections also hold this object's address, so
    // it must not be copied or moved.
    MessageBus bus;
    Object owner;
    GameTask Goal;
    std::function<void()> Pull;
    int Progresses = 0;
    int Fulfilments = 0;
};

TEST(GameTaskTest, CountsStepsUpToItsTarget) {
    Counted steps(3);
    // One pull more than the target of 3: the third and the fourth each report the fulfilment, so
    // listeners have to cope with hearing it again.
    for (int pull = 0; pull < 4; ++pull) steps.Pull();
    EXPECT_EQ(steps.Progresses, 4);
    EXPECT_EQ(steps.Fulfilments, 2) << "with each step after the goal";
}

TEST(GameTaskTest, CountsWhatHasGrownSinceItWasGiven) {
    float animals = 7;
    Counted growth(5, 7, 0, [&] { return animals; });
    // Counting starts at 7, so 9 animals are a progress of 2. With 8 it would be 1, but the higher
    // value stays: 2 of 5, or 0.4.
    animals = 9;
    growth.Pull();
    animals = 8;
    growth.Pull();
    EXPECT_EQ(growth.Goal.ProgressText(), "2/5") << "It never falls.";
    EXPECT_FLOAT_EQ(growth.Goal.ProgressPercent(), 0.4F);
    growth.Goal.UpdateProgress(12);
    EXPECT_TRUE(growth.Goal.IsFinished());
    EXPECT_EQ(growth.Fulfilments, 1);
}

class TaskFactoryTest : public PlayedPark {
protected:
    // Throws for a text that can't be understood, so a test needs no check of its own to fail on
    // one. TryCreateTask returns an empty pointer instead.
    TaskPointer Make(const std::string& text) { return game.Service<ITaskFactory>().CreateTask(text, 0, 0); }
};

TEST_F(TaskFactoryTest, UnderstandsEverythingThatTheBackEndAsksFor) {
    Start();
    for (const char* text : {"build:animal:4:3",
                             "build:enclosure:4:1",
                             "build:decoration:8:2",
                             "buildnew:animal:4:3",
                             "buildnew:animal:rare:1",
                             "buildnew:decoration:8:2",
                             "buildnew:enclosure:4:1",
                             "buildtype:animal:lion:1",
                             "buildtype:building:food:1",
                             "buildtype:decoration:plant:5",
                             "buildtype:enclosure:enc_forest_small:1",
                             "buildnewtype:building:food:2",
                             "buildnewtype:decoration:plant:5",
                             "buildcard:101:1",
                             "finishtype:building:food:1",
                             "animalsinenclosure:lion:4",
                             "buildanimal:lion:2",
                             "money:5000:1",
                             "level:5:1",
                             "feed:20",
                             "removetrash:10",
                             "visitorsonce:100",
                             "expand:1"}) {
        const TaskPointer task = Make(text);
        ASSERT_TRUE(task) << text;
        EXPECT_EQ(task->TaskString, text);
    }
    // Three ways to be wrong: an unknown kind, an amount that is no number, and a word where
    // "build" expects a number. The last is easily missed, because "buildnew" does take a word
    // such as "rare".
    EXPECT_THROW(Make("socialscreenshots:1"), std::invalid_argument);
    EXPECT_THROW(Make("feed:many"), std::invalid_argument);
    EXPECT_THROW(Make("build:decoration:trees:1"), std::invalid_argument);
    EXPECT_FALSE(game.Service<ITaskFactory>().TryCreateTask("nonsense:1", 0, 0));
}

TEST_F(TaskFactoryTest, UnderstandsTheTasksOfTheDevelopmentBackEnd) {
    Start();
    game.Server.Visit([&](DevServer::World& world) {
        using namespace DevServer;
        // Goes through the server's own tables, so a new row with a task that the game can't read
        // fails here. Parts of story tasks also need a translation under "task_" and their name.
        for (const auto& storyTask : ReadTable(world, "story-tasks")) {
            for (const auto& [name, task] : storyTask.at("tasks").as_object()) {
                EXPECT_TRUE(Make(Text(task)) && Loca::Has("task_" + std::string(name))) << task;
            }
        }
        for (const auto& each : ReadTable(world, "mini-tasks")) EXPECT_TRUE(Make(Text(each.at("task")))) << each;
        for (const auto& each : ReadTable(world, "achievements")) {
            // Achievements keep their task without an amount, so one is added to make the text
            // complete.
            EXPECT_TRUE(Make(Text(each.at("task")) + ":1")) << each;
        }
    });
}

TEST_F(TaskFactoryTest, LeadsToTheCardThatPlayersCanHaveFirst) {
    Start();
    Make("buildtype:building:souvenir:1")->FindAction()();
    game.UntilShown("ShopWindow");
    game.Expect("CardSelection/Title", "Balloon stand");  // The souvenir shop comes later.
}

TEST_F(TaskFactoryTest, LeadsToTheShopThatKnowsWhetherTheCardsAreEnough) {
    Start();
    auto& cards = game.Service<ICardManager>();
    const CardPointer sheep = cards.GetCardByName("sheep");
    cards.AddCard(*sheep, 1);
    // The task asks for one sheep more than the player holds, then for exactly as many. With 1
    // sheep that is 2 and then 1, and only the second time may the shop say that it is enough.
    for (const auto& [more, areEnough] : {std::pair(1, false), std::pair(0, true)}) {
        Make("animalsinenclosure:sheep:" + std::to_string(sheep->Count() + more))->FindAction()();
        game.UntilShown("ShopWindow");
        game.Expect("CardSelection/Title", "Sheep");
        game.Tap("ButtonBuy");
        EXPECT_EQ(game.ShowsTextWith("You have enough for your task"), areEnough);
        game.ClosePopup();
        game.Press(Engine::Key::Escape);
        game.UntilGone("ShopWindow");
        game.Wait(0.5);
    }
}

TEST_F(TaskFactoryTest, LeadsToLandForSaleAsLongAsThereIsAny) {
    Start();
    Object watcher;
    std::optional<Cell> shown;
    game.Service<IMessageBus>().Subscribe<FocusMessage>(&watcher, [&](const auto& message) { shown = message.Cell; });
    // The park starts at -70 and is 170 high. A width of 170 puts its right edge at 100, and the
    // expected cell (105, -65) lies 5 beyond that edge and 5 above the lower bound. A width of 290
    // moves the edge to 220, where no land is left to buy.
    const auto growTo = [this](int width) {
        ParkManager& manager = *game.Service<IInstanceManager>().Own().Park;
        VOPark park = manager.ParkData();
        park.CellX = park.CellY = -70;
        park.CellWidth = width;
        park.CellHeight = 170;
        manager.ResizePark(park);
    };
    growTo(170);
    Make("expand:1")->FindAction()();
    EXPECT_EQ(shown, Cell(105, -65)) << "nothing is left beside the other two edges";
    growTo(290);
    // Forgets the cell of the first search. Otherwise the last check would find the old one and
    // couldn't tell that the focus has stayed where it was.
    shown.reset();
    Make("expand:1")->FindAction()();
    game.Until("a word", [&] { return game.ShowsText("Your zoo is as large as it can get."); });
    EXPECT_FALSE(shown);
}

TEST_F(TaskFactoryTest, LeadsToTheMuseumForWhatNobodySells) {
    Start();
    const auto& museum = game.Service<MuseumManager>();
    // The exhibits arrive some time after the start. The way to the museum can only be found once
    // it is known what is shown there.
    game.Until("the exhibits", [&] { return !museum.EraSlotModels().empty(); });
    const CardPointer mammoth = game.Service<ICardManager>().GetCardByName("mammoth");
    const TaskPointer task = Make("buildcard:" + std::to_string(mammoth->Id) + ":1");
    task->FindAction()();
    game.UntilShown("MuseumWindow");
    game.Service<ICardManager>().AddCard(*mammoth, 1);
    // The same task is asked twice, and the answer follows what the player has at that moment: the
    // museum without a mammoth, the shop with one.
    task->FindAction()();
    game.UntilShown("ShopWindow");
    game.Expect("CardSelection/Title", "Mammoth");  // The player has one.
}

TEST_F(TaskFactoryTest, LeadsToNoMuseumThatIsStillBuilt) {
    Start([](DevServer::JsonObject& park, DevServer::World& world) {
        for (auto& building : park.at("buildings").as_array()) {
            // Moves the completion of all buildings 3600 beyond the server's present time, before
            // the park is loaded. The museum is then still under construction when the task leads
            // there.
            building.as_object()["completion_time"] = world.Now() + 3600;
        }
    });
    const auto& museum = game.Service<MuseumManager>();
    game.Until("the exhibits", [&] { return !museum.EraSlotModels().empty(); });
    const CardPointer mammoth = game.Service<ICardManager>().GetCardByName("mammoth");
    Make("buildcard:" + std::to_string(mammoth->Id) + ":1")->FindAction()();
    game.Until("an explanation", [&] { return game.ShowsTextWith("The builders are still at work"); });
    game.TapText("Close");
    game.UntilGone("MuseumWindow");
}

TEST_F(TaskFactoryTest, CountsTheParkAndWhatThePlayerDoes) {
    Start();
    auto& animal = First<AnimalDataProvider>(GameEntityType::Animals, [](auto& each) { return !each.IsBaby(); });
    // Three tasks watch the same animal under different rules. The first counts what lives in an
    // enclosure, so moving is enough. The one for a type needs a building that the back end
    // rewarded, which is the last argument of the message. The one for a card needs only the
    // building.
    const TaskPointer together = Make("animalsinenclosure:" + animal.GameObjectType() + ":1");
    const TaskPointer built = Make("buildtype:animal:" + animal.GameObjectType() + ":1");
    const CardPointer card = game.Service<ICardManager>().GetCard(animal.CardId());
    const TaskPointer ofCard = Make("buildcard:" + std::to_string(card->Id) + ":1");
    game.Service<IMessageBus>().Publish(GameEntityMovedMessage(&animal, animal.GetEntity(), card));
    EXPECT_GE(together->CurrentProgress(), 1);
    EXPECT_EQ(built->CurrentProgress() + ofCard->CurrentProgress(), 0) << "It was only moved.";
    game.Service<IMessageBus>().Publish(GameEntityBuiltMessage(&animal, animal.GetEntity(), card, false));
    EXPECT_EQ(built->CurrentProgress(), 0) << "The back end gave nothing for it.";
    EXPECT_TRUE(ofCard->IsFinished());
    game.Service<IMessageBus>().Publish(GameEntityBuiltMessage(&animal, animal.GetEntity(), card, true));
    EXPECT_TRUE(built->IsFinished());
    EXPECT_EQ(built->Icon.CardId, card->Id);

    auto& baby = First<AnimalDataProvider>(GameEntityType::Animals, [](auto& each) { return each.IsBaby(); });
    // The task names the species and not the baby's own type. A baby has to count for the family
    // of its species all the same.
    const TaskPointer family = Make("animalsinenclosure:" + baby.Species().GameObjectType + ":1");
    const CardPointer cardOfBaby = game.Service<ICardManager>().GetCard(baby.CardId());
    game.Service<IMessageBus>().Publish(GameEntityBuiltMessage(&baby, baby.GetEntity(), cardOfBaby, true));
    EXPECT_GE(family->CurrentProgress(), 1);

    const TaskPointer feed = game.Service<ITaskFactory>().CreateTask("feed:2", 0, 0);
    game.Service<IStatistics>().IncrementStat(StatisticTypes::AnimalsFed, 2);
    EXPECT_TRUE(feed->IsFinished());
    // A task that is done stops listening: two more fed animals leave it at 2 and not at 4.
    feed->Done();
    game.Service<IStatistics>().IncrementStat(StatisticTypes::AnimalsFed, 2);
    EXPECT_EQ(feed->CurrentProgress(), 2);
    // The counts were raised only inside the game. Refreshing replaces them with those of the
    // server, which has heard of none, so the value returns to 0.
    game.Service<IStatistics>().RefreshStatistics();
    game.Until("the back end's count",
               [&] { return game.Service<IStatistics>().GetStatValue(StatisticTypes::AnimalsFed) == 0; });
}

TEST_F(TaskFactoryTest, LeadsToAnAnimalThatAsksForWhatIsToBeDone) {
    Start([](JsonObject& park, DevServer::World&) {
        auto& animals = park.at("animals").as_array();
        for (auto& animal : animals) {
            for (const char* need : {"current_food", "current_care", "current_fun"}) animal.as_object()[need] = 20.0;
        }
        // Animal 4 lacks food and care, animal 5 only food, and the others have 20 of each need.
        // The search below finds animal 5, the one that lacks food but not care, and feeding has
        // to lead there although animal 4 comes first in the list.
        animals.at(4).as_object()["current_food"] = animals.at(4).as_object()["current_care"] = 0.0;
        animals.at(5).as_object()["current_food"] = 0.0;
    });
    auto& hungry = First<AnimalDataProvider>(GameEntityType::Animals, [](const auto& animal) {
        return animal.Data().CurrentFood <= 0 && animal.Data().CurrentCare > 0;
    });
    Object watcher;
    std::optional<Cell> shown;
    game.Service<IMessageBus>().Subscribe<FocusMessage>(&watcher, [&](const auto& message) { shown = message.Cell; });
    Make("feed:1")->FindAction()();
    EXPECT_EQ(shown, hungry.Owner->Spatial->Anchor()) << "Others are hungry, too, but no sign tells it.";
    // Fun is at 20 for all of them, so no animal asks for it. The task then explains the need
    // instead of pointing at an animal.
    Make("entertain:1")->FindAction()();
    game.Until("what nobody asks for yet", [&] { return game.ShowsText(Loca::Get(AnimalNeed::Fun.ToolTip)); });
    Make("water:1")->FindAction()();
    game.Until("a word", [&] { return game.ShowsTextWith("No plant is thirsty right now."); });
    game.TapText("OK");
    Make("removetrash:1")->FindAction()();
    game.Until("a word", [&] { return game.ShowsTextWith("The paths are clean right now."); });
    game.TapText("OK");
    const Cell path = game.Service<IInstanceManager>().Own().PathNetwork->GetRandomCell().value();
    // The same task as above, now with waste on a known cell. Instead of the explanation, the
    // focus has to move to exactly that cell.
    game.Service<TrashManager>().DropWaste(path);
    Make("removetrash:1")->FindAction()();
    EXPECT_EQ(shown, path);
    Make("accel:1")->FindAction()();
    game.Until("what gives builders work", [&] { return game.ShowsTextWith("Built in"); });  // Unlike paths.
}

}  // namespace
}  // namespace Verantis::Pavilo
