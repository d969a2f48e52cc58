/*
 * Turns the drawings of each folder below art into sheets, in two cached stages. First each
 * drawing is rendered to a file of sprites named by a fingerprint of what went into it, so a file
 * that exists counts as up to date. Then the names of the pictures are read back from these files,
 * aliases are added, sheets are split and names are checked, before each sheet is written as a
 * bundle or as single textures. Both stages run in parallel; what lies between them runs on one
 * thread, as it changes the sheets that the parallel work only reads.
 */
#include "tools/Sheets.h"

#include <map>
#include <set>
#include <stdexcept>

#include "engine/base/Contains.h"
#include "engine/data/Files.h"
#include "tools/Build.h"
#include "tools/Bundle.h"
#include "tools/Files.h"
#include "tools/Shadow.h"
#include "tools/Sprites.h"

namespace Tools {

namespace fs = std::filesystem;

namespace {

std::string TexturePath(const Sheet& sheet, const std::string& picture) {
    return (sheet.Folder.empty() ? "builtin/textures/" : "cdn/" + sheet.Folder + "/") + picture + sheet.Ending;
}

// The client asks the content server for bundles of its platform by this ending.
std::string BundlePath(const Sheet& sheet) {
    return sheet.Builtin ? "builtin/sheets/" + sheet.Name + ".zip" : "cdn/bundles/" + sheet.Name + "_and.data";
}

std::vector<Sheet> ReadSheets(const fs::path& art) {
    std::vector<Sheet> sheets;
    if (!fs::exists(art / "sheets.xml")) return sheets;
    for (const Engine::Xml& node : ReadXml(art / "sheets.xml").Children("sheet")) {
        // Unless the attribute says otherwise, a sheet is packed when it has no folder, and not
        // packed when it has one.
        sheets.push_back({.Name = node.Attribute("name"),
                          .Scale = static_cast<float>(node.Number("scale", 1)),
                          .PixelsPerUnit = static_cast<float>(node.Number("pixelsPerUnit", 1)),
                          .Builtin = node.Flag("builtin"),
                          .Packed = node.Flag("packed", node.Attribute("folder").empty()),
                          .Folder = node.Attribute("folder"),
                          .Ending = node.Attribute("ending", ".png"),
                          .Split = node.Flag("split"),
                          .Cards = node.Flag("cards"),
                          .LargestTexture = static_cast<int>(node.Number("largest", 2048))});
    }
    return sheets;
}

// What the rendering of a drawing depends on beside the drawing: the tool, rigs and shared definitions.
std::string CommonKey(const Build& build) {
    // Goes into the key of every drawing, so a change to one rig or shared file renders all of
    // them again.
    std::string key = build.Version;
    for (const char* folder : {"rigs", "shared"}) {
        for (const fs::path& file : Engine::ListFiles(build.Source / "art" / folder))
            key += Fingerprint(ReadSource(file));
    }
    return key;
}

// Only this attribute is wanted, and parsing hundreds of drawings would take longer than all else of an idle build.
std::string RigName(const std::string& drawing) {
    constexpr std::string_view Attribute = "data-rig=\"";
    const size_t start = drawing.find(Attribute);
    if (start == std::string::npos) return "";
    const size_t name = start + Attribute.size();
    return drawing.substr(name, drawing.find('"', name) - name);
}

void FindDrawings(Sheet& sheet, const std::string& commonKey, Build& build) {
    const std::string settings =
        commonKey + std::to_string(sheet.Scale) + (sheet.Packed ? " packed " : " ") + (sheet.Cards ? "cards " : "");
    for (const fs::path& file : FilesBelow(build.Source / "art" / sheet.Name, ".svg")) {
        // The name of the sheet is not part of the key: the same drawing in two sheets with equal
        // settings has one rendering. Its pictures stay empty at first, because their names are
        // known only after rendering.
        std::string key = settings;
        const std::string text = ReadSource(file);
        key += file.stem().string();
        key += text;
        sheet.Drawings.push_back({file, build.Output("cache/" + Fingerprint(key) + ".sprites"), {}, RigName(text)});
    }
}

void ReadAliases(Sheet& sheet, const fs::path& path) {
    if (!fs::exists(path)) return;
    std::set<std::string> names;
    for (const Drawing& drawing : sheet.Drawings) names.insert(drawing.Pictures.begin(), drawing.Pictures.end());
    for (const Engine::Xml& node : ReadXml(path).Children("alias")) {
        const Alias alias{node.Attribute("name"), node.Attribute("of")};
        if (!names.contains(alias.Of)) node.Fail("there is no picture \"" + alias.Of + "\"");
        // The insertion both checks and takes the name, so a second alias of the same name fails
        // as well.
        if (!names.insert(alias.Name).second) node.Fail("\"" + alias.Name + "\" is taken");
        sheet.Aliases.push_back(alias);
    }
}

// --- Cards show an animal without loading all that it can do: "lion_card" is the still picture of "lion".

constexpr std::string_view CardEnding = "_card";
bool IsCard(std::string_view picture) { return picture.ends_with(CardEnding); }

Sprite CardOf(const Picture& still) {
    Picture card = DrawRim(still);
    card.Name += CardEnding;
    // Cards are made as the pictures of a packed sheet are, whatever the sheet itself says.
    return MakeSprite(card, true);
}

// Keeps the pictures for cards, or the others.
Sheet Choose(Sheet sheet, bool cards) {
    if (cards) sheet.LargestTexture = 1024;  // Few of them are shown at a time: the other textures stay packed.
    for (Drawing& drawing : sheet.Drawings) {
        // A drawing stays in the sheet even when none of its pictures do.
        std::erase_if(drawing.Pictures, [cards](const std::string& picture) { return IsCard(picture) != cards; });
    }
    return sheet;
}

void Render(const Sheet& sheet, const Drawing& drawing) {
    std::vector<Sprite> sprites;
    for (const Picture& picture : RenderArtwork(drawing.File, sheet.Scale)) {
        sprites.push_back(MakeSprite(picture, sheet.Packed));
    }
    if (sheet.Cards) {
        for (const Picture& still : RenderStills(drawing.File, sheet.Scale)) sprites.push_back(CardOf(still));
    }
    SaveSprites(sprites, drawing.Rendered);
}

void RenderMissing(std::vector<Sheet>& sheets, Build& build) {
    // These pointers lead into the sheets, whose vectors mustn't change until the work is done.
    std::vector<std::pair<const Sheet*, const Drawing*>> missing;
    for (const Sheet& sheet : sheets) {
        for (const Drawing& drawing : sheet.Drawings) {
            if (!fs::exists(drawing.Rendered)) missing.emplace_back(&sheet, &drawing);
        }
    }
    build.RenderedDrawings = missing.size();
    build.Fail(RunInParallel(missing.size(), [&](size_t index) {
        const auto& [sheet, drawing] = missing[index];
        build.MakeOnce(drawing->Rendered.filename(), drawing->Rendered, [&] { Render(*sheet, *drawing); });
    }));
}

std::string NameTwice(const std::string& name, const Drawing& drawing, const Drawing& other) {
    return drawing.File.string() + ": the picture " + name + " is in " + other.File.string() + " too";
}

// The client finds pictures of the content server by name alone, whatever their sheet.
void CheckNames(const std::vector<Sheet>& sheets, Build& build) {
    // Pictures of the content server share one scope, while each built-in sheet has its own:
    // "star" in a built-in sheet "ui" is kept as "ui/star" and doesn't clash with a "star"
    // elsewhere. Split sheets count under their new names.
    std::map<std::string, const Drawing*> owners;
    for (const Sheet& sheet : sheets) {
        const std::string scope = sheet.Builtin ? sheet.Name + "/" : "";
        for (const Drawing& drawing : sheet.Drawings) {
            for (const std::string& name : drawing.Pictures) {
                const auto [owner, added] = owners.emplace(scope + name, &drawing);
                if (!added) build.Errors.push_back(NameTwice(name, drawing, *owner->second));
            }
        }
    }
}

// Gives each drawing a sheet of its own.
void Split(const Sheet& all, std::vector<Sheet>& sheets) {
    // The cards of all drawings go into one sheet under the old name, and the next line takes them
    // out of what is split.
    if (all.Cards) sheets.push_back(Choose(all, true));
    const Sheet sheet = Choose(all, false);
    for (const Drawing& drawing : sheet.Drawings) {
        Sheet part = sheet;
        part.Name = drawing.File.stem().string();
        part.Drawings = {drawing};
        // An alias goes along with the drawing that holds its picture.
        std::erase_if(part.Aliases, [&](const Alias& alias) { return !Engine::Contains(drawing.Pictures, alias.Of); });
        sheets.push_back(std::move(part));
    }
}

void WriteSheet(const Sheet& sheet, Build& build) {
    // The sheet is still in the list that BuildSheets returns, and BuildManifest skips it for the
    // same reason.
    if (sheet.Drawings.empty()) return;
    std::vector<fs::path> outputs;
    std::string key = build.Version + sheet.Name + " " + std::to_string(sheet.PixelsPerUnit) + " " +
                      std::to_string(sheet.LargestTexture);
    for (const Drawing& drawing : sheet.Drawings) {
        // This file name is a fingerprint, so it stands for the drawing and its settings, and the
        // sprites needn't be read to see a change.
        key += drawing.Rendered.filename();
        if (sheet.Packed) continue;
        for (const std::string& name : drawing.Pictures) outputs.push_back(build.Output(TexturePath(sheet, name)));
    }
    // An alias can change while every drawing stays the same, so it belongs to the key too.
    for (const Alias& alias : sheet.Aliases) key += " " + alias.Name + "=" + alias.Of;
    if (sheet.Packed) outputs.push_back(build.Output(BundlePath(sheet)));

    build.MakeIfChanged(outputs, sheet.Name, key, [&] {
        // For single textures the outputs hold one path for each picture, in the order of the
        // drawings and their pictures; a packed sheet has one path, its bundle.
        if (!sheet.Packed) return WriteTextures(sheet, outputs);
        build.MakeOnce(key, outputs.front(), [&] { WriteBundle(sheet, outputs.front()); });
    });
}

}  // namespace

std::vector<Sheet> BuildSheets(Build& build) {
    std::vector<Sheet> folders = ReadSheets(build.Source / "art");
    const std::string commonKey = CommonKey(build);
    for (Sheet& sheet : folders) FindDrawings(sheet, commonKey, build);
    RenderMissing(folders, build);
    // The names below can only be loaded from renderings that exist.
    if (!build.Errors.empty()) return {};

    std::vector<Sheet> sheets;
    for (Sheet& sheet : folders) {
        // This has to come first: aliases are checked against these names, and Split deals out
        // both.
        for (Drawing& drawing : sheet.Drawings) drawing.Pictures = LoadSpriteNames(drawing.Rendered);
        ReadAliases(sheet, build.Source / "art" / sheet.Name / "aliases.xml");
        if (sheet.Split)
            Split(sheet, sheets);
        else
            sheets.push_back(std::move(sheet));
    }
    CheckNames(sheets, build);
    build.Fail(RunInParallel(sheets.size(), [&](size_t index) { WriteSheet(sheets[index], build); }));
    return sheets;
}

}  // namespace Tools
