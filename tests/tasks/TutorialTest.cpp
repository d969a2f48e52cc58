#include <gmock/gmock.h>

#include "backend/IUserManager.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "tasks/tutorial/TutorialFactory.h"
#include "tests/Game.h"
#include "ui/OpenView.h"
#include "ui/parts/TutorialButton.h"

namespace Verantis::Pavilo {
namespace {

using testing::IsSubsetOf;

class Tutorials : public testing::Test {
protected:
    Game game{{.Width = 844, .Height = 390, .Tutorial = true}};  // A phone: there is least room.

    static Engine::Interface& Screen() { return Application::Current().GetInterface(); }
    static Vector2 PlaceOf(const Widget& control) {
        return Screen().GetCamera().WorldToScreen(control.WorldBounds().center);
    }

    void ExpectHeadline(const std::string& text) { game.Expect("TutorialGuide/Headline", text); }

    // What the arrows point at.
    void Use(const std::string& id) {
        const TutorialButton* button = nullptr;
        game.Until("the button " + id, [&] {
            const auto all = Screen().Host().GetAllBelow<TutorialButton>();
            const auto found =
                std::ranges::find_if(all, [&](const auto* each) { return each->Id == id && each->IsInView(); });
            return found != all.end() && (button = *found);
        });
        game.Wait(0.5);  // Windows fade in.
        game.TapAt(PlaceOf(Need(button->Host().Get<Widget>())));
    }

    // An arrow at a plant on another page would point at whatever lies there.
    void ExpectThatPlantsInViewCanBeTapped() {
        for (const auto* button : Screen().Host().GetAllBelow<TutorialButton>()) {
            if (button->SubId != "decoration" || !button->IsInView()) continue;
            const SceneObject* hit = Screen().ObjectAt(PlaceOf(Need(button->Host().Get<Widget>())));
            EXPECT_TRUE(hit && hit->IsBelow(&button->Host()));
        }
    }

    // It can't be bought, and among other cards than plants nobody would find the way back.
    void LookAtALockedCard(const std::set<std::string>& buttons) {
        game.TapText("Birch");
        game.UntilShown("ButtonUnlock");
        game.Wait(7);
        EXPECT_THAT(Touchable(), IsSubsetOf(buttons));
        EXPECT_TRUE(Touchable().contains("NextButton")) << "On other pages all are locked: back must be possible.";
        game.TapText("Oak");
    }

