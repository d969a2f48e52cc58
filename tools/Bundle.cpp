/*
 * Puts the rendered pictures of a sheet on textures and into an archive, or writes them as single
 * image files. For a bundle, LoadAll collects the sprites, MakeAtlas packs and paints those that
 * differ, and MakeTable records where each one went. Sprites, places and the paths of
 * WriteTextures belong together by index alone, so the order that LoadAll gives must not change on
 * the way.
 */
#include "tools/Bundle.h"

#include <algorithm>
#include <boost/json.hpp>
#include <cstring>
#include <map>
#include <stdexcept>

#include "engine/base/Contains.h"
#include "engine/draw/Packing.h"
#include "engine/draw/Sprite.h"
#include "tools/Archive.h"
#include "tools/Files.h"
#include "tools/Sheets.h"
#include "tools/Sprites.h"

namespace Tools {

namespace fs = std::filesystem;
namespace json = boost::json;
using Engine::Packing, Engine::Place, Engine::Size;

namespace {

constexpr int SpriteGap = 4;  // Zoomed out, the client draws with textures of half and quarter size.

struct Texture {
    int Width, Height;
    std::vector<uint32_t> Pixels;

    explicit Texture(Size size)
        : Width(size.Width), Height(size.Height), Pixels(static_cast<size_t>(size.Width) * size.Height) {}
};

// Gives the transparent pixels around visible ones their colour: blending between them would show dark rims.
void BleedColors(Texture& texture) {
    std::vector<char> colored(texture.Pixels.size());
    std::vector<size_t> rim;
    for (size_t index = 0; index < colored.size(); ++index) {
        // The highest byte is alpha. Even a faintly visible pixel counts as coloured and keeps its
        // value.
        colored[index] = texture.Pixels[index] >> 24 != 0;
        if (colored[index]) rim.push_back(index);
    }
    // Each round widens the coloured area by one pixel. With a gap of 4 there are two rounds, so
    // two neighbouring sprites each fill their own half of the gap.
    for (int step = 0; step < SpriteGap / 2; ++step) {
        std::vector<size_t> next;
        const auto spread = [&](size_t from, size_t to) {
            // For the first pixels, index - 1 and index - Width wrap around to huge numbers, which
            // this test turns away together with those past the end.
            if (to >= colored.size() || colored[to]) return;
            colored[to] = true;
            // Alpha stays zero: the pixel remains invisible and only lends its colour to blending.
            texture.Pixels[to] = texture.Pixels[from] & 0x00FFFFFF;
            next.push_back(to);
        };
        for (const size_t index : rim) {
            for (const size_t neighbour : {index - 1, index + 1, index - texture.Width, index + texture.Width}) {
                spread(index, neighbour);
            }
        }
        rim = std::move(next);
    }
}

// Textures and sprites alike.
template <class Pixels>
Engine::Picture ToPicture(const Pixels& source) {
    Engine::Picture picture(source.Width, source.Height);
    std::memcpy(picture.Pixels.data(), source.Pixels.data(), picture.Pixels.size());
    return picture;
}

// Replaces whole rows without blending, so the place must lie inside the texture. In a texture 256
// wide, row 1 of a sprite at X 10, Y 20 starts at pixel 21 * 256 + 10 = 5386.
void Paint(const Sprite& sprite, Place place, Texture& texture) {
    for (int y = 0; y < sprite.Height; ++y) {
        std::copy_n(sprite.Pixels.begin() + static_cast<ptrdiff_t>(y) * sprite.Width, sprite.Width,
                    texture.Pixels.begin() + static_cast<ptrdiff_t>(place.Y + y) * texture.Width + place.X);
    }
}

std::vector<Sprite> LoadAll(const Sheet& sheet) {
    std::vector<Sprite> sprites;
    for (const Drawing& drawing : sheet.Drawings) {
        for (Sprite& sprite : LoadSprites(drawing.Rendered)) {
            // Rendered files may hold pictures that the sheet doesn't list for this drawing; they
            // are left out.
            if (!Engine::Contains(drawing.Pictures, sprite.Name)) continue;
            // The gap must fit beside the picture: with a largest texture of 1024, a side of 1020
            // passes and 1021 throws.
            if (sprite.Width > sheet.LargestTexture - SpriteGap || sprite.Height > sheet.LargestTexture - SpriteGap) {
                throw std::runtime_error(drawing.File.string() + ": larger than a texture");
            }
            sprites.push_back(std::move(sprite));
        }
    }
    return sprites;
}

struct Atlas {
    std::vector<Texture> Textures;
    std::vector<Place> Places;  // In the order of the sprites.
};

// Pictures that look the same share one place: an animation may hold a frame for a while.
Atlas MakeAtlas(const std::vector<Sprite>& sprites, int largestTexture) {
    // From a look to its index in `painted`. `sources` has one such index for each sprite: looks
    // A, B, A give two painted pictures and the sources 0, 1, 0.
    std::map<std::string, size_t> known;
    std::vector<size_t> sources;
    std::vector<const Sprite*> painted;
    std::vector<Size> sizes;
    for (const Sprite& sprite : sprites) {
        const std::string_view pixels(reinterpret_cast<const char*>(sprite.Pixels.data()), sprite.Pixels.size() * 4);
        // The width is part of the look, because 2 x 8 and 4 x 4 pixels of one colour have the
        // same bytes.
        const std::string look = std::to_string(sprite.Width) + " " + Fingerprint(pixels);
        const auto [source, added] = known.emplace(look, painted.size());
        sources.push_back(source->second);
        if (!added) continue;
        painted.push_back(&sprite);
        sizes.push_back({sprite.Width, sprite.Height});
    }

    Atlas atlas;
    const Packing packing = Pack(sizes, largestTexture, SpriteGap);
    for (const Size size : packing.Textures) atlas.Textures.emplace_back(size);
    for (size_t index = 0; index < painted.size(); ++index) {
        const Place place = packing.Places[index];
        Paint(*painted[index], place, atlas.Textures[place.Texture]);
    }
    for (const size_t source : sources) atlas.Places.push_back(packing.Places[source]);
    // Only after all painting, when it is settled which pixels stay transparent.
    for (Texture& texture : atlas.Textures) BleedColors(texture);
    return atlas;
}

json::array MakeTable(const Sheet& sheet, const std::vector<Sprite>& sprites, const std::vector<Place>& places) {
    json::array table;
    for (size_t index = 0; index < sprites.size(); ++index) {
        json::object entry = Describe(sprites[index]);
        entry["texture"] = places[index].Texture;
        entry["x"] = places[index].X;
        entry["y"] = places[index].Y;
        // A sprite drawn in more detail covers the same area with more pixels: 2 per unit at a
        // detail of 1.5 make 3.
        entry["pixelsPerUnit"] = sheet.PixelsPerUnit * sprites[index].Detail;
        table.push_back(entry);
        for (const Alias& alias : sheet.Aliases) {
            if (alias.Of != sprites[index].Name) continue;
            // The table already holds its own copy of the entry, so only the name changes and the
            // alias shares place and texture with its original.
            entry["name"] = alias.Name;
            table.push_back(entry);
        }
    }
    return table;
}

}  // namespace

void WriteBundle(const Sheet& sheet, const fs::path& path, const std::map<std::string, std::string>& texts) {
    const std::vector<Sprite> sprites = LoadAll(sheet);
    const Atlas atlas = MakeAtlas(sprites, sheet.LargestTexture);
    json::array names;
    // The first entry is kept free for table.json, which can only be written once the names of all
    // textures are known.
    std::vector<ArchiveEntry> entries(1);
    for (const Texture& texture : atlas.Textures) {
        // The first texture bears the sheet's name alone, the next ones are numbered from 2:
        // "animals", "animals_2".
        const std::string name = sheet.Name + (names.empty() ? "" : "_" + std::to_string(names.size() + 1));
        names.push_back({{"name", name}, {"file", name + ".png"}});
        entries.push_back({name + ".png", ToPicture(texture).EncodePng()});
    }
    json::array files;
    for (const auto& [name, text] : texts) {
        files.push_back({{"name", name}, {"file", name + ".txt"}});
        entries.push_back({name + ".txt", text});
    }
    const json::object content{{"name", sheet.Name},
                               {"textures", names},
                               {"sprites", MakeTable(sheet, sprites, atlas.Places)},
                               {"texts", files}};
    entries.front() = {"table.json", json::serialize(content)};
    WriteArchive(path, entries);
}

void WriteTexture(const Sprite& sprite, const fs::path& path) {
    constexpr int Quality = 90;
    const Engine::Picture picture = ToPicture(sprite);
    WriteOutput(path, path.extension() == ".jpg" ? picture.EncodeJpeg(Quality) : picture.EncodePng());
}

// Needs at least as many paths as LoadAll returns sprites.
void WriteTextures(const Sheet& sheet, const std::vector<fs::path>& paths) {
    const std::vector<Sprite> sprites = LoadAll(sheet);
    for (size_t index = 0; index < sprites.size(); ++index) WriteTexture(sprites[index], paths[index]);
}

}  // namespace Tools
