/*
 * Reads the binary description of a sprite sheet, cuts a texture into sprites by it, and joins
 * single textures on an atlas. Load checks the sizes and the source rectangles, so that Cut can
 * divide and scale without checks of its own. In the atlas Add only collects; Pack does the work,
 * and until it has run there are no regions to ask for. The id of a texture is its index in the
 * list, which ties together sizes, places and regions.
 */
#include "core/content/SpriteSheet.h"

#include <cstdint>

#include "engine/base/Contains.h"

namespace Verantis::Core {

namespace {

// Three numbers of four bytes: width, height and count of the frames.
constexpr size_t HeaderSize = 12;
// Eight numbers of four bytes for each frame. They do not lie side by side: the four source values
// of all frames come before the trimmed ones of all.
constexpr size_t EntrySize = 32;
constexpr float UsualPixelsPerUnit = 100;

constexpr int LargestAtlas = 2048;
constexpr int AtlasGap = 2;

[[noreturn]] void Fail() { throw TXAParseException("Metadata missing or currupt!"); }

// Eats its way from the front of bytes that it does not own. Number does not look at how many are
// left, so whoever calls it must have compared the size before; Text checks for itself.
class Reader {
public:
    explicit Reader(std::string_view data) : rest(data) {}
    int Number() {
        uint32_t number = 0;
        // Lowest byte first: 00 02 00 00 gives 2 << 8 = 512. The cast to uint8_t keeps bytes above
        // 127 from turning negative and filling the upper bits.
        for (size_t byte = 0; byte < 4; ++byte) number |= uint32_t{static_cast<uint8_t>(rest[byte])} << (8 * byte);
        rest.remove_prefix(4);
        return static_cast<int>(number);
    }
    std::string Text() {
        const size_t end = rest.find('\0');
        // The zero that ends a name is taken away with it, but is no part of the text.
        if (end == std::string_view::npos) Fail();
        std::string text(rest.substr(0, end));
        rest.remove_prefix(end + 1);
        return text;
    }

private:
    std::string_view rest;
};

bool LiesWithin(int begin, int length, int whole) {
    // The sum is taken in 64 bits, since two large numbers from the file could overflow an int and
    // then seem to fit.
    return begin >= 0 && length >= 0 && int64_t{begin} + length <= whole;
}

// The share of the trimmed frame at which the middle of the whole one lies.
float Middle(int length, int trimmedBefore, int trimmedAfter) {
    const float whole =
        static_cast<float>(length) + static_cast<float>(trimmedBefore) + static_cast<float>(trimmedAfter);
    // With 50 pixels left, 10 trimmed before and 40 after, the whole was 100: (50 - 10) / 50 =
    // 0.8. A strongly trimmed frame may give less than 0 or more than 1. An empty one gets 0.5
    // instead of a division by zero.
    return length == 0 ? 0.5F : (whole / 2 - static_cast<float>(trimmedBefore)) / static_cast<float>(length);
}

}  // namespace

SpriteSheet SpriteSheet::Load(std::string_view metaData) {
    if (metaData.size() < HeaderSize) Fail();
    Reader reader(metaData);
    SpriteSheet sheet;
    sheet.Width = reader.Number();
    sheet.Height = reader.Number();
    const int count = reader.Number();
    if (sheet.Width <= 0 || sheet.Height <= 0 || count < 0) Fail();
    // Before the resize, so that a false count cannot claim memory for frames the file does not
    // hold. Two frames need 12 + 2 * 32 = 76 bytes; the names come on top and are checked while
    // they are read.
    if (HeaderSize + EntrySize * static_cast<size_t>(count) > metaData.size()) Fail();

    sheet.Entries.resize(count);
    for (Entry& entry : sheet.Entries) {
        for (int* side : {&entry.sourceLeft, &entry.sourceTop, &entry.sourceWidth, &entry.sourceHeight}) {
            *side = reader.Number();
        }
        if (!LiesWithin(entry.sourceLeft, entry.sourceWidth, sheet.Width)) Fail();
        if (!LiesWithin(entry.sourceTop, entry.sourceHeight, sheet.Height)) Fail();
    }
    // A loop of its own because of the order in the file; joined with the one above it would take
    // source values for trimmed ones.
    for (Entry& entry : sheet.Entries) {
        for (int* side : {&entry.trimmedLeft, &entry.trimmedTop, &entry.trimmedRight, &entry.trimmedBottom}) {
            *side = reader.Number();
        }
    }
    for (Entry& entry : sheet.Entries) entry.name = reader.Text();
    return sheet;
}

std::vector<SpritePointer> SpriteSheet::Cut(const TexturePointer& texture) const {
    // For a sheet 1024 wide and a texture of 512 this is 0.5: a frame 100 wide covers 50 pixels,
    // at 50 pixels per unit, and so stays 1 unit wide.
    const float across = static_cast<float>(texture->Width()) / static_cast<float>(Width);
    const float down = static_cast<float>(texture->Height()) / static_cast<float>(Height);
    std::vector<SpritePointer> sprites;
    for (const Entry& entry : Entries) {
        Sprite sprite;
        sprite.Name = entry.name;
        sprite.Source = texture;
        sprite.Area = {across * static_cast<float>(entry.sourceLeft), down * static_cast<float>(entry.sourceTop),
                       across * static_cast<float>(entry.sourceWidth), down * static_cast<float>(entry.sourceHeight)};
        // The vertical share counts from the lower edge, hence the bottom before the top, though
        // the area above counts from the upper one.
        sprite.Pivot = {Middle(entry.sourceWidth, entry.trimmedLeft, entry.trimmedRight),
                        Middle(entry.sourceHeight, entry.trimmedBottom, entry.trimmedTop)};
        sprite.PixelsPerUnit = UsualPixelsPerUnit * across;
        sprites.push_back(std::make_shared<const Sprite>(std::move(sprite)));
    }
    return sprites;
}

void TextureAtlas::Add(const TexturePointer& texture) {
    // A texture added twice keeps its one place and its id.
    if (!Contains(textures, texture)) textures.push_back(texture);
}

void TextureAtlas::Pack() {
    std::vector<Size> sizes;
    sizes.reserve(textures.size());
    for (const TexturePointer& texture : textures) sizes.push_back({texture->Width(), texture->Height()});
    const Packing packing = Engine::Pack(sizes, LargestAtlas, AtlasGap);
    // Thrown before any member changes, so the earlier atlas stays usable.
    if (packing.Textures.size() != 1) throw std::invalid_argument("the textures do not fit on one");

    const Size whole = packing.Textures.front();
    const auto joined = std::make_shared<Texture>("atlas", Picture(whole.Width, whole.Height));
    // The entries need no clearing: textures never leave the list, so the loop writes the same id
    // for each again.
    regions.clear();
    regions.reserve(textures.size());
    for (size_t id = 0; id < textures.size(); ++id) {
        const Place place = packing.Places[id];
        joined->Paint(place.X, place.Y, textures[id]->Pixels());
        entries[textures[id]] = static_cast<int>(id);
        const auto width = static_cast<float>(whole.Width), height = static_cast<float>(whole.Height);
        // A texture 256 wide at 512 on an atlas of 1024 gets 0.5 and 0.25.
        regions.push_back({static_cast<float>(place.X) / width, static_cast<float>(place.Y) / height,
                           static_cast<float>(sizes[id].Width) / width, static_cast<float>(sizes[id].Height) / height});
    }
    atlas = joined;
}

}  // namespace Verantis::Core
