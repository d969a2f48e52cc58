/*
 * Hands out park pictures by name and loads their atlases on demand. Load registers the frames;
 * GetImage asks for the atlas of a frame without a sprite. When the atlas arrives, Handle gives
 * its sprites to the frames, and these call whoever has been waiting.
 */
#include "park/view/AnimationRepository.h"

namespace Verantis::Pavilo {

void SetAnimationFrame::SetSprite(Engine::SpritePointer value) {
    sprite = std::move(value);
    if (!sprite) return;
    // The list is emptied before the calls, so a target may add another one without disturbing the
    // loop. Each target is called at most once, even if a sprite is set again.
    for (const auto& [owner, target] : std::exchange(waiting, {})) {
        if (owner.Alive()) target(sprite);
    }
}

void SetAnimationFrame::AddInitializationTarget(const Engine::Object* owner, Target target) {
    if (sprite) return target(sprite);
    waiting.emplace_back(owner, std::move(target));
}

AnimationRepository::AnimationRepository(Core::IResourceManager* resources) : resources(resources) {
    resources->AddResourceTypeHandler("textureAtlas", [this](const auto&, const auto& data) { Handle(data); });
}

void AnimationRepository::Load(const Engine::Xml& section) {
    for (const Engine::Xml& frame : section.SelectAll("animationSet/animations/*/frames/*")) {
        const std::string name = frame.Attribute("name");
        if (frames.contains(name)) continue;  // The first set that names it owns it.
        frames[name] = std::make_unique<SetAnimationFrame>(name, frame.Attribute("atlas"));
    }
}

SetAnimationFrame& AnimationRepository::GetImage(const std::string& spriteName) {
    SetAnimationFrame& frame = *frames.at(spriteName);
    // The frame may come back without its sprite; use AddInitializationTarget to hear of it.
    if (!frame.Sprite()) RequestAtlas(frame.AtlasName);
    return frame;
}

void AnimationRepository::RequestAtlas(const std::string& name) {
    // insert tells whether the name is new, so ten frames of one atlas cause one request.
    if (requestedAtlases.insert(name).second) resources->LoadResource(name);
}

void AnimationRepository::Handle(const Core::ResourceData& data) {
    for (const Engine::SpritePointer& sprite : data.As<Core::AssetBundlePointer>()->Sprites) {
        const auto frame = frames.find(sprite->Name);
        if (frame != frames.end()) frame->second->SetSprite(sprite);
    }
}

}  // namespace Verantis::Pavilo
