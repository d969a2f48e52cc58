#include "park/view/animation/AnimationRepository.h"

#include <algorithm>

#include "core/DBCache.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "core/content/ResourceManager.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "park/view/animation/SetAnimator.h"

namespace Verantis::Pavilo {

static const Offer<AnimationRepository> offerAnimationRepository;

namespace {

int MemoryForAtlases(const Platform& device) {
    const int share = device.DevelopmentBuild ? 128 : 256;
    const int megabytes = device.GraphicsMemoryMegabytes + device.MemoryMegabytes - 768;
    return std::max(0, share * megabytes - AnimationRepository::GUIAtlasGuess);
}

int CostOf(const Bundle& atlas) {
    constexpr int BytesPerPixel = 2;
    if (atlas.Textures.empty()) return 0;
    return atlas.Textures.front()->Width() * atlas.Textures.front()->Height() * BytesPerPixel / 1024;
}

std::string WithoutNumber(const std::string& name) {
    const size_t end = name.find_last_not_of("0123456789");
    return end != std::string::npos && name[end] == '_' ? name.substr(0, end) : name;
}

}  // namespace

AnimationRepository::AnimationRepository(IResourceManager* resources)
    : resources(resources), memory(MemoryForAtlases(Application::Current().Device)) {
    resources->AddResourceTypeHandler("textureAtlas",
                                      [this](const auto& definition, const auto& data) { Handle(definition, data); });
}

// --- Sets

void AnimationRepository::Load(const Xml& section) {
    if (contentVersion != DBCache::Instance().AssetBundleCacheVersionKey) ForgetOlderContent();
    for (const Xml& node : section.Children("animationSet")) {
        try {
            Register(AnimationSet::Read(node));
        } catch (const XmlError& error) {
            Logger::Log("[Animation]" + std::string(error.what()), LogLevel::Warning);
        }
    }
    FillupFrames();
}

void AnimationRepository::ForgetOlderContent() {
    contentVersion = DBCache::Instance().AssetBundleCacheVersionKey;
    animationSets = {};
    frames.clear();
    requestedAtlasses.clear();
    memory = MemoryForAtlases(Application::Current().Device);
}

// The first set of a target stays, unless it is patched.
void AnimationRepository::Register(AnimationSet set) {
    const AnimationSetPointer* known = animationSets.Find(set.Target);
    if (known && ((*known)->Patch || !set.Patch)) return;
    const std::string target = set.Target;
    if (known) RemoveAnimationSet(target);
    animationSets[target] = std::make_shared<AnimationSet>(std::move(set));
}

void AnimationRepository::RemoveAnimationSet(const std::string& name) {
    const AnimationSetPointer set = *animationSets.Find(name);
    animationSets.Erase(name);
    for (const SetAnimation& animation : set->Animations) {
        for (const auto& frame : animation.Frames) {
            const auto indexed = frames.find(frame->Name);
            if (indexed == frames.end()) continue;
            indexed->second->SetSprite(nullptr);
            frames.erase(indexed);
        }
    }
}

void AnimationRepository::FillupFrames() {
    for (const auto& [name, set] : animationSets) {
        for (const SetAnimation& animation : set->Animations) {
            for (const auto& frame : animation.Frames) frames.emplace(frame->Name, frame);
        }
    }
}

AnimationSetPointer AnimationRepository::FindSet(const std::string& name) const {
    const AnimationSetPointer* set = animationSets.Find(name);
    if (!set) set = animationSets.Find(WithoutNumber(name));
    return set ? *set : nullptr;
}

AnimationSetInstance AnimationRepository::GetSetInstance(const std::string& name) {
    AnimationSetPointer set = FindSet(name);
    if (!set) throw std::out_of_range("there is no animation set " + name);
    for (const std::string& atlas : set->AtlasNames) ConditionallyRequestAtlas(atlas);
    return AnimationSetInstance(std::move(set));
}

SetAnimationFrame& AnimationRepository::GetImage(const std::string& spriteName) {
    SetAnimationFrame& frame = *frames.at(spriteName);
    ConditionallyRequestAtlas(frame.AtlasName);
    return frame;
}

// --- Atlases

void AnimationRepository::ConditionallyRequestAtlas(const std::string& name) {
    const auto [request, isNew] = requestedAtlasses.try_emplace(name);
    if (!isNew) return;
    const ResourceDefinitionPointer definition = resources->GetResourceDefinition(name);
    if (!definition) {
        Logger::Log("[Animation]No resource declares the atlas " + name, LogLevel::Warning);
    } else if (!definition->lowMem && AvailableMemory() < 1) {
        Logger::Log("Low mem " + name + "  " + std::to_string(AvailableMemory()));
    } else {
        request->second = definition;
        resources->LoadResource(name);
    }
}

// Atlases on their way count with a guess, however they end.
int AnimationRepository::MemoryBeside(const ResourceDefinition* atlas) const {
    const auto isUnderway = [atlas](const auto& request) {
        const ResourceDefinition* definition = request.second.get();
        return definition && definition != atlas && definition->state == ResourceState::Loading;
    };
    const auto underway = std::ranges::count_if(requestedAtlasses, isUnderway);
    return memory - static_cast<int>(underway) * TextureAtlasGuess;
}

void AnimationRepository::Handle(const ResourceDefinition& definition, const ResourceData& data) {
    const auto* file = std::get_if<FileBytes>(&data);  // Declared without saying that it is a bundle.
    const AssetBundlePointer atlas =
        file ? Bundle::Read(file->Content, definition.name) : data.As<AssetBundlePointer>();
    const int cost = CostOf(*atlas);
    if (!definition.lowMem && cost > MemoryBeside(&definition)) return;
    memory -= cost;
    Application::Current().GetLibrary().AdoptTogether(atlas->Textures);
    Application::Current().Tasks.Start(this, HandOut(atlas));
}

// Once its textures are decoded, side by side: no frame waits for them.
Task AnimationRepository::HandOut(AssetBundlePointer atlas) {
    const auto& textures = atlas->Textures;
    for (const auto& texture : textures) texture->Prepare();
    co_await Until(
        [&] { return std::ranges::all_of(textures, [](const auto& texture) { return texture->Prepare(); }); });
    for (const SpritePointer& sprite : atlas->Sprites) {
        const auto frame = frames.find(sprite->Name);
        if (frame != frames.end()) frame->second->SetSprite(sprite);
    }
}

}  // namespace Verantis::Pavilo
