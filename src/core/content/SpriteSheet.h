#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "core/content/Resource.h"
#include "engine/base/Math.h"
#include "engine/draw/Packing.h"

namespace Verantis::Core {

class TXAParseException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Where the frames of an animation lie on one texture, as a ".txa" file beside it tells:
//
//     const auto frames = SpriteSheet::Load(file).Cut(texture);
class SpriteSheet {
public:
    // In pixels from the upper left. What was trimmed is the transparent rim that the frame had before.
    struct Entry {
        std::string name;
        int sourceLeft = 0, sourceTop = 0, sourceWidth = 0, sourceHeight = 0;
        int trimmedLeft = 0, trimmedTop = 0, trimmedRight = 0, trimmedBottom = 0;
    };

    static SpriteSheet Load(std::string_view metaData);  // Throws TXAParseException.
    // The texture may be larger or smaller than the sheet was laid out for: the sprites keep their size in the world.
    std::vector<SpritePointer> Cut(const TexturePointer& texture) const;

    std::vector<Entry> Entries;
    int Width = 0;
    int Height = 0;
};

// Joins textures on one, so that drawing them takes no changes in between.
class TextureAtlas {
public:
    void Add(const TexturePointer& texture);  // Counts from the next Pack on, which may move all others.
    void Pack();                              // Throws std::invalid_argument when they do not fit on one texture.

    const TexturePointer& AtlasTexture() const { return atlas; }
    bool Has(const TexturePointer& texture) const { return entries.contains(texture); }
    // These throw std::out_of_range for a texture that was not packed.
    int Find(const TexturePointer& texture) const { return entries.at(texture); }
    Rectangle GetRegion(int id) const { return regions.at(id); }  // Shares of the atlas, from its upper left.
    Size GetSize(int id) const { return {textures.at(id)->Width(), textures.at(id)->Height()}; }
    float GetRatio(int id) const {
        return static_cast<float>(GetSize(id).Height) / static_cast<float>(GetSize(id).Width);
    }

private:
    TexturePointer atlas;
    std::vector<TexturePointer> textures;
    std::vector<Rectangle> regions;
    std::map<TexturePointer, int> entries;
};

}  // namespace Verantis::Core
