/*
 * Plays the breeding station in a started game that talks to a development server, whose world the
 * tests edit directly. A typical test opens the window, starts a pair, moves the slot's times on
 * the server and waits until the client shows or holds the result. Edits on the server often need
 * a restart of the game before the client works with them. Since answers arrive later than the
 * taps that cause them, steps wait for a text, a widget or a model before the next one, and fixed
 * waits give unwanted effects time to appear.
 */
#include <gtest/gtest.h>

#include <set>

#include "backend/Balance.h"
#include "backend/Statistics.h"
#include "breeding/BreedingManager.h"
#include "breeding/BreedingPaymentService.h"
#include "breeding/BreedingRecords.h"
#include "breeding/BreedingWindowAction.h"
#include "breeding/EnclosureBreedingModule.h"
#include "cards/ICardManager.h"
#include "devserver/ParkObjects.h"
#include "devserver/World.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Input.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/view/pins/PinLayer.h"
#include "tasks/Task.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Pavilo {
namespace {

// GoogleTest builds a new fixture for each TEST_F, so every test has a Game of its own.
class BreedingTest : public testing::Test {
protected:
    // Test bodies may use services at once, but the places can arrive later: whoever reads
    // SlotModels first waits until it isn't empty.
    BreedingTest() { game.Start(); }

    void RememberSuccess(bool value) {  // Of the last breeding. The first one always brings a baby.
        game.Server.Visit([&](DevServer::World& world) {
            // Replaces the whole object, so nothing remembered under another key remains. With
            // true, a pair of lions starts at 50% and needs fodder to reach 100%; with false it
            // starts at 100%.
            LastPlayer(world)["last_breeding_succeeded"] = DevServer::JsonObject{{"1", value}};
        });
    }

    // Needs a list that isn't empty, which OpenStation or a wait for the places ensures. Tests
    // call it anew instead of keeping the reference across a restart.
    const BreedingSlotModel& FirstPlace() { return game.Service<IBreedingManager>().SlotModels().at(0); }
    // Reads the client's present number, not the server's. The name must belong to a known card,
    // as the result is dereferenced directly.
    int CardsOf(const char* name) { return game.Service<ICardManager>().GetCardByName(name)->Count(); }
    void OpenStation() {
        game.Until("the places", [&] { return !game.Service<IBreedingManager>().SlotModels().empty(); });
        // No enclosure is passed, so the station opens without a wish for a certain pair.
        OpenBreedingWindow(game.Find("MainMenu"), nullptr);
        game.UntilShown("BreedingWindow");
    }
    // Expects the list of places to be open and its first one free. The lions needn't be picked,
    // for theirs is the pair proposed first. It returns when the active section is shown, so that
    // callers can rely on a running breeding, which ChangeSlot needs.
    void BreedLions() {
        game.Tap("BreedingSlotViewModel");
        game.Tap("BreedButton");
        game.TapText("Yes");
        game.UntilShown("Selection/ActiveSection");
    }

    // Changes a slot whose "active" is 1, and on the server only. What Find returns is
    // dereferenced, so a breeding must be running. A change that sets "active" to 0 hides the slot
    // from the next call.
    void ChangeSlot(const std::function<void(DevServer::World& world, DevServer::JsonObject& slot)>& change) {
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::JsonObject& player = LastPlayer(world);
            change(world, *DevServer::Find(DevServer::List(player, "slots"), "active", 1));
        });
    }
    // The end becomes the server's present time, so the breeding is over there. Callers restart
    // the game afterwards, so that the client loads the new end.
    void EndBreeding() {
        ChangeSlot([](DevServer::World& world, DevServer::JsonObject& slot) { slot["ends"] = world.Now(); });
    }

    Game game;
};

