#include "core/content/ManifestLoader.h"

#include "engine/data/Text.h"

namespace Verantis::Core {

void ManifestLoader::AddLoader(const std::string& elementName, SectionLoader loader) {
    loaders[elementName] = std::move(loader);
}

void ManifestLoader::LoadManifest(const std::string& text) {
    const Engine::Xml manifest = Engine::Xml::Parse(text, "manifest");
    if (manifest.Name() != "manifest") manifest.Fail("a manifest begins with <manifest>");
    for (const Engine::Xml& section : manifest.Children()) {
        const auto loader = loaders.find(section.Name());
        if (loader != loaders.end()) loader->second(section);
    }
}

void ManifestLoader::Handle(const ResourceDefinition&, const ResourceData& data) {
    const auto* text = std::get_if<std::string>(&data);
    LoadManifest(text ? *text : Engine::AsciiText(data.As<FileBytes>().Content));
}

}  // namespace Verantis::Core
