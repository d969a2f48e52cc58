/*
 * Holds one card and switches between its picture and a placeholder; SetCard stores the card
 * before it calls the virtual Refresh, so an override already finds the new one.
 */
#include "cards/AnimalSlot.h"

#include "cards/CardImage.h"

namespace Verantis::Pavilo {

static const Views<AnimalSlot> knownAnimalSlot;

void AnimalSlot::Bind(Bindings& bind) {
    bind("CardImage", cardImage)("Placeholder", placeholder)("CardOverlay", cardOverlay);
    bind("Overlay", Overlay)("SelectableBorder", SelectableBorder);
}

void AnimalSlot::SetCard(const CardPointer& value) {
    card = value;
    Refresh();
}

void AnimalSlot::Refresh() {
    cardImage->SetCard(card);
    cardImage->Host().SetActive(card != nullptr);
    cardOverlay->SetActive(card != nullptr);
    placeholder->SetActive(!card);
    // A filled slot leaves the two below as they are.
    if (card) return;
    Overlay->SetActive(false);
    SelectableBorder->SetActive(false);
}

}  // namespace Verantis::Pavilo
