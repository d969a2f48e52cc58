/*
 * Drives the vivarium window of the running game by taps and checks what it shows against the
 * park, the cards and the server. A test opens a house through its building, picks a tank in the
 * window's list and waits for the expected number of figures in the tank view. The window is
 * reached through IVivariumView::Instance, which is null while it is closed, so the helpers that
 * use it need LookInto first. Where a test edits the player on the server itself, it restarts the
 * game before it looks again.
 */
#include "vivarium/VivariumWindow.h"

#include "cards/bar/CardBar.h"
#include "devserver/calls/Buffs.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Skeleton.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "park/model/EffectMessages.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/view/EntityRenderComponent.h"
#include "tasks/Task.h"
#include "tests/park/placement/PlacingPlayer.h"
#include "ui/windows/Navigator.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumAnimationEvent.h"

namespace Verantis::Pavilo {
namespace {

// Each house has two tanks full of animals and an empty one.
class VivariumWindowTest : public PlacingPlayer {
protected:
    VivariumWindowTest() : PlacingPlayer("vivariums") {}

    // Finds the house by the category of its tanks and opens it through its data provider. The
    // wait matters: callers go on to dereference IVivariumView::Instance, which may still be null
    // right after the opening.
    void LookInto(int category) {
        for (const auto& house : Park().EntityManager->GetEntitiesOfType(GameEntityType::EnclosureBuildings)) {
            auto& building = *house->GetModule<EnclosureBuildingDataProvider>();
            if (building.TankCategory() == category) building.OpenEnclosureBuilding();
        }
        game.Until("the window", [] { return IVivariumView::Instance.Get() != nullptr; });
    }
    // The tank that is selected at the moment, so the answer changes with Choose. The window must
    // be open, as neither pointer is checked.
    VivariumDataProvider& Tank() { return *IVivariumView::Instance->SelectedEnclosureProvider(); }
    // Tanks count from 0 in the order in which the list's items are found; at() throws when there
    // are fewer.
    static SceneObject& InList(size_t tank) {
        return App().Scene.FindComponent<VivariumWindow>()->Host().GetAllBelow<VivariumSlotItem>().at(tank)->Host();
    }
    // The point to tap is worked out once, from the item's position at that moment, so the item
    // must have stopped moving by then.
    void Choose(size_t tank) {
        game.Wait(1);  // The window arrives.
        game.TapAt(App().GetInterface().GetCamera().WorldToScreen(InList(tank).Position()));
    }
    std::vector<VivariumAnimationEvent*> Figures() {
        return IVivariumView::Instance->TankView().GetAllBelow<VivariumAnimationEvent>();
    }
    // Figures are collected anew at each check, since they come and go some time after a tank is
    // chosen.
    void UntilFigures(size_t count) {
        game.Until(std::to_string(count) + " figures", [&] { return Figures().size() == count; });
    }
    static Application& App() { return Application::Current(); }
};

TEST_F(VivariumWindowTest, ShowsWhoLivesInEachTank) {
    for (const int category : {AnimalsEnclosuresCategory::Aquarium, AnimalsEnclosuresCategory::Terrarium,
                               AnimalsEnclosuresCategory::Aviary}) {
        LookInto(category);
        // The first tank is selected on opening, without a tap. It holds 8 animals in the aquarium
        // and 6 in the other two houses, and has no free place.
        const size_t residents = category == AnimalsEnclosuresCategory::Aquarium ? 8 : 6;
        UntilFigures(residents);
        game.Expect("FreeSpace", "Free places: 0");
        Choose(1);
        UntilFigures(4);
        Choose(2);
        UntilFigures(0);
        game.Expect("FreeSpace", "Free places: ?");
        EXPECT_TRUE(game.Shows("EmptyHint"));
        game.Tap("CloseButton");
        game.Until("the park", [] { return !Navigator::IsWindowOpen(); });
        // The next round depends on this: LookInto waits for an instance, and one left over from
        // this house would end that wait too early.
        EXPECT_FALSE(IVivariumView::Instance);
    }
}

// The menu of enclosures in the park would come up at the house, with buttons that fail.
TEST_F(VivariumWindowTest, NobodyIsSentToEnlargeATank) {
    // The park does have enclosures, so the missing action below can't come from there being none
    // to show.
    ASSERT_FALSE(Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).empty());
    EXPECT_FALSE(game.Service<ITaskFactory>().CreateTask("expandenclosures:1", 0, 0)->FindAction());
}

TEST_F(VivariumWindowTest, AnimalsGoFromOneMovementToTheNextUntilTheyArePaused) {
    LookInto(AnimalsEnclosuresCategory::Terrarium);
    UntilFigures(6);
    // Gathers the names of the animations being played. Equal names fall together in the set, so
    // its size tells how many different ones there are.
    const auto movements = [this] {
        std::set<std::string> all;
        for (const auto* figure : Figures()) all.insert(figure->Host().Get<SkeletonAnimation>()->AnimationName());
        return all;
    };
    const auto first = movements();
    EXPECT_EQ(first.size(), 6U);  // Each has a place of its own.
    // One figure that plays something new to the set is enough to end this wait.
    game.Until("other movements", [&] { return movements() != first; });
    for (auto* figure : Figures()) figure->StopAnimation();
    const auto frozen = movements();
    // Gives a figure that still went on the time to show another name.
    game.Wait(30);
    EXPECT_EQ(movements(), frozen);
}

TEST_F(VivariumWindowTest, OneTapFeedsTheWholeTank) {
    Prepare([](DevServer::JsonObject& player, DevServer::World& world) {
        for (DevServer::Json& animal : DevServer::List(DevServer::Object(player, "park"), "animals")) {
            // Both needs start at 0, so that there is something to do for Feed as well as for
            // Entertain.
            animal.as_object()["current_food"] = animal.as_object()["current_fun"] = 0.0;
        }
        DevServer::GrantBuff(world, world.Players().back(), "animal_xp", 1.2, SecondsOfHour);
    });
    int64_t shown = 0;
    Engine::Object listener;
    // Adds up what the effect messages announce. The callback writes to shown, which is declared
    // before the listener and so outlives it.
    game.Service<IMessageBus>().Subscribe<ShowEffectMessage>(
        &listener, [&](const ShowEffectMessage& message) { shown += message.Amount; });
    LookInto(AnimalsEnclosuresCategory::Aviary);
    Tank().Animals().front()->Data().CurrentFun = 100;  // It wants nothing else, so nobody is played with.
    game.Until("boredom to end", [&] { return !game.Get<Button>("Entertain").Usable(); });
    // Held by reference, so that Xp read through it later is the new value, while the next line
    // keeps a copy of the old one.
    const auto& level = game.Service<IUserManager>().Level();
    // The sum in shown runs from the subscription on, the gain from here on. The two agree only if
    // no effect was announced in between.
    const int64_t before = level.Xp;
    game.Tap("Feed");
    // The animals must be full as soon as the tap is done; the experience may arrive later and is
    // waited for below.
    for (const auto* animal : Tank().Animals()) EXPECT_EQ(animal->Data().CurrentFood, 100);
    EXPECT_FALSE(game.Get<Button>("Feed").Usable());
    game.Until("experience", [&] { return level.Xp > before; });
    EXPECT_EQ(level.Xp - before, shown);
}

TEST_F(VivariumWindowTest, TheSignOfItsHouseGoesWithTheLastNeed) {
    Prepare([](DevServer::JsonObject& player, DevServer::World&) {
        for (DevServer::Json& animal : DevServer::List(DevServer::Object(player, "park"), "animals")) {
            // Food is the one need left open, so that feeding alone has to take the sign away.
            animal.as_object()["current_food"] = 0.0;
            animal.as_object()["current_fun"] = animal.as_object()["current_care"] = 100.0;
        }
    });
    const GameEntityPointer house = Park().EntityManager->GetEntitiesOfType(GameEntityType::EnclosureBuildings).front();
    // Held by reference: the checks below must see the module's current list and not a copy from
    // before the sign came.
    const std::vector<std::string>& signs = house->GetModule<PinModule>()->VisiblePins();
    game.Until("the sign", [&] { return !signs.empty(); });
    for (const GameEntityPointer& resident : house->GetModule<EnclosureBuildingDataProvider>()->ContainedEntities()) {
        auto* animal = resident->GetModule<AnimalDataProvider>();
        // Residents without this provider are passed over.
        if (animal) animal->HandleNeed(AnimalNeed::Food, -1);
    }
    game.Wait(4);
    EXPECT_TRUE(signs.empty());
}

TEST_F(VivariumWindowTest, AnEmptiedTankLooksEmptyAndItsAnimalsAreCardsAgain) {
    LookInto(AnimalsEnclosuresCategory::Aquarium);
    Choose(1);
    UntilFigures(4);
    // The refusal comes first: after Cancel the four figures must still be there. The dialog has
    // to be gone before Remove is tapped again.
    game.Tap("Remove");
    game.TapText("Cancel");
    game.UntilGone("StandardNotification");
    EXPECT_EQ(Figures().size(), 4U);
    game.Tap("Remove");
    game.TapText("OK");
    UntilFigures(0);
    game.UntilShown("EmptyHint");
    EXPECT_EQ(Tank().VivariumType(), VivariumDataProvider::Normal);
    // The tank's objects may go later than the figures, hence a wait of their own. After it no
    // entity may be left in the view either.
    game.Until("an empty tank", [this] { return Tank().EnclosureObjects().empty(); });
    EXPECT_EQ(IVivariumView::Instance->TankView().GetAllBelow<GameEntityComponent>().size(), 0U);
    // Four figures stood in the tank, so four cards come back.
    EXPECT_EQ(game.Service<ICardManager>().GetCardByName("seahorse")->Count(), 4);
    ExpectAgreement();
}

TEST_F(VivariumWindowTest, ATankThatIsEmptiedBehindThePlayersBackLooksEmptyToo) {
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::List(DevServer::Object(player, "park"), "EnclosureObjects").clear();
    });
    game.Restart();
    LookInto(AnimalsEnclosuresCategory::Aquarium);
    Choose(1);
    UntilFigures(4);
    // Holds the answer to the batch back for 5 seconds, which leaves time to look into the first
    // tank before the removal is answered.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 5});
    game.Tap("Remove");
    game.TapText("OK");
    Choose(0);
    UntilFigures(8);
    game.Until("the cards", [this] { return game.Service<ICardManager>().GetCardByName("seahorse")->Count() == 4; });
    // The cards have returned while the first tank was on view. The list must have followed: the
    // first item keeps its picture, the second one has lost it.
    EXPECT_TRUE(InList(0).GetBelow<CardImage>());
    EXPECT_FALSE(InList(1).GetBelow<CardImage>());
    Choose(1);
    game.UntilShown("EmptyHint");
    EXPECT_EQ(Tank().VivariumType(), VivariumDataProvider::Normal);
    EXPECT_FALSE(game.Get<Button>("Remove").Usable());
}