// Follows one breeding from its start to the end of the rest. The offer to finish now is only
// looked at and declined, because here the baby has to come by the passing of time.
TEST_F(BreedingTest, APairHasABabyAfterItsTimeAndRests) {
    RememberSuccess(true);
    OpenStation();
    BreedLions();
    game.Expect("Selection/Chance", "50%");
    game.Tap("FodderButton");
    game.TapText("Yes");
    game.Expect("Selection/Chance", "100%");
    game.TapText("Now:");
    game.Until("a promise", [&] { return game.ShowsTextWith("for sure"); });
    EXPECT_TRUE(game.ShowsTextWith("rest for 1h"));
    game.TapText("No");
    // Counted before the end is moved: the player may own babies already, so the checks below look
    // for a difference of one.
    const int babies = CardsOf("lion_baby");

    EndBreeding();
    game.Restart();
    game.Until("a baby", [&] { return CardsOf("lion_baby") == babies + 1; });
    game.Tap("BreedingFinishedNotification/PopupButton");
    EXPECT_TRUE(FirstPlace().IsOnCooldown());
    // The restarted client must ask for the result once, although the breeding is both reported
    // and shown to the player.
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "abstractSlots.assumeFinished"), 1);
    // Another start must not deliver the same baby again.
    game.Restart();
    EXPECT_EQ(CardsOf("lion_baby"), babies + 1);

    OpenStation();
    game.Tap("BreedingSlotViewModel");
    // Ends the rest early. The place becomes free only when the answer has come, hence the wait
    // instead of a plain check.
    game.Tap("CooldownSection/Button");
    game.TapText("Yes");
    game.Until("the place is free", [&] { return !FirstPlace().IsBusy(); });
}

TEST_F(BreedingTest, TheReturnKeyBreedsAndPaysWhenItHasBeenAsked) {
    OpenStation();
    game.Tap("BreedingSlotViewModel");
    game.UntilShown("AnimalDetail");
    // The first Return only asks the question; the second one, below, answers it.
    game.Press(Engine::Key::Return);
    game.Until("the question", [&] { return game.ShowsText("Yes"); });
    // Gives a breeding started too early time to show up. Without the wait the next check could
    // pass merely because the answer was still on its way.
    game.Wait(1);
    EXPECT_FALSE(FirstPlace().IsActive());
    game.Press(Engine::Key::Return);
    game.UntilShown("Selection/ActiveSection");
}

TEST_F(BreedingTest, WhoLeavesHearsWhenToComeBack) {
    // Escape asks whether to leave, and "No" keeps the game running, so the helper can be used a
    // second time with another promise.
    const auto farewell = [&](const char* promise) {
        game.Press(Engine::Key::Escape);
        game.Until(promise, [&] { return game.ShowsTextWith(promise); });
        game.TapText("No");
    };
    farewell("Tomorrow brings your next card pack.");
    OpenStation();
    BreedLions();
    game.Tap("BreedingWindow/CloseButton");
    // The window must be gone before the next Escape, which is meant for the game and not for the
    // window.
    game.UntilGone("BreedingWindow");
    farewell("there'll be news from the breeding station: Lion.");
}

TEST_F(BreedingTest, APairCanBeChosenAsSoonAsItHasRested) {
    OpenStation();
    BreedLions();
    // Turns the running breeding into a rest: "active" is 0 while "ends" still lies 20 seconds
    // ahead.
    ChangeSlot([](DevServer::World& world, DevServer::JsonObject& slot) {
        slot["active"] = 0;
        slot["ends"] = world.Now() + 20;
    });
    game.Restart();
    OpenStation();
    game.TapText("Free");
    game.Until("a pair that rests", [&] { return game.ShowsText("Resting"); });
    // Read while a pair still rests and compared after its rest, with the list open all the time:
    // the end of a rest must not move another pair to the top.
    const std::string first = game.Read("BreedingSelectionSlotViewModel/Name");
    game.Until("its end", [&] { return !game.ShowsText("Resting"); });
    EXPECT_EQ(game.Read("BreedingSelectionSlotViewModel/Name"), first) << "The finger may be on its way there.";
    game.Tap("BreedingSelectionSlotViewModel");
    game.UntilShown("AnimalDetail");
}

