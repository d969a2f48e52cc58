#include "tools/Manifest.h"

#include <algorithm>
#include <pugixml.hpp>
#include <set>
#include <sstream>

#include "tools/Animations.h"
#include "tools/Build.h"
#include "tools/Definitions.h"
#include "tools/Files.h"
#include "tools/Sheets.h"
#include "tools/Sounds.h"
#include "tools/Xml.h"

namespace Tools {

namespace fs = std::filesystem;

namespace {

struct Resource {
    std::string Name, Loader, Type, Url;
    bool Bundle = false, Preload = false;
};

void Append(const Resource& resource, pugi::xml_node& section) {
    pugi::xml_node node = section.append_child("resource");
    node.append_attribute("name") = resource.Name.c_str();
    node.append_attribute("loader") = resource.Loader.c_str();
    node.append_attribute("type") = resource.Type.c_str();
    node.append_attribute("url") = resource.Url.c_str();
    if (resource.Bundle) node.append_attribute("assetbundle") = true;
    if (resource.Preload) node.append_attribute("preload") = true;
}

void AppendResources(const Sheet& sheet, pugi::xml_node& section) {
    if (sheet.Packed) return Append({sheet.Name, "cdn", "textureAtlas", "bundles/" + sheet.Name, true}, section);
    for (const Drawing& drawing : sheet.Drawings) {
        for (const std::string& name : drawing.Pictures) {
            Append({name, "resources", "texture", "textures/" + name}, section);
        }
    }
}

}  // namespace

void BuildManifest(const std::vector<Sheet>& sheets, const std::vector<Sound>& sounds, Build& build) {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("manifest");
    std::vector<XmlFile> definitions;
    for (const fs::path& path : FilesBelow(build.Source / "definitions", ".xml")) {
        definitions.emplace_back(path);
        for (const pugi::xml_node& section : definitions.back().Root()) root.append_copy(section);
    }

    // Sets come before the resources: a sheet that is loaded at once finds the frames that wait for its sprites.
    pugi::xml_node sets = root.append_child("animationSets");
    pugi::xml_node resources = root.append_child("resources");
    for (const Sheet& sheet : sheets) {
        if (sheet.Drawings.empty() || (sheet.Packed && sheet.Builtin)) continue;  // The client opens those itself.
        if (sheet.Packed) AppendAnimationSets(sheet, build.Source / "art/rigs", sets);
        AppendResources(sheet, resources);
    }
    // A sound that is asked for before it is loaded stays silent, so all but music are loaded at the start.
    for (const Sound& sound : sounds) {
        Append({sound.Name, "resources", "sound", "sounds/" + sound.Name, false, !sound.Music}, resources);
    }

    build.Fail(CheckDefinitions(definitions, sheets, root));
    std::ostringstream text;
    document.save(text, " ");
    WriteFile(build.Output("cdn/manifest.xml"), text.str());
}

}  // namespace Tools
