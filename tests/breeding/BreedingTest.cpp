#include <gtest/gtest.h>

#include "breeding/BreedingManager.h"
#include "breeding/BreedingWindowAction.h"
#include "cards/ICardManager.h"
#include "core/IGameRestarter.h"
#include "progress/Statistics.h"
#include "tasks/Task.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

class BreedingTest : public testing::Test {
protected:
    BreedingTest() { game.Start(); }

    const BreedingSlotModel& FirstPlace() { return game.Service<IBreedingManager>().SlotModels().at(0); }
    int CardsOf(const char* name) { return game.Service<ICardManager>().GetCardByName(name)->Count(); }
    void Restart() {
        game.Service<IGameRestarter>().RestartGame();
        game.Start();
    }
    void OpenStation() {
        game.Until("the places", [&] { return !game.Service<IBreedingManager>().SlotModels().empty(); });
        OpenBreedingWindow(game.Find("MainMenu"), nullptr);
        game.UntilShown("BreedingWindow");
    }
    void BreedLions() {
        game.Tap("BreedingSlotViewModel");
        game.Tap("BreedingSelectionSlotViewModel");
        game.Tap("BreedButton");
        game.TapText("Yes");
        game.TapText("To the station");
        game.UntilShown("Selection/ActiveSection");
    }

    Game game;
};

TEST_F(BreedingTest, APairHasABabyAfterItsTimeAndRests) {
    OpenStation();
    BreedLions();
    game.Expect("Selection/Chance", "50%");
    game.Tap("FodderButton");
    game.TapText("Yes");
    game.Expect("Selection/Chance", "100%");
    const int babies = CardsOf("lion_baby");

    game.Server.AdvanceTime(4 * 3600);
    Restart();
    game.Until("a baby", [&] { return CardsOf("lion_baby") == babies + 1; });
    game.Tap("BreedingFinishedNotification/PopupButton");
    EXPECT_TRUE(FirstPlace().IsOnCooldown());
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "abstractSlots.assumeFinished"), 1);
    Restart();
    EXPECT_EQ(CardsOf("lion_baby"), babies + 1);

    OpenStation();
    game.Tap("BreedingSlotViewModel");
    game.Tap("CooldownSection/Button");
    game.TapText("Yes");
    game.Until("the place is free", [&] { return !FirstPlace().IsBusy(); });
}

TEST_F(BreedingTest, TasksCountWhatTheyName) {
    auto& tasks = game.Service<ITaskFactory>();
    const TaskPointer anybody = tasks.CreateTask("breed:1", 0, 0);
    const TaskPointer lions = tasks.CreateTask("breed:lion:1", 0, 0);
    const TaskPointer zebras = tasks.CreateTask("breed:zebra:1", 0, 0);
    OpenStation();
    game.Tap("BreedingSlotViewModel");
    game.UntilShown("Pairs");
    game.Tap("CloseButton");  // Back to the places.
    game.UntilShown("Overview");

    BreedLions();
    game.TapText("Now and surely:");
    game.TapText("Yes");
    game.Tap("BreedingFinishedNotification/PopupButton");
    game.Until("a baby of anybody", [&] { return anybody->IsFinished(); });
    EXPECT_TRUE(lions->IsFinished());
    EXPECT_FALSE(zebras->IsFinished());
    Restart();
    EXPECT_EQ(game.Service<IStatistics>().GetActionSetAmount(AnimalActions::Bred), 1);
}

TEST_F(BreedingTest, ABrokenAnswerCostsNoBaby) {
    OpenStation();
    BreedLions();
    game.Tap("FodderButton");
    game.TapText("Yes");
    game.Expect("Selection/Chance", "100%");
    const int babies = CardsOf("lion_baby");
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Change, .Call = "abstractSlots.assumeFinished", .Message = R"({"slot": 7})"});
    game.Server.AdvanceTime(4 * 3600);
    Restart();
    game.Wait(2);
    game.Server.ClearFaults();
    game.Until("a baby", [&] { return CardsOf("lion_baby") == babies + 1; });
}

}  // namespace
}  // namespace Verantis::Pavilo
