/*
 * Plays the tutorial on a running game the way a player does: it taps at screen points, waits for
 * windows and restarts in between. The fixture owns the game and turns widgets into screen points,
 * so a tap lands on whatever lies on top there. One test walks all steps in order, and a random
 * player strays from them and must be led to the end. Other tests change what the server knows or
 * answers, or try banners and keys. The last two do without the fixture: one starts a game as a
 * guest, the other builds tutorials straight from XML.
 */
#include <gmock/gmock.h>

#include <boost/json/parse.hpp>
#include <random>

#include "backend/IUserManager.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/view/InputManager.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "tasks/tutorial/Tutorial.h"
#include "tasks/tutorial/TutorialFactory.h"
#include "tasks/tutorial/TutorialGuide.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/OpenView.h"
#include "ui/parts/TutorialButton.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// It serves only as the template argument of Core::OpenWindow. The declaration stands outside the
// unnamed namespace, because inside it would name a different type.
class ShopWindow;

namespace {

using testing::IsSubsetOf;

// GoogleTest builds this object anew for each test, so no test sees the progress of another. The
// game has to be started by the test itself before anything is looked up on the screen.
class Tutorials : public testing::Test {
protected:
    Game game{{.Width = 844, .Height = 390, .Park = "small", .Tutorial = true}};  // A phone: there is least room.

    static Engine::Interface& Screen() { return Application::Current().GetInterface(); }
    // Gives the centre of the control in screen coordinates, the ones that TapAt and ObjectAt
    // take. If something else covers the centre, a tap there hits that instead, which is what the
    // checks below rely on.
    static Vector2 PlaceOf(const Widget& control) {
        return Screen().GetCamera().WorldToScreen(control.WorldBounds().center);
    }

    void ExpectHeadline(const std::string& text) { game.Expect("TutorialGuide/Headline", text); }

    // What the arrows point at.
    void Use(const std::string& id) {
        // Filled in by the condition below. The search starts afresh on every try, since the
        // button may not exist yet or may not be awaited when the wait begins.
        const TutorialButton* button = nullptr;
        game.Until("the button " + id, [&] {
            const auto all = Screen().Host().GetAllBelow<TutorialButton>();
            const auto found = std::ranges::find_if(
                all, [&](const auto* each) { return each->Id == id && each->IsInView() && each->AwaitsTouch(); });
            // The comparison with end() must come first, as only then may the iterator be
            // dereferenced. The assignment yields the pointer found, which is not null and so ends
            // the wait.
            return found != all.end() && (button = *found);
        });
        game.Wait(0.5);  // Windows fade in.
        game.TapAt(PlaceOf(Need(button->Host().Get<Widget>())));
    }

    // An arrow at a plant on another page would point at whatever lies there.
    void ExpectThatPlantsInViewCanBeTapped() {
        for (const auto* button : Screen().Host().GetAllBelow<TutorialButton>()) {
            // Buttons out of view have no place that could be tapped. A page without plants passes
            // unchecked.
            if (button->SubId != "decoration" || !button->IsInView()) continue;
            // The hit may be a part of the button rather than its own object, so it is enough that
            // it lies below the button's host.
            const SceneObject* hit = Screen().ObjectAt(PlaceOf(Need(button->Host().Get<Widget>())));
            EXPECT_TRUE(hit && hit->IsBelow(&button->Host()));
        }
    }

    // It can't be bought, nor can any other on the next page, and among other cards than plants nobody would find the
    // way back.
    void LookAtLockedCards(const std::set<std::string>& buttons) {
        game.TapText("Birch");
        game.UntilShown("ButtonUnlock");
        // Whatever appears within these seconds has to be among the allowed buttons as well, not
        // only what is there at once.
        game.Wait(7);
        EXPECT_THAT(Touchable(), IsSubsetOf(buttons));
        game.Tap("ShopWindow/NextButton");
        game.Wait(1);
        EXPECT_TRUE(Touchable().contains("PrevButton"));
        // Exactly one: with none the player would be stuck on this page, with two they would be
        // sent in two directions.
        EXPECT_EQ(Screen().Host().GetAllBelow<TutorialPointer>().size(), 1);
        // Use waits until the button awaits a touch, so this also proves that the way back is
        // offered. It leaves the shop among the decorations, where the caller goes on with
        // shopBuy.
        Use("shopDecorations");
    }

