#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

#include "core/Namespace.h"
#include "core/content/Resource.h"
#include "engine/base/Object.h"
#include "engine/data/Xml.h"

namespace Verantis::Core {

using SectionLoader = std::function<void(const Xml& section)>;

// Reads the document from which the client learns all content, and hands each section to whoever reads it.
class IManifestLoader {
public:
    virtual ~IManifestLoader() = default;
    virtual void AddLoader(const std::string& elementName, SectionLoader loader) = 0;
    // What a section declares for preloading begins to load inside this call. An error in a section reaches the caller;
    // what came before it stays.
    virtual void LoadManifest(const std::string& text) = 0;
    // For manifests that are resources of another manifest.
    virtual void Handle(const ResourceDefinition& definition, const ResourceData& data) = 0;
};

class ManifestLoader : public Object, public IManifestLoader {
public:
    void AddLoader(const std::string& elementName, SectionLoader loader) override;
    void LoadManifest(const std::string& text) override;
    void Handle(const ResourceDefinition& definition, const ResourceData& data) override;

private:
    void ReadSections(const std::string& text);

    std::map<std::string, SectionLoader> loaders;
    std::set<std::string> read;  // Manifests below the one that is loaded, by their place. One may list itself.
};

}  // namespace Verantis::Core