TEST_F(BreedingTest, AFullStationSaysWhenAPlaceIsFree) {
    game.Server.Visit([](DevServer::World& world) {
        // With each slot at rest no place is free, which is the only state in which the station
        // names the next free one.
        for (DevServer::Json& slot : DevServer::List(LastPlayer(world), "slots")) {
            slot.as_object()["ends"] = world.Now() + 20;  // They rest.
        }
    });
    game.Restart();
    OpenStation();
    game.Until("when it is", [&] { return game.ShowsTextWith("The next one is free in"); });
    // The window stays open between the two waits, so the text must change by itself when the rest
    // is over.
    game.Until("its end", [&] { return game.ShowsTextWith("Choose a free place"); });
}

TEST_F(BreedingTest, WhoWaitsInTheStationHearsOfItThere) {
    OpenStation();
    BreedLions();
    // The 20 seconds leave time to restart and open the station again, so that the breeding ends
    // while the player is looking at it.
    ChangeSlot([](DevServer::World& world, DevServer::JsonObject& slot) { slot["ends"] = world.Now() + 20; });
    game.Restart();
    OpenStation();
    game.UntilShown("BreedingFinishedNotification");
    EXPECT_TRUE(game.Shows("BreedingWindow"));
}

TEST_F(BreedingTest, WhoeverLooksIntoTheStationHearsAtOnceHowItWent) {
    constexpr double Arrival = 31;  // From then on news wait for a rest.
    game.Wait(Arrival);
    TellPlayer(game.Server, DevServer::NotificationType::BreedingFinished,
               {{"breeding_card", game.Service<ICardManager>().GetCardByName("zebra")->Id}, {"success", false}});
    // The tap makes the player count as busy, so the news fetched next is held back. Opening the
    // station has to bring it out without waiting for a rest.
    game.TapAt({600, 400});
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.Wait(0.5);
    OpenStation();
    // A failed breeding is told by this popup, while a successful one has
    // BreedingFinishedNotification.
    game.UntilShown("StandardBackendNotification");
}

TEST_F(BreedingTest, TasksCountWhatTheyName) {
    RememberSuccess(true);
    auto& tasks = game.Service<ITaskFactory>();
    // The number at the end is the amount wanted, and a name before it narrows the task to one
    // species. One lion baby must finish the first two tasks and leave the third open.
    const TaskPointer anybody = tasks.CreateTask("breed:1", 0, 0);
    const TaskPointer lions = tasks.CreateTask("breed:lion:1", 0, 0);
    const TaskPointer zebras = tasks.CreateTask("breed:zebra:1", 0, 0);
    OpenStation();
    game.Tap("BreedingSlotViewModel");
    game.UntilShown("Pairs");
    game.Tap("CloseButton");  // Back to the places.
    game.UntilShown("Overview");
    // FindAction returns something callable, and the second pair of parentheses runs it. With the
    // station already open at its places, it has to lead on to the pairs.
    lions->FindAction()();
    game.UntilShown("Pairs");
    game.Tap("CloseButton");
    game.UntilShown("Overview");

    BreedLions();
    game.Tap("FodderButton");
    game.TapText("Yes");
    // At 100% the baby is certain, so the tasks below can't fail by bad luck.
    game.Expect("Selection/Chance", "100%");
    game.TapText("Now:");
    game.TapText("Yes");
    game.UntilShown("BreedingFinishedNotification");
    game.Until("a baby of anybody", [&] { return anybody->IsFinished(); });
    game.Until("a lion", [&] { return lions->IsFinished(); });
    EXPECT_FALSE(zebras->IsFinished());
    game.Restart();  // The player hasn't read the news, and hears them again.
    game.Tap("BreedingFinishedNotification/PopupButton");
    game.Wait(1);
    // The news has been shown twice by now, but the birth counts once, both for all species
    // together and for the lion alone.
    EXPECT_EQ(game.Service<IStatistics>().GetActionSetAmount(AnimalActions::Bred), 1);
    constexpr int Lion = 1;
    EXPECT_EQ(game.Service<IStatistics>().GetActionAmount(AnimalActions::Bred, Lion), 1);
}

