/*
 * Joins the definitions, the animations and entries for built sheets and sounds into one XML
 * document. BuildManifest collects the sections as text, parses the whole again and hands it,
 * together with the single definition files, to CheckDefinitions before it is written. It relies
 * on sheets as BuildSheets returns them, with the names of their pictures filled in.
 */
#include "tools/Manifest.h"

#include "tools/Animations.h"
#include "tools/Build.h"
#include "tools/Definitions.h"
#include "tools/Files.h"
#include "tools/Sheets.h"
#include "tools/Sounds.h"

namespace Tools {

namespace fs = std::filesystem;
using Engine::Xml;

namespace {

struct Resource {
    std::string Name, Loader, Type, Url;
    bool Bundle = false, Preload = false;
};

void Add(const Resource& resource, Engine::Xml& section) {
    Engine::Xml node = section.AddChild("resource");
    node.SetAttribute("name", resource.Name);
    node.SetAttribute("loader", resource.Loader);
    node.SetAttribute("type", resource.Type);
    node.SetAttribute("url", resource.Url);
    if (resource.Bundle) node.SetAttribute("assetbundle", "true");
    if (resource.Preload) node.SetAttribute("preload", "true");
}

void AddResources(const Sheet& sheet, Engine::Xml& section) {
    // A packed sheet is one entry, however many pictures it holds; otherwise each picture is an
    // entry of its own.
    if (sheet.Packed) return Add({sheet.Name, "cdn", "textureAtlas", "bundles/" + sheet.Name, true}, section);
    for (const Drawing& drawing : sheet.Drawings) {
        for (const std::string& name : drawing.Pictures)
            Add({name, "resources", "texture", "textures/" + name}, section);
    }
}

}  // namespace

void BuildManifest(const std::vector<Sheet>& sheets, const std::vector<Sound>& sounds,
                   const std::vector<Xml>& moreDefinitions, Build& build) {
    Engine::Xml sets = Engine::Xml::Create("animationSets"), resources = Engine::Xml::Create("resources");
    for (const Sheet& sheet : sheets) {
        // Packed sheets that are built in, and sheets with a folder on the content server, get no
        // entry. What remains are bundles of the content server and loose pictures below
        // builtin/textures.
        const bool openedByClient = (sheet.Packed && sheet.Builtin) || !sheet.Folder.empty();
        if (sheet.Drawings.empty() || openedByClient) continue;
        if (sheet.Packed) AddAnimationSets(sheet, build.Source / "art/rigs", sets);
        AddResources(sheet, resources);
    }
    // A sound that is asked for before it is loaded stays silent, so all but music are loaded at the start.
    for (const Sound& sound : sounds) {
        Add({sound.Name, "resources", "sound", "sounds/" + sound.Name, false, !sound.Music}, resources);
    }

    // Sets come before the resources: a sheet that is loaded at once finds the frames that wait for its sprites.
    std::vector<Engine::Xml> definitions;
    std::string sections;
    for (const fs::path& path : FilesBelow(build.Source / "definitions", ".xml")) {
        // Kept as single documents too, because CheckDefinitions takes them beside the joined
        // manifest.
        definitions.push_back(ReadXml(path));
        sections += definitions.back().ContentMarkup();
    }
    for (const Xml& section : moreDefinitions) sections += section.Markup();
    const std::string text = "<manifest>" + sections + sets.Markup() + resources.Markup() + "</manifest>";
    const Engine::Xml manifest = Engine::Xml::Parse(text, "manifest.xml");
    build.Fail(CheckDefinitions(definitions, sheets, manifest));
    WriteOutput(build.Output("cdn/manifest.xml"), manifest.DocumentText());
}

}  // namespace Tools
