#include "park/objects/ResidentDataProvider.h"

#include "park/objects/EnclosureContainerModule.h"

namespace Verantis::Pavilo {

void Residence::SetEnclosureEntity(GameEntity* value) {
    if (enclosure == value) return;
    const Ref<GameEntity> old = std::exchange(enclosure, value);
    GameEntity* resident = Resident();
    if (!resident) return;
    if (auto* container = old ? old->GetModule<EnclosureContainerModule>() : nullptr) {
        container->UnregisterContainedEntity(*resident);
    }
    if (auto* container = value ? value->GetModule<EnclosureContainerModule>() : nullptr) {
        container->RegisterContainedEntity(*resident);
    }
}

int Residence::EnclosureId() const {
    const auto* data = enclosure ? enclosure->GetModule<ParkObjectDataProvider>() : nullptr;
    return data ? data->Id() : 0;
}

}  // namespace Verantis::Pavilo