TEST_F(BreedingTest, OffersNoMoreHelpWhenABabyIsSure) {
    RememberSuccess(true);
    // Done before the restart, so that the client starts with this experience and the shelter is
    // on offer at all.
    SetExperience(game.Server, 20000);
    game.Restart();
    OpenStation();
    BreedLions();
    const auto& shelter = game.Get<Engine::Button>("LairButton/Base");
    // Usable first: otherwise the check after the fodder would prove nothing, as the button might
    // have been closed for another reason.
    EXPECT_TRUE(shelter.Usable());
    game.Tap("FodderButton");
    game.TapText("Yes");
    game.Expect("Selection/Chance", "100%");
    EXPECT_FALSE(shelter.Usable());
}

TEST_F(BreedingTest, NobodyPaysForLuckAfterBadLuck) {
    RememberSuccess(false);
    OpenStation();
    BreedLions();
    // A failure makes the next breeding certain, so it starts at 100% without fodder. Neither
    // fodder nor a certain ending can add anything, and neither may be sold.
    game.Expect("Selection/Chance", "100%");
    EXPECT_FALSE(game.Get<Engine::Button>("FodderButton/Base").Usable());
    EXPECT_FALSE(game.ShowsText("Now, for sure:"));
}

TEST_F(BreedingTest, WhatFodderCantMakeSureIsSoldForSure) {
    RememberSuccess(true);
    OpenStation();
    BreedLions();
    // Fodder adds 50 points, so lions go from 50% to 100% and the certain ending isn't offered. It
    // appears only for a species that fodder can't bring to 100%.
    EXPECT_FALSE(game.ShowsText("Now, for sure:")) << "Fodder does that for less.";
    constexpr int Elephant = 2;
    // Changes the species of the running breeding on the server, which saves breeding another
    // pair. The client learns of it by the restart.
    ChangeSlot([](DevServer::World&, DevServer::JsonObject& slot) { slot["animal_id"] = Elephant; });
    game.Restart();
    OpenStation();
    game.Tap("BreedingSlotViewModel");
    game.TapText("Now, for sure:");
    game.TapText("Yes");
    game.UntilShown("BreedingFinishedNotification");
}

TEST_F(BreedingTest, NobodyHearsOfBabiesThatLiveThereAlready) {
    const CardPointer lion = game.Service<ICardManager>().GetCardByName("lion");
    const CardPointer baby = game.Service<ICardManager>().GetCardByName("lion_baby");
    // Tells of the given number of lion births while the player is busy, and checks that no popup
    // opens yet. The news is left waiting, and the steps after each call decide what becomes of
    // it.
    const auto hear = [&](int births) {
        for (int birth = 0; birth < births; ++birth) {
            TellPlayer(game.Server, DevServer::NotificationType::BreedingFinished,
                       {{"breeding_card", lion->Id}, {"success", true}});
        }
        game.TapAt({600, 400});  // Who is busy hears no news.
        game.Service<IBackendNotificationManager>().RefreshNotifications();
        // Time for the news to arrive, but too little for the player to count as resting.
        game.Wait(1);
        EXPECT_FALSE(game.Shows("PopupOverlay"));
    };
    hear(2);
    const auto& park = *game.Service<IInstanceManager>().Own().EntityManager;
    // Any animal will do as the entity of the message, since the card given with it is the lion
    // baby's.
    const GameEntityPointer animal = park.GetEntitiesOfType(GameEntityType::Animals).front();
    // Two births were told, so two babies are placed, one for each piece of waiting news.
    for (int place = 0; place < 2; ++place) {
        game.Service<IMessageBus>().Publish(GameEntityBuiltMessage(animal.get(), animal, baby, true));
    }
    // Long enough for a rest: news still waiting would be shown now.
    game.Wait(5);
    EXPECT_FALSE(game.Shows("PopupOverlay"));
    // The two placed babies are used up by the first two births, so a third birth is news again
    // and must be told.
    hear(1);
    game.UntilShown("BreedingFinishedNotification");
}

TEST_F(BreedingTest, TheFirstBabyIsNoSmallNews) {
    constexpr double Arrival = 31;  // From then on others are told in passing.
    game.Wait(Arrival);
    // By now other news passes by in a banner. A first baby must open its own popup nevertheless.
    TellPlayer(game.Server, DevServer::NotificationType::BreedingFinished,
               {{"breeding_card", game.Service<ICardManager>().GetCardByName("lion")->Id}, {"success", true}});
    Engine::Input::Current()->KeyDown(Engine::Key::Space);  // A tap might hit a visitor, who tells of a wish.
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.UntilShown("BreedingFinishedNotification");
}

