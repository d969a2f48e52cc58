#pragma once

#include <functional>
#include <string>

#include "cards/Card.h"
#include "engine/widgets/View.h"

namespace Verantis::Pavilo {

class SetAnimationFrame;

// Fills an image with the picture of a card, as soon as that is there: <Image name="Picture" view="CardImage"/>
class CardImage : public View {
public:
    // Of any image. Cards show males; a female may look different.
    static void Show(Image& image, const CardPointer& card, bool showFemale = false);
    static void ShowAvatar(Image& image, int cardId);  // Of a player, who may not have chosen a picture yet.
    // For popups: .Picture = CardImage::Of(card)
    static std::function<void(Image& image)> Of(const CardPointer& card, bool showFemale = false);

    // Null: nothing is drawn.
    void SetCard(const CardPointer& value, bool showFemale = false);
    void SetImageName(const std::string& value);  // A picture of the park or of the interface.

    void Bind(Bindings& bind) override;
    void OnCreated() override;

private:
    void Refresh();
    SetAnimationFrame* FindPicture() const;

    bool closeUp = false;
    CardPointer card;
    bool isFemale = false;
    std::string imageName;
    const SetAnimationFrame* wanted = nullptr;
};

}  // namespace Verantis::Pavilo
