/*
 * Builds a bundle of textures, sprites and texts from a packed archive, led by its table.json. The
 * order matters: sprites refer to textures by index, so textures come first, and shadows are
 * looked up by name once all sprites exist. Whatever standard exception occurs on the way comes
 * out as one error that names the source.
 */
#include <stdexcept>

#include "engine/data/Archive.h"
#include "engine/data/JsonRecord.h"
#include "engine/draw/Sprite.h"

namespace Engine {

namespace {

constexpr size_t LargestBundle = size_t{256} << 20;  // Unpacked, all its files together.

struct FileEntry {
    std::string Name;
    std::string File;
    void Fields(JsonFields& json) { json("name", Name)("file", File); }
};

// Texture is a position in the table's list of textures, counted from 0.
struct SpriteEntry {
    std::string Name;
    size_t Texture = 0;
    float X = 0, Y = 0, Width = 0, Height = 0;
    std::vector<float> Pivot{}, Border{}, Padding{};
    float PixelsPerUnit = 1;
    std::string Shadow;
    void Fields(JsonFields& json) {
        json("name", Name)("texture", Texture)("x", X)("y", Y)("width", Width)("height", Height);
        json("pivot", Pivot)("border", Border)("padding", Padding)("pixelsPerUnit", PixelsPerUnit);
        json("shadow", Shadow);
    }
};

struct Table {
    std::string Name;
    std::vector<FileEntry> Textures, Texts;
    std::vector<SpriteEntry> Sprites;
    void Fields(JsonFields& json) { json("name", Name)("textures", Textures)("sprites", Sprites)("texts", Texts); }
};

// Missing sides become 0 and surplus ones are dropped: {4, 2} gives {4, 2, 0, 0}.
std::array<float, 4> Sides(const std::vector<float>& sides) {
    std::array<float, 4> result{};
    std::copy_n(sides.begin(), std::min(sides.size(), result.size()), result.begin());
    return result;
}

std::shared_ptr<Sprite> MakeSprite(const SpriteEntry& entry,
                                   const std::vector<std::shared_ptr<const Texture>>& textures) {
    const auto source = entry.Texture < textures.size() ? textures[entry.Texture] : nullptr;
    const Rectangle area{entry.X, entry.Y, entry.Width, entry.Height};
    // An index past the last texture has left source null and is refused here too. An area may
    // touch the edge but not cross it: in a texture 128 wide, x 100 with width 28 passes, with
    // width 30 it throws.
    if (!source || area.x < 0 || area.y < 0 || area.width <= 0 || area.height <= 0 || entry.PixelsPerUnit <= 0 ||
        area.Right() > static_cast<float>(source->Width()) || area.Top() > static_cast<float>(source->Height())) {
        throw std::runtime_error("the sprite " + entry.Name + " lies outside of its texture");
    }
    // Anything but exactly two numbers puts the pivot in the middle.
    const Vector2 pivot = entry.Pivot.size() == 2 ? Vector2{entry.Pivot[0], entry.Pivot[1]} : Vector2{0.5F, 0.5F};
    return std::make_shared<Sprite>(
        Sprite{entry.Name, source, area, pivot, entry.PixelsPerUnit, Sides(entry.Border), Sides(entry.Padding)});
}

}  // namespace

// The try spans the whole body, and source can still be read in the handler, while archive has
// been moved away by then.
std::shared_ptr<Bundle> Bundle::Read(std::string archive, const std::string& source) try {
    const Archive files(std::move(archive), source);
    size_t left = LargestBundle;
    // All files share one allowance: after 200 MB have been read, the next file may take 56 MB.
    // The subtraction relies on Read returning no more than left, since a size_t would wrap round
    // below 0.
    const auto read = [&](const std::string& file) {
        std::string content = files.Read(file, left);
        left -= content.size();
        return content;
    };
    const auto table = ReadJson<Table>(read("table.json"));
    auto bundle = std::make_shared<Bundle>();
    bundle->Name = table.Name;
    for (const FileEntry& entry : table.Textures) {
        bundle->Textures.push_back(std::make_shared<Texture>(entry.Name, read(entry.File)));
    }
    // Stays in step with table.Sprites, so that one index finds both a sprite and its entry in the
    // second pass.
    std::vector<std::shared_ptr<Sprite>> sprites;
    for (const SpriteEntry& entry : table.Sprites) {
        sprites.push_back(MakeSprite(entry, bundle->Textures));
        bundle->Sprites.push_back(sprites.back());
        bundle->byName.emplace(sprites.back()->Name, sprites.back());
    }
    // A second pass, because a shadow may stand later in the table than the sprite that uses it.
    // An entry with the shadow "tree" gets "tree.shadow" and "tree.shadow_mirrored"; one that
    // doesn't exist stays null.
    for (size_t index = 0; index < sprites.size(); ++index) {
        const std::string& caster = table.Sprites[index].Shadow;
        if (caster.empty()) continue;
        sprites[index]->Shadow = bundle->Find(caster + ".shadow");
        sprites[index]->MirroredShadow = bundle->Find(caster + ".shadow_mirrored");
    }
    // Of two texts with the same name, the later one stays.
    for (const FileEntry& entry : table.Texts) bundle->Texts[entry.Name] = read(entry.File);
    return bundle;
} catch (const std::exception& error) {
    throw std::runtime_error("the bundle " + source + " is broken: " + error.what());
}

SpritePointer Bundle::Find(std::string_view sprite) const {
    const auto found = byName.find(sprite);
    return found == byName.end() ? nullptr : found->second;
}

}  // namespace Engine
