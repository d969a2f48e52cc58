/*
 * Plays the game against a development server and checks that a timed event changes prices, yields
 * and hints, and that they go back when it ends. In the fixture's tests the server starts an
 * event, the client asks for the current ones, and the test compares what windows show with what
 * is then booked. Time is moved on by sleeping, mostly for the event's whole length. The last test
 * hands the client a ready answer instead and checks only how events are looked up.
 */
#include <gmock/gmock.h>

#include "backend/IUserManager.h"
#include "breeding/BreedingWindowAction.h"
#include "devserver/events/MiniEvents.h"
#include "events/mini/EventService.h"
#include "events/mini/MiniEventManager.h"
#include "events/mini/MiniEventViews.h"
#include "park/model/EffectMessages.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "tests/BackEnd.h"
#include "tests/park/PlayedPark.h"

namespace Verantis::Pavilo {
namespace {

// Short events change rules that the client and the back end both know.
class MiniEventTest : public PlayedPark {
protected:
    // Starts an event on the server and has the client ask for it. The wait ends as soon as the
    // client knows of an event, even one that begins only in beginsIn seconds, so a test that
    // needs it to be running has to check IsRunning() as well.
    void Begin(const char* rule, int64_t beginsIn = 0) {
        game.Server.Visit([=](DevServer::World& world) { DevServer::StartMiniEvent(world, rule, beginsIn, Length); });
        game.Service<EventService>().getCurrentEvents();
        game.Until("the event", [&] { return !Events().CurrentEvents().empty(); });
    }
    void LetPass(int seconds) {
        game.Sleep(seconds);
        // Comes on top of the sleep, so that a start or an end exactly that many seconds away has
        // been passed and not just reached.
        game.Wait(1);
    }
    MiniEventManager& Events() { return game.Service<MiniEventManager>(); }
    bool IsRunning() { return Events().CurrentActiveEvent() != nullptr; }
    // The experience is changed on the server, so the client learns of it only by the restart. The
    // first start has to come before, because the change needs a player.
    void Reach(int64_t experience) {
        game.Start();
        SetExperience(game.Server, experience);
        game.Restart();
    }

