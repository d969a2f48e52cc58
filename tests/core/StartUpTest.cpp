/*
 * Drives a whole game against a development server through its start, its restarts and its ends.
 * The tests add faults to the server, wait for something to be shown, and press or tap as a player
 * would. Many then call Start again to prove that the game can still be reached. The bootstrap and
 * the application are reached through global accessors, so a test can restart, pause or end the
 * running game from outside. Where a test causes errors on purpose, it clears the recorded ones
 * afterwards.
 */
#include "client/StartUp.h"

#include <gmock/gmock.h>

#include "backend/IUserManager.h"
#include "backend/JsonCall.h"
#include "client/Bootstrap.h"
#include "client/VersionCheck.h"
#include "core/GamePausedMessage.h"
#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/TerminateGameMessage.h"
#include "core/content/ResourceManager.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "tests/Game.h"
#include "tests/TemporaryFolder.h"
#include "ui/popups/Popups.h"

// The way into the game, with everything that can go wrong on it: it ends in the game or in a popup that explains
// itself and leads back to the way.
namespace Verantis::Core {
namespace {

using DevServer::FaultKind;

TEST(StartUp, ReachesTheGameCold) {
    Game game;
    game.Start();
    EXPECT_NE(game.Service<IUserManager>().User(), nullptr);
}

TEST(StartUp, TakesTextsAndContentFromTheCacheTheNextTime) {
    // Declared outside the block, so the folder outlives the first game and the second one finds
    // its cache there.
    const TemporaryFolder data;
    {
        Game first({.Data = data.Path});
        first.Start();
        first.Wait(70);  // The cache is written with the simulation's ticks.
    }
    Game second({.Data = data.Path});
    second.Start();
    // The second game has a server of its own, so these are the calls of the second start alone.
    // Neither the texts nor the manifest may be asked for again.
    for (const std::string& call : second.Server.Received()) {
        EXPECT_NE(call, "util.getLocalizationPart");
        EXPECT_NE(call, "assets/manifest.xml");
    }
}

TEST(VersionCheck, ComparesUpToTheBuild) {
    Game game;
    Engine::Application::Current().Device.Version = "1.4.2";
    for (const char* reached : {"1.4.2", "1.4.2.9", "1.4", "1.3.7", "0.9"}) {
        EXPECT_TRUE(VersionCheck::CheckMinimumVersion(reached, false)) << reached;
    }
    // Besides higher versions, this holds texts that cannot be read as a version: without a second
    // part, empty, or with a letter. They count as missed, too.
    for (const char* missed : {"1.4.3", "1.5.0", "2.0", "1", "", "1.x"}) {
        EXPECT_FALSE(VersionCheck::CheckMinimumVersion(missed, false)) << missed;
        EXPECT_TRUE(VersionCheck::CheckMinimumVersion(missed, true)) << "development back ends take every client";
    }
}

// One way for the start to go wrong, and the popup that has to explain it. The name becomes part
// of the test's name, so it may hold only letters, digits and underscores. The defaults describe
// the usual error popup.
struct Mishap {
    const char* name;
    DevServer::Fault fault;
    // Has no default and must be given, because the test reads its first character. An empty
    // string skips the check of the title.
    const char* title;
    const char* text = "";  // Part of it.
    const char* popup = "ErrorNotification";
    const char* button = "OK";
};

class StartUpMishap : public testing::TestWithParam<Mishap> {};

TEST_P(StartUpMishap, IsExplainedAndLeadsBackToTheGame) {
    const Mishap& mishap = GetParam();
    Game game;
    Engine::Application::Current().Device.DebugBuild = false;
    game.Server.AddFault(mishap.fault);
    game.Until(mishap.popup, [&] {
        // Asked again at every look, since the question about the download may come before the
        // step that fails and would hold up the start.
        game.ConfirmDownload();
        return game.Shows(mishap.popup);
    });
    const std::string popup = mishap.popup;
    if (*mishap.title) game.Expect(popup + "/TitleLabel", mishap.title);
    // An empty text is part of every string, so rows without one only check that the label can be
    // read.
    EXPECT_THAT(game.Read(popup + "/TextLabel"), testing::HasSubstr(mishap.text));
    game.Wait(1);
    game.Press(Engine::Key::Escape);  // Must not strand the player on the loading screen.
    game.Wait(1);
    // Escape may have closed the popup already; the button is needed only if it is still there.
    if (game.Shows(mishap.popup)) game.TapText(mishap.button);
    game.Start();
}

// Expected where the server itself explains the failure, as when it refuses a call, reports an
// exception, is under maintenance or forces a restart: the popup has to pass on its words.
constexpr const char* TheServersText = "misbehaves on command";
// Expected where the connection breaks, be it before or within an answer.
constexpr const char* CheckTheConnection = "check your internet connection";

// A lost connection is tried three times before anybody hears of it.
INSTANTIATE_TEST_SUITE_P(
    Steps, StartUpMishap,
    testing::Values(
        Mishap{"BeforeTheTexts",
               {.Kind = FaultKind::Drop, .Call = "util.getLastRecacheDate", .Times = 3},
               "Connection Error",
               CheckTheConnection},
        Mishap{"GarbledTexts", {.Kind = FaultKind::Garbage, .Call = "util.getLocalizationPart"}, "Connection Error"},
        Mishap{"NoTexts",
               {.Kind = FaultKind::Change, .Call = "util.getLocalizationPart", .Message = R"({"Loca": {}})"},
               "Connection Error"},
        Mishap{
            "RefusedVersion", {.Kind = FaultKind::Refuse, .Call = "user.validateVersion"}, "Oh dear!", TheServersText},
        Mishap{"NoVersion",
               {.Kind = FaultKind::Change, .Call = "user.validateVersion", .Message = "null"},
               "Your zoo is out of reach"},
        Mishap{"VersionMakesNoSense",
               {.Kind = FaultKind::Change, .Call = "user.validateVersion", .Message = "[7]"},
               "Your zoo is out of reach"},
        Mishap{"LoggedInElsewhere",
               {.Kind = FaultKind::Refuse, .Call = "user.getAppSettings", .Code = -1},
               "Your zoo is out of reach",
               "another device"},
        Mishap{"NoLocation",
               {.Kind = FaultKind::Exception, .Call = "user.getContentLocation"},
               "Oh dear!",
               TheServersText},
        Mishap{"NoSize",
               {.Kind = FaultKind::Cut, .Call = "util.getDownloadableAssetSize", .Times = 3},
               "Your zoo is out of reach",
               CheckTheConnection},
        Mishap{
            "BrokenManifest", {.Kind = FaultKind::Garbage, .Call = "assets/manifest.xml"}, "Your zoo is out of reach"},
        Mishap{"NoManifest", {.Kind = FaultKind::Status, .Call = "assets/manifest.xml"}, "Your zoo is out of reach"},
        Mishap{"Maintenance",
               {.Kind = FaultKind::Maintenance, .Call = "user.loginAction"},
               "",
               TheServersText,
               "MaintenanceNotification",
               "Try again"},
        Mishap{"MaintenanceAtOnce",
               {.Kind = FaultKind::Maintenance, .Call = "util.getLastRecacheDate"},
               "",
               TheServersText,
               "MaintenanceNotification",
               "Try again"},
        Mishap{"ForcedRestart", {.Kind = FaultKind::Restart, .Call = "user.getStartData"}, "Oh dear!", TheServersText},
        Mishap{"NoConstants",
               {.Kind = FaultKind::Change, .Call = "util.getGameConstantsTable", .Message = "null"},
               "Your zoo is out of reach"}),
    [](const auto& info) { return std::string(info.param.name); });

TEST(StartUp, BringsAllPicturesAfterAnOutage) {
    // One outage begins before the content is known, the other when the game's data are fetched,
    // while pictures may already be on their way.
    for (const char* moment : {"user.getContentLocation", "user.getStartData"}) {
        SCOPED_TRACE(moment);
        Game game;
        // Without an end, so the start cannot get past this call until the faults are cleared.
        game.Server.AddFault({.Kind = FaultKind::Drop, .Call = moment, .Times = -1});
        game.Until(moment, [&] {
            game.ConfirmDownload();
            // Waits until the call has really reached the server, so that the outage begins in the
            // middle of the start.
            return Engine::Contains(game.Server.Received(), moment);
        });
        // Names no call and therefore hits all of them, the downloads included.
        game.Server.AddFault({.Kind = FaultKind::Drop, .Times = -1});
        game.Wait(8);
        game.UntilShown("ErrorNotification");
        // Must come before the tap, or the new start would run into the same outage.
        game.Server.ClearFaults();
        game.TapText("OK");
        game.Start();
        for (const char* atlas : {"scenery", "buildings", "penguin", "monkey", "elephant", "grandma"}) {
            const auto definition = game.Service<IResourceManager>().GetResourceDefinition(atlas);
            // Pictures may still be loading when the game is shown, so each gets time. One that
            // failed during the outage has to be fetched again to become Loaded.
            game.Until(atlas, [&] { return definition->state == ResourceState::Loaded; });
        }
    }
}

// Nor does one that nobody needs end the start.
TEST(StartUp, AsksForWhatTheStartDataLack) {
    Game game;
    // Replaces the whole answer by one whose parts are there but have no usable content: a word or
    // a number in place of data, null, or empty lists. None of them may be taken for an answer.
    game.Server.AddFault({.Kind = FaultKind::Change, .Call = "user.getStartData", .Message = R"({
        "User_getAccountSettings": [], "User_getLevelInfo": "high", "User_getNotifications": 5, "User_getBalance": null,
        "Park_getCompleteParkOfUser": [[]], "Park_getParkSimulation": {"now": []}})"});
    // Refused for good, so asking again does not help either; the game has to start without it and
    // without a popup.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.getBuffs", .Times = -1});
    game.Start();
    EXPECT_NE(game.Service<IUserManager>().User()->Id, 0);
    EXPECT_FALSE(game.Shows("ErrorNotification"));
}

// Fails on its first construction only: the counter goes from 1 to 0 with the exception, and the
// next attempt finds nothing left to fail. It is static because each attempt makes a new object.
struct Broken : Engine::Object {
    inline static int Failures = 1;
    Broken() {
        if (Failures-- > 0) throw std::runtime_error("no manager");
    }
};

TEST(StartUp, SaysWhenAManagerCannotBeMade) {
    Game game;
    // Has to be registered before the start, which is when the managers are made.
    Bootstrap::Instance().Services().RegisterSingleton<Broken>();
    game.Until("the popup", [&] {
        game.ConfirmDownload();
        return game.Shows("ErrorNotification");
    });
    EXPECT_THAT(game.Errors, testing::Contains(testing::HasSubstr("no manager")));
    game.Errors.clear();
    game.TapText("OK");
    game.Start();
}

// Cards, tasks and the store ask for the level whenever they want to.
TEST(StartUp, TakesNoAnswerThatBelongsToAnotherSession) {
    Game game;
    game.Start();
    Bootstrap::Instance().RestartGame();
    // Comes right after the restart was asked for, while the old session ends. Whatever becomes of
    // this request, it must not disturb the new session.
    game.Service<IUserLevelProvider>().RefreshLevel();
    game.Start();
}

TEST(StartUp, NoHandlerEndsTheProgram) {
    Game game;
    game.Start();
    const Engine::Object owner;
    // Takes any message, so one handler can fail for all four subscriptions below.
    const auto fail = [](const auto&) { Engine::Need<Engine::Object>(nullptr); };
    auto& bus = game.Service<IMessageBus>();
    bus.Subscribe<GamePausedMessage>(&owner, fail);
    bus.Subscribe<GameResumedMessage>(&owner, fail);
    bus.Subscribe<DeInitializeApplicationMessage>(&owner, fail);
    bus.Subscribe<ShowPopupMessage>(&owner, fail);
    // The following steps pause and resume the game, open a popup and end the game, so that the
    // failing handlers are reached. After each of them the game must go on as if nobody had
    // thrown.
    Engine::Application::Current().Paused(true);
    Engine::Application::Current().Focused(true);
    game.Press(Engine::Key::Escape);
    game.TapText("No");
    bus.Publish(TerminateGameMessage(&Bootstrap::Instance(), TerminateError::UncaughtException, {"a test"}));
    game.UntilShown("ErrorNotification");
    game.TapText("OK");
    game.UntilGone("ErrorNotification");
    game.Start();
    // The failures are not swallowed: they are all recorded, though none of them stopped the game.
    EXPECT_EQ(game.Errors.size(), 5);
    game.Errors.clear();
}

// The player has agreed to the download already, whatever comes now.
TEST(StartUp, SwitchesTheAccountAsOftenAsOneLikes) {
    Game game;
    game.Start();
    const int first = game.Service<IUserManager>().User()->Id;
    for (int round = 0; round < 3; ++round) {
        Bootstrap::Instance().RestartGame();
        Bootstrap::Instance().RestartGame();  // A button and the popup that it closes may both ask.
        // The loading screen may not be up yet right after the restart, and waiting only for its
        // end could succeed at once. Nothing here confirms a download, so a question about it
        // would keep the screen from going away.
        game.UntilShown("LoadingScreen");
        game.UntilGone("LoadingScreen");
        EXPECT_EQ(game.Service<IUserManager>().User()->Id, first);
    }
}

TEST(StartUp, ExplainsTheMouseWheelOnce) {
    Game game;
    const auto explainsWheel = [&] { return game.ShowsTextWith("Turn the mouse wheel"); };
    game.Until("the first tip", [&] {
        game.ConfirmDownload();
        return explainsWheel();
    });
    game.Start();
    Bootstrap::Instance().RestartGame();
    // Without a tip on the screen the next check would prove nothing, so it waits for one first.
    game.UntilShown("Speechbubble/Text");
    EXPECT_FALSE(explainsWheel());
}

// On the way back from the background the game must not stand still.
TEST(StartUp, SurvivesTheEndOfThePausedGame) {
    Game game;
    game.Start();
    Engine::Application::Current().Paused(true);
    const WebError closed{"We feed the servers.", 28001};
    // The second error stands for those that follow from the first. The popup must show the
    // message of the first, which is checked below.
    for (const WebError& error : {closed, WebError{"a consequence"}}) {
        game.Service<IMessageBus>().Publish(
            TerminateGameMessage(&Bootstrap::Instance(), TerminateError::CriticalCommunicationFault, error));
    }
    // The end of the game is announced while it is paused. Time passes before it resumes, and the
    // popup has to be there afterwards.
    game.Wait(1);
    Engine::Application::Current().Paused(false);
    game.Expect("MaintenanceNotification/TextLabel", closed.message);
    game.TapText("Try again");
    game.UntilGone("MaintenanceNotification");
    game.UntilGone("LoadingScreen");
}

// Elsewhere errors are only reported, and no more than the first three of a run.
TEST(StartUp, AnErrorEndsTheGameOnPhones) {
    Game game;
    Engine::Application::Current().Device.Kind = Engine::DeviceKind::Phone;
    game.Start();
    Engine::Application::Current().Device.Kind = Engine::DeviceKind::Desktop;
    const auto reports = [&] { return std::ranges::count(game.Server.Received(), "Util.throwException"); };
    for (int error = 0; error < 5; ++error) Engine::LogError("a test fails");
    game.Until("the reports", [&] { return reports() == 3; });
    // Leaves time for a fourth report, which would otherwise arrive after the check.
    game.Wait(1);
    EXPECT_EQ(reports(), 3);
    EXPECT_FALSE(game.Shows("ErrorNotification"));

    Engine::Application::Current().Device.Kind = Engine::DeviceKind::Phone;
    // The sixth error of this run. On a phone it ends the game with a popup, although the limit
    // for reports has been reached already.
    Engine::LogError("a test fails");
    game.Expect("ErrorNotification/TitleLabel", "Oh dear!");
    game.TapText("OK");
    game.UntilGone("ErrorNotification");
    game.UntilGone("LoadingScreen");
    Engine::LogError("a test fails again");
    // The limit counts for one run: after the restart an error is reported again, which makes four
    // in all.
    game.Until("another report", [&] { return reports() == 4; });
    game.Errors.clear();
}

TEST(StartUp, SurvivesTheEndOfTheRunningGameWithAnswersInFlight) {
    Game game;
    game.Start();
    // Set before the request, so that its answer is still on the way when the game ends on the
    // next lines. It then arrives in a game that no longer waits for it, and must not keep the new
    // start from succeeding.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "user.getLevelInfo", .Seconds = 0.5});
    game.Service<IUserLevelProvider>().RefreshLevel();
    game.Service<IMessageBus>().Publish(
        TerminateGameMessage(&Bootstrap::Instance(), TerminateError::UncaughtException, {"a test ends the game"}));
    game.UntilShown("ErrorNotification");
    game.TapText("OK");
    game.Start();
}

}  // namespace
}  // namespace Verantis::Core
