/*
 * Plays a park against a development server and checks the menu that opens on a tapped object,
 * along with the signs, cards and messages around it. Start lets a test edit the park's stored
 * state before the client loads it; then Open and Press work the menu, or a tap goes to a point on
 * the screen. Many actions change the client at once and reach the server later in a batch, so
 * tests check the immediate effect first and then wait for the answer. Faults are added before the
 * action whose batch they are to hit.
 */
#include <gmock/gmock.h>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "cards/ICardManager.h"
#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/World.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Containers.h"
#include "engine/widgets/Interface.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/EffectMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ParkSimulator.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/ChargeModule.h"
#include "park/objects/ConstructionModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/objects/ParkEntranceModule.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/placement/EntityRemoval.h"
#include "park/view/EntityRenderComponent.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/pins/PinLayer.h"
#include "tests/park/PlayedPark.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {
namespace {

using ContextMenuTest = PlayedPark;

TEST_F(ContextMenuTest, AnAnimalIsLookedAfter) {
    Start([](JsonObject& park, DevServer::World&) {
        // All animals are made hungry, so it doesn't matter which one First picks.
        for (auto& animal : park.at("animals").as_array()) animal.as_object()["current_food"] = 0;
    });
    auto& animal = First<AnimalDataProvider>(GameEntityType::Animals);
    Open(animal.Owner);
    EXPECT_FALSE(Button(ContextMenuIcons::Care)->Config().Enabled);
    Press(ContextMenuIcons::Feed);
    EXPECT_EQ(animal.Data().CurrentFood, 100);
    EXPECT_FALSE(Button(ContextMenuIcons::Feed)->Config().Enabled) << "The menu shows what is true now.";
    // Read after the feeding, so that the wait ends only with experience that arrives later.
    const int64_t before = game.Service<IUserManager>().Level().Xp;
    game.Until("experience", [&] { return game.Service<IUserManager>().Level().Xp > before; });
    // The value is changed without any message; the open menu has to notice it by itself.
    animal.Data().CurrentCare = 0;
    game.Until("the brush", [&] { return Button(ContextMenuIcons::Care)->Config().Enabled; });
}

TEST_F(ContextMenuTest, ShowsWhichObjectItIsAbout) {
    Start();
    const auto& first = First<AnimalDataProvider>(GameEntityType::Animals);
    const GameEntityPointer next = Park().GetEntitiesOfType(GameEntityType::Animals).at(1);
    // Looks through the scene anew at each call and collects every entity whose first visual has a
    // halo. ElementsAre then demands exactly one, so the mark of the previous object must be gone
    // when the menu moves on.
    const auto marked = [] {
        std::vector<GameEntityPointer> entities;
        for (const auto* shown : Engine::Application::Current().Scene.Root().GetAllBelow<GameEntityComponent>()) {
            if (shown->Visuals().front()->Halo > 0) entities.push_back(shown->Entity);
        }
        return entities;
    };
    Open(first.Owner);
    EXPECT_THAT(marked(), testing::ElementsAre(first.Owner->shared_from_this()));
    Open(next.get());
    EXPECT_THAT(marked(), testing::ElementsAre(next));
    game.Get<ContextMenuBase>("ContextMenuBase").Hide();
    EXPECT_THAT(marked(), testing::IsEmpty());
}

TEST_F(ContextMenuTest, TellsWhatTheGateAndTheShopsEarn) {
    Start();
    // The gate has nothing to tell as long as the park has no income.
    game.Until("the visitors",
               [&] { return game.Service<ParkSimulator>().GetCurrentParkState().Data().ParkIncome > 0; });
    const auto entities = Park().GetEntities();
    // The keyword template is needed because each has a deduced type; without it, the angle
    // bracket after HasModule would be read as a comparison.
    const auto gate =
        std::ranges::find_if(entities, [](const auto& each) { return each->template HasModule<ParkEntranceModule>(); });
    // Leaves out buildings whose template has no income, as their menu would have no earnings to
    // show.
    const auto sells = [](const BuildingDataProvider& shop) { return shop.Template().Income > 0; };
    for (const GameEntity* earner :
         {gate->get(), First<BuildingDataProvider>(GameEntityType::Buildings, sells).GetEntity().get()}) {
        Open(earner);
        EXPECT_TRUE(game.ShowsTextWith(" coins a minute"));
    }
}

TEST_F(ContextMenuTest, OpensWhereverAnEnclosureIsTapped) {
    Start([](JsonObject& park, DevServer::World&) {
        // An empty enclosure makes sure that each tap meets the enclosure and not an animal or a
        // tree inside it.
        for (const char* inside : {"animals", "decorations"}) park.at(inside).as_array().clear();
    });
    auto& menu = game.Get<ContextMenuBase>("ContextMenuBase");
    const Engine::Camera& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    for (const Cell cell : First<EnclosureContainerModule>(GameEntityType::Enclosures).GetInnerCells()) {
        // The cell is brought into view first and one step lets the camera follow, because the
        // screen point below is worked out from where the camera is now. The shift by half a unit
        // in x and z moves the tap from the cell's corner into its inside.
        game.Service<IMessageBus>().Publish(FocusMessage(&menu, cell));
        game.Step();
        game.TapAt(eye.WorldToScreen(cell.ToVector3() + Engine::Vector3{0.5F, 0, -0.5F}));
        EXPECT_TRUE(menu.IsOpen()) << cell.ToString();
        // Must be closed again, or the next cell would pass with the menu left open by this one.
        menu.Hide();
    }
}

TEST_F(ContextMenuTest, TheViewMovesUntilItLiesAroundWhatWasTappedAtTheEdge) {
    Start([](JsonObject& park, DevServer::World&) {
        for (auto& animal : park.at("animals").as_array()) animal.as_object()["current_food"] = 0;
    });
    const GameEntity& animal = *First<AnimalDataProvider>(GameEntityType::Animals).Owner;
    auto& menu = game.Get<ContextMenuBase>("ContextMenuBase");
    const Cell place = animal.Spatial->Anchor();
    const Engine::Camera& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    // Seven cells to one side and nine to the other put the animal far from the middle of the
    // view.
    game.Service<IMessageBus>().Publish(FocusMessage(&menu, place + Cell{-7, 9}));
    // Compares the menu's place with the animal's, both in the coordinates of the menu's parent.
    // It is worked out anew at each call, since the view moves in between.
    const auto distance = [&] {
        const Vector2 object = Interface::PointOn(*menu.Host().Parent(), eye.WorldToScreen(place.ToVector3()));
        return (Vector2{menu.Host().LocalPosition().x, menu.Host().LocalPosition().y} - object).Length();
    };
    Open(&animal);
    game.Step();
    // One step after opening, the menu isn't around the animal yet; two seconds later the view has
    // brought them together.
    EXPECT_GT(distance(), 60);
    game.Wait(2);
    EXPECT_LT(distance(), 30);

    game.Service<IMessageBus>().Publish(HideContextMenuMessage(&menu));
    const auto sign = Engine::Application::Current().Scene.FindComponent<PinLayer>()->MiddleOf(animal);
    ASSERT_TRUE(sign);
    // Now the sign of the hungry animal is tapped before the menu opens. The view then has to hold
    // still for the first second, and gets there within three.
    game.TapAt(eye.WorldToScreen(*sign));
    game.Service<IMessageBus>().Publish(FocusMessage(&menu, place + Cell{-7, 9}));
    Open(&animal);
    game.Wait(1);
    EXPECT_GT(distance(), 60) << "The next sign of a row would move away below the finger.";
    game.Wait(2);
    EXPECT_LT(distance(), 30);
}

// A task leads to an enclosure and closes its window. News that come next must not appear below the menu.
TEST_F(ContextMenuTest, TheBackKeyClosesIt) {
    Start();
    Open(First<AnimalDataProvider>(GameEntityType::Animals).Owner);
    // The key must be used up by the menu and not bring up a popup as well.
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(game.Get<ContextMenuBase>("ContextMenuBase").IsOpen());
    EXPECT_FALSE(game.Shows("PopupOverlay"));
}

TEST_F(ContextMenuTest, LiesAboveNoWindowButThatOfAVivarium) {
    Start();
    game.TapText("Tasks");
    game.UntilShown("AdvisorWindow");
    // The advisor's window is open at this moment, and still the menu of an ordinary enclosure
    // keeps the order 0.
    Open(First<EnclosureContainerModule>(GameEntityType::Enclosures).Owner);
    EXPECT_EQ(game.Get<Engine::Panel>("ContextMenuBase/Content").SortingOrder(), 0);
}

TEST_F(ContextMenuTest, WhatIsRemovedBecomesACardUnlessTheBackEndRefuses) {
    Start();
    auto& tree = First<ParkObjectDataProvider>(GameEntityType::Decorations);
    // Holding the pointer keeps the entity alive, so that Disposed() can still be asked after it
    // has left the park.
    const GameEntityPointer entity = tree.GetEntity();
    const CardPointer card = game.Service<ICardManager>().GetCard(tree.CardId());
    const int copies = card->Count();

    // The fault hits the first batch. The object must then stay in the park, and the same steps
    // succeed when they are repeated below.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Exception, .Call = "park.executeBatch"});
    Open(entity.get());
    Press(ContextMenuIcons::Remove);
    game.Until("word of the refusal", [&] { return game.ShowsText(card->Translation() + ": that didn't work out"); });
    EXPECT_FALSE(entity->Disposed());
    // These errors were provoked on purpose and must not be mixed up with later ones.
    game.Errors.clear();

    Open(entity.get());
    Press(ContextMenuIcons::Remove);
    game.Until("the card", [&] { return card->Count() == copies + 1; });
    EXPECT_TRUE(entity->Disposed());
}

TEST_F(ContextMenuTest, TheCoinsOfAShopThatLeavesAreThePlayers) {
    Start([](JsonObject& park, DevServer::World&) {
        for (auto& building : park.at("buildings").as_array()) building.as_object()["money"] = 500.0;
    });
    auto& shop = First<BuildingDataProvider>(GameEntityType::Buildings,
                                             [](auto& building) { return building.Type() == BuildingType::Food; });
    const GameEntityPointer entity = shop.GetEntity();
    // A reference that follows the client's balance, which is why the coins from before are copied
    // into a number of their own.
    const Balance& balance = game.Service<IBalanceProvider>().GetBalance();
    const int64_t before = balance.Default;
    RemoveFromPark(entity);
    game.Until("it to go", [&] { return entity->Disposed(); });
    // At least 500 more, as other income may arrive in the meantime.
    game.Until("the coins", [&] { return balance.Default >= before + 500; });
}

TEST_F(ContextMenuTest, WhatIsBeingPlacedCanNotBePickedUpOnceMore) {
    Start();
    auto& input = game.Service<InputManager>();
    // A card is already being placed when Move is pressed for another object. The input must not
    // fall back to its default mode.
    input.StartInputMode(MakePlacementMode(game.Service<ICardManager>().GetCardByName("tree_oak"), false));
    Open(Park().GetEntitiesOfType(GameEntityType::Decorations).back().get());
    Press(ContextMenuIcons::Move);
    EXPECT_FALSE(input.IsDefaultInputMode());
}

TEST_F(ContextMenuTest, AnEnclosureTakesAllThatIsInItAlong) {
    Start([](JsonObject& park, DevServer::World&) {  // Without babies, which need their home.
        auto& animals = park.at("animals").as_array();
        // Runs backwards because erase moves all later animals down by one. With three animals it
        // visits 2, 1 and 0; with none, the condition ends the loop before anything is read.
        for (size_t index = animals.size(); index-- > 0;) {
            if (animals[index].as_object().contains("adult_time")) animals.erase(animals.begin() + index);
        }
    });
    GameEntityPointer enclosure;
    for (const GameEntityPointer& entity : Park().GetEntitiesOfType(GameEntityType::Enclosures)) {
        // An enclosure that occupies no cells counts as a tank here. Tanks and enclosures with a
        // baby are passed over, and the last one that fits is kept.
        const bool isTank = entity->Spatial->OccupiedCells().Empty();
        if (!isTank && !entity->GetModule<EnclosureContainerModule>()->HasBaby()) enclosure = entity;
    }
    ASSERT_TRUE(enclosure);
    // A copy of the list, so that the contents can still be checked when the enclosure is gone. An
    // empty list would make that check prove nothing, hence the assertion.
    const auto contents = enclosure->GetModule<EnclosureContainerModule>()->ContainedEntities();
    ASSERT_FALSE(contents.empty());
    Open(enclosure.get());
    Press(ContextMenuIcons::Remove);
    game.TapText("OK");
    game.Until("it to go", [&] { return enclosure->Disposed(); });
    for (const GameEntityPointer& entity : contents) EXPECT_TRUE(entity->Disposed());
}

TEST_F(ContextMenuTest, LeadsToMoreOfAnExtinctSpeciesWhichNobodySells) {
    Start([](JsonObject& park, DevServer::World&) {
        constexpr int Tortoise = 9, Dodo = 30, Baby = 50;
        for (auto& animal : park.at("animals").as_array()) {
            auto& kind = animal.as_object().at("animal_id");
            // Young ones have the id of their species plus 50, so the remainder finds both: 9
            // becomes 30, and 59 becomes 59 - 9 + 30 = 80.
            if (DevServer::Whole(kind) % Baby == Tortoise) kind = DevServer::Whole(kind) - Tortoise + Dodo;
        }
    });
    const auto& home = First<EnclosureContainerModule>(GameEntityType::Enclosures,
                                                       [](auto& each) { return each.GetAnimalType() == "dodo"; });
    Open(home.Owner);
    Press(ContextMenuIcons::InsertAnimal);
    game.UntilShown("MuseumWindow");
}

TEST_F(ContextMenuTest, FodderIsUsedUpUnlessTheBackEndRefusesIt) {
    Start([this](JsonObject& park, DevServer::World& world) {
        using DevServer::EnclosureObjects;
        const auto& kind = DevServer::Prototypes(world).at(EnclosureObjects.Prototypes).as_array().front();
        // The charges also shift the place, so the two objects don't lie on each other: the full
        // one goes to 75, 70 and the empty one to 70, 70.
        for (const int charges : {5, 0}) {
            JsonObject object = DevServer::NewRecord(world, EnclosureObjects, kind.as_object(), {70 + charges, 70});
            object["charges"] = charges;
            DevServer::List(park, EnclosureObjects.Records).push_back(object);
        }
        JsonObject& player = LastPlayer(world);
        const int id = game.Service<ICardManager>().GetCardByName("fodder_small")->Id;
        // Replaces all the player's cards by two of fodder, which the counts below start from.
        DevServer::List(DevServer::Object(player, "cards"), "library") = {JsonObject{{"id", id}, {"count", 2}}};
    });
    const auto isEmpty = [](const ChargeModule& each) { return each.IsChargeable(); };
    auto& trough = First<ChargeModule>(GameEntityType::EnclosureObjects, isEmpty);
    auto& full = First<ChargeModule>(GameEntityType::EnclosureObjects, std::not_fn(isEmpty));
    const CardPointer fodder = game.Service<ICardManager>().GetCardByName("fodder_small");
    const GameEntityPointer next =
        game.Service<IFactoryManager>().CreateNewEntityFromCard(trough.Card()->Id, CardType::EnclosureObject);
    EXPECT_FALSE(next->GetModule<ChargeModule>()->IsChargeable()) << "The back end doesn't know it yet.";

    game.Server.AddFault({.Kind = DevServer::FaultKind::Exception, .Call = "park.executeBatch"});
    // The card is taken at once, before the back end has answered, and must be given back when the
    // batch fails.
    trough.RechargeByCard(fodder);
    EXPECT_EQ(fodder->Count(), 1);
    game.Until("the card to come back", [&] { return fodder->Count() == 2; });
    game.Errors.clear();

    // One of the two is full already, so the confirmed refill costs a single card.
    AskWhatToCharge({&full, &trough}, fodder);
    game.UntilPopup("ChargeEnclosureNotification");
    game.TapText("OK");
    game.Until("the trough to be full", [&] { return !trough.IsChargeable(); });
    EXPECT_EQ(fodder->Count(), 1);

    std::string reason;
    // The popup is caught as a message, and its text is set before RechargeByCard returns. The
    // cast to a reference throws if the popup carries any other kind of data.
    auto token = game.Service<IMessageBus>().Subscribe<ShowPopupMessage>(&trough, [&](const ShowPopupMessage& popup) {
        reason = dynamic_cast<const INotificationData&>(*popup.Config.Data).Content;
    });
    trough.RechargeByCard(fodder);
    token.Dispose();
    EXPECT_EQ(reason, "You can refill it when it is empty.");

    std::set<std::string> said;
    auto floating = game.Service<IMessageBus>().Subscribe<ShowScrollingMessageMessage>(
        &full, [&said](const auto& message) { said.insert(message.State->Text()); });
    auto& provider = Engine::Need(full.Owner->GetModule<EnclosureObjectDataProvider>());
    // The first update sees the charges that are left and the second sees none. The message
    // belongs to that change, so merely setting the number to 0 must not bring it.
    provider.UpdateSimulation();
    provider.Data().Charges = 0;
    EXPECT_TRUE(said.empty());
    provider.UpdateSimulation();
    EXPECT_TRUE(said.contains("encobject_is_empty"));
}

TEST_F(ContextMenuTest, ATappedPinDoesWhatItAsksForAndEffectsShowIt) {
    Start([](JsonObject& park, DevServer::World&) {
        for (auto& building : park.at("buildings").as_array()) building.as_object()["money"] = 5000;
    });
    auto& shop = First<BuildingDataProvider>(GameEntityType::Buildings,
                                             [](auto& building) { return building.Type() == BuildingType::Food; });
    game.Service<IMessageBus>().Publish(FocusMessage(&shop, shop.Owner->Spatial->Anchor()));
    game.Wait(2);
    // Set before the tap, which goes 35 beside the middle of the sign and must still collect the
    // money.
    Engine::Application::Current().Device.Kind = Engine::DeviceKind::Phone;
    const auto& scene = Engine::Application::Current().Scene;
    const auto sign = scene.FindComponent<PinLayer>()->MiddleOf(*shop.Owner);
    ASSERT_TRUE(sign);
    const auto* eye = Engine::Camera::Watching(Engine::Layer::Park);
    game.TapAt(eye->WorldToScreen(*sign) + Engine::Vector2{35, 0});  // Fingers are wider than signs.
    EXPECT_EQ(shop.Data().Money, 0);
    const auto& menu = game.Get<ContextMenuBase>("ContextMenuBase");
    // The same shop, but its own point instead of its sign. Tapped right after the sign, it must
    // not open the menu, whereas the museum does so at once.
    const Engine::Vector2 wall = eye->WorldToScreen(shop.Owner->Spatial->Anchor().ToVector3());
    game.TapAt(wall);
    EXPECT_FALSE(menu.IsOpen()) << "One of a quick row of taps has missed its sign.";
    const auto& museum = First<BuildingDataProvider>(
        GameEntityType::Buildings, [](auto& building) { return building.Type() == BuildingType::Museum; });
    game.TapAt(eye->WorldToScreen(museum.Owner->Spatial->Anchor().ToVector3()));
    EXPECT_TRUE(menu.IsOpen()) << "That is somewhere else.";
    // The shop was emptied at once on the client; the player's balance grows only later.
    const int64_t coins = game.Service<IBalanceProvider>().GetBalance().Default;
    game.Until("the coins", [&] { return game.Service<IBalanceProvider>().GetBalance().Default > coins; });
    game.Wait(1);
    game.TapAt(wall);
    EXPECT_TRUE(menu.IsOpen());
    // Once some time has passed, the shop opens its menu again. Its buttons take no taps at first
    // and do so a second later.
    const auto& button = Need(menu.Host().GetBelow<Engine::Button>());
    EXPECT_FALSE(button.HitBox) << "The next tap of the row is for a sign that the menu covers.";
    game.Wait(1);
    EXPECT_TRUE(button.HitBox);
}

TEST_F(ContextMenuTest, WhatWasBuiltOvernightIsToldInTheMorning) {
    Start([](JsonObject& park, DevServer::World& world) {
        for (auto& building : park.at("buildings").as_array()) {
            building.as_object()["completion_time"] = world.Now() + SecondsOfHour;
        }
    });
    // The buildings needed one more hour and the server's clock jumps by two, so they were
    // finished an hour before the client comes back.
    game.Server.Visit([](DevServer::World& world) { world.TimeOffset += 2 * SecondsOfHour; });
    game.Restart();
    game.Until("news", [this] { return game.ShowsTextWith("Finished while you were away: Zoo train, Museum, "); });
}

TEST_F(ContextMenuTest, ABuildingIsCheeredOnInItsLastSecond) {
    Start([](JsonObject& park, DevServer::World& world) {
        for (auto& building : park.at("buildings").as_array()) {
            // Only a minute is left when the sign is clicked, and the clock then jumps by 65
            // seconds. The server therefore regards the building as finished when the batch
            // arrives, and must not refuse it for that.
            building.as_object()["completion_time"] = world.Now() + 60;
            building.as_object()["acceleration_time"] = world.Now();
        }
    });
    const Engine::Object listener;
    game.Service<IMessageBus>().Subscribe<ActionRefusedMessage>(&listener, [](const auto&) { ADD_FAILURE(); });
    Need(First<BuildingDataProvider>(GameEntityType::Buildings).Owner->GetModule<PinModule>()).PinClicked("build");
    game.Server.Visit([](DevServer::World& world) { world.TimeOffset += 65; });  // Until the back end hears of it.
    // The batch leaves only after its delay; without this wait the test would end before a refusal
    // could arrive.
    game.Wait(ExecutionBatchManager::BatchTimerDelay + 1);
}

TEST_F(ContextMenuTest, ABuildingIsCheeredOnAndFinishedForDiamonds) {
    Start([](JsonObject& park, DevServer::World& world) {
        for (auto& building : park.at("buildings").as_array()) {
            building.as_object()["completion_time"] = world.Now() + SecondsOfHour;
            building.as_object()["acceleration_time"] = world.Now();
        }
    });
    auto& building = First<BuildingDataProvider>(GameEntityType::Buildings);
    ASSERT_TRUE(building.Data().UnderConstruction());
    const Engine::Object listener;
    game.Service<IMessageBus>().Subscribe<ActionRefusedMessage>(
        &listener, [](const auto&) { ADD_FAILURE() << "The workers had been urged on before."; });
    Open(building.Owner);
    Press(ContextMenuIcons::Accelerate);
    // Cheering takes at least 600 seconds off the hour: 3600 - 600 = 3000, with one second to
    // spare for rounding.
    EXPECT_LT(building.Data().CompletionTime->Remaining(), 3001);
    Open(building.Owner);
    Press(ContextMenuIcons::Finish);
    game.TapText("Yes");
    game.Until("it to stand", [&] { return !building.Data().UnderConstruction(); });
    game.Wait(ExecutionBatchManager::BatchTimerDelay + 1);

    // The first building stands by now, so another one that is still being built has to be found.
    auto& other = First<BuildingDataProvider>(GameEntityType::Buildings,
                                              [](auto& each) { return each.Data().UnderConstruction(); });
    // A reference to the living list, so hasHammer sees pins come and go without fetching them
    // again.
    const std::vector<std::string>& signs = other.Owner->GetModule<PinModule>()->VisiblePins();
    const auto hasHammer = [&] { return Contains(signs, ConstructionModule::Pin); };
    game.Until("the hammer", hasHammer);
    other.Data().CompletionTime = DeltaTime(0);
    game.Until("no hammer where nothing is built", [&] { return !hasHammer(); });
    game.Until("its praise", [&] { return game.ShowsText("Ready!"); });
}

TEST_F(ContextMenuTest, ABuildingThatIsHammeredReadyStaysReadyAndIsCelebratedOnce) {
    Start([](JsonObject& park, DevServer::World& world) {
        const JsonObject& kind = *DevServer::FindPrototype(world, DevServer::Buildings, "office");
        JsonObject office = DevServer::NewRecord(world, DevServer::Buildings, kind, {52, 52});
        // 500 seconds are less than one cheer takes off, so a single press on Accelerate finishes
        // the office.
        office["completion_time"] = world.Now() + 500;
        office["acceleration_time"] = world.Now();
        // The office replaces all other buildings, so First can find nothing else.
        park["buildings"] = DevServer::JsonList{office};
    });
    auto& office = First<BuildingDataProvider>(GameEntityType::Buildings);
    const Engine::Object listener;
    int looks = 0;
    // Adds 1 for this one effect and 0 for all others.
    game.Service<IMessageBus>().Subscribe<ShowEffectMessage>(
        &listener, [&](const auto& message) { looks += message.Effect == EffectType::SpawnEmployeeEffect; });
    Open(office.Owner);
    Press(ContextMenuIcons::Accelerate);
    game.Server.AddFault({.Kind = DevServer::FaultKind::Drop, .Call = "park.executeBatch"});  // It is sent again.
    Open(office.Owner);
    Press(ContextMenuIcons::Administration);
    game.Wait(0.5);
    EXPECT_TRUE(game.Shows("EmployeeWindow") && !game.Shows("StandardNotification")) << "It serves at once.";
    // Looks at the state a hundred times over ten seconds, while the lost batch is sent again. A
    // single look at the end would miss an office that falls back into construction for a moment.
    for (int step = 0; step < 100; ++step) {
        game.Wait(0.1);
        ASSERT_FALSE(office.Data().UnderConstruction());
    }
    EXPECT_EQ(looks, 1);
}

}  // namespace
}  // namespace Verantis::Pavilo
