#include "engine/device/Links.h"

#include <gmock/gmock.h>

#include "engine/base/Log.h"

TEST(Links, OpensPagesOfTheWebAndTheStoreOnly) {
    Engine::SetLogSilent(true);
    std::vector<std::string> opened;
    Engine::Connection connection =
        Engine::LinkOpened().Connect([&](const std::string& address) { opened.push_back(address); });
    int refused = 0;
    Engine::Connection failures = Engine::LinkFailed().Connect([&] { ++refused; });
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
