/*
 * Stands between the game and the device's analytics and lets the user's id and purchases through
 * only with consent. A change of consent and a new id both end in TellUser, which compares with
 * what the device was last told.
 */
#include "services/consent/ConsentedAnalytics.h"

#include <utility>

#include "core/ServiceManager.h"

namespace Tessaly {

static const Verantis::Core::Offer<Engine::Analytics, ConsentedAnalytics> offerConsentedAnalytics;

ConsentedAnalytics::ConsentedAnalytics(Engine::DeviceAnalytics* device, SDKConsentManagementModule* consent)
    : device(device), consent(consent) {
    consent->SDKConsentChangedAction.Connect(this, [this](SDKIdentifier software) {
        if (software == SDKIdentifier::StageAnalytics) TellUser();
    });
}

void ConsentedAnalytics::TellUser() {
    const std::string allowed = Allowed() ? userId : "";
    // The exchange notes the new id and gives back the old one, so the device hears of changes
    // only: a withdrawn consent clears the id once, and a repeated one is silent.
    if (std::exchange(toldUser, allowed) != allowed) device->SetUserId(allowed);
}

void ConsentedAnalytics::SetUserId(const std::string& id) {
    // Kept even without consent, so that TellUser can pass it on once that is given.
    userId = id;
    TellUser();
}

void ConsentedAnalytics::AddTransaction(const std::string& productId, int64_t priceMicros,
                                        const std::string& currency) {
    if (Allowed()) device->AddTransaction(productId, priceMicros, currency);
}

}  // namespace Tessaly
