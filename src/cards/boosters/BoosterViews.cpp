/*
 * Shows the number of waiting boosters on a badge and fills the daily booster's notification. The
 * badge follows BoosterCountChangedMessage and is hidden at zero.
 */
#include "cards/boosters/BoosterViews.h"

#include "cards/boosters/BoosterMessages.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<BoosterAvailableEffect, DailyBoosterBackendNotification> knownBoosterViews;

void BoosterAvailableEffect::Bind(Bindings& bind) {
    LightChaserComponent::Bind(bind);
    bind("Badge", badge)("Count", count);
}

void BoosterAvailableEffect::OnCreated() {
    const Service<IMessageBus> bus;
    if (!bus) return;  // A preview.
    // The badge starts hidden, until the first count arrives.
    Show(0);
    bus->Subscribe<BoosterCountChangedMessage>(this, [this](const auto& message) { Show(message.NewCount); });
}

void BoosterAvailableEffect::Show(int boosters) {
    IsActive = boosters > 0;
    badge->SetActive(boosters > 0);
    count->SetText(std::to_string(boosters));
}

void DailyBoosterBackendNotification::ProcessData(BackendNotificationData& data) {
    // The base class handles the data first; the content then shows it as it stands after that.
    BackendNotification::ProcessData(data);
    content->SetData(data);
}

}  // namespace Verantis::Pavilo
