/*
 * Puts the picture of a card, or one chosen by name, into the Image on the same object. SetCard
 * and SetImageName each replace what the other set and end in Refresh, which clears the image,
 * remembers the picture it wants and fills in the sprite when it arrives. A ParkMessage makes a
 * card without a picture try again.
 */
#include "cards/CardImage.h"

#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/MessageBus.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Image.h"
#include "park/model/ParkMessages.h"

namespace Verantis::Pavilo {

static const Views<CardImage> knownCardImage;

// In a popup animals stand free, while all else has some ground behind it.
void CardImage::Show(Image& image, const CardPointer& card, bool showFemale) {
    image.Host().GetOrAdd<CardImage>().SetCard(card, showFemale);
    const SceneObject* frame = image.Host().Parent();
    SceneObject* ground = frame ? frame->FindChild("IconBackground") : nullptr;
    if (!ground) return;
    const CardPointer whole = card ? CardUtils::WholeCard(card) : nullptr;
    // A part counts as its whole animal here. Without a card the ground stays visible.
    ground->SetActive(!whole || whole->Type != CardType::Animal);
}

std::function<void(Image& image)> CardImage::Of(const CardPointer& card, bool showFemale) {
    // Captured by value, so the returned function keeps the card alive until it is called.
    return [=](Image& image) { Show(image, card, showFemale); };
}

void CardImage::ShowAvatar(Image& image, int cardId) {
    const CardPointer card = Service<ICardManager>()->GetCard(cardId);
    card ? Show(image, card) : image.Host().GetOrAdd<CardImage>().SetImageName("icon_user");
}

void CardImage::Bind(Bindings& bind) { bind.Setting("closeUp", closeUp); }

// Before the first park stands, most cards have no picture.
void CardImage::OnCreated() {
    const Service<IMessageBus> bus;
    if (!bus) return;
    bus->Subscribe<ParkMessage>(this, [this](const auto&) {
        if (card && !wanted) Refresh();
    });
}

void CardImage::SetCard(const CardPointer& value, bool showFemale) {
    card = value;
    isFemale = showFemale;
    // Otherwise a card without a picture would fall back to the name set earlier.
    imageName.clear();
    Refresh();
}

void CardImage::SetImageName(const std::string& value) {
    // FindPicture looks at the card first, so it has to go before the name can count.
    card = nullptr;
    imageName = value;
    Refresh();
}

// What is no picture of the park may be one of the interface.
void CardImage::Refresh() {
    auto& image = Need(Host().Get<Image>());
    SetAnimationFrame* picture = FindPicture();
    // The right sprite is already there, and clearing it would only make it vanish for a while.
    if (picture && picture == wanted && image.GetSprite() == picture->Sprite()) return;
    // Set before the callback is registered, since the callback compares against it.
    wanted = picture;
    image.SetSprite(nullptr);
    image.ClosestLook = card ? 1.4F : 1;  // A foal stays smaller than a horse.
    image.Tint = card ? CardUtils::GetCardImageColor(*card) : Color{1, 1, 1, 1};
    if (!picture) return image.SetSpriteName(card && card->IsRandom ? "icon_card_questionmark" : imageName);
    picture->AddInitializationTarget(this, [this, picture, &image](const SpritePointer& sprite) {
        // If card B replaces card A before A's sprite arrives, A's callback finds B wanted and
        // does nothing.
        const bool stillWanted = wanted == picture && !image.GetSprite();  // Others may show something there meanwhile.
        if (stillWanted) image.SetSprite(sprite);
    });
}

SetAnimationFrame* CardImage::FindPicture() const {
    if (!card) return CardUtils::GetImageSpriteByName(imageName);
    // The female picture goes before the close-up; an animal without one falls back to the usual
    // choice.
    SetAnimationFrame* female = isFemale ? CardUtils::GetFemaleImageSprite(*card) : nullptr;
    if (female) return female;
    return closeUp ? CardUtils::GetContextMenuImageSprite(*card) : CardUtils::GetCardImageSprite(*card);
}

}  // namespace Verantis::Pavilo
