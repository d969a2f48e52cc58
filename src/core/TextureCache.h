#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/data/JsonRecord.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

namespace Tessaly {

struct CacheEntity {
    std::string ExpireDate;  // Local time; empty: never.
    std::string Hash;        // SHA-256 of the file's bytes.
    std::string PathToFile;
    std::string Url;
    void Fields(Engine::JsonFields& json) {
        json("ExpireDate", ExpireDate)("Hash", Hash)("PathToFile", PathToFile)("Url", Url);
    }
};

// Pictures by their address, in a folder of the device, for as long as each may be kept. For modules that all games of
// the house share; this game keeps its own content in the DBCache.
class TextureCache : public Engine::Component {
public:
    using TexturePointer = std::shared_ptr<const Engine::Texture>;

    void LoadCache(const std::string& cacheName);  // Before everything else.
    bool HasCached(const std::string& url) const;
    bool HasCached(const std::string& url, const std::string& hash) const;  // With exactly this content.
    TexturePointer GetCached(const std::string& url) const;                 // Null when there is none.

    void AddToCache(const std::string& url, const std::string& picture, const std::string& expireDate = "");
    void DownloadToCache(const std::string& url, const std::string& expireDate = "");
    Engine::Event<const std::string&, const TexturePointer&> EventFileDownloaded;  // The address, the picture.

    void CleanUpCache();  // Deletes what has expired.
    void ClearCache();

private:
    struct UrlEntityPair {
        CacheEntity Obj;
        std::string Key;  // The address.
        void Fields(Engine::JsonFields& json) { json("Obj", Obj)("Key", Key); }
    };
    struct CacheWrapper {
        std::vector<UrlEntityPair> CachedFiles;
        void Fields(Engine::JsonFields& json) { json("CachedFiles", CachedFiles); }
    };

    std::filesystem::path FileOf(const std::string& url) const;
    // The picture's bytes, when they are those that were stored.
    std::optional<std::string> Read(const std::string& url) const;
    Engine::Task DownloadAndCache(std::string url, std::string expireDate);
    void SaveCache() const;

    std::filesystem::path folder;
    CacheWrapper index;
};

}  // namespace Tessaly