    // It led to the shop, whose "Place" closes that.
    void PlaceWhatAFilmHasBrought() {
        InputManager& hands = game.Service<InputManager>();
        const CardPointer zebra = game.Service<ICardManager>().GetCardByName("zebra");
        const int before = zebra->Count();
        // The window is opened and closed by messages, because the shop is not among the buttons
        // that can be touched in the step where this is called.
        game.Service<IMessageBus>().Publish(Core::OpenWindow<ShopWindow>(&hands));
        game.UntilShown("ShopWindow");
        game.Wait(1);
        game.Service<IMessageBus>().Publish(Core::CloseCurrentWindowMessage(&hands));
        UseCard(&hands, zebra, false);
        game.Wait(1);
        // Found only if the button awaits a touch. Placing must therefore work to the end although
        // the current step is about the advisor.
        Use("confirm");
        game.Until("a zebra more", [&] { return zebra->Count() == before - 1; });
        // A mode that is still running could take the next tap, which the caller means for the
        // advisor.
        if (!hands.IsDefaultInputMode()) hands.StopInputMode(InputModeStop::Cancel);
    }

    // The buttons that a tap at their centre would really reach. One drops out if nothing is hit
    // there or if the hit belongs to something else, such as a window above it.
    static std::vector<Engine::Button*> InReach() {
        std::vector<Engine::Button*> buttons = Screen().Host().GetAllBelow<Engine::Button>();
        std::erase_if(buttons, [](const Engine::Button* button) {
            const SceneObject* hit = Screen().ObjectAt(PlaceOf(*button));
            return !hit || !hit->IsBelow(&button->Host());
        });
        return buttons;
    }
    // By the names that the tutorial knows.
    static std::set<std::string> Touchable() {
        std::set<std::string> names;
        for (const Engine::Button* button : InReach()) {
            // The nearest TutorialButton at or above the button gives the name; without one it is
            // the name of the object. Several buttons with the same id count once in the set.
            const auto* known = button->Host().GetInParents<TutorialButton>();
            names.insert(known ? known->Id : button->Host().Name());
            // The mark and the hit test must agree: a button that a tap reaches may not be marked
            // as out of reach. Every call of Touchable checks this on the side.
            EXPECT_FALSE(button->OutOfReach) << button->Host().Name();
        }
        return names;
    }
    // The last argument is a projection: it reads OutOfReach through each pointer, and the result
    // is compared with true.
    static int64_t ButtonsShownOutOfReach() {
        return std::ranges::count(Screen().Host().GetAllBelow<Engine::Button>(true), true, &Engine::Button::OutOfReach);
    }
};

// Each step has to show its headline before and after a restart, so that players come back to
// where they stopped. Only then are its buttons pressed, which must lead to the headline of the
// next row. The rows therefore have to stand in the order of the tutorial.
TEST_F(Tutorials, LeadNewPlayersByTheHandWheneverTheyStop) {
    struct Step {
        std::string Headline;
        std::set<std::string> Buttons;  // Nothing else can be used.
        // Ids for Use, pressed in this order after all checks of the step.
        std::vector<std::string> Do;
    };
    const std::string speech = "Fold";
    // The sets are upper limits: a button listed here may be missing from the screen, but one that
    // is not listed may not be touchable. A step that must offer a button proves it by pressing it
    // through Do.
    const Step steps[] = {
        {"Welcome to your zoo!", {speech, "next"}, {"next"}},
        {"Somebody is hungry", {speech}, {"sign"}},
        {"That tasted good!", {speech, "next"}, {"next"}},
        {"The till is ringing", {speech}, {"sign"}},
        {"Something new for the zoo", {speech, "shop"}, {"shop"}},
        {"The shop", {speech, "shopDecorations", "PrevButton", "NextButton", "PagerDot"}, {"shopDecorations"}},
        {"Choose whatever you like",
         {speech, "shopBuy", "shopCard", "shopDecorations", "PrevButton", "NextButton", "PagerDot"},
         {"shopBuy"}},
        {"Now find a nice place", {speech, "card", "cardPages"}, {"card", "confirm"}},
        {"I have plans for you", {speech, "advisor"}, {"advisor"}},
    };
    game.Start();
    for (const Step& step : steps) {
        ExpectHeadline(step.Headline);
        // Asked before the restart, after which the shop is no longer open. It is opened again
        // below, because the headlines of these steps belong to the shop.
        const bool isInShop = game.Shows("ShopWindow");
        if (step.Buttons.contains("advisor")) {
            game.UntilShown("AdvisorButton");  // The next tree must not be in the way.
        }
        if (step.Headline == "Somebody is hungry") {  // After a day the animals need everything.
            game.Server.AdvanceTime(DevServer::SecondsOfDay);
            game.Restart();
            // The new day brings this popup. It has to be closed, or it would lie above the sign
            // and the buttons that are checked next.
            game.UntilPopup("DailyBoosterBackendNotification");
            game.ClosePopup();
        }
        game.Restart();
        if (isInShop) Use("shop");
        if (step.Headline == "Choose whatever you like") Use("shopDecorations");  // Among animals there are none.
        ExpectHeadline(step.Headline);
        game.Wait(1);
        EXPECT_THAT(Touchable(), IsSubsetOf(step.Buttons)) << step.Headline;
        // A screen without any buttons would pass the check above, so at least one must be there
        // and marked as out of reach.
        EXPECT_GT(ButtonsShownOutOfReach(), 0) << step.Headline;
        if (step.Headline == "Choose whatever you like") LookAtLockedCards(step.Buttons);
        if (step.Buttons.contains("cardPages")) {
            // For "Next" the tap goes to CardBar/NextButton. Three turns forward and three back
            // show the pages from both directions, and the plants are checked after each turn,
            // when the arrows have had a second to follow.
            for (const std::string way : {"Next", "Next", "Next", "Previous", "Previous", "Previous"}) {
                game.Tap("CardBar/" + way + "Button");
                game.Wait(1);
                ExpectThatPlantsInViewCanBeTapped();
            }
        }
        if (step.Buttons.contains("advisor")) {
            // The settings are locked in this step. A tap at their place must bring the hint
            // instead of being ignored.
            game.TapAt(PlaceOf(game.Get<Widget>("MainMenu/SettingsButton")));
            EXPECT_TRUE(game.ShowsText("Follow the arrow first!"));
            PlaceWhatAFilmHasBrought();
        }
        for (const std::string& button : step.Do) Use(button);
        // Only buying leads to a headline that has no row of its own, so the other steps are done
        // here.
        if (step.Headline != "Choose whatever you like") continue;
        game.Tap("BuyCardNotification/PopupButton");
        ExpectHeadline("A good choice!");
        // Here the set is a lower limit: both ways out of the shop must be open. The Escape key
        // then takes a third one, and the next row expects its headline all the same.
        EXPECT_THAT(Touchable(), testing::IsSupersetOf({"closeWindow", "shopPlace"}));
        game.Press(Engine::Key::Escape);
        game.UntilGone("ShopWindow");
        game.Restart();  // The shop is closed already: nobody has to do that once more.
    }
    game.UntilShown("AdvisorWindow");
    EXPECT_FALSE(game.Service<ITutorialManager>().InTutorial());
    game.Until("the first tasks", [&] { return !game.Service<IMiniTaskManager>().GetUserTasks().empty(); });
    game.Press(Engine::Key::Escape);
    game.UntilGone("AdvisorWindow");
    game.TapText("Card packs");
    game.UntilShown("BoosterWindow");
    // Everything locked by the last step must be free again, also in a window that was opened only
    // afterwards.
    EXPECT_EQ(ButtonsShownOutOfReach(), 0);
    game.Restart();
    EXPECT_FALSE(game.Service<ITutorialManager>().InTutorial());
}

TEST_F(Tutorials, GoOnBelowABanner) {
    game.Start();
    ExpectHeadline("Welcome to your zoo!");
    game.Service<IMessageBus>().Publish(Core::NoteBanner(&game.Service<InputManager>(), {.Title = "Sent"}));
    game.UntilShown("BannerNotification");
    // Either of the two could still make way for the other within this second, so both are looked
    // for after it.
    game.Wait(1);
    EXPECT_TRUE(game.Shows("BannerNotification"));
    EXPECT_TRUE(game.Shows("TutorialGuide/Next"));
}

// Somebody who now and then does something else than the arrows show.
//
//     build/test/tests --gtest_filter='CuriousPlayer*' --gtest_random_seed=7     # somebody else
class CuriousPlayer : public Tutorials {
protected:
    bool IsLed() { return game.Service<ITutorialManager>().InTutorial(); }
    // Joins the ids of the current steps, each with a space behind it. While only the main
    // tutorial stands at "welcome", the result is "welcome "; without any current step it is
    // empty. The test compares these strings to see whether the player got on in either tutorial.
    std::string Step() {
        std::string steps;
        for (const TutorialType type : {TutorialType::Main, TutorialType::Shop}) {
            const auto tutorial = game.Service<ITutorialManager>().GetTutorial(type);
            if (tutorial && tutorial->CurrentStep()) steps += tutorial->CurrentStep()->StepId + " ";
        }
        return steps;
    }
    // A whole number from 0 to end - 1, so Below(844) stays on a screen 844 wide. The end must be
    // greater than 0.
    float Below(int end) { return static_cast<float>(chance() % end); }
    // Braces evaluate their values from left to right, so x is always drawn before y and a seed
    // gives the same taps everywhere.
    void TapAnywhere() { game.TapAt({Below(844), Below(390)}); }
    void Tap(const Engine::Button& button) {
        // Noted before the tap, which may close a window and take the button with it.
        deeds += " " + button.Host().Name();
        game.TapAt(PlaceOf(button));
    }