TEST_F(BreedingTest, OnePairFollowsTheOther) {
    OpenStation();
    BreedLions();
    EXPECT_TRUE(game.ShowsTextWith("Love is in the air"));
    game.TapText("Free");
    game.UntilShown("AnimalDetail");  // Another pair: the lions are in love.
    game.Tap("BreedButton");
    game.TapText("Yes");
    // The active section could still belong to the first pair, so the number of running breedings
    // tells whether the second has begun.
    game.Until("the second pair",
               [&] { return game.Service<IBreedingManager>().GetAllBreedingsInProcess().size() == 2; });
}

TEST_F(BreedingTest, WhoeverOpensTheStationReadsThereWhatABannerHasBegunToTell) {
    game.Wait(40);
    // Only the first of the two pieces of news concerns the station. Opening it while the banner
    // is up must show that one in full.
    TellPlayer(game.Server, NotificationType::BreedingFinished, {{"success", false}, {"breeding_card", 101}});
    TellPlayer(game.Server, NotificationType::FriendInvitationAccepted, {{"username", "Lena"}});
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    game.UntilShown("NewsBanner");
    OpenStation();
    game.UntilShown("StandardBackendNotification");
    EXPECT_TRUE(game.ShowsTextWith("No baby this time"));
}

TEST_F(BreedingTest, ProposesThePairForWhichThePlayerHasCome) {
    // Opens the station for one enclosure and returns the title of the animal proposed there. It
    // leaves the window closed, so that the next enclosure starts from the same state.
    const auto proposedFor = [&](GameEntity& enclosure) {
        OpenBreedingWindow(game.Find("MainMenu"), &enclosure);
        game.UntilShown("BreedingWindow");
        game.Tap("BreedingWindow/CloseButton");  // The pairs: another place may be bought first.
        game.TapText("Free");
        game.UntilShown("AnimalDetail");
        const std::string species = game.Read("AnimalCard/Title");
        // This tap leads back from the pairs to the places; the one after the pause closes the
        // window.
        game.Tap("BreedingWindow/CloseButton");
        game.Wait(1);
        game.Tap("BreedingWindow/CloseButton");
        game.UntilGone("BreedingWindow");
        return species;
    };
    game.Until("the places", [&] { return !game.Service<IBreedingManager>().SlotModels().empty(); });
    // A set keeps each species once. If the station ignored the enclosure and always proposed the
    // same pair, the size would stay 1 and the check below would fail.
    std::set<std::string> species;
    for (const GameEntityPointer& enclosure : GetEnclosuresForBreeding()) {
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        // Enclosures whose pair can't breed now are left out, as the station couldn't propose
        // them.
        if (place->IsBreedingPossible() == BreedingState::Possible) species.insert(proposedFor(*enclosure));
    }
    EXPECT_GT(species.size(), 1U);
}

TEST_F(BreedingTest, AnIdleStationSaysSoAlsoAfterThePlayerHasLooked) {
    const auto& park = *game.Service<IInstanceManager>().Own().EntityManager;
    const auto buildings = park.GetModules<BuildingDataProvider>(GameEntityType::Buildings);
    // The search gives an iterator to a pointer, hence two stars. The player's park must contain a
    // breeding station.
    const auto& station = **std::ranges::find(buildings, BuildingType::Breeding, &BuildingDataProvider::Type);
    auto& pins = Engine::Need(station.Owner->GetModule<PinModule>());
    const auto saysSo = [&] { return !pins.VisiblePins().empty(); };
    constexpr double Tick = 4;
    game.Until("the sign", saysSo);
    pins.PinClicked(pins.VisiblePins().front());
    game.UntilShown("BreedingWindow");
    // The click has opened the window but started no breeding. The station is still idle, so its
    // sign has to be there a Tick later.
    game.Wait(Tick);
    EXPECT_TRUE(saysSo());
}

