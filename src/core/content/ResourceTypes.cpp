#include "core/content/ResourceTypes.h"

#include "core/ServiceManager.h"
#include "core/content/ManifestLoader.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceLoaders.h"
#include "core/content/ResourceManager.h"

namespace Verantis::Core {

namespace {

using Sprites = std::vector<Engine::SpritePointer>;

std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

Sprites OnlySprites(const std::vector<ResourceData>& objects) {
    Sprites sprites;
    for (const ResourceData& object : objects) {
        if (const auto* sprite = std::get_if<Engine::SpritePointer>(&object)) sprites.push_back(*sprite);
    }
    return sprites;
}

void AddSpriteTypes(IResourceManager& resources, SpriteArrayRepository& sprites) {
    resources.AddResourceTypeHandler("sprite", [&sprites](const auto& definition, const auto& data) {
        sprites.SetSprites(definition.name, {data.template As<Engine::SpritePointer>()});
    });
    resources.AddResourceTypeHandler("sprites", [&sprites](const auto& definition, const auto& data) {
        sprites.SetSprites(definition.name, OnlySprites(data.template As<std::vector<ResourceData>>()));
    });
    resources.AddResourceTypeHandler("spritesheet", [&sprites](const auto& definition, const auto& data) {
        sprites.SetSprites(FileName(definition.location) + "_1", data.template As<AssetBundlePointer>()->Sprites);
    });
    // Each sprite of these sheets stands for itself.
    const auto addSheet = [&](const std::string& type, const std::string& ending) {
        resources.AddResourceTypeHandler(type, [&sprites, ending](const auto&, const auto& data) {
            for (const Engine::SpritePointer& sprite : data.template As<AssetBundlePointer>()->Sprites) {
                sprites.SetSprites(sprite->Name + ending, {sprite});
            }
        });
    };
    addSheet("multispriteSpritesheet", "");
    addSheet("placeholderSpritesheet", "_1.placeholder");
}

void AddOtherTypes(IResourceManager& resources, ServiceManager& services) {
    resources.AddResourceTypeHandler(
        "sound", [sounds = services.GetService<SoundRepository>()](const auto& definition, const auto& data) {
            sounds->Add(definition.name, data.template As<AudioClipPointer>());
        });
    resources.AddResourceTypeHandler(
        "texture", [textures = services.GetService<TextureRepository>()](const auto& definition, const auto& data) {
            textures->Add(definition.name, {data.template As<TexturePointer>()});
        });
    resources.AddResourceTypeHandler(
        "prefab", [prefabs = services.GetService<PrefabRepository>()](const auto& definition, const auto& data) {
            prefabs->Add(definition.name + "." + FileName(definition.location), data.template As<Engine::Template>());
        });
    resources.AddResourceTypeHandler(
        "manifest", [manifests = services.GetService<IManifestLoader>()](const auto& definition, const auto& data) {
            manifests->Handle(definition, data);
        });
}

}  // namespace

void RegisterResourceLoaders(ServiceManager& services) {
    IResourceManager& resources = Engine::Need(services.GetService<IResourceManager>());
    resources.AddResourceLoader("resources", LoadBuiltinResource);
    resources.AddResourceLoader("allresources", LoadBuiltinFolder);
    resources.AddResourceLoader("cdn", [server = services.GetService<WWWResourceLoader>()](const auto& definition) {
        server->LoadResource(definition);
    });
    AddSpriteTypes(resources, Engine::Need(services.GetService<SpriteArrayRepository>()));
    AddOtherTypes(resources, services);
}

}  // namespace Verantis::Core