    void GoAstray() {
        const auto buttons = InReach();
        // Of the twelve numbers, 0 lets a day pass, 1 goes back, 2 and 3 swipe, 4 and 5 tap
        // anywhere, and 6 to 11 press a button in reach. Without such a button 4 to 11 all tap
        // anywhere, which also keeps the remainder below from dividing by zero.
        const auto deed = chance() % 12;
        if (deed == 0) {
            deeds += " a day later";
            game.Server.AdvanceTime(DevServer::SecondsOfDay);
            game.Restart();
        } else if (deed == 1) {
            deeds += " back";
            game.Press(Engine::Key::Escape);
        } else if (deed < 4) {
            deeds += " swipe";
            // From -1000 to 999 across and from -500 to 499 down, so a swipe can be longer than
            // the screen in both directions.
            game.Drag("MainMenu", {Below(2000) - 1000, Below(1000) - 500});
        } else if (deed < 6 || buttons.empty()) {
            TapAnywhere();
        } else {
            Tap(*buttons[chance() % buttons.size()]);
        }
        // Below returns a float, so this waits between 0 and 1.9 in steps of a tenth. Deeds thus
        // also fall into the middle of animations.
        game.Wait(Below(20) / 10);
        Application::Current().Focused(true);  // Whoever has left the zoo comes back.
    }

