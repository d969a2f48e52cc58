#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Interface.h"
#include "tasks/ITutorialManager.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/tutorial/TutorialButton.h"
#include "tests/Game.h"
#include "tests/TemporaryFolder.h"

namespace Verantis::Pavilo {
namespace {

class Tutorials : public testing::Test {
protected:
    Tutorials() { Restart(); }

    // The player closes the game and comes back.
    void Restart() {
        game.reset();
        game.emplace(Game::Options{
            .Park = "empty", .Data = folder.Path / "client", .State = folder.Path / "server", .Tutorial = true});
        game->Start();
    }
    void ExpectHeadline(const std::string& text) { game->Expect("TutorialGuide/Headline", text); }

    // As the arrows ask for.
    void Use(const std::string& id) {
        const auto& interface = Application::Current().GetInterface();
        TutorialButton* button = nullptr;
        game->Until("the button " + id, [&] {
            const auto all = interface.Host().GetAllBelow<TutorialButton>();
            const auto found =
                std::ranges::find_if(all, [&](const auto* each) { return each->Id == id && each->IsInView(); });
            return found != all.end() && (button = *found);
        });
        game->Wait(0.5);  // Windows fade in.
        game->TapAt(interface.GetCamera().WorldToScreen(button->Middle()));
    }

    TemporaryFolder folder;
    std::optional<Game> game;
};

TEST_F(Tutorials, LeadTheNewPlayerThroughTheShopIntoHisPark) {
    ExpectHeadline("Welcome to your zoo!");
    game->TapText("Boosters");
    game->Wait(0.5);
    EXPECT_FALSE(game->Shows("BoosterWindow")) << "Only the buttons of the step do anything.";
    // News that pop up may take a touch.
    for (int tries = 0; tries < 10 && !game->ShowsText("Something new for the zoo"); ++tries) {
        Use("next");
        game->Wait(1);
    }

    ExpectHeadline("Something new for the zoo");
    Restart();
    ExpectHeadline("Something new for the zoo");
    game->UntilShown("TutorialPointer");
    Use("shop");
    ExpectHeadline("The shop");
    game->Press(Engine::Key::Escape);
    game->Wait(0.5);
    EXPECT_TRUE(game->Shows("ShopWindow"));
    Use("shopDecorations");
    ExpectHeadline("Choose whatever you like");
    Use("shopBuy");
    game->Tap("BuyCardNotification/PopupButton");
    ExpectHeadline("A good choice!");

    Restart();  // The shop is closed already: nobody has to do that once more.
    ExpectHeadline("Now find a nice place");
    Use("card");
    game->Tap("ConfirmButton");
    ExpectHeadline("Your animals need you");
    Use("next");
    Use("advisor");
    game->UntilShown("AdvisorWindow");
    game->Until("the end", [&] { return !game->Service<ITutorialManager>().InTutorial(); });
    game->Until("the first tasks", [&] { return !game->Service<IMiniTaskManager>().GetUserTasks().empty(); });
    game->Press(Engine::Key::Escape);
    game->UntilGone("AdvisorWindow");
    game->TapText("Boosters");
    game->UntilShown("BoosterWindow");
    Restart();
    EXPECT_FALSE(game->Service<ITutorialManager>().InTutorial());
}

}  // namespace
}  // namespace Verantis::Pavilo
