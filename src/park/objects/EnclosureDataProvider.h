#pragma once

#include "park/model/ParkObjectDataProvider.h"

namespace Verantis::Pavilo {

class EnclosureDataProvider : public KindDataProvider<VOEnclosureTemplate, VOEnclosure> {
public:
    using KindDataProvider::KindDataProvider;

    int Size() const;  // Cells inside of the fence.

    // The player has attached a piece: the entity has its new shape already.
    void CommitEnclosureExtension(int prototypeId, IPlacementInputMode* placement);

protected:
    void AddCreationData(PlayerAction& action) override;
    void AddUpdateData(PlayerAction& action) override;
    void AddRemovalData(PlayerAction& action) override;

private:
    void AddShape(PlayerAction& action) const;
};

}  // namespace Verantis::Pavilo
