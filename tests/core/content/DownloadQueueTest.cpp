/*
 * Loads pictures and texts through the ImageLoader and TextLoader of a ContentClient and counts
 * what really went over the network. A load names an owner, an address and callbacks for success
 * and failure; the answers come while the client steps through its frames. Downloads records the
 * requests in order, without those answered as unchanged. Tests about a later run build a new
 * client on the same data folder after WriteCache.
 */
#include "core/content/DownloadQueue.h"

#include <gmock/gmock.h>
#include <sanitizer/allocator_interface.h>

#include "engine/app/Library.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "tests/core/content/Content.h"

namespace Verantis::Core {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

constexpr const char* Cat = "http://content/cat.png";
constexpr const char* Dog = "http://content/dog.png";

TEST_F(ContentClientTest, PicturesComeOnceAndOneAfterTheOther) {
    ContentClient client(data);
    client.Files = {{Cat, Engine::Picture(3, 2).EncodePng()}, {Dog, Engine::Picture(4, 4).EncodePng()}};
    std::vector<int> widths;
    const auto show = [&](const TexturePointer& picture) { widths.push_back(picture->Width()); };
    auto& images = client.Get<ImageLoader>();
    images.Load(&client.cache, Cat, show);
    // The first request for the cat is still waiting, so this one joins it: two callbacks, but one
    // entry in Downloads.
    images.Load(&client.cache, Cat, show);
    images.Load(&client.cache, Dog, show, {}, true);
    client.Until([&] { return widths.size() == 3; });
    // No frame follows this call, so the picture that is already there must be handed over within
    // it.
    images.Load(&client.cache, Cat, show);
    EXPECT_THAT(widths, ElementsAre(3, 3, 4, 3));
    EXPECT_THAT(client.Downloads, ElementsAre("http://content/cat.png?http%3A%2F%2Fcontent%2F%20%7C%201",
                                              "http://content/dog.png?http%3A%2F%2Fcontent%2F%20%7C%201&nolog=1"));
}

TEST_F(ContentClientTest, PicturesTakeMemoryWhileTheyAreSeen) {
    ContentClient client(data);
    const auto colour = [&] { return client.application.GetRenderer().Screenshot().Pixels.at(0); };
    const std::byte background = colour();
    const size_t before = __sanitizer_get_current_allocated_bytes();
    // Four bytes for each of 1280 * 720 pixels are 3,686,400 bytes. Growth beyond that since the
    // baseline counts as the decoded picture, so the baseline must be taken before the loading.
    const auto isDecoded = [&] { return __sanitizer_get_current_allocated_bytes() > before + size_t{4} * 1280 * 720; };

    client.Files[Cat] = Engine::Picture::Missing(1280, 720).EncodePng();
    auto& image = client.application.GetInterface().Host().AddChild("picture").Add<Engine::Image>();
    image.Fitting = Engine::Fit::Cover;
    client.Get<ImageLoader>().Load(&client.cache, Cat,
                                   [&](const auto& picture) { image.SetSprite(Engine::Sprite::Whole(picture)); });
    client.Until(isDecoded);
    // From here on the test serves no picture, so what appears again below has to be decoded from
    // what the client kept.
    client.Files.clear();  // Nobody has it any more.
    // The second round shows that a picture which was released and decoded again can be released
    // once more.
    for (int time = 0; time < 2; ++time) {
        client.Step(3);
        client.application.GetLibrary().UnloadUnused();
        EXPECT_TRUE(isDecoded());
        EXPECT_NE(colour(), background);

        image.SetShown(false);
        client.Step();
        // The memory is expected to be free only after two calls, and after a frame in which the
        // picture was no longer drawn.
        for (int call = 0; call < 2; ++call) client.application.GetLibrary().UnloadUnused();
        EXPECT_FALSE(isDecoded());
        image.SetShown(true);
        client.Until(isDecoded);
    }
}

TEST_F(ContentClientTest, FilesComeFromTheCacheInTheNextRun) {
    // The number is both the run and its expected result: the first run downloads once and writes
    // the cache, the second finds the file there.
    for (const int downloads : {1, 0}) {
        ContentClient client(data);
        client.Files["http://content/a.json"] = "{}";
        std::string text;
        client.Get<TextLoader>().Load(&client.cache, "http://content/a.json", [&](const auto& value) { text = value; });
        client.Until([&] { return text == "{}"; });
        EXPECT_THAT(client.Downloads, SizeIs(downloads));
        if (downloads) client.WriteCache();
    }
}

TEST_F(ContentClientTest, AnUpdateBringsOnlyWhatHasChanged) {
    const std::string address = "http://content/";
    for (const std::string version : {"1", "2", "3"}) {
        ContentClient client(data);
        client.cache.AssetBundleCacheVersionKey = address + " | " + version;
        client.cache.CheckAssetBundleVersion();
        // The text of "a" never changes. In later runs its hash matches the If-None-Match header,
        // the answer is 304, and Downloads drops the request, so only "b" is counted.
        client.Files = {{address + "a", "always"}, {address + "b", "text " + version}};
        std::vector<std::string> texts;
        for (const char* file : {"a", "b"}) {
            client.Get<TextLoader>().Load(&client.cache, address + file,
                                          [&](const auto& text) { texts.push_back(text); });
        }
        client.Until([&] { return texts.size() == 2; });
        EXPECT_THAT(texts, ElementsAre("always", "text " + version));
        EXPECT_THAT(client.Downloads, SizeIs(version == "1" ? 2 : 1));
        client.WriteCache();
    }
}

TEST_F(ContentClientTest, FailuresDoNotStopTheQueue) {
    ContentClient client(data);
    // Three kinds of answer: HTML instead of a picture, a good picture, and an empty text that
    // stands for a network error.
    client.Files = {{Cat, "<html>"}, {Dog, Engine::Picture(4, 4).EncodePng()}, {"http://content/none.png", ""}};
    std::vector<std::string> diary;
    const auto fail = [&](const std::string& url) { diary.push_back(url); };
    auto& images = client.Get<ImageLoader>();
    images.Load(&client.cache, "http://content/none.png", {}, fail);
    images.Load(&client.cache, Cat, {}, fail);
    // The view throws from its callback. The other callbacks waiting for the same address must
    // still be served.
    images.Load(&client.cache, Dog, [](const auto&) { throw std::runtime_error("a broken view"); });
    {
        // The owner is gone before the first frame runs, so its callback must be dropped, not
        // called.
        const Engine::Object closedView;
        images.Load(&closedView, Dog, [&](const auto&) { diary.emplace_back("a closed view was called"); });
    }
    images.Load(&client.cache, Dog, [&](const auto&) { diary.emplace_back("done"); });
    client.Until([&] { return diary.size() == 3; });
    EXPECT_THAT(diary, ElementsAre("http://content/none.png", Cat, "done"));
    // Two loads fail and one callback throws, yet only one report goes to the back end.
    EXPECT_THAT(client.Reports, ElementsAre(testing::HasSubstr("[Image Loading Error]")));
}

}  // namespace
}  // namespace Verantis::Core