TEST_F(BreedingTest, AStationUnderConstructionIsNotSoldOnceMore) {
    game.Server.Visit([](DevServer::World& world) {
        const DevServer::JsonObject& kind = *DevServer::FindPrototype(world, DevServer::Buildings, "breeding_station");
        for (auto& building : DevServer::List(DevServer::Object(LastPlayer(world), "park"), "buildings")) {
            auto& record = building.as_object();
            // The name leads to the prototype, and its id finds the player's own building. A
            // completion time ten minutes ahead puts it under construction.
            if (record.at("building_id") == kind.at("id")) record["completion_time"] = world.Now() + 600;
        }
    });
    game.Restart();
    OpenStation();
    game.Until("the reason", [&] { return game.ShowsText("The builders are still at work: Breeding station."); });
    // The player owns the station already, so the window must not send anybody to buy one.
    EXPECT_FALSE(game.ShowsText("To the shop"));
    game.TapText("Close");
    game.UntilGone("BreedingWindow");
}

TEST_F(BreedingTest, TheSignOverAPairLeadsToIt) {
    OpenStation();
    BreedLions();
    game.Tap("CloseButton");
    game.UntilGone("BreedingWindow");
    const GameEntity& enclosure = Engine::Need(FirstPlace().BreedingEnclosure());
    const auto& pins = *Engine::Application::Current().Scene.FindComponent<PinLayer>();
    // Twice, because the sign must still lead to the pair after the window has been opened from it
    // and closed.
    for (int taps = 0; taps < 2; ++taps) {
        // Brings the enclosure into view, so that the sign can be tapped on the screen. The two
        // seconds let the camera arrive before the position is converted.
        game.Service<IMessageBus>().Publish(FocusMessage(game.Find("MainMenu"), enclosure.Spatial->Anchor()));
        game.Wait(2);
        // MiddleOf is empty as long as there is no sign, and the next line dereferences it.
        game.Until("the sign", [&] { return pins.MiddleOf(enclosure).has_value(); });
        game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(*pins.MiddleOf(enclosure)));
        game.UntilShown("Selection/ActiveSection");
        game.Tap("CloseButton");
        game.UntilGone("BreedingWindow");
    }
}

TEST_F(BreedingTest, TheCallsOfOlderClientsBreedToo) {
    game.Until("the places", [&] { return !game.Service<IBreedingManager>().SlotModels().empty(); });
    const auto enclosures = GetEnclosuresForBreeding();
    const auto lions = std::ranges::find_if(enclosures, [](const GameEntityPointer& each) {
        return each->GetModule<EnclosureBreedingModule>()->IsBreedingPossible() == BreedingState::Possible;
    });
    ASSERT_NE(lions, enclosures.end());
    auto& service = game.Service<BreedingPaymentService>();
    // Goes straight to the service with the ids of place and enclosure, without any window.
    service.breed(FirstPlace().Id(), (*lions)->GetModule<EnclosureDataProvider>()->Id());
    game.Until("a pair", [&] { return FirstPlace().BreedingEnclosure() == lions->get(); });
    service.buyBreedingFodder(FirstPlace().Id());
    service.buyBreedingSlot(4);
    // Places are numbered from 1, so number 4 is at index 3. Its Slot is null until the place has
    // been bought.
    game.Until("another place", [&] { return game.Service<IBreedingManager>().SlotModels().at(3).Slot(); });
    game.Restart();
    game.Until("the places", [&] { return !game.Service<IBreedingManager>().SlotModels().empty(); });
    // Checked after a restart, so the fodder must have reached the server.
    EXPECT_TRUE(FirstPlace().HasFodder());

    const auto breeding = Engine::ReadJson<VOBreeding>(R"({"breeding_id": 7, "breeding_prob": 35.5, "fodder": 1})");
    EXPECT_EQ(breeding.Id, 7);
    // BreedingProb adds 50 points for fodder to the value in the JSON: 35.5 + 50 = 85.5.
    EXPECT_EQ(breeding.BreedingProb(), 85.5);
}

