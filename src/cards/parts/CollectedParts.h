#pragma once

#include <vector>

#include "cards/Card.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// How many parts of a card the player has. Who has all of them makes the card here: controls named "MakeCard" are there
// only then, and what is named "Missing" only before.
class CollectedParts : public ViewModelBehavior {
public:
    void SetPart(const CardPointer& shown);  // Null: there is none.
    void Bind(Bindings& bind) override;

private:
    void MakeCard();

    CardPointer part;
    Ref<ProgressBarWithText> bar;
    std::vector<Ref<Button>> makeCard;
    Ref<SceneObject> missing;
};

}  // namespace Verantis::Pavilo
