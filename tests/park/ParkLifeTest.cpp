/*
 * Plays a running game against a development server and checks that what the player sees agrees
 * with what the server has booked. Each test starts the game with Start or a fixture variant of
 * it, whose callback prepares the server's records, and then acts through bus messages, taps or
 * services. Answers take some frames, so results are awaited with game.Until or a wait that
 * outlasts the delay, and counts to compare with are taken before the action. Faults are queued on
 * the server before the call they are meant to hit. The server's side is read back with ReadPlayer
 * or ChangePlayer and compared with the client's own data.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "backend/UserRecords.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "core/PushNotificationMessage.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Notifications.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "park/definitions/IFactoryManager.h"
#include "park/life/NpcDataProvider.h"
#include "park/life/TrashManager.h"
#include "park/life/VisitorBubble.h"
#include "park/life/VisitorManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkSimulator.h"
#include "park/model/RenderModules.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/objects/LandmarkDataProvider.h"
#include "park/objects/ParkEntranceModule.h"
#include "park/objects/Placable.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/placement/PathPlan.h"
#include "park/staff/EmployeeManager.h"
#include "park/staff/EmployeePayments.h"
#include "park/staff/EmployeeRecords.h"
#include "park/staff/EmployeeService.h"
#include "park/view/ParkExpansions.h"
#include "park/view/ParkInputComponent.h"
#include "park/view/effects/ScrollingTextManager.h"
#include "park/view/pins/PinLayer.h"
#include "store/IPaymentManager.h"
#include "tests/BackEnd.h"
#include "tests/park/PlayedPark.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// Needed only as the template argument of OpenWindow, so the name is enough here.
class EmployeeWindow;

namespace {

// Adds to PlayedPark the starting states and searches that several tests share. The searches look
// through the entities of Park() anew at each call, so nothing here has to be refreshed after a
// restart or a change in the park.
class ParkLifeTest : public PlayedPark {
protected:
    // With money, and a level at which everything is for sale.
    void StartRich() {
        Start([](JsonObject&, DevServer::World& world) {
            JsonObject& player = LastPlayer(world);
            // The balance is replaced as a whole, while of the level only the experience changes.
            DevServer::Object(player, "balance") = {{"balance", 100000}, {"balance_premium", 500}};
            DevServer::Object(player, "level")["xp"] = 50000;
        });
    }
    // Adds a museum at {52, 52} that is finished the given number of seconds after the server's
    // time at the start. The seconds run from this callback and not from the moment the player
    // sees the park. Tests look at {53, 53} to watch it and at {80, 80} to look elsewhere.
    void StartWithMuseumReadyIn(int seconds) {
        Start([seconds](JsonObject& park, DevServer::World& world) {
            const JsonObject& kind = *DevServer::FindPrototype(world, DevServer::Buildings, "museum");
            DevServer::JsonList& buildings = park.at("buildings").as_array();
            buildings.push_back(DevServer::NewRecord(world, DevServer::Buildings, kind, {52, 52}));
            buildings.back().as_object()["completion_time"] = world.Now() + seconds;
        });
    }
    // Puts a card where there is room.
    void Place(const std::string& name) {
        const CardPointer card = game.Service<ICardManager>().GetCardByName(name);
        const GameEntityPointer entity = game.Service<IFactoryManager>().CreateNewEntityFromCard(card->Id, card->Type);
        const auto& rules = *entity->GetModule<IPlacableModule>();
        int index = 0;
        // Tries cells row by row, 40 to a row, from {52, 52} on: index 43 gives {55, 53}. The
        // entity has to be moved first, as the rules are asked about the cells at its present
        // anchor. The search ends after 1600 cells.
        do {
            entity->Spatial->MoveTo(Cell{52 + index % 40, 52 + index / 40});
        } while (rules.AnyInvalidCellsAt(entity->Spatial->Anchor()) && ++index < 1600);
        entity->GetModule<ParkObjectDataProvider>()->CommitEntityCreation();
    }
    // Characters are told apart by the name of their sprite, so the argument has to match it
    // exactly, as in "worker.dustman".
    int CountOf(const std::string& character) {
        return static_cast<int>(std::ranges::count_if(Park().GetEntities(), [&](const GameEntityPointer& entity) {
            return entity->Renderer->SpriteName == character;
        }));
    }
    int64_t Coins() { return game.Service<IBalanceProvider>().GetBalance().Default; }
    template <class Module>
    Module* Find() {
        for (const GameEntityPointer& entity : Park().GetEntities()) {
            if (Module* module = entity->template GetModule<Module>()) return module;
        }
        return nullptr;
    }
};

TEST_F(ParkLifeTest, LeavingTheWindowTakesNothingFromAnybody) {
    Start();
    // A need holds pointers to members, so the same level and decay can be read from whichever
    // animal is found.
    const AnimalNeed& food = AnimalNeed::Food;
    // An animal with more than 50 left has something to lose, so a wrong deduction would show and
    // not vanish at the bottom of the scale.
    auto& animal =
        First<AnimalDataProvider>(GameEntityType::Animals, [&](auto& each) { return each.Data().*(food.Level) > 50; });
    const float before = animal.Data().*(food.Level);
    const auto asked = [&] { return std::ranges::count(game.Server.Received(), "park.getParkSimulation"); };
    // The count is taken before the pause, so each round waits for its own question and not for
    // one of an earlier round. The half second after it leaves time for the answer to take effect.
    for (int times = 0; times < 5; ++times) {
        const auto earlier = asked();
        Application::Current().Paused(true);
        Application::Current().Paused(false);
        game.Until("a simulation", [&] { return asked() > earlier; });
        game.Wait(0.5);
    }
    // Five returns take a few seconds of play. If each of them cost a full minute's decay, the
    // animal would have lost five times what is allowed here.
    EXPECT_GT(animal.Data().*(food.Level), before - animal.Template().*(food.Decay)) << "That is for a whole minute.";
}

// Adds up the minutes of the advances it is told of, so that two listeners can be compared.
// Updates without an advance carry no minutes and are ignored.
struct Watch : Engine::Object, ISimulationListener {
    void AdvanceSimulation(const ParkState& state) override { Minutes += state.Minutes; }
    void UpdateSimulation() override {}
    float Minutes = 0;
};

TEST_F(ParkLifeTest, ALongAbsenceIsAsLongForBothSides) {
    Start();
    // The vector gets its full size at once and must not grow afterwards, because the addresses of
    // its elements are registered as listeners.
    std::vector<Watch> watches(10000);  // They hear of it within some frames.
    for (Watch& watch : watches) game.Service<ParkSimulator>().RegisterSimulationListener(&watch);
    const auto asked = [&] { return std::ranges::count(game.Server.Received(), "park.getParkSimulation"); };
    const auto awaitQuestion = [&](auto earlier) { game.Until("a simulation", [&] { return asked() > earlier; }); };
    awaitQuestion(0);
    game.Wait(1);
    // The first round is one long absence. In the second the player leaves for a minute, comes
    // back, and leaves again for five days while the answer about that minute is still on its way.
    for (const bool leavesBeforeTheAnswer : {false, true}) {
        if (leavesBeforeTheAnswer) {
            game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "park.getParkSimulation", .Seconds = 2});
            // The question about the short absence has to be out before the player leaves again,
            // or there would be no late answer to get in the way.
            const auto earlier = asked();
            game.GoAway(60);
            awaitQuestion(earlier);
        }
        const auto earlier = asked();
        game.GoAway(5 * DevServer::SecondsOfDay);
        awaitQuestion(earlier);
        // Longer than the two seconds of the delay, so the late answer has arrived as well before
        // both sides are compared.
        game.Wait(3);
        // What the server holds for each animal by its id. The lookup with at() below throws if
        // the client shows an animal that the server doesn't know.
        std::map<int64_t, double> food;
        const JsonObject player = ReadPlayer(game.Server);
        for (const auto& animal : player.at("park").at("animals").as_array()) {
            food[DevServer::Whole(animal.as_object(), "id")] = DevServer::Number(animal.as_object(), "current_food");
        }
        for (const GameEntityPointer& entity : Park().GetEntitiesOfType(GameEntityType::Animals)) {
            const auto& animal = *entity->GetModule<AnimalDataProvider>();
            EXPECT_NEAR(animal.Data().CurrentFood, food.at(animal.Id()), 1) << animal.Id();
        }
        // The first and the last listener must have heard of the same minutes, although the news
        // reaches them in different frames.
        EXPECT_EQ(watches.front().Minutes, watches.back().Minutes);
    }
}

TEST_F(ParkLifeTest, TillsHoldFromTheFirstMinuteWhatTheBackEndBooks) {
    // Only five seconds are due since the last simulation, so a side that rounds this up to a full
    // minute, or drops it, differs from the other by more than a hundredth of a coin.
    Start([](JsonObject& park, DevServer::World& world) { park["simulated_at"] = world.Now() - 5; });
    game.Until("a simulation",
               [&] { return std::ranges::count(game.Server.Received(), "park.getParkSimulation") > 0; });
    game.Wait(1);
    std::map<int64_t, double> tills;
    const JsonObject player = ReadPlayer(game.Server);
    for (const auto& building : player.at("park").at("buildings").as_array()) {
        tills[DevServer::Whole(building.as_object(), "id")] = DevServer::Number(building.as_object(), "money");
    }
    for (const auto* building : Park().GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        EXPECT_NEAR(building->Data().Money, tills.at(building->Id()), 0.01) << building->Id();
    }
}

TEST_F(ParkLifeTest, BuildingsThatWillBeFinishedCallThePlayerBack) {
    Start([](JsonObject& park, DevServer::World& world) {
        // One building gets a completion time two hours ahead, hence exactly one message is
        // expected below.
        park.at("buildings").as_array().front().as_object()["completion_time"] = world.Now() + 7200;
    });
    const Engine::Object owner;
    std::vector<double> delays;
    game.Service<IMessageBus>().Subscribe<PushNotificationMessage>(&owner, [&](const auto& message) {
        if (message.Type == PushNotificationType::ConstructionFinished) delays.push_back(message.Delay);
    });
    // Leaving the game is what makes it announce its notifications, so the subscription has to
    // stand before the pause.
    Application::Current().Paused(true);
    Application::Current().Paused(false);
    ASSERT_EQ(delays.size(), 1U);
    // The delay counts from the pause and the completion time from the start of the test. The
    // tolerance of 60 seconds covers what passes in between.
    EXPECT_NEAR(delays.front(), 7200, 60);
}

TEST_F(ParkLifeTest, WhatIsFinishedDuringAVisitIsToldAtHome) {
    // Forty seconds leave time to reach the friend's park before the museum is finished.
    StartWithMuseumReadyIn(40);
    auto& bus = game.Service<IMessageBus>();
    auto& parks = game.Service<IInstanceManager>();
    auto& sender = game.Service<VisitorManager>();
    bus.Publish(SwitchToFriendParkMessage(&sender, 1));
    game.Until("the friend's park", [&] { return !parks.IsOwn(); });
    const Engine::Object listener;
    int glides = 0;
    bus.Subscribe<GlideMessage>(&listener, [&](const auto&) { ++glides; });
    // Own() still gives the player's own park during the visit, so its construction can be
    // followed while another park is on the screen.
    game.Until("it to stand", [&] { return parks.Own().Park->GetAllBuildingsUnderConstruction().empty(); });
    // Looks 25 times within five seconds, because a star or a text that shows only briefly would
    // escape a single look at the end.
    for (int step = 0; step < 25; ++step) {
        game.Wait(0.2);
        EXPECT_FALSE(game.Find("star") || game.ShowsText("Ready!")) << "It stands elsewhere.";
    }
    EXPECT_FALSE(game.ShowsText("All built!"));
    bus.Publish(ShowLoadingScreenMessage(&sender));
    game.Step(2);
    bus.Publish(SwitchToOwnParkMessage(&sender));
    game.Until("the news", [&] { return game.ShowsText("All built!"); });
    // The view must not have moved by itself at any time since the visit, not even with the news
    // at home.
    EXPECT_EQ(glides, 0);
}

// The view rests on the museum when it is finished. The news then tells the card's description in
// place of the offer to go there.
TEST_F(ParkLifeTest, WhoWatchesWhatIsFinishedHearsWhatItIsFor) {
    StartWithMuseumReadyIn(5);
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<VisitorManager>(), {53, 53}));
    const std::string purpose = game.Service<ICardManager>().GetCardByName("museum")->Description();
    game.Until("the news", [&] { return game.ShowsTextWith(purpose); });
    EXPECT_FALSE(game.ShowsText("Have a look")) << "They see it.";
}

TEST_F(ParkLifeTest, WhoHasSeenWhatIsFinishedHearsNoMoreOfIt) {
    StartWithMuseumReadyIn(10);
    game.Service<IMessageBus>().Publish(Popup(&game.Service<VisitorManager>(), {.Title = "Hello"}));
    // Each view lasts twelve seconds and the museum needs ten, so it is finished by the end of the
    // first one. The second shows it to the player and the third leaves it again, all while the
    // popup is open.
    for (const Cell view : {Cell{80, 80}, {53, 53}, {80, 80}}) {
        game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<VisitorManager>(), view));
        game.Wait(12);
    }
    game.ClosePopup();
    // The popup is gone now, so news that had waited behind it would come up within these twenty
    // seconds.
    for (int second = 0; second < 20; ++second, game.Wait(1)) EXPECT_FALSE(game.ShowsText("All built!"));
}

TEST_F(ParkLifeTest, TheViewLeavesForWhatIsFinishedOnlyWhenThePlayerAsksForIt) {
    StartWithMuseumReadyIn(10);
    auto& bus = game.Service<IMessageBus>();
    bus.Publish(FocusMessage(&game.Service<VisitorManager>(), {80, 80}));
    const Engine::Object listener;
    int glides = 0;
    bus.Subscribe<GlideMessage>(&listener, [&](const auto&) { ++glides; });
    game.Until("the news", [&] { return game.ShowsText("All built!"); });
    // Two more seconds after the news, in case the view would start to move a little later.
    game.Wait(2);
    EXPECT_EQ(glides, 0);
    game.TapText("Have a look");
    EXPECT_EQ(glides, 1);
}

TEST_F(ParkLifeTest, LitterComesWithTimeAndNotWithEachReturnToTheGame) {
    Start([](JsonObject& park, DevServer::World&) { DevServer::Object(park, "park")["waste"] = 9; });
    // Counts in the entity manager of the player's own park, by module and not by sprite, so it
    // doesn't matter what a piece of litter looks like.
    const auto pieces = [this] {
        const auto entities = game.Service<IInstanceManager>().Own().EntityManager->GetEntities();
        return std::ranges::count_if(entities,
                                     [](const auto& each) { return each->template HasModule<TrashModule>(); });
    };
    EXPECT_GE(pieces(), 8) << "The staff picks it up before the player looks.";
    game.Wait(5);
    const auto before = pieces();
    // Twenty returns and the wait after them take about forty seconds. One piece for each return
    // would make twenty more, while time alone may add three.
    for (int returned = 0; returned < 20; ++returned) {
        Application::Current().Paused(true);
        Application::Current().Paused(false);
        game.Wait(1);
    }
    game.Wait(20);
    EXPECT_LE(pieces(), before + 3);

    // From here on the manager is fed by hand, with far more trash than it may show. With 100
    // visitors the limit is 100 / 10 + 10 = 20 pieces, whatever the 1000 in the state say.
    auto& litter = game.Service<TrashManager>();
    ParkState crowded;
    crowded.SetData({.Visitors = 100, .TrashInPark = 1000});
    litter.AdvanceSimulation(crowded);
    // The pieces come with the updates and not with the advance itself, so it takes many ticks to
    // reach the limit.
    for (int tick = 0; tick < 100; ++tick) litter.UpdateSimulation();
    EXPECT_GE(pieces(), 15);
    EXPECT_LE(pieces(), 20) << "A tenth of the visitors, and ten more.";
}

TEST_F(ParkLifeTest, VisitorsComeAndTheirLitterIsCollected) {
    Start();
    auto& visitors = game.Service<VisitorManager>();
    game.Until("visitors", [&] { return visitors.VisitorCount() > 5; });
    const Instance& own = game.Service<IInstanceManager>().Own();
    Cell place;
    // Draws path cells at random until one is found whose path may be changed. Otherwise the
    // placement below could be refused for another reason than the litter.
    do place = *own.PathNetwork->GetRandomCell();
    while (!IsFreeForPath(own, PieceOfPath(place)));  // Those at the gate stay.
    auto& litter = game.Service<TrashManager>();
    ASSERT_TRUE(litter.DropWaste(place));
    EXPECT_FALSE(litter.DropWaste(place)) << "one piece a cell";

    auto& input = game.Service<InputManager>();
    // Chooses a path card and lets go over the cell, as a finger would. Nothing is confirmed, so
    // the mode stays open with its plan.
    const auto hold = [&](const char* path) {
        input.StartInputMode(MakePlacementMode(game.Service<ICardManager>().GetCardByName(path), false));
        input.InjectCurrentCell(place);
        input.InjectUp(place);
    };
    // The subscription is made in the name of the input manager, which isn't a local of this test.
    // The callback therefore shares the counter and doesn't refer to the stack.
    const auto removals = std::make_shared<int>();
    game.Service<IMessageBus>().Subscribe<EntitiesRemovedMessage>(&input, [removals](const auto&) { ++*removals; });
    // The counter is reset after the mode has begun, so only what happens while the plan rests is
    // counted. A plan that was torn down and built again in each of the eight frames would go
    // beyond the limit.
    for (const char* other : {"ground_path_sand", "ground_path_brick"}) {  // One of them would replace what is there.
        hold(other);
        *removals = 0;
        game.Step(8);
        EXPECT_LT(*removals, 10);
    }
    hold("ground_path_none");
    game.Until("why the path stays", [&] { return game.ShowsText("Pick up the litter first"); });
    // The same mode is kept and asked again after the litter is gone: it has to notice that by
    // itself, without being started anew.
    const auto path = std::dynamic_pointer_cast<PlacementMode>(input.GetCurrentInputMode());
    EXPECT_FALSE(path->CanConfirm());

    const int64_t before = game.Service<IUserManager>().Level().Xp;
    game.Service<IMessageBus>().Publish(FocusMessage(&input, place));
    game.Step(2);
    // The litter's sign is tapped where it is drawn: its middle in the world is turned into a
    // point on the screen. This way the tap has to get through the open placement mode, as a
    // player's would.
    const auto& signs = *Application::Current().Scene.FindComponent<PinLayer>();
    const GameEntity* inTheWay = signs.Find(TrashModule::Pin);
    ASSERT_TRUE(inTheWay);
    game.TapAt(Camera::Watching(Layer::Park)->WorldToScreen(*signs.MiddleOf(*inTheWay)));
    game.Step(2);
    EXPECT_TRUE(path->CanConfirm());
    // The tap has already collected the piece, so there is nothing left to collect in this cell.
    EXPECT_FALSE(litter.CollectWasteAt(place));
    game.Until("experience", [&] { return game.Service<IUserManager>().Level().Xp > before; });

    game.Until("all to leave at once", [&] {
        game.Service<IUserManager>().User()->VisitorCapLevel = VisitorCap::None;  // A late answer may say otherwise.
        return visitors.VisitorCount() == 0;
    });
}

TEST_F(ParkLifeTest, VisitorsAreWhereThePlayerLooks) {
    Start();
    const Engine::Camera& camera = *Engine::Camera::Watching(Engine::Layer::Park);
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<VisitorManager>(), Cell{62, 60}));  // Far inside.
    // Asks for more than 25 visitors around the view at one moment, however many there are in the
    // whole park. Visitors are recognised by the start of their sprite's name, since they come in
    // several looks.
    game.Until("most of them", [&] {
        return std::ranges::count_if(Park().GetEntities(), [&](const GameEntityPointer& entity) {
                   return entity->Renderer->SpriteName.starts_with("visitor.") &&
                          camera.MarginAround(entity->Spatial->Anchor().ToVector3()) > -0.3F;
               }) > 25;
    });
}

TEST_F(ParkLifeTest, VisitorsKeepTheirWishesWhileThePlayerPlacesSomething) {
    Start();
    // Hidden bubbles remain in the scene, so it isn't enough to find one: its sprite has to be
    // visible.
    const auto isWishSeen = [] {
        const auto bubbles = Application::Current().Scene.Root().GetAllBelow<VisitorBubble>();
        return std::ranges::any_of(
            bubbles, [](const VisitorBubble* bubble) { return bubble->Host().Get<SpriteRenderer>()->Visible(); });
    };
    game.Until("a wish", isWishSeen);
    auto& input = game.Service<InputManager>();
    input.StartInputMode(MakePlacementMode(game.Service<ICardManager>().GetCardByName("ground_path_none"), false));
    // Checked without a step in between: the wishes must be hidden as soon as the mode begins,
    // while their return may take some frames.
    EXPECT_FALSE(isWishSeen());
    input.StopInputMode(InputModeStop::Cancel);
    game.Until("wishes", isWishSeen);
}

TEST_F(ParkLifeTest, TheFaceSaysWhatVisitorsMissAndSmilesWhenItIsThere) {
    DevServer::Json buildings = DevServer::JsonList();
    // Swaps the buildings with an empty list. The park starts without any, and the test keeps them
    // to give them back later.
    Start([&](JsonObject& park, const auto&) { std::swap(park.at("buildings"), buildings); });
    // Makes a condition for game.Until. The name is copied into it, so it doesn't depend on the
    // caller's string.
    const auto feel = [&](const std::string& face) {
        return [&game = game, face] { return game.Get<Image>("VisitorMood").SpriteName() == face; };
    };
    game.Until("long faces", feel("icon_face_sad"));
    game.Tap("VisitorsButton");
    game.Until("what is missing", [&] { return game.ShowsTextWith("is there a free toilet?"); });
    game.ClosePopup();
    // The buildings come back on the server alone, so the better mood has to reach the game from
    // there.
    ChangePlayer(game.Server, [&](JsonObject& player) { DevServer::Object(player, "park")["buildings"] = buildings; });
    game.Until("smiles", feel("icon_face_happy"));
}

TEST_F(ParkLifeTest, AWishLeadsToWhatFulfilsIt) {
    Start();
    auto& cards = game.Service<ICardManager>();
    // With a food stall's card in hand, the wish for food must lead to this one and not to
    // something cheaper that would have to be bought.
    cards.AddCard(*cards.GetCardByName("food_stall"), 1);  // There are others that cost less.
    const auto& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    // Touches the visible bubbles one after the other until one of them opens the wish, and is
    // called again by game.Until while none does. Once the wish is open the rest are skipped, so
    // that no second bubble answers.
    const auto askForWish = [&] {
        for (const VisitorBubble* bubble : Application::Current().Scene.Root().GetAllBelow<VisitorBubble>()) {
            const auto& sign = *bubble->Host().Get<SpriteRenderer>();
            if (!sign.Visible() || game.ShowsText("A visitor's wish")) continue;
            HitTestResult hit;
            // The middle of the sprite goes from local to world to screen coordinates and from
            // there into a ray, the way a touch at this point would be tested.
            const Vector3 middle = bubble->Host().ToWorld().Point(sign.LocalBounds().center);
            game.Service<IMessageBus>().Publish(
                HitTestMessage(&game.Service<InputManager>(), eye.ScreenRay(eye.WorldToScreen(middle)), hit));
            game.Step(2);
        }
        return game.ShowsText("A visitor's wish");
    };
    for (const auto& [need, help] :
         {std::pair(JobType::Toilets, "toilet"), std::pair(JobType::Wastebins, "wastebin"),
          std::pair(JobType::Food, "food_stall"), std::pair(JobType::Souvenirs, "balloon_stand")}) {
        SCOPED_TRACE(help);
        // Gives every visitor the same need, so whichever bubble is hit leads to the expected
        // card. Entities that are no agents, or agents with another behaviour, are passed over.
        for (const GameEntityPointer& entity : Park().GetEntities()) {
            const auto* agent = entity->GetModule<AgentModule>();
            auto* visitor = agent ? agent->GetBehaviour<ParkVisitorBehaviour>() : nullptr;
            if (visitor) visitor->BubbleNeed = need;
        }
        game.Wait(3);  // Until all show it.
        game.Until("a wish", askForWish);
        game.TapText("To the shop");
        game.Expect("CardSelection/Title", cards.GetCardByName(help)->Translation());
        // The message and the shop have to be closed before the next need, or askForWish would
        // take the old wish for the new one.
        game.UntilGone("StandardNotification");
        game.Press(Engine::Key::Escape);
        game.UntilGone("ShopWindow");
    }
}

TEST_F(ParkLifeTest, WithoutTheOfficeNobodyIsHired) {
    // Without any building there is no office either. The window then brings up a message, and one
    // press of Escape has to get rid of the window too.
    Start([](JsonObject& park, DevServer::World&) { park.at("buildings").as_array().clear(); });
    game.Service<IMessageBus>().Publish(OpenWindow<EmployeeWindow>(&game.Get<ContextMenuBase>("ContextMenuBase")));
    game.UntilShown("StandardNotification");
    game.Press(Engine::Key::Escape);
    game.UntilGone("EmployeeWindow");
}

TEST_F(ParkLifeTest, StaffIsHiredWorksAndLeavesWhenItsTimeIsOver) {
    StartRich();
    game.Service<IMessageBus>().Publish(OpenWindow<EmployeeWindow>(&game.Get<ContextMenuBase>("ContextMenuBase")));
    game.Wait(0.5);  // It opens.
    game.TapText("Hire somebody");
    game.TapText("Cleaning crew");
    game.TapText("Hire for 24");
    // One place filled with the cleaning crew brings three people into the park, so the counts
    // here go from none to three and back.
    game.Until("three dustmen", [&] { return CountOf("worker.dustman") == 3; });
    EXPECT_TRUE(game.ShowsText("30 days"));
    Cell newest;
    // Keeps the last dustman found, whose place decides which part of the park counts as far away.
    for (const GameEntityPointer& entity : Park().GetEntities()) {
        if (entity->Renderer->SpriteName == "worker.dustman") newest = entity->Spatial->Anchor();
    }
    // Takes a place on the other side: for a dustman at X = 80 it is {20, 95}, for one at X = 60
    // it is {130, 55}. The view must be away from them, so that it has a way to glide when the
    // window closes.
    const Cell farAway = newest.X > 75 ? Cell{20, 95} : Cell{130, 55};
    auto& bus = game.Service<IMessageBus>();
    bus.Publish(FocusMessage(&game.Service<VisitorManager>(), farAway));
    const Engine::Object listener;
    int glides = 0;
    bus.Subscribe<GlideMessage>(&listener, [&](const auto&) { ++glides; });
    game.Tap("EmployeeWindow/CloseButton");
    game.Until("a look at them", [&] { return glides == 1; });
    // One day more than the thirty that were paid for.
    game.Server.AdvanceTime(31 * SecondsOfDay);
    game.UntilPopup("EmployeeExpiredNotification");
    game.Until("them to leave", [&] { return CountOf("worker.dustman") == 0; });
    // They are hired again straight from the farewell, without opening the window for staff.
    game.TapText("Hire for 24");
    game.Until("them to return", [&] { return CountOf("worker.dustman") == 3; });
}

TEST_F(ParkLifeTest, TheStaffHasWorkedWhileThePlayerWasAway) {
    Start([](JsonObject& park, DevServer::World& world) {
        constexpr int Dustman = 1;
        constexpr int Keeper = 5;
        constexpr int Cashier = 7;
        constexpr int64_t TimeAway = 3 * SecondsOfHour;
        // The contract ends as long after now as the absence began before it, so it covers the
        // whole time for which the server has to catch up.
        const auto place = [&](int id, int employee) {
            return JsonObject{
                {"id", id}, {"locked", false}, {"employee_id", employee}, {"expires", world.Now() + TimeAway}};
        };
        LastPlayer(world)["employees"] = DevServer::JsonList{place(1, Keeper), place(2, Cashier), place(3, Dustman)};
        // Full tills and hungry animals give the cashier and the keeper something to do. Without
        // them their lines would be missing from the report.
        for (auto& building : park.at("buildings").as_array()) building.as_object()["money"] = 500.0;
        for (auto& animal : park.at("animals").as_array()) animal.as_object()["current_food"] = 0.0;
        park["simulated_at"] = world.Now() - TimeAway;
    });
    game.UntilShown("BannerNotification/Content");  // Before the levels that their work has brought.
    const std::string report = game.Read("BannerNotification/Content");
    for (const char* part : {"x animals looked after", "x money collected", "x cleaned up", " experience", " coins"}) {
        EXPECT_NE(report.find(part), std::string::npos) << part << " in " << report;
    }
    // The cashier's work must show in the park as well as in the report: no building may still ask
    // for one.
    for (const GameEntityPointer& entity : Park().GetEntitiesOfType(GameEntityType::Buildings)) {
        EXPECT_FALSE(entity->GetModule<BuildingDataProvider>()->HasJob(JobType::Cashier));
    }
}

TEST_F(ParkLifeTest, TheNewsOfTheNightWaitForThoseOfTheStaff) {
    // Added before the start, because the first question about the simulation is asked there. The
    // six seconds let the friends' news reach the game ahead of the staff's report.
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Delay, .Call = "park.getParkSimulation", .Times = -1, .Seconds = 6});
    Start([](JsonObject& park, DevServer::World& world) {
        const JsonObject keeper{
            {"id", 1}, {"locked", false}, {"employee_id", 5}, {"expires", world.Now() + SecondsOfDay}};
        JsonObject& player = LastPlayer(world);
        player["employees"] = DevServer::JsonList{keeper};
        for (auto& animal : park.at("animals").as_array()) animal.as_object()["current_food"] = 0.0;
        park["simulated_at"] = world.Now() - 3 * SecondsOfHour;
        // Two pieces of news from friends, which are shown together as a list.
        for (const char* friendly : {"Lena", "Tom"}) {
            DevServer::Notify(world, DevServer::Whole(player, "id"), NotificationType::FriendInvitationAccepted,
                              {{"username", friendly}});
        }
    });
    // When the list appears, the report of the staff has to be on the screen already, although its
    // answer came later.
    game.UntilShown("NewsListNotification");
    EXPECT_TRUE(game.ShowsText("Your staff have been busy"));
}

TEST_F(ParkLifeTest, ACardHiresSomebodyForNothing) {
    Start();
    const CardPointer card = game.Service<ICardManager>().GetCardByName("employee_trash");
    const auto buildings = Park().GetModules<BuildingDataProvider>(GameEntityType::Buildings);
    // The administration is where staff is hired, and its sign tells whether a place is empty. The
    // test relies on the starting park having one.
    const auto& office = **std::ranges::find(buildings, BuildingType::Administration, &BuildingDataProvider::Type);
    auto& signs = Need(office.Owner->GetModule<PinModule>());
    game.Until("the sign of somebody who could begin", [&] { return !signs.VisiblePins().empty(); });
    signs.PinClicked(signs.VisiblePins().front());
    using enum DevServer::FaultKind;
    // The order matters: the refusal gives the card back, and the second round spends it for good.
    // There the answer is two seconds late, so the check of the count sees the time before it.
    for (const DevServer::FaultKind kind : {Exception, Delay}) {
        game.Server.AddFault({.Kind = kind, .Call = "Payment.buyEmployee", .Seconds = 2});
        game.TapText("Hire somebody");
        game.Wait(0.5);
        game.Tap("PopupButton");
        // The card is taken with the tap and not with the answer. Otherwise a second tap before
        // the answer could count on the same card.
        EXPECT_EQ(card->Count(), 0) << "The next one is not for nothing.";
        if (kind == Delay) continue;
        game.TapText("OK");
        game.Until("the card", [&] { return card->Count() == 1; });
    }
    game.Until("a dustman", [&] { return CountOf("worker.dustman") == 1; });
    game.Until("the end of the sign", [&] { return signs.VisiblePins().empty(); });
    EXPECT_EQ(card->Count(), 0);
    // The card was the whole price, so the coins are as they were.
    EXPECT_EQ(Coins(), 5000);
    // What a card brings ends within eight days, unlike the thirty days of a paid contract, and
    // the empty place calls for attention again.
    game.Server.AdvanceTime(8 * SecondsOfDay);
    game.Until("the sign of an empty office", [&] { return !signs.VisiblePins().empty(); });
}

TEST_F(ParkLifeTest, ACardOffersWhomItShows) {
    Start();  // With a dustman's card.
    const int keeper = game.Service<ICardManager>().GetCardByName("employee_care")->Id;
    // Changes the server behind the game's back: a keeper's card and two free places. The game
    // learns of both with the restart.
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::AddCards(world, world.Players().back(), keeper, 1);
        DevServer::List(LastPlayer(world), "employees") = {JsonObject{{"id", 1}, {"locked", false}},
                                                           JsonObject{{"id", 2}, {"locked", false}}};
    });
    game.Restart();
    // Opened with the keeper's card, the window has to offer the keeper first. When that card is
    // spent, the same button offers the dustman.
    UseCard(&game.Get<ContextMenuBase>("ContextMenuBase"), game.Service<ICardManager>().GetCard(keeper), false);
    game.TapText("Hire somebody");
    game.Wait(0.5);
    game.Tap("PopupButton");
    game.Until("a keeper", [&] { return CountOf("worker.keeper") == 1; });
    game.TapText("Hire somebody");
    game.Wait(0.5);
    game.Tap("PopupButton");
    game.Until("the dustman, whose card is left", [&] { return CountOf("worker.dustman") == 1; });
}

TEST_F(ParkLifeTest, LitterCountsOnceWhateverBecomesOfTheAnswer) {
    Start();
    const auto counted = [&] {
        return DevServer::Number(ReadPlayer(game.Server).at("statistics").as_object(), "trash_picked");
    };
    auto& litter = game.Service<TrashManager>();
    const Instance& own = game.Service<IInstanceManager>().Own();
    using enum DevServer::FaultKind;
    // The first round has no fault and shows the normal course. Only the exception keeps the
    // server from counting. With a late, lost or cut answer it counts the piece, and the client
    // must neither lose it nor add it twice.
    for (const DevServer::FaultKind kind : {None, Exception, Delay, Lose, Cut}) {
        SCOPED_TRACE(static_cast<int>(kind));
        const bool isRefused = kind == Exception;
        const double before = counted();
        if (kind != None) game.Server.AddFault({.Kind = kind, .Call = "park.executeBatch"});
        const Cell place = *own.PathNetwork->GetRandomCell();
        litter.DropWaste(place);
        EXPECT_TRUE(litter.CollectWasteAt(place));
        EXPECT_FALSE(litter.CollectWasteAt(place));
        game.Wait(6);  // Small things are sent every five seconds.
        // After a refusal the count stays as it was, so there is no number to wait for. The
        // agreement below then shows that the client has taken back its own count.
        game.Until("an answer", [&] { return isRefused || counted() == before + 1; });
        game.Until("agreement",
                   [&] { return game.Service<IStatistics>().GetStatValue(StatisticTypes::TrashPicked) == counted(); });
        // From a count of 10, a refusal leaves 10 and the others make 11. The second piece, sent
        // without a fault, brings them to 11 and 12.
        EXPECT_EQ(counted(), before + (isRefused ? 0 : 1));
        // The cell must be free again after each kind of answer, also after the refusal.
        EXPECT_TRUE(litter.DropWaste(place)) << "There is room for more.";
        EXPECT_TRUE(litter.CollectWasteAt(place));
        game.Wait(6);
        game.Until("an answer", [&] { return counted() == before + (isRefused ? 1 : 2); });
        game.Errors.clear();
    }
}

// Afterwards both sides agree on every place and every coin, and whoever was paid walks through the park.
TEST_F(ParkLifeTest, HiringCostsOnceWhateverBecomesOfTheAnswer) {
    StartRich();
    // The server's coins and the number of taken places. Nothing is changed here: ChangePlayer is
    // used for its access to the player's records.
    const auto owned = [&] {
        std::pair<int64_t, int> result;
        ChangePlayer(game.Server, [&](DevServer::JsonObject& player) {
            result.first = DevServer::Whole(DevServer::Object(player, "balance"), "balance");
            for (const DevServer::Json& slot : DevServer::List(player, "employees")) {
                result.second += DevServer::Whole(slot.as_object(), "employee_id") > 0;
            }
        });
        return result;
    };
    const auto& staff = game.Service<IEmployeeManager>();
    const EmployeePointer gardener = staff.GetEmployees().at(2);
    // The same pair as the client sees it. Comparing pairs demands that coins and places agree at
    // the same moment, and not one after the other.
    const auto shown = [&] {
        const auto isTaken = [](const auto& slot) { return slot->Employee != nullptr; };
        return std::pair(Coins(), static_cast<int>(std::ranges::count_if(staff.GetEmployeeSlots(), isTaken)));
    };
    using enum DevServer::FaultKind;
    for (const DevServer::FaultKind kind : {Exception, Delay, Lose, Cut, Change}) {
        SCOPED_TRACE(static_cast<int>(kind));
        ChangePlayer(game.Server, [&](DevServer::JsonObject& player) {  // Everybody has left two places.
            DevServer::List(player, "employees") = {JsonObject{{"id", 1}, {"locked", false}},
                                                    JsonObject{{"id", 2}, {"locked", false}}};
        });
        // The places were emptied on the server, so the client has to ask for them. The round
        // begins only when the gardeners of the last one are gone, or they would be counted as
        // newly hired.
        game.Service<EmployeeService>().getEmployeeSlots();
        game.Until("free places", [&] { return shown().second == 0 && CountOf("worker.gardener") == 0; });
        const int64_t before = Coins();
        game.Server.AddFault({.Kind = kind, .Call = "Payment.buyEmployee", .Message = R"({"data": null})"});
        // Three requests for two places. The second request for place 1 must neither hire nor cost
        // anything, so two prices are paid in the end.
        for (const int slot : {1, 1, 2}) {  // A double tap, and another place.
            game.Service<IPaymentManager>().ExecuteRequest(std::make_shared<BuyEmployeeRequest>(slot, gardener));
        }
        game.Until("two gardeners", [&] { return CountOf("worker.gardener") == 2; });
        game.Until("agreement", [&] { return shown() == owned(); });
        EXPECT_EQ(Coins(), before - 2 * gardener->Price.Price);
        game.Errors.clear();
    }
}

// A late answer doesn't know of them yet, and a farewell that nobody has read comes again after the next start.
TEST_F(ParkLifeTest, WhoWasHiredStaysWhateverWasAskedOrToldBefore) {
    StartRich();
    const EmployeePointer gardener = game.Service<IEmployeeManager>().GetEmployees().at(2);
    // The question about the places goes out before the hiring and is answered two seconds later.
    // The step in between keeps this order.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "employees.getEmployeeSlots", .Seconds = 2});
    game.Service<EmployeeService>().getEmployeeSlots();
    game.Step();
    game.Service<IPaymentManager>().ExecuteRequest(std::make_shared<BuyEmployeeRequest>(1, gardener));
    game.Until("a gardener", [&] { return CountOf("worker.gardener") == 1; });
    // Outlasts the delay, so the old answer without the gardener has arrived and must not have
    // sent him away.
    game.Wait(3);
    EXPECT_EQ(CountOf("worker.gardener"), 1);

    const JsonObject price{{"price", 100}, {"currency", "default"}};
    // A farewell for place 1, which the gardener has taken since. Its button must not hire into a
    // taken place, so it leads to the window for staff.
    TellPlayer(game.Server, DevServer::NotificationType::EmployeeExpired,
               {{"name", gardener->Name},
                {"type", "plant"},
                {"employee_id", 3},
                {"employee_price", price},
                {"employee_slot", 1}});
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.Until("the news", [&] { return game.ShowsTextWith("place for staff is free"); });
    game.TapText("Have a look");  // Others have been first.
    game.UntilShown("EmployeeExpiredNotification");
    game.Tap("PopupButton");
    game.UntilShown("EmployeeWindow");  // No place is free.
}

TEST_F(ParkLifeTest, ThePlayerEnlargesTheParkAndEmptiesItsTill) {
    StartRich();
    const auto signs = [&] { return game.Find("ParkExpansions")->GetAllBelow<ExpansionButton>(true); };
    EXPECT_EQ(signs().size(), 12U);
    const auto all = signs();
    // Picks the sign at one corner by its direction. The park has to offer it, as the result is
    // used without a check.
    const auto sign = std::ranges::find(all, "ne", &ExpansionButton::Direction);
    const auto& camera = Engine::Need(Application::Current().Scene.FindComponent<ParkInputComponent>());
    game.Service<IMessageBus>().Publish(FocusMessage(*sign, Cell::At((*sign)->GetWorldPosition().value())));
    const Vector3 view = camera.GetCurrentWorldViewPosition();
    game.Step(2);
    // Taken after the view has come to the sign, since the same place in the world lies elsewhere
    // on the screen before.
    const Vector2 begin =
        Engine::Need(Camera::Watching(Engine::Layer::Park)).WorldToScreen(*(*sign)->GetWorldPosition());
    Engine::Input& finger = Application::Current().GetInput();
    finger.Press(begin);
    game.Step();
    EXPECT_EQ(finger.Main().Target.Get(), &(*sign)->Host());
    // The finger goes down on the sign and is dragged away. The sign is the target of the touch,
    // yet the park has to follow, or the signs would block the player from moving the view.
    finger.Move(begin + Vector2{-200, -100});
    game.Step();
    finger.Release(begin + Vector2{-200, -100});
    EXPECT_GT((camera.GetCurrentWorldViewPosition() - view).Length(), 1) << "the park follows the finger";
    (*sign)->Host().Get<Engine::Button>()->Clicked();
    VOPark& park = game.Service<IInstanceManager>().Own().Park->ParkData();
    game.Until("the question", [this] { return game.ShowsText("2,000"); });
    // Half a second after the question appears its button must still ignore a tap. The same button
    // has to work after another second.
    game.Wait(0.5);
    const Vector3 price = game.Find("PopupButton")->Position();
    game.TapAt(Application::Current().GetInterface().GetCamera().WorldToScreen(price));  // Meant for an animal.
    game.Wait(1);
    EXPECT_EQ(park.CellHeight, 50) << "Nobody has read it yet.";
    game.TapText("2,000");
    game.Until("a larger park", [&] { return park.CellHeight == 70; });
    game.Step();
    EXPECT_EQ(signs().size(), 16U);

    auto& till = Engine::Need(Find<ParkEntranceModule>());
    // Puts the money into the till on both sides: the message fills the client's, and the change
    // below the server's. What is collected can then be paid out.
    game.Service<IMessageBus>().Publish(ParkMoneyAddedMessage(&till, 5000));
    const int64_t before = Coins();
    ChangePlayer(game.Server, [](DevServer::JsonObject& state) {
        DevServer::Object(DevServer::Object(state, "park"), "park")["money"] = 5000;
    });
    Open(till.Owner);
    Press(ContextMenuIcons::Money);
    EXPECT_EQ(park.Money, 0);
    game.Until("the coins", [&] { return Coins() >= before + 5000; });

    // What the back end refuses lies in the till again, also when the entrance was rebuilt meanwhile.
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Partly, .Call = "park.executeBatch", .Times = -1, .Message = "collectPark"});
    game.Service<IMessageBus>().Publish(ParkMoneyAddedMessage(&till, 5000));
    Open(till.Owner);
    Press(ContextMenuIcons::Money);
    // ResizePark gets a copy, because the reference points into the data of the very park that is
    // resized. This rebuilds the entrance while the refusal is still on its way.
    game.Service<IInstanceManager>().Own().Park->ResizePark(VOPark(park));
    EXPECT_EQ(park.Money, 0);
    game.Until("the refusal", [&] { return park.Money >= 5000; });
}

TEST_F(ParkLifeTest, LandmarksAndCharactersGiveSomethingNowAndThen) {
    StartRich();
    Place("carousel");
    // The landmark must be known to the server before it is used, so the test waits for more than
    // its appearance.
    game.Until("the landmark", [&] {
        const auto* landmark = Find<LandmarkDataProvider>();
        return landmark && landmark->IsServerKnown();
    });
    auto& landmark = *Find<LandmarkDataProvider>();
    const int64_t before = Coins();
    Open(landmark.Owner);
    Press(ContextMenuIcons::Star);
    game.Until("its coins", [&] { return Coins() == before + 300; });
    EXPECT_EQ(landmark.Owner->Renderer->State, "cooldown");
    Open(landmark.Owner);
    EXPECT_FALSE(Button(ContextMenuIcons::Star)->Config().Enabled);
    EXPECT_THAT(Button(ContextMenuIcons::Star)->Config().ToolTip, testing::StartsWith("Not yet"));
    // An update as after a move, which must neither stop the countdown nor start a second one.
    landmark.CommitUpdate(nullptr);  // The player moves it.
    game.Wait(2);
    // Looks ten times within a second and expects exactly one lasting text each time, so a
    // countdown that flickers or doubles is found.
    for (int step = 0; step < 10; ++step) {
        game.Wait(0.1);
        const auto texts = Application::Current().Scene.Root().GetAllBelow<ScrollingTextBehavior>();
        EXPECT_EQ(std::ranges::count_if(texts, &ScrollingTextBehavior::IsPersistent), 1) << "It counts down.";
    }
    const Engine::SceneObject& effects = *game.Find("EffectManager");
    ShowEffectMessage gain(&landmark, EffectType::RewardText);
    // Both gains are shown at the same place and in the same frame. The second has to move up by
    // more than 50 to stay readable.
    gain.Place = effects.Position();
    for (int count = 0; count < 2; ++count) game.Service<IMessageBus>().Publish(gain);
    const std::vector<Engine::SceneObject*> gains = effects.Children();
    ASSERT_EQ(gains.size(), 2U);
    EXPECT_GT(gains[1]->LocalPosition().y, gains[0]->LocalPosition().y + 50) << "One would hide the other.";

    const CardPointer card = game.Service<ICardManager>().GetCardByName("npc_clown");
    // No placement begins, because the player doesn't choose a place for a character. The card is
    // used at once, so a second tap finds a count of zero.
    EXPECT_FALSE(MakePlacementMode(card, false));
    EXPECT_EQ(card->Count(), 0) << "A second tap asks for nothing that the player lacks.";
    game.Until("the clown", [&] { return Find<NpcDataProvider>(); });
    auto& clown = *Find<NpcDataProvider>();
    const auto& signs = *Engine::Application::Current().Scene.FindComponent<PinLayer>();
    game.Until("its star", [&] { return signs.MiddleOf(*clown.Owner).has_value(); });
    game.Wait(1);
    // The anchor of the clown, seen through the park's camera, has to lie within the 1280 by 720
    // of the screen.
    const auto& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    const Engine::Vector2 seen = eye.WorldToScreen(clown.Owner->Spatial->Anchor().ToVector3());
    EXPECT_TRUE((Engine::Rectangle{0, 0, 1280, 720}.Contains(seen))) << "Nobody has to look for it.";
    Open(clown.Owner);
    Press(ContextMenuIcons::Star);
    game.Until("more coins", [&] { return Coins() > before + 300; });
    // A second use right after the first must not start the trick again.
    clown.Use();
    EXPECT_NE(clown.Animation, "special") << "It needs a rest.";
    Open(clown.Owner);
    // The button is disabled during the rest, so its signal for an unusable click is raised, which
    // has to answer with the time that is left.
    Button(ContextMenuIcons::Star)->Host().GetBelow<Engine::Button>()->ClickedUnusable();
    EXPECT_TRUE(game.ShowsTextWith("The next trick comes in ")) << "Nobody has to hold on to learn that.";
    Press(ContextMenuIcons::Remove);
    game.Until("it to go", [&] { return !Find<NpcDataProvider>(); });
}

TEST_F(ParkLifeTest, TheTanksOfAVivariumGoWhereverItGoes) {
    StartRich();
    Place("terrarium_house");
    game.Until("its tanks", [&] {
        const auto* house = Find<EnclosureBuildingDataProvider>();
        return house && house->GetVivariumEnclosuresEntities().size() == 3;
    });
    auto& house = *Find<EnclosureBuildingDataProvider>();
    EXPECT_EQ(house.TankCategory(), AnimalsEnclosuresCategory::Terrarium);
    house.Owner->Spatial->MoveTo(Cell{12, 30});
    // Only the house was moved. Its tanks have to be at the same cell at once, without a step in
    // between.
    for (const GameEntityPointer& tank : house.GetVivariumEnclosuresEntities()) {
        EXPECT_EQ(tank->Spatial->Anchor(), (Cell{12, 30}));
    }
    // Keeps its own pointer to the tank, and likewise to the animal, so both can still be asked
    // whether they are disposed after the park has let go of them.
    const GameEntityPointer tank = house.GetVivariumEnclosuresEntities().front();
    const CardPointer card = game.Service<ICardManager>().GetCardByName("frog");
    const GameEntityPointer animal = game.Service<IFactoryManager>().CreateNewEntityFromCard(card->Id, card->Type);
    // The frog gets its tank before its creation is committed, so it is never announced without a
    // place to live.
    animal->GetModule<IEnclosureObjectModule>()->SetEnclosureEntity(tank.get());
    animal->GetModule<ParkObjectDataProvider>()->CommitEntityCreation();
    game.Wait(1);
    Open(house.Owner);
    Press(ContextMenuIcons::Remove);
    game.TapText("OK");
    // Removing the house must take the tanks with it, and the animals in them as well.
    game.Until("all to go", [&] { return tank->Disposed() && animal->Disposed(); });
}

}  // namespace
}  // namespace Verantis::Pavilo
