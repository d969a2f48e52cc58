#pragma once

#include <optional>

#include "breeding/BreedingSlotModel.h"
#include "park/model/PinModule.h"
#include "park/objects/Hosting.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

enum class BreedingState { Possible, NoCouple, NotEnoughAnimals, NoAnimals, InProgress, OnCooldown };

// The part of an enclosure in breeding: whether its animals could, and a sign while they do.
class EnclosureBreedingModule : public Object,
                                public IGameEntityModule,
                                public IBreedingPlace,
                                public IContextMenuSpecialButtonProvider,
                                public IPinActionHandler {
public:
    std::optional<BreedingSlotModel> CurrentBreeding() const;
    BreedingState IsBreedingPossible() const;
    void Refresh();  // The sign.

    bool IsBreeding() const override;
    bool IsResting() const override;
    void UpdatePinPosition() override {}  // Signs follow their objects.
    ContextMenuButtonConfig GetSpecialButton() override;
    void CommitPinAction(const std::string& pin) override;
};

}  // namespace Verantis::Pavilo
