#pragma once

#include <string>
#include <vector>

#include "core/Definitions.h"
#include "core/MessageBus.h"
#include "core/content/Resource.h"
#include "engine/data/Xml.h"

// Loaded content by name. Each repository publishes a ResourceMessage when content has come.
namespace Verantis::Core {

// A repository, the sender, has just received what it holds under this name now.
struct ResourceMessage : MessageBase {
    std::string SpriteName;
};

template <class TValue>
class Repository : public Object, public Definitions<std::string, TValue> {
public:
    explicit Repository(IMessageBus* messageBus) : messageBus(messageBus) {}
    void Add(const std::string& name, TValue value) {
        this->AddDefinition(name, std::move(value));
        messageBus->Publish(ResourceMessage(this, name));
    }

private:
    IMessageBus* messageBus;
};

struct AnimationDefinition {
    std::string Name;
    int StartFrame = 0;
    int EndFrame = 0;
};

struct SpriteArrayDefinition {
    std::string name;
    std::vector<SpritePointer> frames;
    std::vector<AnimationDefinition> animations;
};

class SpriteArrayRepository : public Repository<SpriteArrayDefinition> {
public:
    explicit SpriteArrayRepository(IMessageBus* messageBus) : Repository(messageBus) {}

    // Animations that came before the sprites stay; otherwise there is one, "idle", over all of them.
    void SetSprites(const std::string& name, std::vector<SpritePointer> sprites);
    void SetAnimationDefinitions(const std::string& name, std::vector<AnimationDefinition> animations);
    void Load(const Xml& section);  // The manifest's "spritesheets".
};

enum class MeshType { GroundTile, RenderBox };

// A texture of the ground or of an enclosure, and the shape that it covers.
struct SpriteDefinition {
    std::vector<TexturePointer> Textures = {};
    MeshType meshType = MeshType::RenderBox;
    float RenderBoxSizeX = 0, RenderBoxSizeY = 0, RenderBoxSizeZ = 0;
    float uvOffsetX = 0, uvOffsetY = 0;
};

// Sprites that stand for themselves.
class SpriteRepository : public Repository<SpritePointer> {
public:
    explicit SpriteRepository(IMessageBus* messageBus) : Repository(messageBus) {}
};

class TextureRepository : public Repository<SpriteDefinition> {
public:
    explicit TextureRepository(IMessageBus* messageBus) : Repository(messageBus) {}
    void Add(const std::string& name, std::vector<TexturePointer> textures);  // The name decides the shape.
};

// Layouts that the manifest names.
class PrefabRepository : public Repository<Template> {
public:
    explicit PrefabRepository(IMessageBus* messageBus) : Repository(messageBus) {}
};

class SoundRepository : public Repository<AudioClipPointer> {
public:
    explicit SoundRepository(IMessageBus* messageBus) : Repository(messageBus) {}
};

}  // namespace Verantis::Core
