#include <gtest/gtest.h>

#include "breeding/BreedingManager.h"
#include "breeding/BreedingWindowAction.h"
#include "cards/ICardManager.h"
#include "core/IGameRestarter.h"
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
    game.Tap("StandardBackendNotification/PopupButton");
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

}  // namespace
}  // namespace Verantis::Pavilo
