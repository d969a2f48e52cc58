#include "tools/Sheets.h"

#include <boost/json.hpp>
#include <cstring>
#include <map>
#include <memory>
#include <set>
#include <stdexcept>

#include "engine/data/Files.h"
#include "engine/draw/Sprite.h"
#include "tools/Archive.h"
#include "tools/Build.h"
#include "tools/Files.h"
#include "tools/Packing.h"
#include "tools/Sprites.h"

namespace Tools {

namespace fs = std::filesystem;
namespace json = boost::json;

namespace {

constexpr int largestTexture = 2048;
constexpr int spriteGap = 4;  // Zoomed out, the client draws with textures of half and quarter size.

struct Texture {
    int Width = 0, Height = 0;
    std::vector<uint32_t> Pixels;
};

// Gives the transparent pixels around visible ones their colour: blending between them would show dark rims.
void BleedColors(Texture& texture) {
    std::vector<char> colored(texture.Pixels.size());
    std::vector<size_t> rim;
    for (size_t index = 0; index < colored.size(); ++index) {
        colored[index] = texture.Pixels[index] >> 24 != 0;
        if (colored[index]) rim.push_back(index);
    }
    for (int step = 0; step < spriteGap / 2; ++step) {
        std::vector<size_t> next;
        const auto spread = [&](size_t from, size_t to) {
            if (to >= colored.size() || colored[to]) return;
            colored[to] = true;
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

std::string EncodePng(const Texture& texture) {
    Engine::Picture picture(texture.Width, texture.Height);
    std::memcpy(picture.Pixels.data(), texture.Pixels.data(), picture.Pixels.size());
    return picture.EncodePng();
}

std::string TexturePath(const std::string& picture) { return "builtin/textures/" + picture + ".png"; }

// The client asks the content server for bundles of its platform by this ending.
std::string BundlePath(const Sheet& sheet) {
    return sheet.Builtin ? "builtin/sheets/" + sheet.Name + ".zip" : "cdn/bundles/" + sheet.Name + "_and.data";
}

std::vector<Sheet> ReadSheets(const fs::path& art) {
    std::vector<Sheet> sheets;
    if (!fs::exists(art / "sheets.xml")) return sheets;
    for (const Engine::Xml& node : ReadXml(art / "sheets.xml").Children("sheet")) {
        sheets.push_back({.Name = node.Attribute("name"),
                          .Scale = static_cast<float>(node.Number("scale", 1)),
                          .PixelsPerUnit = static_cast<float>(node.Number("pixelsPerUnit", 1)),
                          .Builtin = node.Flag("builtin"),
                          .Packed = node.Flag("packed", true)});
    }
    return sheets;
}

// What the rendering of a drawing depends on beside the drawing: the tool, rigs and shared definitions.
std::string CommonKey(const Build& build) {
    std::string key = build.Version;
    for (const char* folder : {"rigs", "shared"}) {
        for (const fs::path& file : Engine::ListFiles(build.Source / "art" / folder))
            key += Fingerprint(ReadSource(file));
    }
    return key;
}

// Only this attribute is wanted, and parsing hundreds of drawings would take longer than all else of an idle build.
std::string RigName(const std::string& drawing) {
    constexpr std::string_view attribute = "data-rig=\"";
    const size_t start = drawing.find(attribute);
    if (start == std::string::npos) return "";
    const size_t name = start + attribute.size();
    return drawing.substr(name, drawing.find('"', name) - name);
}

void FindDrawings(Sheet& sheet, const std::string& commonKey, Build& build) {
    const std::string settings = std::to_string(sheet.Scale) + (sheet.Packed ? " packed " : " ");
    for (const fs::path& file : FilesBelow(build.Source / "art" / sheet.Name, ".svg")) {
        const std::string text = ReadSource(file);
        const std::string key = Fingerprint(commonKey + settings + file.stem().string() + text);
        sheet.Drawings.push_back({file, build.Output("cache/" + key + ".sprites"), {}, RigName(text)});
    }
}

void ReadAliases(Sheet& sheet, const fs::path& path) {
    if (!fs::exists(path)) return;
    std::set<std::string> names;
    for (const Drawing& drawing : sheet.Drawings) names.insert(drawing.Pictures.begin(), drawing.Pictures.end());
    for (const Engine::Xml& node : ReadXml(path).Children("alias")) {
        const Alias alias{node.Attribute("name"), node.Attribute("of")};
        if (!names.contains(alias.Of)) node.Fail("there is no picture \"" + alias.Of + "\"");
        if (!names.insert(alias.Name).second) node.Fail("\"" + alias.Name + "\" is taken");
        sheet.Aliases.push_back(alias);
    }
}

void RenderMissing(std::vector<Sheet>& sheets, Build& build) {
    std::vector<std::pair<const Sheet*, const Drawing*>> missing;
    for (const Sheet& sheet : sheets) {
        for (const Drawing& drawing : sheet.Drawings) {
            if (!fs::exists(drawing.Rendered)) missing.emplace_back(&sheet, &drawing);
        }
    }
    build.RenderedDrawings = missing.size();
    build.Fail(RunInParallel(missing.size(), [&](size_t index) {
        const auto& [sheet, drawing] = missing[index];
        std::vector<Sprite> sprites;
        for (const Picture& picture : RenderArtwork(drawing->File, sheet->Scale)) {
            sprites.push_back(MakeSprite(picture, sheet->Packed));
        }
        SaveSprites(sprites, drawing->Rendered);
    }));
}

// The client finds pictures of the content server by name alone, whatever their sheet.
void CheckNames(const std::vector<Sheet>& sheets, Build& build) {
    std::map<std::string, const Drawing*> owners;
    for (const Sheet& sheet : sheets) {
        const std::string scope = sheet.Builtin ? sheet.Name + "/" : "";
        for (const Drawing& drawing : sheet.Drawings) {
            for (const std::string& name : drawing.Pictures) {
                const auto [owner, added] = owners.emplace(scope + name, &drawing);
                if (added) continue;
                const std::string other = owner->second->File.string();
                build.Errors.push_back(drawing.File.string() + ": the picture " + name + " is in " + other + " too");
            }
        }
    }
}

std::vector<Sprite> LoadAll(const Sheet& sheet) {
    std::vector<Sprite> sprites;
    for (const Drawing& drawing : sheet.Drawings) {
        for (Sprite& sprite : LoadSprites(drawing.Rendered)) {
            if (sprite.Width > largestTexture - spriteGap || sprite.Height > largestTexture - spriteGap) {
                throw std::runtime_error(drawing.File.string() + ": larger than a texture");
            }
            sprites.push_back(std::move(sprite));
        }
    }
    return sprites;
}

void Paint(const Sprite& sprite, Place place, Texture& texture) {
    for (int y = 0; y < sprite.Height; ++y) {
        std::copy_n(sprite.Pixels.begin() + static_cast<ptrdiff_t>(y) * sprite.Width, sprite.Width,
                    texture.Pixels.begin() + static_cast<ptrdiff_t>(place.Y + y) * texture.Width + place.X);
    }
}

void WriteBundle(const Sheet& sheet, const fs::path& path) {
    const std::vector<Sprite> sprites = LoadAll(sheet);
    std::vector<Size> sizes;
    for (const Sprite& sprite : sprites) sizes.push_back({sprite.Width, sprite.Height});
    const Packing packing = Pack(sizes, largestTexture, spriteGap);

    std::vector<Texture> textures;
    for (const Size size : packing.Textures) {
        textures.push_back(
            {size.Width, size.Height, std::vector<uint32_t>(static_cast<size_t>(size.Width) * size.Height)});
    }
    json::array table;
    for (size_t index = 0; index < sprites.size(); ++index) {
        const Place place = packing.Places[index];
        Paint(sprites[index], place, textures[place.Texture]);
        json::object entry = Describe(sprites[index]);
        entry["texture"] = place.Texture;
        entry["x"] = place.X;
        entry["y"] = place.Y;
        entry["pixelsPerUnit"] = sheet.PixelsPerUnit;
        table.push_back(entry);
        for (const Alias& alias : sheet.Aliases) {
            if (alias.Of != sprites[index].Name) continue;
            entry["name"] = alias.Name;
            table.push_back(entry);
        }
    }

    json::array names;
    std::vector<ArchiveEntry> entries(1);
    for (Texture& texture : textures) {
        BleedColors(texture);
        const std::string name = sheet.Name + (names.empty() ? "" : "_" + std::to_string(names.size() + 1));
        names.push_back({{"name", name}, {"file", name + ".png"}});
        entries.push_back({name + ".png", EncodePng(texture)});
    }
    const json::object content{{"name", sheet.Name}, {"textures", names}, {"sprites", table}, {"texts", json::array()}};
    entries.front() = {"table.json", json::serialize(content)};
    WriteArchive(path, entries);
}

void WriteTextures(const Sheet& sheet, const std::vector<fs::path>& paths) {
    std::vector<Sprite> sprites = LoadAll(sheet);
    for (size_t index = 0; index < sprites.size(); ++index) {
        Sprite& sprite = sprites[index];
        WriteOutput(paths[index], EncodePng({sprite.Width, sprite.Height, std::move(sprite.Pixels)}));
    }
}

void WriteSheet(const Sheet& sheet, Build& build) {
    if (sheet.Drawings.empty()) return;
    std::vector<fs::path> outputs;
    std::string key = build.Version + std::to_string(sheet.PixelsPerUnit);
    for (const Drawing& drawing : sheet.Drawings) {
        key += drawing.Rendered.filename();
        if (sheet.Packed) continue;
        for (const std::string& name : drawing.Pictures) outputs.push_back(build.Output(TexturePath(name)));
    }
    for (const Alias& alias : sheet.Aliases) key += " " + alias.Name + "=" + alias.Of;
    if (sheet.Packed) outputs.push_back(build.Output(BundlePath(sheet)));

    const fs::path keyFile = build.Output("cache/" + sheet.Name + ".key");
    const bool complete =
        std::all_of(outputs.begin(), outputs.end(), [](const fs::path& path) { return fs::exists(path); });
    if (complete && Engine::ReadFile(keyFile) == key) return;
    if (sheet.Packed)
        WriteBundle(sheet, outputs.front());
    else
        WriteTextures(sheet, outputs);
    WriteOutput(keyFile, key);
}

}  // namespace

std::vector<Sheet> BuildSheets(Build& build) {
    std::vector<Sheet> sheets = ReadSheets(build.Source / "art");
    const std::string commonKey = CommonKey(build);
    for (Sheet& sheet : sheets) FindDrawings(sheet, commonKey, build);
    RenderMissing(sheets, build);
    if (!build.Errors.empty()) return {};

    for (Sheet& sheet : sheets) {
        for (Drawing& drawing : sheet.Drawings) drawing.Pictures = LoadSpriteNames(drawing.Rendered);
        ReadAliases(sheet, build.Source / "art" / sheet.Name / "aliases.xml");
    }
    CheckNames(sheets, build);
    build.Fail(RunInParallel(sheets.size(), [&](size_t index) { WriteSheet(sheets[index], build); }));
    return sheets;
}

}  // namespace Tools