    // Makes one try and at most one tap. The order counts: an open popup comes first, then an
    // arrow, then the guide's own button, and last an input mode that is still running. If none
    // applies, only time passes and the caller counts the try.
    void FollowTheArrow() {
        auto buttons = InReach();
        if (PopupManager::Instance()->HasOpenPopup()) {
            // Other buttons may be in reach beside the popup, but only its own one leads on. If it
            // is not in reach yet, this try ends without a tap.
            std::erase_if(buttons, [](const auto* each) { return each->Host().Name() != "PopupButton"; });
            if (!buttons.empty()) Tap(*buttons.back());
        } else if (const auto arrows = Screen().Host().GetAllBelow<TutorialPointer>(); !arrows.empty()) {
            // A point ahead of the arrow in its own coordinates, turned and moved along with it.
            // The tap goes where the arrow really points, so a wrongly turned arrow makes the test
            // run out of patience.
            const Vector3 ahead = arrows.front()->Host().ToWorld().Point({0, -34, 0});
            deeds += " >";
            game.TapAt(Screen().GetCamera().WorldToScreen(ahead));
        } else if (game.Shows("TutorialGuide/Next")) {
            game.Tap("TutorialGuide/Next");
        } else if (!game.Service<InputManager>().IsDefaultInputMode()) {
            TapAnywhere();  // Something stands in the way of the plant.
        }
        game.Wait(0.5);
    }

