/*
 * Declares a cache for pictures that extends AbstractCache by the step between bytes and textures.
 */
#pragma once

#include <memory>
#include <string>

#include "core/AbstractCache.h"
#include "engine/base/Event.h"
#include "engine/draw/Sprite.h"

namespace Tessaly {

class TextureCache : public AbstractCache {
public:
    using TexturePointer = std::shared_ptr<const Engine::Texture>;

    TexturePointer TryGetCachedEntity(const std::string& url) const;  // Null when there is none.
    using AbstractCache::AddToCache;
    // A function of this name hides those of the base class, which is why the using declaration
    // above is needed.
    void AddToCache(const std::string& url, const Engine::Texture& texture, const std::string& expireDate = "");
    // Listeners share one texture that they can't change, and it lives as long as one of them
    // holds it.
    Engine::Event<const std::string&, const TexturePointer&> EventFileDownloaded;  // The address, the picture.

protected:
    std::filesystem::path PathToCache() const override;
    void Receive(const std::string& url, const std::string& bytes, const std::string& expireDate) override;
};

}  // namespace Tessaly
