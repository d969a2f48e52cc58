/*
 * Stores downloaded files on disk under names derived from their URLs and keeps a JSON index of
 * URL, content hash and expiry date. LoadCache has to come first, since the paths of the files are
 * built from CacheName. A file counts as cached only if the index knows it and its content still
 * has the stored hash. Expiry matters only in CleanUpCache; until that runs, an expired file is
 * still served.
 */
#include "core/AbstractCache.h"

#include <algorithm>
#include <system_error>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/DateTime.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/device/Http.h"

namespace Tessaly {

namespace fs = std::filesystem;

namespace {

// A date that can't be parsed counts as not expired, so its entry survives the clean-up. The
// comparison uses local time, so the dates have to be local too.
bool HasExpired(const CacheEntity& entity) {
    const auto date = Engine::DateTime::Parse(entity.ExpireDate);
    return date && *date <= Engine::DateTime::Local();
}

void Delete(const fs::path& file) {
    // With an error code the call reports a file that can't be removed without throwing, so the
    // clean-up goes on to the next.
    std::error_code ignored;
    fs::remove(file, ignored);
}

}  // namespace

void AbstractCache::Tell(const std::string& text) const {
    if (ShowLogs) Engine::Log("[Cache] - " + text);
}

// --- The index

fs::path AbstractCache::PathToCache() const { return Engine::Application::Current().DataFolder / "Cache" / CacheName; }

void AbstractCache::LoadCache(const std::string& cacheName) {
    CacheName = cacheName;
    // Emptied first, so that a missing or broken index gives an empty cache and not the entries of
    // the one loaded before.
    index = {};
    const auto text = Engine::ReadFile(PathToCacheConfig());
    if (!text) return;
    try {
        index = Engine::ReadJson<CacheWrapper>(*text);
    } catch (const Engine::JsonError& error) {
        Engine::LogWarning(std::string("[Cache] - the index is broken: ") + error.what());
    }
}

void AbstractCache::SaveCache() const { Engine::WriteFile(PathToCacheConfig(), Engine::WriteJson(index)); }

// --- Files

fs::path AbstractCache::FileOf(const std::string& url) const {
    // A URL may hold characters that file names can't; its MD5 is always 32 hex digits.
    return PathToCache() / Engine::UpperHex(Engine::Md5(url));
}

std::optional<std::string> AbstractCache::Read(const std::string& url) const {
    const auto entry = std::ranges::find(index.CachedFiles, url, &UrlEntityPair::Key);
    if (entry == index.CachedFiles.end()) return std::nullopt;
    auto bytes = Engine::ReadFile(FileOf(url));
    // A file that was cut short or changed counts as not cached, which lets AddToCache replace it.
    if (!bytes || Engine::Hex(Engine::Sha256(*bytes)) != entry->Obj.Hash) return std::nullopt;
    Tell("File is cached: " + url);
    return bytes;
}

bool AbstractCache::HasCached(const std::string& url) const { return Read(url).has_value(); }

bool AbstractCache::HasCached(const std::string& url, const std::string& hash) const {
    const auto bytes = Read(url);
    // Compared as text, so the given hash must be spelled the way Engine::Hex writes it.
    return bytes && Engine::Hex(Engine::Sha256(*bytes)) == hash;
}

void AbstractCache::AddToCache(const std::string& url, const std::string& bytes, const std::string& expireDate) {
    // An intact copy wins: neither its content nor its expiry date is renewed.
    if (HasCached(url)) {
        if (ShowLogs) Engine::LogWarning("[Cache] - File already cached! Not caching again!");
        return;
    }
    // An entry can still be here when its file is gone or damaged; removing it keeps one entry for
    // each URL.
    std::erase_if(index.CachedFiles, [&](const UrlEntityPair& entry) { return entry.Key == url; });
    index.CachedFiles.push_back({{expireDate, Engine::Hex(Engine::Sha256(bytes)), FileOf(url).string(), url}, url});
    try {
        Engine::WriteFile(FileOf(url), bytes);
        SaveCache();
    } catch (const std::system_error& problem) {
        Engine::LogWarning(
            "Warning: Error while trying to write to cache in application.persistenPath. Make sure \"Write Access\" in "
            "Project Settings is set to \"External\". " +
            std::string(problem.what()));
    }
}

void AbstractCache::DownloadToCache(const std::string& url, const std::string& expireDate) {
    Start(DownloadAndCache(url, expireDate));
}

// Takes its strings by value, because the caller's may be gone when the answer arrives.
Engine::Task AbstractCache::DownloadAndCache(std::string url, std::string expireDate) {
    const auto request = Engine::Application::Current().GetHttp().Send({.Url = url});
    co_await Engine::Answered(request);
    if (request->Failed()) {
        Engine::LogWarning("[Cache] - " + url + ": " + request->Error());
    } else {
        Receive(url, request->Bytes(), expireDate);
    }
}

void AbstractCache::CleanUpCache() {
    Tell("Cleaning up cache");
    std::erase_if(index.CachedFiles, [this](const UrlEntityPair& entry) {
        if (!HasExpired(entry.Obj)) return false;
        Tell("Deleting file " + entry.Key + " because file was expired!");
        Delete(FileOf(entry.Key));
        return true;
    });
    SaveCache();
}

void AbstractCache::ClearCache() {
    Tell("Clearing Cache | Deleting " + std::to_string(index.CachedFiles.size()) + " entries");
    // Needs the index to find the files, so it is emptied last.
    for (const UrlEntityPair& entry : index.CachedFiles) Delete(FileOf(entry.Key));
    Delete(PathToCacheConfig());
    index = {};
}

}  // namespace Tessaly