    // The twelfth drags the park until the sign that he is to tap lies below something else.
    std::minstd_rand chance{static_cast<unsigned>(GTEST_FLAG_GET(random_seed)) + 12};
    // Grows by every step and deed and is printed when the test fails, so that the way into the
    // dead end can be read there.
    std::string deeds;
};

// Alternates between up to five random deeds and following the arrows until the step changes. The
// test ends only when no tutorial is running any more.
TEST_F(CuriousPlayer, IsAlwaysLedBack) {
    constexpr int Patience = 60;
    game.Start();
    while (IsLed()) {
        for (auto times = chance() % 6; times > 0 && IsLed(); --times) GoAstray();
        // Read after the straying, since a random tap may have completed a step by chance.
        const std::string step = Step();
        deeds += "\n" + step + ":";
        for (int tries = 0; IsLed() && Step() == step; ++tries) {
            // The tries count anew for each step. As every try waits at least 0.5, a step gets no
            // less than 30 before the test gives up.
            ASSERT_LT(tries, Patience) << "Nothing shows the way:" << deeds;
            FollowTheArrow();
        }
    }
}

TEST_F(Tutorials, LockNobodyOutWhateverBecomesOfTheirProgress) {
    using enum DevServer::FaultKind;
    // A late answer, or one with a usable entry for "main", leads to the first step, even if the
    // entry comes twice or its progress is nonsense. Without a usable entry no tutorial runs, and
    // the player must be able to use the shop freely.
    const std::pair<DevServer::Fault, bool> cases[] = {
        // Whether the tutorial goes on.
        {{.Kind = Garbage}, false},
        {{.Kind = Delay, .Seconds = 3}, true},
        {{.Kind = Change, .Message = "[]"}, false},
        {{.Kind = Change, .Message = R"([null, 5, {}, {"type": "dance"}, {"type": ["main"], "fullfilled": "no"}])"},
         false},
        {{.Kind = Change, .Message = R"([{"type": "main"}, {"type": "main"}, {"type": "main", "progress": 7}])"}, true},
        {{.Kind = Change, .Message = R"([{"type": "main", "progress": [3, {"stepID": "welcome", "conditions":
            [{"id": 1, "progress": -9}, {"id": "?"}]}]}])"},
         true},
    };
    game.Start();
    int number = 0;
    // The fault is a copy, because the table is constant and the name of the call is still to be
    // filled in.
    for (auto [fault, goesOn] : cases) {
        SCOPED_TRACE("case " + std::to_string(number++));
        fault.Call = "User.getTutorialProgress";
        // The start data has a place for the progress too. With a 0 there, the faulty answer to
        // the call of its own is what counts.
        game.Server.AddFault(
            {.Kind = Change, .Call = "user.getStartData", .Message = R"({"User_getTutorialProgress": 0})"});
        game.Server.AddFault(fault);
        // A new player for each case, as some cases go on to the second step and would otherwise
        // leave that progress to the next one.
        game.StartAsSomebodyElse();
        if (goesOn) {
            ExpectHeadline("Welcome to your zoo!");
            Use("next");
            ExpectHeadline("Somebody is hungry");
        } else {
            game.Wait(2);
            Use("shop");
            game.UntilShown("ShopWindow");
        }
        // Otherwise the faults of this case would still be there in the next one.
        game.Server.ClearFaults();
    }
}

TEST_F(Tutorials, GoOnWhereThePlayerStoppedAlsoWhenAReportGotLost) {
    game.Start();
    ExpectHeadline("Welcome to your zoo!");
    game.Server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "User.updateTutorialProgressEntry"});
    Use("next");
    ExpectHeadline("Somebody is hungry");
    Use("sign");
    game.Wait(0.5);
    EXPECT_FALSE(game.Shows("TutorialGuide/Headline")) << "The stars are still flying.";
    ExpectHeadline("That tasted good!");
    // The server refused a report on the way here, yet the player must not be sent back to an
    // earlier step.
    game.Restart();
    ExpectHeadline("That tasted good!");

    // Puts the player right behind "kinds" in the shop, where buying would come next. The game
    // learns of it only through the restart.
    ChangePlayer(game.Server, [](auto& player) {
        player["tutorials"] = boost::json::parse(R"([
            {"type": "main", "progress": [{"stepID": "earn", "fullfilled": true}]},
            {"type": "shop", "progress": [{"stepID": "kinds", "fullfilled": true}]}])");
    });
    game.Restart();
    Use("shop");
    ExpectHeadline("The shop");  // Among animals nobody should be told to buy.
}

TEST_F(Tutorials, EndOnceForWhoeverHasLongKnownHowToPlay) {
    game.Start();
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(10);
    });
    // The second start must find both tutorials finished. If each start reported them again, four
    // calls would arrive instead of two.
    for (int start = 0; start < 2; ++start) {
        game.Restart();
        EXPECT_FALSE(game.Service<ITutorialManager>().InTutorial());
    }
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "User.tutorialFinished"), 2) << "There are two of them.";
}

TEST_F(Tutorials, LetTheArrowKeysMoveWhatIsHeld) {
    game.Start();
    ExpectHeadline("Welcome to your zoo!");
    const auto flowers = MakePlacementMode(game.Service<ICardManager>().GetCardByName("flowers_red"), false);
    game.Service<InputManager>().StartInputMode(flowers);
    // A copy of the cell, to be compared after the key has moved the flowers. Down adds one to y
    // and leaves x alone.
    const Cell before = *flowers->OccupiedCells().begin();
    game.Press(Engine::Key::Down);
    EXPECT_EQ(*flowers->OccupiedCells().begin(), before + Cell(0, 1));
}

