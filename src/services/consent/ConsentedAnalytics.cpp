#include "services/consent/ConsentedAnalytics.h"

#include "core/ServiceManager.h"

namespace Tessaly {

static const Verantis::Core::Offer<Engine::Analytics, ConsentedAnalytics> offerConsentedAnalytics;

ConsentedAnalytics::ConsentedAnalytics(Engine::DeviceAnalytics* device, SDKConsentManagementModule* consent)
    : device(device), consent(consent) {
    consent->SDKConsentChangedAction.Connect(this, [this](SDKIdentifier software) {
        if (software == SDKIdentifier::StageAnalytics) this->device->SetUserId(Allowed() ? userId : "");
    });
}

void ConsentedAnalytics::SetUserId(const std::string& id) {
    userId = id;
    if (Allowed()) device->SetUserId(id);
}

void ConsentedAnalytics::AddTransaction(const std::string& productId, int64_t priceMicros,
                                        const std::string& currency) {
    if (Allowed()) device->AddTransaction(productId, priceMicros, currency);
}

}  // namespace Tessaly
