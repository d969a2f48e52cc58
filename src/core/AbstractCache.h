#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/JsonRecord.h"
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

// Files by their address, in a folder of the device, for as long as each may be kept. For modules that all games of the
// house share; this game keeps its own content in the DBCache.
class AbstractCache : public Engine::Component {
public:
    bool ShowLogs = false;

    void LoadCache(const std::string& cacheName);  // Before everything else.
    bool HasCached(const std::string& url) const;
    bool HasCached(const std::string& url, const std::string& hash) const;  // With exactly this content.
    void AddToCache(const std::string& url, const std::string& bytes, const std::string& expireDate = "");
    void DownloadToCache(const std::string& url, const std::string& expireDate = "");
    void CleanUpCache();  // Deletes what has expired.
    void ClearCache();

protected:
    virtual std::filesystem::path PathToCache() const;
    virtual void Receive(const std::string& url, const std::string& bytes, const std::string& expireDate) = 0;
    std::optional<std::string> Read(const std::string& url) const;  // The bytes, when they are those that were stored.

    std::string CacheName = "Default";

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

    std::filesystem::path PathToCacheConfig() const { return PathToCache() / "cache.json"; }
    std::filesystem::path FileOf(const std::string& url) const;
    Engine::Task DownloadAndCache(std::string url, std::string expireDate);
    void SaveCache() const;
    void Tell(const std::string& text) const;

    CacheWrapper index;
};

}  // namespace Tessaly