TEST_F(Tutorials, LetTheBackKeyCloseAllButTheShop) {
    game.Start();
    ExpectHeadline("Welcome to your zoo!");
    auto& bus = game.Service<Core::IMessageBus>();
    Core::OpenView(bus, "ShopWindow");
    game.UntilShown("ShopWindow");
    // In this step Escape does not close the shop but asks first, and a second Escape takes back
    // only the question. The bank, opened later, closes at once.
    game.Press(Engine::Key::Escape);
    game.Until("the question", [&] { return game.ShowsText("No"); });
    game.Press(Engine::Key::Escape);
    game.Until("no question", [&] { return !game.ShowsText("No"); });
    EXPECT_TRUE(game.Shows("ShopWindow"));
    Core::OpenView(bus, "BankWindow");
    game.UntilShown("BankWindow");
    game.Press(Engine::Key::Escape);
    game.UntilGone("BankWindow");
}

TEST(TutorialGuests, BeginWithAPlayerOfTheirOwn) {
    // Set before the game is built. It holds for the whole process, so it is removed at the end,
    // or later tests would run with it too.
    setenv("ZOO_GUEST_PASSWORD", "sesame", true);
    Game game;
    game.Start();
    // Asks for the user anew on each call, since the wait below is for the moment when somebody
    // else is logged in.
    const auto player = [&game] { return game.Service<Core::IUserManager>().User()->Id; };
    const int own = player();
    game.Service<ITutorialManager>().ReregisterTutorialUserAndLogin();
    game.Until("another player", [&] { return player() != own; });
    unsetenv("ZOO_GUEST_PASSWORD");
}

// Hears nothing.
class SilentManager : public ITutorialManager {
public:
    bool TutorialsInitialized() const override { return false; }
    bool InTutorial() const override { return false; }
    std::shared_ptr<Tutorial> GetTutorial(TutorialType) const override { return nullptr; }
    // Registrations and reports are dropped, so a tutorial built with this manager has to manage
    // without any answer.
    void RegisterActionExecuter(ITutorialActionExecuter*, FulfilledActionType) override {}
    void DeregisterActionExecuter(ITutorialActionExecuter*, FulfilledActionType) override {}
    void UpdateServerProgressEntry(const ProgressEntry&) override {}
    void ReregisterTutorialUserAndLogin() override {}
};

TEST(TutorialDefinitions, CostNothingButThemselvesWhenTheyAreBroken) {
    const std::string step = "<stepID>a</stepID><headline/><text/>";
    // The second value says whether a tutorial comes out of the steps. An unknown type of
    // condition is tolerated, while a word in place of a number or a missing stepID makes
    // CreateTutorial return null.
    const std::pair<std::string, bool> cases[] = {
        {"<tutorialstep>" + step + "</tutorialstep>", true},
        {"<tutorialstep>" + step + "<condition><type>dance</type><id>1</id></condition></tutorialstep>", true},
        {"<tutorialstep>" + step + "<condition><type>popupClosed</type><id>one</id></condition></tutorialstep>", false},
        {"<tutorialstep>" + step + "<activebutton><pointer delay='soon'/></activebutton></tutorialstep>", false},
        {"<tutorialstep><headline/><text/></tutorialstep>", false}};
    for (const auto& [steps, isUsable] : cases) {
        // Bus and manager are declared first and so destroyed last, after the factory and the
        // tutorial that were given them.
        MessageBus bus;
        SilentManager manager;
        TutorialFactory factory(&bus);
        // The offset is no number either. As this stands in every case, the usable ones also prove
        // that a broken preset doesn't cost the tutorial.
        const std::string presets = "<pointerPresets><pointerPreset id='x' offsetX='left'/></pointerPresets>";
        const Xml manifest = Xml::Parse(
            "<manifest><tutorials>" + presets + "<tutorial type='main'>" + steps + "</tutorial></tutorials></manifest>",
            "test");
        factory.Load(manifest.Child("tutorials"));
        const auto tutorial = factory.CreateTutorial({.Type = "main"}, manager);
        ASSERT_EQ(tutorial != nullptr, isUsable) << steps;
        if (!tutorial) continue;
        // Neither usable case has a condition that the game knows, so the tutorial must be
        // fulfilled as soon as it is active. Waiting for "dance" would hold the player forever.
        tutorial->Activate();
        EXPECT_TRUE(tutorial->Fulfilled()) << "Nobody could ever fulfil it: " << steps;
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
