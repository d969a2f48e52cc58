/*
 * Turns pictures into sprites and keeps sprites in files between builds. MakeSprite measures the
 * empty margins, cuts out the rest and moves the pivot to match. SaveSprites writes a table entry
 * for each sprite through Describe, then all pixels as one compressed stream. LoadSprites goes the
 * other way: Read makes each sprite with room for its pixels, and the sizes in the table say how
 * the stream is divided. Describe and Read must therefore agree on keys and types, and the sprites
 * keep their order.
 */
#include "tools/Sprites.h"

#include <algorithm>
#include <boost/json.hpp>
#include <fstream>
#include <stdexcept>

#include "engine/data/Compress.h"
#include "tools/Files.h"

namespace Tools {

namespace json = boost::json;

namespace {

bool Visible(uint32_t pixel) { return pixel >> 24 != 0; }

// The margins that hold nothing; a picture without any visible pixel keeps its first one.
std::array<int, 4> EmptyMargins(const Picture& picture) {
    // Starts out beyond each edge, so that the first visible pixel sets all four; bottom stays -1
    // if there is none.
    int left = picture.Width, top = picture.Height, right = -1, bottom = -1;
    for (int y = 0; y < picture.Height; ++y) {
        const auto row = picture.Pixels.begin() + static_cast<ptrdiff_t>(y) * picture.Width;
        const auto end = row + picture.Width;
        const auto first = std::find_if(row, end, Visible);
        if (first == end) continue;
        // Searches backwards, no further than the first hit. The base of a reverse iterator lies
        // one past the pixel it refers to, hence the - 1 below.
        const auto last = std::find_if(std::make_reverse_iterator(end), std::make_reverse_iterator(first), Visible);
        left = std::min(left, static_cast<int>(first - row));
        right = std::max(right, static_cast<int>(last.base() - row) - 1);
        top = std::min(top, y);
        bottom = y;
    }
    // Leaves a sprite of one pixel rather than none, because MakeSprite divides by width and
    // height.
    if (bottom < 0) return {0, 0, picture.Width - 1, picture.Height - 1};
    return {left, top, picture.Width - 1 - right, picture.Height - 1 - bottom};
}

std::vector<uint32_t> Cut(const Picture& picture, int left, int top, int width, int height) {
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * height);
    for (int y = 0; y < height; ++y) {
        const auto row = picture.Pixels.begin() + static_cast<ptrdiff_t>(top + y) * picture.Width + left;
        std::copy_n(row, width, pixels.begin() + static_cast<ptrdiff_t>(y) * width);
    }
    return pixels;
}

// Throws when a key that Describe writes is missing. The pixels are only given their size here;
// LoadSprites fills them.
Sprite Read(const json::object& table) {
    Sprite sprite;
    sprite.Name = json::value_to<std::string>(table.at("name"));
    sprite.Width = json::value_to<int>(table.at("width"));
    sprite.Height = json::value_to<int>(table.at("height"));
    sprite.Pivot = json::value_to<std::array<double, 2>>(table.at("pivot"));
    sprite.Border = json::value_to<std::array<int, 4>>(table.at("border"));
    sprite.Padding = json::value_to<std::array<int, 4>>(table.at("padding"));
    sprite.Detail = json::value_to<double>(table.at("detail"));
    sprite.Shadow = json::value_to<std::string>(table.at("shadow"));
    sprite.Pixels.resize(static_cast<size_t>(sprite.Width) * sprite.Height);
    return sprite;
}

size_t ByteCount(const Sprite& sprite) { return sprite.Pixels.size() * sizeof(uint32_t); }

}  // namespace

Sprite MakeSprite(const Picture& picture, bool trim) {
    Sprite sprite{.Name = picture.Name, .Border = picture.Border, .Detail = picture.Detail, .Shadow = picture.Shadow};
    // Only a border of four zeros allows the cut; otherwise the padding stays zero and the whole
    // picture is copied.
    if (trim && picture.Border == std::array<int, 4>{}) sprite.Padding = EmptyMargins(picture);
    const auto [left, top, right, bottom] = sprite.Padding;
    sprite.Width = picture.Width - left - right;
    sprite.Height = picture.Height - top - bottom;
    sprite.Pixels = Cut(picture, left, top, sprite.Width, sprite.Height);
    // The pivot is moved into the cut rectangle, and y is turned upwards: with 20 rows cut from
    // the top, 80 left and PivotY 50, it is 1 - 30 / 80 = 0.625.
    sprite.Pivot = {(picture.PivotX - left) / sprite.Width, 1 - (picture.PivotY - top) / sprite.Height};
    return sprite;
}

json::object Describe(const Sprite& sprite) {
    return {{"name", sprite.Name},
            {"width", sprite.Width},
            {"height", sprite.Height},
            {"pivot", json::value_from(sprite.Pivot)},
            {"border", json::value_from(sprite.Border)},
            {"padding", json::value_from(sprite.Padding)},
            {"detail", sprite.Detail},
            {"shadow", sprite.Shadow}};
}

// One line of JSON, then the pixels of all sprites in their order, compressed as one stream.
void SaveSprites(const std::vector<Sprite>& sprites, const std::filesystem::path& path) {
    json::array table;
    std::string pixels;
    for (const Sprite& sprite : sprites) {
        table.push_back(Describe(sprite));
        pixels.append(reinterpret_cast<const char*>(sprite.Pixels.data()), ByteCount(sprite));
    }
    // Serialized JSON escapes line breaks inside strings, so the first one in the file ends the
    // table.
    WriteOutput(path, json::serialize(table) + "\n" + Engine::Gzip(pixels));
}

std::vector<Sprite> LoadSprites(const std::filesystem::path& path) {
    const std::string bytes = ReadSource(path);
    const size_t lineEnd = bytes.find('\n');
    std::vector<Sprite> sprites;
    size_t total = 0;
    const json::value tables = json::parse(bytes.substr(0, lineEnd));
    for (const json::value& table : tables.as_array()) {
        sprites.push_back(Read(table.as_object()));
        total += ByteCount(sprites.back());
    }
    const std::string pixels = Engine::Unzip(std::string_view(bytes).substr(lineEnd + 1), total);
    // The copies below rely on this: together they read exactly total bytes.
    if (pixels.size() != total) throw std::runtime_error(path.string() + ": damaged, delete it");
    const char* next = pixels.data();
    for (Sprite& sprite : sprites) {
        std::copy_n(next, ByteCount(sprite), reinterpret_cast<char*>(sprite.Pixels.data()));
        next += ByteCount(sprite);
    }
    return sprites;
}

// Reads no further than the table, so asking for names costs no unpacking.
std::vector<std::string> LoadSpriteNames(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::string line;
    std::getline(file, line);
    std::vector<std::string> names;
    const json::value tables = json::parse(line);
    for (const json::value& table : tables.as_array()) {
        names.push_back(json::value_to<std::string>(table.at("name")));
    }
    return names;
}

}  // namespace Tools
