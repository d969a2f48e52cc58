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
        cache.LoadCache("ads");
        int width = 0;
        cache.EventFileDownloaded.Connect([&](const auto&, const auto& texture) { width = texture->Width(); });
        cache.DownloadToCache(Url);
        client.Until([&] { return width == 3; });

        std::optional<Engine::LogType> told;
        Engine::Connection log = Engine::Logged().Connect([&](auto type, const auto&, const auto&) { told = type; });
        client.Files["http://content/broken.png"] = "no picture";
        cache.DownloadToCache("http://content/broken.png");
        client.Until([&] { return told.has_value(); });
        log.Disconnect();
        EXPECT_EQ(told, Engine::LogType::Warning);

        cache.AddToCache("old", picture, "2001-02-03 04:05:06");
        cache.AddToCache("new", picture, "9001-02-03 04:05:06");
    }
    ContentClient client(data);
    auto& cache = client.cache.Host().Add<TextureCache>();
    cache.LoadCache("ads");
    cache.CleanUpCache();
    EXPECT_FALSE(cache.HasCached("old"));
    EXPECT_TRUE(cache.HasCached("new"));
    EXPECT_TRUE(cache.HasCached(Url, hash));
    EXPECT_FALSE(cache.HasCached(Url, "another"));
    EXPECT_EQ(cache.GetCached(Url)->Height(), 2);

    for (const auto& file : Engine::ListFiles(data / "Cache")) {
        if (file.extension().empty()) Engine::WriteFile(file, "damaged");
    }
    EXPECT_FALSE(cache.GetCached(Url));
    cache.AddToCache(Url, picture);
    EXPECT_TRUE(cache.HasCached(Url));
    cache.ClearCache();
    EXPECT_FALSE(cache.HasCached(Url));
}

}  // namespace
}  // namespace Tessaly
