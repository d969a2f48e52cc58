#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/content/Resource.h"
#include "core/content/ResourceManager.h"
#include "engine/base/Object.h"
#include "engine/data/Xml.h"

namespace Verantis::Pavilo {

// One picture of the park by its name. It has no sprite until its atlas has arrived.
class SetAnimationFrame {
public:
    SetAnimationFrame(std::string name, std::string atlasName)
        : Name(std::move(name)), AtlasName(std::move(atlasName)) {}

    const std::string Name;
    const std::string AtlasName;
    const Engine::SpritePointer& Sprite() const { return sprite; }
    void SetSprite(Engine::SpritePointer value);

    // Calls back at once, or when the sprite arrives, unless the owner has died.
    using Target = std::function<void(const Engine::SpritePointer&)>;
    void AddInitializationTarget(const Engine::Object* owner, Target target);

private:
    Engine::SpritePointer sprite;
    std::vector<std::pair<Engine::Reference, Target>> waiting;
};

// The pictures of the park by name, loaded when something asks for them. The manifest's "animationSets" name them.
class AnimationRepository : public Engine::Object {
public:
    explicit AnimationRepository(Core::IResourceManager* resources);
    void Load(const Engine::Xml& section);

    bool HasImage(const std::string& spriteName) const { return frames.contains(spriteName); }
    SetAnimationFrame& GetImage(const std::string& spriteName);  // Throws std::out_of_range for an unknown one.

private:
    void Handle(const Core::ResourceData& data);
    void RequestAtlas(const std::string& name);

    Core::IResourceManager* resources;
    std::map<std::string, std::unique_ptr<SetAnimationFrame>, std::less<>> frames;
    std::set<std::string> requestedAtlases;
};

}  // namespace Verantis::Pavilo
