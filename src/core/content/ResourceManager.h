#pragma once

#include <map>
#include <set>
#include <string>

#include "core/content/Resource.h"
#include "engine/base/Object.h"
#include "engine/data/Xml.h"

namespace Verantis::Core {

// All content that the manifest declares, by name:
//
//     resources->LoadResource("lion");  // Returns at once; the repository of its type publishes a ResourceMessage.
class IResourceManager {
public:
    virtual ~IResourceManager() = default;

    // Null when no manifest has declared it. Throws when nobody handles its type.
    virtual ResourceDefinitionPointer GetResourceDefinition(const std::string& name) = 0;
    // A name that is not declared yet is loaded as soon as it is.
    virtual void LoadResource(const std::string& name) = 0;
    virtual bool IsPreloadDone() const = 0;
    virtual void ForgetPreloads() = 0;  // Before another manifest: only what that one preloads will count.

    // A later one of the same name takes the place of the earlier.
    virtual void AddResourceLoader(const std::string& name, ResourceLoader loader) = 0;
    virtual void AddResourceTypeHandler(const std::string& type, ResourceTypeHandler handler) = 0;

    virtual void Load(const Xml& section) = 0;  // The manifest's "resources".
};

class ResourceManager : public Object, public IResourceManager {
public:
    ResourceDefinitionPointer GetResourceDefinition(const std::string& name) override;
    void LoadResource(const std::string& name) override;
    bool IsPreloadDone() const override;
    void ForgetPreloads() override { preloads.clear(); }
    void AddResourceLoader(const std::string& name, ResourceLoader loader) override;
    void AddResourceTypeHandler(const std::string& type, ResourceTypeHandler handler) override;
    void Load(const Xml& section) override;

private:
    void RegisterResource(const ResourceDefinitionPointer& definition);

    std::map<std::string, ResourceDefinitionPointer> resources;
    std::map<std::string, ResourceLoader> loaders;
    std::map<std::string, ResourceTypeHandler> typeHandlers;
    std::set<std::string> unknownRequestedResources;
    std::set<std::string> preloads;
};

}  // namespace Verantis::Core
