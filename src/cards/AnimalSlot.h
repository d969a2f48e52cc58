#pragma once

#include "cards/Card.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class CardImage;

// A place for one animal that the player chooses.
class AnimalSlot : public ViewModelBehavior {
public:
    const CardPointer& Card() const { return card; }
    void SetCard(const CardPointer& value);  // Null: nobody yet.
    virtual void Refresh();

    void Bind(Bindings& bind) override;

protected:
    Ref<SceneObject> Overlay, SelectableBorder;  // Who uses the slot shows them.

private:
    CardPointer card;
    Ref<CardImage> cardImage;
    Ref<SceneObject> cardOverlay, placeholder;
};

}  // namespace Verantis::Pavilo