// Elsewhere it would need no rest.
TEST_F(VivariumWindowTest, APairStaysInItsTankUntilItHasRested) {
    LookInto(AnimalsEnclosuresCategory::Aquarium);
    // The button works before the pair is there, so its refusal after the restart comes from the
    // slot set below.
    EXPECT_TRUE(game.Get<Button>("Remove").Usable());
    game.Server.Visit([this](DevServer::World& world) {
        auto& slot = *DevServer::Find(DevServer::List(LastPlayer(world), "slots"), "type", "breeding");
        // The end lies 3000 ahead of the server's present time, so the slot is still running when
        // the game is back. Tank() is read here while the window is open, as it would fail during
        // the restart.
        slot["ends"] = world.Now() + 3000;
        slot["enclosure_instance_id"] = Tank().Id();
    });
    game.Restart();
    LookInto(AnimalsEnclosuresCategory::Aquarium);
    game.Until("the pair to be known", [&] { return !game.Get<Button>("Remove").Usable(); });
}

TEST_F(VivariumWindowTest, LeavesNothingBehindWhenTheShopTakesItsPlaceAndComesBack) {
    // Whichever of the two has the higher index counts as lying above the other.
    const auto isBarAboveWindows = [this] {
        return game.Get<CardBar>("CardBar").Host().Parent()->Index() > Navigator::Instance()->Host().Index();
    };
    LookInto(AnimalsEnclosuresCategory::Terrarium);
    Choose(1);
    // Kept for its address. The second tank was chosen so that a window that simply started over
    // with the first one would be noticed.
    const auto& tank = Tank();
    EXPECT_TRUE(isBarAboveWindows());
    game.Tap("OpenShop");
    game.UntilShown("ShopWindow");
    // The shop replaces the window rather than covering it, so there is no instance until the shop
    // is closed.
    EXPECT_FALSE(IVivariumView::Instance);
    EXPECT_FALSE(isBarAboveWindows());

    game.Tap("ShopWindow/CloseButton");
    game.UntilShown("TerrariumWindow");
    EXPECT_EQ(&Tank(), &tank);
    UntilFigures(4);
    game.Wait(0.5);  // Otherwise it would be a double click.
    game.Tap("TerrariumWindow/CloseButton");
    game.Until("the park", [] { return !Navigator::IsWindowOpen(); });
    EXPECT_FALSE(isBarAboveWindows());
    // Closing the window by hand forgets the chosen tank, unlike the way through the shop.
    LookInto(AnimalsEnclosuresCategory::Terrarium);
    EXPECT_NE(&Tank(), &tank) << "It begins with the first one.";
}

