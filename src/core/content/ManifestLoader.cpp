/*
 * Parses a manifest and passes each section to the loader registered for its element name;
 * sections without a loader are skipped. A section may declare further manifests, which come back
 * through Handle.
 */
#include "core/content/ManifestLoader.h"

#include "core/ServiceManager.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

static const Offer<IManifestLoader, ManifestLoader> offerManifestLoader;

void ManifestLoader::AddLoader(const std::string& elementName, SectionLoader loader) {
    loaders[elementName] = std::move(loader);
}

void ManifestLoader::LoadManifest(const std::string& text) {
    // A new main manifest may bring the same nested ones again, so they must be read anew.
    read.clear();
    ReadSections(text);
}

void ManifestLoader::ReadSections(const std::string& text) {
    const Xml manifest = Xml::Parse(text, "manifest", "manifest");
    for (const Xml& section : manifest.Children()) {
        const auto loader = loaders.find(section.Name());
        if (loader != loaders.end()) loader->second(section);
    }
}

void ManifestLoader::Handle(const ResourceDefinition& definition, const ResourceData& data) {
    const std::string place = definition.loader + " " + definition.location;
    // Noted before reading, because a manifest that lists itself would otherwise recurse without
    // end.
    if (!read.insert(place).second) return;
    try {
        const auto* text = std::get_if<std::string>(&data);
        ReadSections(text ? *text : AsciiText(data.As<FileBytes>().Content));
    } catch (...) {
        read.erase(place);  // It was broken, and comes once more.
        throw;
    }
}

}  // namespace Verantis::Core
