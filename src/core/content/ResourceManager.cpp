/*
 * Keeps the resources that the manifest declares and starts their loading. Load reads each element
 * into a definition and registers it, which starts it at once if it is a preload or was already
 * asked for. LoadResource finds the type handler and the loader by the names in the definition, so
 * both must be added before a resource that uses them is loaded. The loader then moves the state
 * on, and IsPreloadDone reads it.
 */
#include "core/content/ResourceManager.h"

#include <algorithm>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

static const Offer<IResourceManager, ResourceManager> offerResourceManager;

namespace {

bool ReadFlag(const Xml& node, const char* attribute, bool otherwise) {
    // A missing attribute takes the default. Case and outer spaces do not matter, but any other
    // word, even an empty one, is an error.
    if (!node.Has(attribute)) return otherwise;
    const std::string text = node.Attribute(attribute);
    if (EqualIgnoringCase(Trim(text), "true")) return true;
    if (EqualIgnoringCase(Trim(text), "false")) return false;
    node.Fail(std::string(attribute) + " is neither true nor false");
}

ResourceDefinitionPointer ReadResource(const Xml& node) {
    auto definition = std::make_shared<ResourceDefinition>();
    // Without a name of its own, a resource is known by its url.
    definition->name = node.Attribute("name", node.Attribute("url"));
    definition->loader = node.Attribute("loader");
    definition->type = node.Attribute("type");
    // This overrides the type in the manifest, whatever it says.
    if (definition->name.find("scatter") != std::string::npos) definition->type = "multispriteSpritesheet";
    definition->location = node.Attribute("url");
    definition->preload = ReadFlag(node, "preload", false);
    definition->isAssetBundle = ReadFlag(node, "assetbundle", false);
    definition->lowMem = ReadFlag(node, "lowmem", true);
    return definition;
}

template <class T>
const T& FindNamed(const std::map<std::string, T>& all, const std::string& name, const std::string& kind) {
    const auto found = all.find(name);
    if (found == all.end()) throw std::out_of_range("there is no " + kind + " \"" + name + "\"");
    return found->second;
}

}  // namespace

void ResourceManager::AddResourceLoader(const std::string& name, ResourceLoader loader) {
    loaders[name] = std::move(loader);
}

void ResourceManager::AddResourceTypeHandler(const std::string& type, ResourceTypeHandler handler) {
    typeHandlers[type] = std::move(handler);
}

void ResourceManager::Load(const Xml& section) {
    for (const Xml& node : section.Children("resource")) RegisterResource(ReadResource(node));
}

void ResourceManager::RegisterResource(const ResourceDefinitionPointer& definition) {
    // Comes first, because LoadResource looks the definition up by name. A later declaration
    // replaces an earlier one and starts as Unloaded, so it can be loaded again.
    resources[definition->name] = definition;
    if (definition->preload) preloads.insert(definition->name);
    // erase returns 1 if somebody asked for the name before it was declared, and forgets the
    // request at the same time.
    const bool wanted = unknownRequestedResources.erase(definition->name) > 0;
    if (wanted || definition->preload) LoadResource(definition->name);
}

ResourceDefinitionPointer ResourceManager::GetResourceDefinition(const std::string& name) {
    const auto found = resources.find(name);
    if (found == resources.end()) return nullptr;
    try {
        // Looked up on each request, not at registration, so a handler may be added after the
        // manifest was read. An undeclared name gives null, while a type without a handler throws.
        found->second->typeHandler = FindNamed(typeHandlers, found->second->type, "type handler");
    } catch (const std::out_of_range&) {
        Logger::Log("[Resource]ResourceDef: " + name, LogLevel::Warning);
        throw;
    }
    return found->second;
}

void ResourceManager::LoadResource(const std::string& name) {
    const ResourceDefinitionPointer definition = GetResourceDefinition(name);
    if (!definition) {
        // Remembered until RegisterResource brings the name; a set, so repeated requests count
        // once.
        unknownRequestedResources.insert(name);
    } else if (definition->state == ResourceState::Unloaded) {
        // A resource that is Loading or Loaded is left alone, so asking twice does no harm.
        FindNamed(loaders, definition->loader, "resource loader")(definition);
    }
}

bool ResourceManager::IsPreloadDone() const {
    return std::ranges::all_of(preloads, [this](const std::string& name) {
        // Names are never taken out of preloads, so the flag is checked again: a later declaration
        // may have dropped it. Each name was put into resources first, so at finds it. Without
        // preloads the answer is true.
        const ResourceDefinition& definition = *resources.at(name);
        return !definition.preload || definition.state == ResourceState::Loaded;
    });
}

}  // namespace Verantis::Core