TEST_F(VivariumWindowTest, AnEmptyTankLeadsToThoseWhoCouldLiveThere) {
    // Both sides of the level limit are tried: with 0 experience the hint names the level to wait
    // for, with 100'000 it points to the basket, and the shop offers an animal.
    SetExperience(game.Server, 0);
    game.Restart();
    LookInto(AnimalsEnclosuresCategory::Terrarium);
    Choose(2);
    game.Until("a promise", [&] { return game.ShowsTextWith("From level 11 on"); });
    SetExperience(game.Server, 100'000);
    game.Restart();
    LookInto(AnimalsEnclosuresCategory::Terrarium);
    Choose(2);
    game.Until("a word", [&] { return game.ShowsTextWith("The basket on the left"); });
    game.Tap("OpenShop");
    game.UntilShown("ShopWindow");
    EXPECT_TRUE(game.ShowsText("Tree frog"));
}

TEST_F(VivariumWindowTest, LeavesTheCardsAsThePlayerWantsToSeeThem) {
    LookInto(AnimalsEnclosuresCategory::Terrarium);
    auto& cards = game.Service<ICardManager>();
    cards.AddCard(*cards.GetCardByName("food_stall"), 1);  // A reward, say.
    game.Wait(1);
    EXPECT_FALSE(game.Shows("CardBar/lion_active")) << "Cards for other places stay away.";
    game.Tap("CardBar/FilterButton");
    game.Tap("CardBar/FilterBuildings");
    game.Tap("ShowAllButton");
    game.Wait(11);
    // The player's own filter outlasts the wait. Choosing another tank below ends it: the stall
    // disappears and the drag item is lowered.
    EXPECT_TRUE(game.Shows("CardBar/food_stall_active"));
    EXPECT_TRUE(game.Get<CardBarDragItem>("CardBar/DragItem").Raised);
    Choose(1);
    EXPECT_FALSE(game.Shows("CardBar/food_stall_active"));
    EXPECT_FALSE(game.Get<CardBarDragItem>("CardBar/DragItem").Raised);
}

// The pictures come while the player looks, and some may never come.
TEST_F(VivariumWindowTest, SetsOfPicturesAreSharedAndDoWithoutWhatIsMissing) {
    auto& assets = game.Service<VivariumAssetsHandler>();
    // Holds addresses, so that one shared set can be told from two equal ones.
    std::vector<VivariumResourceDataSet*> answers;
    const auto remember = [&](VivariumResourceDataSet& set) { answers.push_back(&set); };
    assets.LoadAnimal(this->game.Find("CardBar"), "frog_male", remember);
    {
        // Dies at the end of the block, when its pictures may still be on their way; the callback
        // given for it must then not run.
        const Object gone;
        assets.LoadAnimal(&gone, "frog", [](auto&) { FAIL() << "its owner has died"; });
    }
    assets.LoadAnimal(game.Find("CardBar"), "frog_female", remember);
    assets.LoadAnimal(game.Find("CardBar"), "unicorn", remember);
    game.Until("three answers", [&] { return answers.size() == 3; });
    // Male and female get the very same set. The unicorn's set is empty, but it is still
    // delivered, so a caller isn't left waiting.
    EXPECT_EQ(answers[0], answers[1]);
    EXPECT_EQ(answers[0]->Images.size(), 3U);
    EXPECT_EQ(answers[0]->Templates.size(), 2U);
    EXPECT_TRUE(answers[2]->Images.empty() && answers[2]->Templates.empty());
    // The frog's set is ready, so the callback runs inside the call. For the unicorn the count
    // stays at 4 until a new attempt has ended.
    assets.LoadAnimal(game.Find("CardBar"), "frog", remember);
    EXPECT_EQ(answers.size(), 4U);  // At once.
    assets.LoadAnimal(game.Find("CardBar"), "unicorn", remember);
    EXPECT_EQ(answers.size(), 4U);  // It is tried again.
    game.Until("the fifth answer", [&] { return answers.size() == 5; });
}

TEST_F(VivariumWindowTest, EmptyTanksLookLikeThoseOfTheirHouse) {
    // A texture shared by two houses would be kept once, and the count would stay below 3.
    std::set<TexturePointer> walls;
    for (const char* house : {"aviary", "terrarium", "aquarium"}) {
        const auto add = [&](VivariumResourceDataSet& set) { walls.insert(set.Images.at(0)); };
        game.Service<VivariumAssetsHandler>().LoadEnclosureLayer(game.Find("CardBar"), "base_viva_normal", house, add);
    }
    game.Until("three walls", [&] { return walls.size() == 3; });
}

}  // namespace
}  // namespace Verantis::Pavilo
