#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/content/Resource.h"
#include "engine/base/Task.h"
#include "engine/data/OrderedMap.h"
#include "park/view/animation/AnimationSet.h"

namespace Verantis::Core {
class IResourceManager;
}

namespace Verantis::Pavilo {

class AnimationSetInstance;

// The pictures and animations of the park by name: the manifest's "animationSets". Their atlases are loaded when
// something asks for them, each once; those that the game can do without only while there is memory for them.
class AnimationRepository : public Object {
public:
    static constexpr int TextureAtlasGuess = 4096;  // Kilobytes that count for an atlas until its size is known.
    static constexpr int GUIAtlasGuess = 98304;     // What the pictures of the interface need.

    explicit AnimationRepository(IResourceManager* resources);
    void Load(const Xml& section);  // A broken set is logged, and the others are read.

    // An animation of its own for one object. A number at the end of the name doesn't matter: "lion_3" is a lion.
    bool HasSet(const std::string& name) const { return FindSet(name) != nullptr; }
    AnimationSetInstance GetSetInstance(const std::string& name);  // Throws std::out_of_range for an unknown one.

    bool HasImage(const std::string& spriteName) const { return frames.contains(spriteName); }
    SetAnimationFrame& GetImage(const std::string& spriteName);  // Likewise.

    void ConditionallyRequestAtlas(const std::string& name);
    int AvailableMemory() const { return MemoryBeside(nullptr); }  // Kilobytes.

private:
    void ForgetOlderContent();  // A restart of the client may bring newer.
    AnimationSetPointer FindSet(const std::string& name) const;
    void Register(AnimationSet set);
    void RemoveAnimationSet(const std::string& name);
    void FillupFrames();
    void Handle(const ResourceDefinition& definition, const ResourceData& data);
    Task HandOut(AssetBundlePointer atlas);
    int MemoryBeside(const ResourceDefinition* atlas) const;

    IResourceManager* resources;
    std::string contentVersion;
    OrderedMap<std::string, AnimationSetPointer> animationSets;
    std::map<std::string, std::shared_ptr<SetAnimationFrame>, std::less<>> frames;  // The first of each name.
    std::map<std::string, ResourceDefinitionPointer> requestedAtlasses;             // Null: refused.
    int memory;
};

}  // namespace Verantis::Pavilo
