/*
 * Keeps a resident's link to its enclosure in step with the enclosures' own registers.
 */
#include "park/objects/ResidentDataProvider.h"

#include "park/model/ModuleOf.h"
#include "park/objects/EnclosureContainerModule.h"

namespace Verantis::Pavilo {

void Residence::SetEnclosureEntity(GameEntity* value) {
    if (enclosure == value) return;
    const Ref<GameEntity> old = std::exchange(enclosure, value);
    GameEntity* resident = Resident();
    if (!resident) return;
    // It leaves the old enclosure before it joins the new one, so this never registers it in both.
    // Null as the new value only takes it out.
    if (auto* container = ModuleOf<EnclosureContainerModule>(old)) {
        container->UnregisterContainedEntity(*resident);
    }
    if (auto* container = ModuleOf<EnclosureContainerModule>(value)) {
        container->RegisterContainedEntity(*resident);
    }
}

int Residence::EnclosureId() const {
    const auto* data = ModuleOf<ParkObjectDataProvider>(enclosure);
    // An id of 0 means no enclosure.
    return data ? data->Id() : 0;
}

}  // namespace Verantis::Pavilo