    static constexpr int Length = 300;
};

TEST_F(MiniEventTest, ComesAndGoesWhileAWindowShowsWhatItChanges) {
    Reach(3000);
    Begin(VOMiniEvent::EventTypeBoosterAmount, 60);
    EXPECT_FALSE(game.Shows("MiniEventInfoButton"));
    game.TapText("Card packs");
    game.UntilShown("BoosterPack");
    EXPECT_TRUE(game.ShowsText("Buy for 1,500"));
    // The window stays open while the event begins, so its prices have to change without being
    // opened anew.
    LetPass(60);
    game.Until("a better price", [&] { return game.ShowsText("2 for 1,500"); });
    game.TapText("2 for 1,500");
    game.TapText("Yes");
    // One price was paid for two packs: 5,000 - 1,500 = 3,500.
    game.Expect("Balance/Value", "3,500");
    EXPECT_TRUE(game.ShowsText("Open (2)"));

    // The question is asked during the event but answered after its end. The client must then
    // refuse rather than sell at either price.
    game.TapText("2 for 30");
    game.UntilShown("StandardNotification");
    LetPass(Length);
    game.TapText("Yes");
    game.Until("an apology", [&] { return game.ShowsTextWith("has just ended"); });
    game.TapText("OK");
    EXPECT_TRUE(game.ShowsText("Buy for 30"));
    // A purchase would have taken 30 of these.
    EXPECT_EQ(game.Read("PremiumBalance/Value"), "50");
}

TEST_F(MiniEventTest, TheNextBoosterCostsWhatItsButtonSays) {
    Reach(3000);
    Begin(VOMiniEvent::EventTypeBoosterQuality);  // What is bought lies among the silver ones.
    game.TapText("Card packs");
    game.TapText("Buy for 1,500");
    game.TapText("Yes");
    // The first purchase moves the price of the next one from 1,500 to 2,000, and the button has
    // to follow while the window is open.
    game.Until("its price", [&] { return game.ShowsText("Buy for 2,000"); });
    EXPECT_TRUE(game.ShowsText("Open (1)"));
}

TEST_F(MiniEventTest, ItsButtonTellsAboutItUntilItIsOver) {
    Reach(3000);
    Begin(VOMiniEvent::EventTypeBreedingAmount);
    const auto& button = *game.Find("MiniEventInfoButton")->Get<MiniEventInfoButton>();
    EXPECT_TRUE(button.Waits()) << "It is new.";
    game.Tap("MiniEventInfoButton/EventButton");
    game.Expect("MiniEventInfoNotification/TitleLabel", "Twins!");
    // Some of the 300 seconds have passed by now, so the test looks only for the minutes and
    // leaves the exact number open.
    EXPECT_THAT(game.Read("MiniEventInfoNotification/TimerLabel"), testing::HasSubstr("m "));
    game.Until("the others in view", [&] { return !button.Waits(); });
    // The notification is still open here and has to close by itself, together with the button.
    LetPass(Length);
    game.UntilGone("MiniEventInfoNotification");
    EXPECT_FALSE(game.Shows("MiniEventInfoButton"));
}

TEST_F(MiniEventTest, WhoeverChoosesAPairHearsOfTwins) {
    game.Start();
    Begin(VOMiniEvent::EventTypeBreedingAmount);
    OpenBreedingWindow(game.Find("MainMenu"), nullptr);
    game.UntilShown("BreedingWindow");
    EXPECT_THAT(game.Read("Selection/Hint"), testing::HasSubstr("Twins!"));
    game.Tap("BreedingSlotViewModel");
    EXPECT_THAT(game.Read("PairsHint"), testing::HasSubstr("Twins!"));
    // The window stays open past the end, so the hint has to be taken back and not merely left out
    // at the next opening.
    LetPass(Length);
    EXPECT_THAT(game.Read("PairsHint"), testing::Not(testing::HasSubstr("Twins!")));
}

TEST_F(MiniEventTest, IsAskedForAgainWhenTheAnswerFails) {
    Reach(3000);
    // Begin() can't be used here: the refusal has to be in place before the client asks. The test
    // asks a single time, so if the event arrives after that, the client has repeated the question
    // by itself.
    game.Server.Visit([](DevServer::World& world) {
        DevServer::StartMiniEvent(world, VOMiniEvent::EventTypeBreedingAmount, 0, Length);
    });
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "events.getCurrentEvents"});
    game.Service<EventService>().getCurrentEvents();
    game.Until("the event", [&] { return IsRunning(); });
}

