/*
 * Finds sprites, textures, sounds and fonts by name in one content folder and reads them when they
 * are first asked for. Textures, sounds and fonts go through Remember, which keeps failures as
 * well; sprites come from sheets that are all read together. Textures made elsewhere join by Adopt
 * or AdoptTogether. UnloadUnused then forgets textures and sounds that nobody else holds, and lets
 * the textures of sheets free themselves by groups.
 */
#include "engine/app/Library.h"

#include "engine/base/Log.h"
#include "engine/data/Files.h"
#include "engine/device/Audio.h"
#include "engine/draw/Font.h"

namespace Engine {

namespace {

// Only a view: the text has to outlive it.
std::span<const std::byte> Bytes(const std::string& text) { return std::as_bytes(std::span(text)); }

// Looks a thing up, or reads it once and remembers also that it is missing.
template <class Map, class Read>
typename Map::mapped_type Remember(Map& known, const std::string& name, Read&& read) {
    // The empty value is entered before the reading. If that throws or finds nothing, it stays,
    // and the next call returns null without touching the disk.
    const auto [entry, isNew] = known.try_emplace(name);
    if (!isNew) return entry->second;
    try {
        entry->second = read();
    } catch (const std::exception& error) {
        // The caller sees null and no exception. A file that is merely absent gives null without
        // this warning.
        LogWarning(name + ": " + error.what());
    }
    return entry->second;
}

}  // namespace

Library::Library(std::filesystem::path folder, const Audio& audio) : folder(std::move(folder)), audio(audio) {}

std::optional<std::string> Library::ReadFile(const std::string& path) const {
    const auto file = ResolveBelow(folder, path);
    return file ? Engine::ReadFile(*file) : std::nullopt;
}

std::vector<std::string> Library::Files(const std::string& subfolder) const {
    std::vector<std::string> paths;
    const auto start = ResolveBelow(folder, subfolder);
    if (!start) return paths;
    // Relative to the content folder, not to the subfolder, so that each path can go straight into
    // ReadFile.
    for (const auto& file : ListFiles(*start)) paths.push_back(file.lexically_relative(folder).generic_string());
    return paths;
}

void Library::ReadSheets() {
    // Set before the reading, so that the sheets are read once even if some of them fail.
    sheetsRead = true;
    for (const std::string& path : Files("sheets")) {
        try {
            const auto bundle = Bundle::Read(ReadFile(path).value_or(""), path);
            // Each texture is a group of its own here, so that it can be freed whatever the others
            // do.
            for (const auto& texture : bundle->Textures) sheets.push_back({texture});
            // emplace does not replace: of two sprites with one name, the first that was read
            // stays.
            for (const SpritePointer& sprite : bundle->Sprites) sprites.emplace(sprite->Name, sprite);
        } catch (const std::exception& error) {
            // Caught inside the loop: a broken sheet does not keep the following ones from being
            // read.
            LogWarning(path + ": " + error.what());
        }
    }
}

SpritePointer Library::FindSprite(std::string_view name) {
    // A name does not tell which sheet holds the sprite, so the first question reads them all.
    if (!sheetsRead) ReadSheets();
    const auto found = sprites.find(name);
    return found == sprites.end() ? nullptr : found->second;
}

std::shared_ptr<const Texture> Library::FindTexture(const std::string& name) {
    return Remember(textures, name, [&]() -> std::shared_ptr<const Texture> {
        const auto file = ReadFile("textures/" + name + ".png");
        return file ? std::make_shared<Texture>(name, *file) : nullptr;
    });
}

std::shared_ptr<const AudioClip> Library::FindSound(const std::string& name) {
    return Remember(sounds, name, [&]() -> std::shared_ptr<const AudioClip> {
        // 262144 bytes. Larger files are streamed from their place, smaller ones decoded from
        // memory.
        constexpr size_t Long = 1 << 18;
        const std::string path = "sounds/" + name + ".ogg";
        const auto place = ResolveBelow(folder, path);
        std::error_code missing;
        // For a missing file file_size does not throw here but returns the largest number, which
        // would pass as long; the look at the error afterwards sends it on to ReadFile, which
        // finds nothing.
        if (place && std::filesystem::file_size(*place, missing) > Long && !missing) {
            return audio.Stream(name, place->string());
        }
        const auto file = ReadFile(path);
        return file ? audio.Decode(name, Bytes(*file)) : nullptr;
    });
}

std::shared_ptr<const Texture> Library::Adopt(std::shared_ptr<const Texture> texture) {
    AdoptTogether({texture});
    return texture;
}

void Library::AdoptTogether(const std::vector<std::shared_ptr<const Texture>>& textures) {
    for (const auto& texture : textures) texture->LetComeLate();
    // Kept as weak pointers: the library follows these textures but does not keep them alive.
    sheets.emplace_back(textures.begin(), textures.end());
}

static void FreeUnlessDrawn(std::vector<std::weak_ptr<const Texture>>& together) {
    // Must come first: the lock() calls below rely on every texture left still being there.
    std::erase_if(together, [](const auto& texture) { return texture.expired(); });
    const bool isSeen = std::ranges::any_of(together, [](const auto& texture) { return texture.lock()->Drawn(); });
    for (const auto& held : together) {
        const auto texture = held.lock();
        // If one of three is drawn, the other two are left alone, as they may be needed next. If
        // none is, all three are asked to free themselves.
        if (texture->Drawn() || !isSeen) texture->FreeUnlessDrawn();
    }
}

void Library::UnloadUnused() {
    // A count of 1 means that only the map holds it. A remembered failure is a null pointer with
    // count 0, so it stays remembered.
    const auto isUnused = [](const auto& entry) { return entry.second.use_count() == 1; };
    std::erase_if(textures, isUnused);
    std::erase_if(sounds, isUnused);
    for (auto& together : sheets) FreeUnlessDrawn(together);
    // A group is empty once all its textures have ended elsewhere.
    std::erase_if(sheets, [](const auto& together) { return together.empty(); });
}

// Read when a letter asks for it.
static Font::Source FontIn(const std::filesystem::path& file, Font::Source fallback = nullptr) {
    // Path and fallback are captured by value, because the source is called after this function
    // has returned.
    return [file, fallback = std::move(fallback)]() -> std::shared_ptr<const Font> {
        const auto content = Engine::ReadFile(file);
        return content ? std::make_shared<const Font>(*content, fallback) : nullptr;
    };
}

// Letters that a font lacks come from one that is as round, then from one that has nearly all, and what that lacks from
// those with the many signs of East Asia and with small pictures, which take megabytes.
std::shared_ptr<const Font> Library::FindFont(const std::string& name) {
    constexpr const char* Round = "Comfortaa-Bold";
    constexpr Font::Fitting FittingRound{.Size = 0.94F, .Thicker = 1 / 32.0F};  // It is large and thin beside others.
    constexpr const char* Complete = "DejaVuSans-Bold";
    return Remember(fonts, name, [&]() -> std::shared_ptr<const Font> {
        const auto file = ReadFile("fonts/" + name + ".ttf");
        if (!file) return nullptr;
        // This ends the recursion. A font "Title" leads to Comfortaa-Bold, that to
        // DejaVuSans-Bold, and that to the two files below.
        if (name != Complete) {
            const bool isRound = name == Round;
            // FindFont runs now, in the capture, so asking for one font also reads those it falls
            // back on; only the last two files wait until they are needed.
            return std::make_shared<Font>(
                *file, [next = FindFont(isRound ? Complete : Round)] { return next; },
                isRound ? FittingRound : Font::Fitting{});
        }
        const std::filesystem::path others = folder / "fonts";
        return std::make_shared<Font>(*file, FontIn(others / "wqy-microhei.ttc", FontIn(others / "Symbola_hint.ttf")));
    });
}

}  // namespace Engine
