#include "cards/boosters/BoosterViews.h"

#include "cards/boosters/BoosterMessages.h"

namespace Verantis::Pavilo {

static const Views<BoosterAvailableEffect, DailyBoosterBackendNotification> knownBoosterViews;

void BoosterAvailableEffect::OnCreated() {
    IsActive = false;
    if (const Service<IMessageBus> bus; bus) {
        bus->Subscribe<BoosterCountChangedMessage>(this,
                                                   [this](const auto& message) { IsActive = message.NewCount > 0; });
    }
}

void DailyBoosterBackendNotification::ProcessData(BackendNotificationData& data) {
    BackendNotification::ProcessData(data);
    content->SetData(data);
}

}  // namespace Verantis::Pavilo
