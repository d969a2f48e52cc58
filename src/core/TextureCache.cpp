/*
 * Turns pictures into stored bytes and back, on top of the reading and writing of AbstractCache.
 * Received bytes are decoded, stored and then announced to listeners, while TryGetCachedEntity
 * decodes what was stored earlier.
 */
#include "core/TextureCache.h"

#include "engine/app/Application.h"
#include "engine/base/Log.h"

namespace Tessaly {

namespace {

TextureCache::TexturePointer ObjectFromBytes(const std::string& url, const std::string& bytes) {
    return std::make_shared<Engine::Texture>(url, Engine::Picture::Decode(bytes));
}

}  // namespace

std::filesystem::path TextureCache::PathToCache() const {
    return Engine::Application::Current().DataFolder / "Cache" / "Textures" / CacheName;
}

TextureCache::TexturePointer TextureCache::TryGetCachedEntity(const std::string& url) const {
    const auto bytes = Read(url);
    return bytes ? ObjectFromBytes(url, *bytes) : nullptr;
}

void TextureCache::AddToCache(const std::string& url, const Engine::Texture& texture, const std::string& expireDate) {
    constexpr int Quality = 75;
    const Engine::Picture& picture = texture.Pixels();
    // The end of the address chooses the format, and case matters: "a.jpg" is stored as JPEG,
    // "a.JPG" and "a.jpeg" as PNG.
    AddToCache(url, url.ends_with("jpg") ? picture.EncodeJpeg(Quality) : picture.EncodePng(), expireDate);
}

void TextureCache::Receive(const std::string& url, const std::string& bytes, const std::string& expireDate) {
    TexturePointer texture;
    try {
        // Decoded before anything is stored, so bytes that are no picture are neither kept nor
        // announced.
        texture = ObjectFromBytes(url, bytes);
    } catch (const std::runtime_error& problem) {
        return Engine::LogWarning("[Cache] - " + url + ": " + problem.what());
    }
    // The bytes are stored as they came, without the loss of encoding them again.
    AddToCache(url, bytes, expireDate);
    EventFileDownloaded(url, texture);
}

}  // namespace Tessaly
