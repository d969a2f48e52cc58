/*
 * Checks which addresses OpenLink lets through and how failure to open them is told. The first
 * test only listens to the two signals. The others point PATH at a temporary folder, write small
 * shell scripts into it as the programs to be found, and step an Application until the expected
 * outcome arrives.
 */
#include "engine/device/Links.h"

#include <SDL.h>
#include <gmock/gmock.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "tests/TemporaryFolder.h"

TEST(Links, OpensPagesOfTheWebAndTheStoreOnly) {
    Engine::SetLogSilent(true);
    std::vector<std::string> opened;
    Engine::Connection connection =
        Engine::LinkOpened().Connect([&](const std::string& address) { opened.push_back(address); });
    int refused = 0;
    Engine::Connection failures = Engine::LinkFailed().Connect([&](const auto&) { ++refused; });
    // The scheme may be in capitals. The last six are refused: two other schemes, a path, https
    // without its slashes, an option and an empty string.
    for (const char* address :
         {"https://example.org/a?b=c", "HTTP://example.org", "market://details?id=zoo", "file:///etc/passwd",
          "mailto:a@b", "/usr/bin/true", "https:example.org", "--help", ""}) {
        Engine::OpenLink(address);
    }
    // The handlers hold references to local variables, so they must not stay connected beyond this
    // test.
    connection.Disconnect();
    failures.Disconnect();
    Engine::SetLogSilent(false);
    EXPECT_THAT(opened,
                testing::ElementsAre("https://example.org/a?b=c", "HTTP://example.org", "market://details?id=zoo"));
    EXPECT_EQ(refused, 6);
}

// A desktop that has the programs which a test gives it.
class DesktopLinksTest : public testing::Test {
protected:
    DesktopLinksTest() {
        setenv("PATH", folder.Path.c_str(), 1);
        unsetenv("BROWSER");
        // The dummy driver lets SDL start its video part on a machine without a display.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
        SDL_InitSubSystem(SDL_INIT_VIDEO);
        Engine::SetLogSilent(true);
    }
    ~DesktopLinksTest() override {
        Engine::SetLogSilent(false);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        setenv("PATH", usual.c_str(), 1);
    }
    // Replaces a program of the same name. The stream is a temporary and closes at the end of its
    // statement, so the script is complete before it becomes executable.
    void Install(const std::string& program, const std::string& script) {
        std::ofstream(folder.Path / program) << "#!/bin/sh\n" << script << "\n";
        std::filesystem::permissions(folder.Path / program, std::filesystem::perms::owner_all);
    }
    // Each round pauses for a real millisecond besides the simulated 0.03 s, which gives started
    // programs time to finish.
    template <class Condition>
    void Until(Engine::Application& application, Condition condition) {
        for (int frame = 0; frame < 10'000 && !condition(); ++frame) {
            application.Step(0.03);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(condition());
    }

    const TemporaryFolder folder;
    // Initialised before the constructor's body changes PATH, so it holds the value to restore.
    // PATH must be set, as a string cannot be made from null.
    const std::string usual = std::getenv("PATH");
};

TEST_F(DesktopLinksTest, TellWhenThereIsNoBrowser) {
    std::vector<std::string> failed;
    Engine::Connection failures =
        Engine::LinkFailed().Connect([&](const std::string& address) { failed.push_back(address); });
    {
        Engine::Application application({.DataFolder = folder.Path});
        Engine::OpenLink("https://nothing.helps");
        Install("xdg-open", "echo \"$1\" >\"${0%/*}/asked\"; exit 3");
        Engine::OpenLink("https://no.browser");
        Until(application, [&] { return failed.size() == 2; });
    }
    std::string asked;
    std::ifstream(folder.Path / "asked") >> asked;
    EXPECT_EQ(asked, "https://no.browser");
    failures.Disconnect();
    EXPECT_THAT(failed, testing::ElementsAre("https://nothing.helps", "https://no.browser"));
}

TEST_F(DesktopLinksTest, KnowBeforehandWhetherThereIsABrowser) {
    Engine::Application application({.DataFolder = folder.Path});
    const auto look = [&](bool expected) {
        // Starting from the opposite value makes Until wait for the new finding instead of passing
        // on an old one.
        Engine::HasBrowser() = !expected;
        Engine::LookForBrowser();
        Until(application, [&] { return Engine::HasBrowser() == expected; });
    };
    look(false);
    Install("xdg-open", "");
    Install("xdg-settings", "");
    // An xdg-settings that succeeds but prints nothing still counts as no browser.
    look(false);
    Install("xdg-settings", "echo firefox.desktop");
    look(true);
}