    // All buttons that would get a touch, by the names that the tutorial knows.
    static std::set<std::string> Touchable() {
        std::set<std::string> names;
        for (const Engine::Button* button : Screen().Host().GetAllBelow<Engine::Button>()) {
            const SceneObject* hit = Screen().ObjectAt(PlaceOf(*button));
            if (!hit || !hit->IsBelow(&button->Host())) continue;
            const auto* known = button->Host().GetInParents<TutorialButton>();
            names.insert(known ? known->Id : button->Host().Name());
        }
        return names;
    }
};

TEST_F(Tutorials, LeadNewPlayersByTheHandWheneverTheyStop) {
    struct Step {
        std::string Headline;
        std::set<std::string> Buttons;  // Nothing else can be used.
        std::vector<std::string> Do;
    };
    const std::string speech = "Fold";
    const Step steps[] = {
        {"Welcome to your zoo!", {speech, "next"}, {"next"}},
        {"Somebody is hungry", {speech}, {"sign"}},
        {"That tasted good!", {speech, "next"}, {"next"}},
        {"The till is full", {speech}, {"sign"}},
        {"Something new for the zoo", {speech, "shop"}, {"shop"}},
        {"The shop", {speech, "shopDecorations"}, {"shopDecorations"}},
        {"Choose whatever you like",
         {speech, "shopBuy", "shopCard", "shopDecorations", "NextButton", "PagerDot"},
         {"shopBuy"}},
        {"Now find a nice place", {speech, "card", "cardPages"}, {"card", "confirm"}},
        {"I have plans for you", {speech, "advisor"}, {"advisor"}},
    };
    game.Start();
    for (const Step& step : steps) {
        ExpectHeadline(step.Headline);
        const bool isInShop = game.Shows("ShopWindow");
        if (step.Buttons.contains("advisor"))
            game.UntilShown("AdvisorButton");  // The next tree must not be in the way.
        game.Restart();
        if (isInShop) Use("shop");
        if (step.Headline == "Choose whatever you like") Use("shopDecorations");  // Among animals there are none.
        ExpectHeadline(step.Headline);
        game.Wait(1);
        EXPECT_THAT(Touchable(), IsSubsetOf(step.Buttons)) << step.Headline;
        if (step.Headline == "Choose whatever you like") LookAtALockedCard(step.Buttons);
        if (step.Buttons.contains("cardPages")) {
            for (const std::string way : {"Next", "Next", "Next", "Previous", "Previous", "Previous"}) {
                game.Tap("CardBar/" + way + "Button");
                game.Wait(1);
                ExpectThatPlantsInViewCanBeTapped();
            }
        }
        for (const std::string& button : step.Do) Use(button);
        if (step.Headline != "Choose whatever you like") continue;
        game.Tap("BuyCardNotification/PopupButton");
        ExpectHeadline("A good choice!");
        game.Restart();  // The shop is closed already: nobody has to do that once more.
    }
    game.UntilShown("AdvisorWindow");
    EXPECT_FALSE(game.Service<ITutorialManager>().InTutorial());
    game.Until("the first tasks", [&] { return !game.Service<IMiniTaskManager>().GetUserTasks().empty(); });
    game.Press(Engine::Key::Escape);
    game.UntilGone("AdvisorWindow");
    game.TapText("Boosters");
    game.UntilShown("BoosterWindow");
    game.Restart();
    EXPECT_FALSE(game.Service<ITutorialManager>().InTutorial());
}

TEST_F(Tutorials, LockNobodyOutWhateverBecomesOfTheirProgress) {
    using enum DevServer::FaultKind;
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
    for (auto [fault, goesOn] : cases) {
        SCOPED_TRACE("case " + std::to_string(number++));
        fault.Call = "User.getTutorialProgress";
        game.Server.AddFault(
            {.Kind = Change, .Call = "user.getStartData", .Message = R"({"User_getTutorialProgress": 0})"});
        game.Server.AddFault(fault);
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
        game.Server.ClearFaults();
    }
}

TEST_F(Tutorials, LetTheBackKeyCloseAllButTheShop) {
    game.Start();
    ExpectHeadline("Welcome to your zoo!");
    auto& bus = game.Service<Core::IMessageBus>();
    Core::OpenView(bus, "ShopWindow");
    game.UntilShown("ShopWindow");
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
    setenv("ZOO_GUEST_PASSWORD", "sesame", true);
    Game game;
    game.Start();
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
    void RegisterActionExecuter(ITutorialActionExecuter*, FulfilledActionType) override {}
    void DeregisterActionExecuter(ITutorialActionExecuter*, FulfilledActionType) override {}
    void UpdateServerProgressEntry(const ProgressEntry&) override {}
    void ReregisterTutorialUserAndLogin() override {}
};

TEST(TutorialDefinitions, CostNothingButThemselvesWhenTheyAreBroken) {
    const std::string step = "<stepID>a</stepID><headline/><text/>";
    const std::pair<std::string, bool> cases[] = {
        {"<tutorialstep>" + step + "</tutorialstep>", true},
        {"<tutorialstep>" + step + "<condition><type>dance</type><id>1</id></condition></tutorialstep>", true},
        {"<tutorialstep>" + step + "<condition><type>popupClosed</type><id>one</id></condition></tutorialstep>", false},
        {"<tutorialstep>" + step + "<activebutton><pointer delay='soon'/></activebutton></tutorialstep>", false},
        {"<tutorialstep><headline/><text/></tutorialstep>", false}};
    for (const auto& [steps, isUsable] : cases) {
        MessageBus bus;
        SilentManager manager;
        TutorialFactory factory(&bus);
        const std::string presets = "<pointerPresets><pointerPreset id='x' offsetX='left'/></pointerPresets>";
        const Xml manifest = Xml::Parse(
            "<manifest><tutorials>" + presets + "<tutorial type='main'>" + steps + "</tutorial></tutorials></manifest>",
            "test");
        factory.Load(manifest.Child("tutorials"));
        const auto tutorial = factory.CreateTutorial({.Type = "main"}, manager);
        ASSERT_EQ(tutorial != nullptr, isUsable) << steps;
        if (!tutorial) continue;
        tutorial->Activate();
        EXPECT_TRUE(tutorial->Fulfilled()) << "Nobody could ever fulfil it: " << steps;
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
