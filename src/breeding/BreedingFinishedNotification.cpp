#include "breeding/BreedingFinishedNotification.h"

namespace Verantis::Pavilo {

static const Views<BreedingFinishedNotification> known;

void BreedingFinishedNotification::Bind(Bindings& bind) { bind("StandardContent", content)("Rays", rays); }

void BreedingFinishedNotification::ProcessData(BreedingFinishedNotificationData& data) {
    BackendNotification::ProcessData(data);
    content->SetData(data);
    rays->SetActive(data.Success);
}

}  // namespace Verantis::Pavilo
