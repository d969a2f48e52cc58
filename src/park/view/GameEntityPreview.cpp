/*
 * Shows the object of a card in an image of the layout. SetData drops what was shown before, lets
 * Place apply the definition's offset and scale, and then takes either an animation, which OnFrame
 * advances, or a still picture from ShowPicture. A still picture arrives through a callback, and
 * wanted tells whether it is still the one to show.
 */
#include "park/view/GameEntityPreview.h"

#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Views.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Image.h"
#include "park/definitions/IFactoryManager.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/view/animation/AnimationRepository.h"

namespace Verantis::Pavilo {

static const Views<GameEntityPreview> knownGameEntityPreview;

void GameEntityPreview::SetData(int cardId) {
    const CardPointer card = Service<ICardManager>()->GetCard(cardId);
    auto& image = Need(Host().Get<Image>());
    // Cleared even when there is no card, so neither OnFrame nor a late callback brings the former
    // picture back.
    animation.reset();
    wanted = nullptr;
    image.SetSprite(nullptr);
    image.SetShown(card != nullptr);
    if (!card) return;
    Place(card->Name, card->Type);
    auto& pictures = *Service<AnimationRepository>();
    if (card->Type == CardType::Animal && pictures.HasSet(card->Name)) {
        animation = pictures.GetSetInstance(card->Name);
    } else {
        ShowPicture(image, *card);
    }
}

// One that is drawn for it, or else that of its card.
void GameEntityPreview::ShowPicture(Image& image, const VOCard& card) {
    auto& pictures = *Service<AnimationRepository>();
    const std::string name = card.Name + "_1";
    SetAnimationFrame* picture =
        pictures.HasImage(name) ? &pictures.GetImage(name) : CardUtils::GetCardImageSprite(card);
    if (!picture) return Logger::Log("Preview not found: " + name, LogLevel::Warning);
    // Set before the callback is registered, so the comparison holds even if it runs at once.
    wanted = picture;
    picture->AddInitializationTarget(this, [this, picture, &image](const SpritePointer& sprite) {
        if (wanted == picture) image.SetSprite(sprite);  // It may show something else by now.
    });
}

// The definition moves and scales it within the room that the layout gives it.
void GameEntityPreview::Place(const std::string& name, CardType type) {
    auto* factory = Service<IFactoryManager>()->GetFactoryByCard(type);
    const auto definition = factory ? factory->GetGameObjectDefinition(name) : nullptr;
    // Without a factory or definition the picture stays unmoved at full size.
    const Vector2 offset = definition ? definition->NewsOffset : Vector2{};
    const float scale = definition ? definition->NewsScale : 1;
    auto& image = Need(Host().Get<Image>());
    // Opposite sides get opposite amounts, which shifts the picture without resizing it: (10, 4)
    // gives 10, -4, -10, 4.
    image.Hints.Margin = {offset.x, -offset.y, -offset.x, offset.y};
    image.MarkChanged();
    Host().SetLocalScale({scale, scale, 1});
}

void GameEntityPreview::OnFrame(float gameSeconds) {
    if (!animation) return;
    animation->Advance(gameSeconds);
    Need(Host().Get<Image>()).SetSprite(animation->Sprite());
}

}  // namespace Verantis::Pavilo
