#include "core/TextureCache.h"

#include <algorithm>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/DateTime.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/device/Http.h"

namespace Tessaly {

namespace fs = std::filesystem;

namespace {

constexpr const char* IndexName = "cache.json";

bool HasExpired(const CacheEntity& entity) {
    const auto date = Engine::DateTime::Parse(entity.ExpireDate);
    return date && *date <= Engine::DateTime::Local();
}

void Delete(const fs::path& file) {
    std::error_code ignored;
    fs::remove(file, ignored);
}

}  // namespace

void TextureCache::LoadCache(const std::string& cacheName) {
    folder = Engine::Application::Current().DataFolder / "Cache" / "Textures" / cacheName;
    index = {};
    const auto text = Engine::ReadFile(folder / IndexName);
    if (!text) return;
    try {
        index = Engine::ReadJson<CacheWrapper>(*text);
    } catch (const Engine::JsonError& error) {
        Engine::LogWarning(std::string("[Cache] - the index is broken: ") + error.what());
    }
}

void TextureCache::SaveCache() const { Engine::WriteFile(folder / IndexName, Engine::WriteJson(index)); }

fs::path TextureCache::FileOf(const std::string& url) const { return folder / Engine::UpperHex(Engine::Md5(url)); }

std::optional<std::string> TextureCache::Read(const std::string& url) const {
    const auto entry = std::ranges::find(index.CachedFiles, url, &UrlEntityPair::Key);
    if (entry == index.CachedFiles.end()) return std::nullopt;
    auto picture = Engine::ReadFile(FileOf(url));
    if (picture && Engine::Hex(Engine::Sha256(*picture)) != entry->Obj.Hash) return std::nullopt;
    return picture;
}

bool TextureCache::HasCached(const std::string& url) const { return Read(url).has_value(); }

bool TextureCache::HasCached(const std::string& url, const std::string& hash) const {
    const auto picture = Read(url);
    return picture && Engine::Hex(Engine::Sha256(*picture)) == hash;
}

TextureCache::TexturePointer TextureCache::GetCached(const std::string& url) const {
    const auto picture = Read(url);
    return picture ? std::make_shared<Engine::Texture>(url, Engine::Picture::Decode(*picture)) : nullptr;
}

void TextureCache::AddToCache(const std::string& url, const std::string& picture, const std::string& expireDate) {
    if (HasCached(url)) return;
    Engine::WriteFile(FileOf(url), picture);
    std::erase_if(index.CachedFiles, [&](const UrlEntityPair& entry) { return entry.Key == url; });
    const std::string hash = Engine::Hex(Engine::Sha256(picture));
    index.CachedFiles.push_back({{expireDate, hash, FileOf(url).string(), url}, url});
    SaveCache();
}

void TextureCache::DownloadToCache(const std::string& url, const std::string& expireDate) {
    Start(DownloadAndCache(url, expireDate));
}

Engine::Task TextureCache::DownloadAndCache(std::string url, std::string expireDate) {
    const auto request = Engine::Application::Current().GetHttp().Send({.Url = url});
    co_await Engine::Answered(request);
    if (request->Failed()) {
        Engine::LogWarning("[Cache] - " + url + ": " + request->Error());
        co_return;
    }
    TexturePointer texture;
    try {
        texture = std::make_shared<Engine::Texture>(url, Engine::Picture::Decode(request->Bytes()));
        AddToCache(url, request->Bytes(), expireDate);
    } catch (const std::exception& problem) {
        Engine::LogWarning("[Cache] - " + url + ": " + problem.what());
    }
    if (texture) EventFileDownloaded(url, texture);  // Also one that the device has no room for.
}

void TextureCache::CleanUpCache() {
    std::erase_if(index.CachedFiles, [this](const UrlEntityPair& entry) {
        if (!HasExpired(entry.Obj)) return false;
        Delete(FileOf(entry.Key));
        return true;
    });
    SaveCache();
}

void TextureCache::ClearCache() {
    for (const UrlEntityPair& entry : index.CachedFiles) Delete(FileOf(entry.Key));
    Delete(folder / IndexName);
    index = {};
}

}  // namespace Tessaly
