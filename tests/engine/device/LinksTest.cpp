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
    for (const char* address :
         {"https://example.org/a?b=c", "HTTP://example.org", "market://details?id=zoo", "file:///etc/passwd",
          "mailto:a@b", "/usr/bin/true", "https:example.org", "--help", ""}) {
        Engine::OpenLink(address);
    }
    connection.Disconnect();
    failures.Disconnect();
    Engine::SetLogSilent(false);
    EXPECT_THAT(opened,
                testing::ElementsAre("https://example.org/a?b=c", "HTTP://example.org", "market://details?id=zoo"));
    EXPECT_EQ(refused, 6);
}

TEST(Links, TellWhenTheDesktopFindsNoBrowser) {
    const TemporaryFolder folder;
    const std::string usual = std::getenv("PATH");
    setenv("PATH", folder.Path.c_str(), 1);
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    Engine::SetLogSilent(true);
    std::vector<std::string> failed;
    Engine::Connection failures =
        Engine::LinkFailed().Connect([&](const std::string& address) { failed.push_back(address); });
    {
        Engine::Application application({.DataFolder = folder.Path});
        Engine::OpenLink("https://nothing.helps");
        const std::filesystem::path opener = folder.Path / "xdg-open";
        std::ofstream(opener) << "#!/bin/sh\necho \"$1\" >\"${0%/*}/asked\"\nexit 3\n";
        std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
        Engine::OpenLink("https://no.browser");
        for (int frame = 0; frame < 10'000 && failed.size() < 2; ++frame) {
            application.Step(0.03);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    std::string asked;
    std::ifstream(folder.Path / "asked") >> asked;
    EXPECT_EQ(asked, "https://no.browser");
    failures.Disconnect();
    Engine::SetLogSilent(false);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    setenv("PATH", usual.c_str(), 1);
    EXPECT_THAT(failed, testing::ElementsAre("https://nothing.helps", "https://no.browser"));
}
