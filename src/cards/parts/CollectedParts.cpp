/*
 * Shows how far a set of parts has come and lets the player redeem a full one. SetPart remembers
 * the part, fills the bar and shows or hides the controls; MakeCard later hands the remembered
 * part to the part manager. So MakeCard needs a part that SetPart has set before.
 */
#include "cards/parts/CollectedParts.h"

#include "cards/CardUtils.h"
#include "cards/parts/ICardPartManager.h"
#include "engine/widgets/Button.h"
#include "ui/parts/ProgressBarWithText.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

static const Views<CollectedParts> knownCollectedParts;

void CollectedParts::Bind(Bindings& bind) {
    bind("Bar", bar)("MakeCard", makeCard)("MakeCard", &CollectedParts::MakeCard).Optional("Missing", missing);
}

void CollectedParts::SetPart(const CardPointer& shown) {
    part = shown;
    const int parts = part ? part->Parts.value_or(0) : 0;
    Host().SetActive(parts > 0);
    // A null part and a card without a number of parts both end here, hidden, which also keeps the
    // division below from dividing by zero. With 3 of 4 parts the bar stands at 0.75 and reads "3
    // / 4".
    if (parts == 0) return;
    bar->SetProgress(static_cast<float>(part->Count()) / static_cast<float>(parts));
    bar->SetText(std::to_string(part->Count()) + " / " + std::to_string(parts));
    const bool areAllThere = CardUtils::HasAllParts(part);
    for (const Ref<Button>& button : makeCard) button->Host().SetActive(areAllThere);
    if (missing) missing->SetActive(!areAllThere);
}

// Popups that show parts make way for the question.
void CollectedParts::MakeCard() {
    bus->Publish(CloseCurrentPopupMessage(this));
    Service<ICardPartManager>()->RedeemCard(part->Id);
}

}  // namespace Verantis::Pavilo
