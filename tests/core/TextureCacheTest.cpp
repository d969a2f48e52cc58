/*
 * Fills a TextureCache by download and by hand, then checks what remains after a restart, an
 * expiry date, damaged files and clearing. The restart is played by two clients that use one data
 * folder in turn, so the second finds only what the first left on disk. The other test listens to
 * the log instead and compares the messages word by word, since there the order of the calls
 * decides the text.
 */
#include "core/TextureCache.h"

#include <gmock/gmock.h>

#include "engine/data/Files.h"
#include "tests/core/content/Content.h"

namespace Tessaly {
namespace {

constexpr const char* Url = "http://content/cat.png";

TEST_F(ContentClientTest, PicturesAreKeptByAddressUntilTheyExpire) {
    const std::string picture = Engine::Picture(3, 2).EncodePng();
    const std::string hash = Engine::Hex(Engine::Sha256(picture));
    {
        ContentClient client(data);
        client.Files[Url] = picture;
        auto& cache = client.cache.Host().Add<TextureCache>();
        // The cache is filled only after LoadCache has named it, and the second client must give
        // the same name to find the entries again.
        cache.LoadCache("ads");
        int width = 0;
        cache.EventFileDownloaded.Connect([&](const auto&, const auto& texture) { width = texture->Width(); });
        cache.DownloadToCache(Url);
        client.Until([&] { return width == 3; });

        std::optional<Engine::LogType> told;
        Engine::Connection log = Engine::Logged().Connect([&](auto type, const auto&, const auto&) { told = type; });
        // These bytes arrive but cannot be decoded. That ends in a logged warning and not in an
        // exception, so the test waits for the log.
        client.Files["http://content/broken.png"] = "no picture";
        cache.DownloadToCache("http://content/broken.png");
        client.Until([&] { return told.has_value(); });
        log.Disconnect();
        EXPECT_EQ(told, Engine::LogType::Warning);

        // Both entries hold the same picture and differ only in their dates, so CleanUpCache can
        // tell them apart by nothing else.
        cache.AddToCache("old", picture, "2001-02-03 04:05:06");
        cache.AddToCache("new", picture, "9001-02-03 04:05:06");
    }
    ContentClient client(data);
    auto& cache = client.cache.Host().Add<TextureCache>();
    cache.LoadCache("ads");
    cache.CleanUpCache();
    EXPECT_FALSE(cache.HasCached("old"));
    EXPECT_TRUE(cache.HasCached("new"));
    // A hash narrows the question: the entry counts only if its bytes have this SHA-256, as the
    // next line shows with another one.
    EXPECT_TRUE(cache.HasCached(Url, hash));
    EXPECT_FALSE(cache.HasCached(Url, "another"));
    EXPECT_EQ(cache.TryGetCachedEntity(Url)->Height(), 2);

    for (const auto& file : Engine::ListFiles(data / "Cache")) {
        // Only files without an extension are overwritten; the rest of the folder stays as it was.
        if (file.extension().empty()) Engine::WriteFile(file, "damaged");
    }
    EXPECT_FALSE(cache.TryGetCachedEntity(Url));
    cache.AddToCache(Url, picture);
    EXPECT_TRUE(cache.HasCached(Url));
    cache.ClearCache();
    EXPECT_FALSE(cache.HasCached(Url));
}

TEST_F(ContentClientTest, CachesTellWhatTheyDo) {
    ContentClient client(data);
    auto& cache = client.cache.Host().Add<TextureCache>();
    cache.LoadCache("ads");
    cache.ShowLogs = true;
    std::vector<std::string> told;
    Engine::Logged().Connect(&client.cache, [&](auto, const std::string& text, const auto&) { told.push_back(text); });
    const Engine::Texture picture("lion", Engine::Picture(3, 2));
    cache.AddToCache("lion.jpg", picture, "2001-02-03");
    // The key is taken, so this call changes nothing. The entry keeps its date of 2001, which is
    // why CleanUpCache deletes it below.
    cache.AddToCache("lion.jpg", picture);
    EXPECT_EQ(cache.TryGetCachedEntity("lion.jpg")->Width(), 3);
    cache.CleanUpCache();
    cache.AddToCache("lion.png", picture);
    cache.ClearCache();
    // A successful AddToCache is silent. The first two messages come from the refused second one,
    // the third from TryGetCachedEntity, and the single entry that is cleared at the end is
    // lion.png.
    EXPECT_THAT(told, testing::ElementsAre("[Cache] - File is cached: lion.jpg",
                                           "[Cache] - File already cached! Not caching again!",
                                           "[Cache] - File is cached: lion.jpg", "[Cache] - Cleaning up cache",
                                           "[Cache] - Deleting file lion.jpg because file was expired!",
                                           "[Cache] - Clearing Cache | Deleting 1 entries"));

    std::filesystem::remove_all(data / "Cache");
    // A plain file now has the name of the folder, so nothing can be written below it. The cache
    // must log this and not list the picture.
    Engine::WriteFile(data / "Cache", "no folder");
    cache.AddToCache("lion.png", picture);
    EXPECT_THAT(told.back(), testing::StartsWith("Warning: Error while trying to write to cache"));
    EXPECT_FALSE(cache.HasCached("lion.png"));
}

}  // namespace
}  // namespace Tessaly