TEST_F(MiniEventTest, AnimalsBringTheExperienceThatTheyShow) {
    Start([](JsonObject& park, DevServer::World&) {
        // Without food each animal is hungry, so that feeding it brings experience.
        for (auto& animal : park.at("animals").as_array()) animal.as_object()["current_food"] = 0.0;
    });
    constexpr uint32_t Savanna = 4;
    std::vector<AnimalDataProvider*> hungry;
    for (const GameEntityPointer& entity : Park().GetEntitiesOfType(GameEntityType::Animals)) {
        auto* animal = entity->GetModule<AnimalDataProvider>();
        const auto* home = animal->EnclosureEntity()->GetModule<EnclosureDataProvider>();
        // The first match decides on the enclosure, and later ones must live there too, so that
        // the two feedings can be compared. The check for an empty list has to come first, because
        // front() needs an element.
        const bool isLike = hungry.empty() || animal->EnclosureEntity() == hungry.front()->EnclosureEntity();
        if (home && home->Template().EnclosureTypes == Savanna && isLike) hungry.push_back(animal);
    }
    ASSERT_GE(hungry.size(), 2);

    int64_t shown = 0;
    Engine::Object listener;
    game.Service<IMessageBus>().Subscribe<ShowEffectMessage>(&listener, [&](const ShowEffectMessage& message) {
        // Adds up the amounts, in case one feeding shows its experience in several effects.
        if (message.Effect == EffectType::XpGainEffect) shown += message.Amount;
    });
    const auto& level = game.Service<IUserManager>().Level();
    // Feeds one animal and returns the experience shown for it, after checking that the level rose
    // by the same amount. The sum is set back first, so each call counts its own effects only.
    const auto feed = [&](AnimalDataProvider& animal) {
        shown = 0;
        const int64_t before = level.Xp;
        animal.CommitPinAction("feed");
        game.Until("experience", [&] { return level.Xp > before; });
        EXPECT_EQ(level.Xp - before, shown);
        return shown;
    };
    Begin(VOMiniEvent::EventTypeEnclosureXp);
    game.Until("the event", [&] { return IsRunning(); });
    const int64_t during = feed(*hungry[0]);
    LetPass(Length);
    EXPECT_FALSE(IsRunning());
    // The second animal is fed after the event, as the first has already eaten. Twice the normal
    // amount is expected, with a margin of 3 for rounding: 41 during the event and 20 after it
    // would pass.
    EXPECT_NEAR(static_cast<double>(during), 2.0 * static_cast<double>(feed(*hungry[1])), 3);
}

TEST_F(MiniEventTest, ATroughHoldsAsMuchAsTheQuestionSays) {
    Start([](JsonObject& park, DevServer::World&) {
        for (auto& object : park.at("EnclosureObjects").as_array()) object.as_object()["charges"] = 0;
    });
    Begin(VOMiniEvent::EventTypeEnclosureObjectRefill);
    auto& trough = First<EnclosureObjectDataProvider>(GameEntityType::EnclosureObjects,
                                                      [](const auto& object) { return object.IsChargeable(); });
    trough.Charge();
    // The question has to name the same amount that the trough holds afterwards, 20.
    game.Until("the question", [&] { return game.ShowsTextWith("20"); });
    game.TapText("Yes");
    game.Until("the fodder", [&] { return trough.Charges() > 0; });
    EXPECT_EQ(trough.Charges(), 20);
}

TEST(MiniEventManagerTest, KnowsEachKindByItsNameAndEnclosuresByTheirValueToo) {
    Game game;
    game.Start();
    auto& service = game.Service<EventService>();
    const auto event = [](const char* name, int value, int start, int end) {
        return Engine::Json::Object(
            {{"Name", name}, {"Value", value}, {"StartDeltaTime", start}, {"EndDeltaTime", end}});
    };
    // Completes the call by hand, so that the times are fixed in relation to now: the first event,
    // from -9 to -5, is over, the second runs until 60, and the third begins at 50.
    service.getCurrentEvents.OnComplete(
        Engine::Json::List({event("booster_multiply_amount", 2, -9, -5), event("booster_multiply_amount", 3, -9, 60),
                            event("enclosure_set_animal_xp_factor", 4, 50, 90)})
            .As<std::vector<VOMiniEvent>>());
    const auto& events = game.Service<MiniEventManager>();
    // The value 0 matches neither 2 nor 3, yet an event is found: for boosters the name is enough.
    // For enclosures the value counts too, so 4 is found below and 6 is not.
    EXPECT_EQ(events.GetEvent("booster_multiply_amount", 0)->Value, 3) << "the one that is running";
    EXPECT_NE(events.GetEvent("enclosure_set_animal_xp_factor", 4), nullptr);
    EXPECT_EQ(events.GetEvent("enclosure_set_animal_xp_factor", 6), nullptr);
    EXPECT_EQ(RunningMiniEvent("enclosure_set_animal_xp_factor", 4), nullptr) << "not yet";
}

}  // namespace
}  // namespace Verantis::Pavilo