TEST_F(BreedingTest, ABrokenAnswerCostsNoBaby) {
    RememberSuccess(true);
    OpenStation();
    BreedLions();
    game.Tap("FodderButton");
    game.TapText("Yes");
    game.Expect("Selection/Chance", "100%");
    const int babies = CardsOf("lion_baby");
    // The client gets an answer to its question for the baby, but one without the expected
    // content.
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Change, .Call = "abstractSlots.assumeFinished", .Message = R"({"slot": 7})"});
    EndBreeding();
    game.Restart();
    // Time for the broken answer to arrive before the fault is removed. The baby must come
    // afterwards all the same, and just once.
    game.Wait(2);
    game.Server.ClearFaults();
    game.Until("a baby", [&] { return CardsOf("lion_baby") == babies + 1; });
}

TEST_F(BreedingTest, AClockThatIsBehindOnlyDelaysTheBaby) {
    OpenStation();
    BreedLions();
    const int babies = CardsOf("lion_baby");
    ChangeSlot([](DevServer::World& world, DevServer::JsonObject& slot) {
        // Fodder makes the baby certain, so the test depends on the clock alone.
        slot["fodder"] = 1;
        slot["ends"] = world.Now() + 8;
    });
    game.Restart();
    // The end was 8 seconds ahead. With the server's clock set back by 6 it is about 14 seconds
    // ahead there, so a client that counts 8 asks too early.
    game.Server.AdvanceTime(-6);
    game.Until("a baby", [&] { return CardsOf("lion_baby") > babies; });
    // More than one question shows that the early one was repeated. The wait below then gives a
    // second baby time to appear, which must not happen.
    EXPECT_GT(std::ranges::count(game.Server.Received(), "abstractSlots.assumeFinished"), 1);
    game.Wait(3);
    EXPECT_EQ(CardsOf("lion_baby"), babies + 1);
}

TEST_F(BreedingTest, WhoTapsAgainBeforeTheAnswerHearsNoError) {
    OpenStation();
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "abstractSlots.start", .Seconds = 5});
    game.Tap("BreedingSlotViewModel");
    game.Tap("BreedButton");
    game.TapText("Yes");
    // Falls into the 5 seconds in which the answer is still held back. The second tap must neither
    // ask again nor lead to an error.
    game.Tap("BreedButton");
    game.Wait(1);
    EXPECT_FALSE(game.ShowsText("Yes"));
    game.UntilShown("Cheer");
    game.Wait(2);
    // False means that there was no popup to close, so no error has come up after the cheering.
    EXPECT_FALSE(game.ClosePopup());
}

// Whatever becomes of the answer: who has paid has a pair in the station, and nobody pays twice.
TEST_F(BreedingTest, APairIsPaidOnce) {
    using DevServer::FaultKind;
    const int64_t price = 80;
    int64_t coins = game.Service<IBalanceProvider>().GetBalance().Default;
    // First the answer is lost, then it arrives without data. Either way the client must find out
    // by itself that the pair is in the station.
    for (const DevServer::Fault& fault :
         {DevServer::Fault{.Kind = FaultKind::Lose, .Call = "abstractSlots.start"},
          {.Kind = FaultKind::Change, .Call = "abstractSlots.start", .Message = R"({"data": null})"}}) {
        OpenStation();
        game.Server.AddFault(fault);
        game.Tap("BreedingSlotViewModel");
        game.Tap("BreedingSelectionSlotViewModel");
        game.Tap("BreedButton");
        game.TapText("Yes");
        game.Until("a pair", [&] { return FirstPlace().IsActive(); });
        // One price for each round, 160 after both. The second round starts from a balance loaded
        // anew, so it would also notice if the server had charged the first pair twice.
        coins -= price;
        EXPECT_EQ(game.Service<IBalanceProvider>().GetBalance().Default, coins);
        ChangeSlot([](DevServer::World&, DevServer::JsonObject& slot) {
            // Without "active" and "ends" the place neither breeds nor rests, so the next round
            // can use it at once.
            slot["active"] = 0;
            slot.erase("ends");
        });
        game.Errors.clear();  // An answer without a place is one.
        game.Restart();
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
