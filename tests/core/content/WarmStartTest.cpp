#include <gmock/gmock.h>

#include "tests/Game.h"
#include "tests/TemporaryFolder.h"

namespace {

using testing::Contains;
using testing::Not;

TEST(WarmStart, FetchesNothingThatTheFirstStartHasKept) {
    const TemporaryFolder data;
    int port = 0;
    const auto start = [&] {
        Game game({.Data = data.Path, .Port = port});
        game.Start();
        game.Wait(2);
        const std::string& address = game.Server.Address();
        port = std::stoi(address.substr(address.rfind(':') + 1));
        return game.Server.Received();
    };
    const char* const kept[] = {"util.getLocalizationPart", "util.getGameConstantsTable",
                                "util.getDownloadableAssetSize"};
    const auto first = start();
    const auto second = start();
    for (const char* call : kept) {
        EXPECT_THAT(first, Contains(call));
        EXPECT_THAT(second, Not(Contains(call)));
    }
}

}  // namespace
