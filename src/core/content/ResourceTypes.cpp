/*
 * Fills the resource manager's two tables: loaders, which fetch a resource, and type handlers,
 * which put the fetched data into the repository that serves them. RegisterResourceLoaders is the
 * one entry and registers everything in a single call. Most handlers go through AddType, which
 * takes the expected type out of the data before a small lambda picks the key and stores it. The
 * lambdas keep plain pointers to the repositories, so those services have to live as long as
 * resources can still arrive.
 */
#include "core/content/ResourceTypes.h"

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/content/ManifestLoader.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceLoaders.h"
#include "core/content/ResourceManager.h"

namespace Verantis::Core {

namespace {

// Without a slash rfind gives npos, and npos + 1 wraps round to 0, so the whole path comes back:
// "animals/lion" and "lion" both give "lion".
std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// Keeps the order. Objects of another kind are passed over without an error, so the result may be
// empty.
template <class T>
std::vector<T> Only(const std::vector<ResourceData>& objects) {
    std::vector<T> found;
    for (const ResourceData& object : objects) {
        if (const T* match = std::get_if<T>(&object)) found.push_back(*match);
    }
    return found;
}

// For a type whose data are a T: store(definition, data).
template <class T, class Store>
void AddType(IResourceManager& resources, const std::string& type, Store store) {
    // The handler runs long after AddType has returned, hence the copy of store in the capture.
    resources.AddResourceTypeHandler(type, [store](const ResourceDefinition& definition, const ResourceData& data) {
        store(definition, data.As<T>());
    });
}

// Each sprite of such a sheet stands for itself.
void AddSheetOfSingles(IResourceManager& resources, const std::string& type, SpriteArrayRepository* sprites,
                       const std::string& nameEnding) {
    // One array per sprite instead of one per sheet. With the ending "_1.placeholder" a sprite
    // "lion" is found as "lion_1.placeholder"; the resource's own name plays no part.
    AddType<AssetBundlePointer>(resources, type, [sprites, nameEnding](const auto&, const auto& sheet) {
        for (const auto& sprite : sheet->Sprites) sprites->SetSprites(sprite->Name + nameEnding, {sprite});
    });
}

void AddSpriteTypes(IResourceManager& resources, SpriteArrayRepository* sprites) {
    AddType<SpritePointer>(resources, "sprite", [sprites](const auto& definition, const auto& sprite) {
        sprites->SetSprites(definition.name, {sprite});
    });
    AddType<std::vector<ResourceData>>(resources, "sprites", [sprites](const auto& definition, const auto& objects) {
        sprites->SetSprites(definition.name, Only<SpritePointer>(objects));
    });
    // The key comes from the location, not from the name: "animals/lion" is stored as "lion_1".
    AddType<AssetBundlePointer>(resources, "spritesheet", [sprites](const auto& definition, const auto& sheet) {
        sprites->SetSprites(FileName(definition.location) + "_1", sheet->Sprites);
    });
    AddSheetOfSingles(resources, "multispriteSpritesheet", sprites, "");
    AddSheetOfSingles(resources, "placeholderSpritesheet", sprites, "_1.placeholder");
}

void AddOtherTypes(IResourceManager& resources, ServiceManager& services) {
    auto* sounds = services.GetService<SoundRepository>();
    AddType<AudioClipPointer>(resources, "sound", [sounds](const auto& definition, const auto& sound) {
        sounds->Add(definition.name, sound);
    });
    auto* textures = services.GetService<TextureRepository>();
    // Stored as a list of one, so that "texture" and "textures" can share a repository.
    AddType<TexturePointer>(resources, "texture", [textures](const auto& definition, const auto& texture) {
        textures->Add(definition.name, {texture});
    });
    AddType<std::vector<ResourceData>>(resources, "textures", [textures](const auto& definition, const auto& objects) {
        std::vector<TexturePointer> found = Only<TexturePointer>(objects);
        // Only drops whatever is no texture, so a resource full of other things would otherwise be
        // stored as an empty list.
        if (found.empty()) throw std::runtime_error("the resource holds no texture");
        textures->Add(definition.name, std::move(found));
    });
    auto* prefabs = services.GetService<PrefabRepository>();
    // Name and file together make the key: the resource "shop" at "windows/offer" becomes
    // "shop.offer".
    AddType<Template>(resources, "prefab", [prefabs](const auto& definition, const auto& prefab) {
        prefabs->Add(definition.name + "." + FileName(definition.location), prefab);
    });
    // Handed on as it came, without AddType: the manifest loader itself sees to the kind of data.
    auto* manifests = services.GetService<IManifestLoader>();
    resources.AddResourceTypeHandler(
        "manifest", [manifests](const auto& definition, const auto& data) { manifests->Handle(definition, data); });
}

}  // namespace

// Need throws when there is no resource manager, before anything has been registered.
void RegisterResourceLoaders(ServiceManager& services) {
    IResourceManager& resources = Need(services.GetService<IResourceManager>());
    resources.AddResourceLoader("resources", LoadBuiltinResource);
    resources.AddResourceLoader("allresources", LoadBuiltinFolder);
    // The service is looked up once, here, and not again for each download.
    resources.AddResourceLoader("cdn", [server = services.GetService<WWWResourceLoader>()](const auto& definition) {
        server->LoadResource(definition);
    });
    AddSpriteTypes(resources, services.GetService<SpriteArrayRepository>());
    AddOtherTypes(resources, services);
}

}  // namespace Verantis::Core
