/*
 * Covers the tools for developers: the panel, the request history, the console and the memory
 * report. What they offer depends partly on Launch::DebugAccess, which is shared by the whole
 * process, as are the request history and the console's commands. A test that changes one of these
 * therefore puts it back at its end, or the next test would start from a different state. Some
 * tests start a whole game, others need just a screen or no setup.
 */
#include "ui/tools/DebugPanel.h"

#include <gmock/gmock.h>

#include "backend/RequestHistory.h"
#include "client/Bootstrap.h"
#include "core/Launch.h"
#include "core/Logger.h"
#include "core/PushNotificationMessage.h"
#include "engine/widgets/Widget.h"
#include "tests/Game.h"
#include "tests/ui/ScreenTest.h"
#include "ui/tools/TestConsole.h"

using namespace Engine;
using namespace Verantis::Core;
using testing::ElementsAre;

TEST(DebugPanel, OpensForDevelopersOnly) {
    Game game;
    game.Start();
    // Turns a y counted from the top into one counted from the bottom: 690 becomes 30.
    const auto tap = [&](float x, float y) { game.TapAt({x, 720 - y}); };  // From the upper left.
    std::vector<PushNotificationType> reminders;
    game.Service<IMessageBus>().Subscribe<PushNotificationMessage>(
        &game.Get<Widget>("DebugPanel"), [&](const auto& message) { reminders.push_back(message.Type); });
    // The list of reminders is not emptied between the passes, so the pass without access must
    // come first: it expects 0, the next one 1.
    for (const bool developer : {false, true}) {
        Launch::DebugAccess = developer;
        game.Step(2);
        tap(1160, 690);  // The panel's button
        tap(700, 25);    // "Reminders"
        tap(60, 152);
        EXPECT_EQ(reminders.size(), developer ? 1U : 0U);
    }
    EXPECT_THAT(reminders, ElementsAre(PushNotificationType::LoginReminder1));
    Launch::DebugAccess = false;
}

TEST_F(ScreenTest, DevelopersKeepMoreRequests) {
    for (const bool developer : {false, true}) {
        RequestHistory::Clear();
        Launch::DebugAccess = developer;
        // Four requests, three answers. Others keep 2 exchanges and developers all 4, and in both
        // cases request 4 is among them, still open. A text of 2000 characters is cut to
        // LongestRequest.
        for (const int id : {1, 2, 3, 4}) RequestHistory::AddRequest(id, std::string(2000, 'a'));
        for (const int id : {1, 2, 3}) RequestHistory::AddResponse(id, std::to_string(id));
        EXPECT_EQ(RequestHistory::Exchanges().size(), developer ? 4U : 2U) << "one of them has no answer yet";
        EXPECT_EQ(RequestHistory::LastRequest().size(), RequestHistory::LongestRequest);
    }
    Launch::DebugAccess = false;
    RequestHistory::Clear();
}

TEST_F(ScreenTest, DevelopersKnowADeviceAgain) {
    const std::string own = DebugPanel::DeviceIdentificationHash();
    EXPECT_EQ(own.size(), 128);
    // Asking twice gives the same hash, so it can serve to recognize a device; a changed device id
    // gives another.
    EXPECT_EQ(DebugPanel::DeviceIdentificationHash(), own);
    application.Device.DeviceId += "2";
    EXPECT_NE(DebugPanel::DeviceIdentificationHash(), own);
}

TEST(TestConsole, RunsTheCommandsOfFeatures) {
    TestConsole::Words heard;
    // The first word, at index 0, is the command itself. The words arrive in lower case and
    // without the surrounding spaces.
    TestConsole::Commands()["test"] = [&](const TestConsole::Words& words) { heard = {words.at(1), words.at(2)}; };
    EXPECT_TRUE(TestConsole::Run("  Test accept Lions "));
    EXPECT_THAT(heard, ElementsAre("accept", "lions"));
    SetLogSilent(true);
    // With two words, words.at(2) throws, and Run answers with false instead of passing the
    // exception on. The log is silenced just for this intended failure.
    EXPECT_FALSE(TestConsole::Run("test accept"));
    SetLogSilent(false);
    EXPECT_TRUE(TestConsole::Run("shop open"));
    // An empty line counts as success.
    EXPECT_TRUE(TestConsole::Run(""));
    // The command refers to the local heard and must not stay in the shared table after this test.
    TestConsole::Commands().erase("test");
}

TEST(DebugPanel, LooksIntoTheRunningGame) {
    Game game;
    game.Start();
    MemoryData memory;
    memory.RefreshData();
    std::string kinds;
    for (const std::string& line : memory.Lines()) kinds += line + "\n";
    for (const char* kind : {"Mesh", "RenderTexture", "Audio", "Animation", "Texture", "Materials", "Script",
                             "GameObject", "Components", "ScriptableObject", "Other"}) {
        EXPECT_THAT(kinds, testing::HasSubstr(kind));
    }
    std::string logged;
    const Object listener;
    // Gathers messages until the end of the test; the answer to the note is looked for in the same
    // text.
    Logger::LoggingMessage().Connect(&listener, [&](const LogEventArgs& entry) { logged += entry.message; });
    memory.LogGarbage();
    EXPECT_THAT(logged, testing::ContainsRegex("Instances of GameEntity: [1-9]"));

    Launch::DebugAccess = true;
    // Access is needed just while the key is pressed, as the file is expected right afterwards.
    game.Press(Key::F12);
    Launch::DebugAccess = false;
    EXPECT_TRUE(std::filesystem::exists(Application::Current().DataFolder / "screenshots" / "Screenshot_0.png"));

    EXPECT_TRUE(TestConsole::Run("note elephants came back"));
    game.Until("the answer", [&] { return logged.find("[DevLog]") != std::string::npos; });
}

TEST(MemoryData, WritesSizes) {
    // The units change at 1024: 1536 / 1024 is 1.5 and 3 * 1024 * 1024 is 3'145'728. Plain bytes
    // have no decimals.
    EXPECT_EQ(MemoryData::GetMemString(1023), "1023 b");
    EXPECT_EQ(MemoryData::GetMemString(1536), "1.500 kb");
    EXPECT_EQ(MemoryData::GetMemString(3'145'728), "3.000 mb");
    // Single digits are filled up to two.
    EXPECT_EQ(MemoryData::GetFilename({2026, 3, 5, 14, 7, 9}), "2026-03-05-14-07-09.log");
}
