#pragma once

#include "cards/Card.h"
#include "ui/ViewModelBehavior.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

namespace Verantis::Pavilo {

class CardImage;

// A card in a list. Lists hand it another one when they scroll.
class CardViewModel : public ViewModelBehavior {
public:
    void SetData(const CardPointer& card);  // A blank card is an empty place.
    void Bind(Bindings& bind) override;

private:
    Ref<Image> background;
    Ref<CardImage> picture;
    Ref<Label> title;
};

}  // namespace Verantis::Pavilo
