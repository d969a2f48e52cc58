#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "core/Namespace.h"
#include "engine/base/TypeName.h"
#include "engine/draw/Sprite.h"
#include "engine/layout/Template.h"

namespace Engine {
class AudioClip;
}

namespace Verantis::Core {

using TexturePointer = std::shared_ptr<const Texture>;
using AudioClipPointer = std::shared_ptr<const AudioClip>;
using AssetBundlePointer = std::shared_ptr<const Bundle>;

// A downloaded file that only the handler of its type can read.
struct FileBytes {
    std::string Content;
};

// What a loader hands to the handler of a resource's type. Nothing at all stands for a missing built-in resource.
struct ResourceData : std::variant<std::monostate, std::string, FileBytes, TexturePointer, SpritePointer,
                                   AudioClipPointer, AssetBundlePointer, Template, std::vector<ResourceData>> {
    using variant::variant;

    // Throws std::runtime_error when it is something else.
    template <class T>
    const T& As() const {
        if (const T* data = std::get_if<T>(this)) return *data;
        throw std::runtime_error("the resource is no " + TypeName<T>());
    }
};

struct ResourceDefinition;
using ResourceDefinitionPointer = std::shared_ptr<ResourceDefinition>;

// Turns data into content and stores it. Throws when it cannot.
using ResourceTypeHandler = std::function<void(const ResourceDefinition&, const ResourceData&)>;
// Fetches the data, now or later, hands it to the handler and keeps the state up to date.
using ResourceLoader = std::function<void(const ResourceDefinitionPointer&)>;

enum class ResourceState { Unloaded, Loading, Loaded };

// One resource that the manifest declares.
struct ResourceDefinition {
    std::string name;      // Under which the game asks for it.
    std::string loader;    // Who fetches it: "resources", "allresources" or "cdn".
    std::string location;  // Where: a path of the built-in content, or below the content server's address.
    std::string type;      // Who turns the data into content.
    bool preload = false;  // The login waits for it.
    ResourceTypeHandler typeHandler = {};
    bool isAssetBundle = false;
    ResourceState state = ResourceState::Unloaded;
    int failures = 0;    // How often it could not be had.
    bool lowMem = true;  // Also loaded when memory is short.
};

}  // namespace Verantis::Core
