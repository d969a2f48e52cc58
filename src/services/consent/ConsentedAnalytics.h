#pragma once

#include "engine/base/Object.h"
#include "engine/device/Analytics.h"
#include "services/consent/SDKConsentManagementModule.h"

namespace Tessaly {

// Hands on what the player allows to be known. The rest is forgotten, not kept for later.
class ConsentedAnalytics : public Engine::Object, public Engine::Analytics {
public:
    ConsentedAnalytics(Engine::DeviceAnalytics* device, SDKConsentManagementModule* consent);

    void SetUserId(const std::string& id) override;
    void AddTransaction(const std::string& productId, int64_t priceMicros, const std::string& currency) override;

private:
    bool Allowed() const { return consent->HasUserAllowedToTrack(SDKIdentifier::StageAnalytics); }
    void TellUser();

    Engine::DeviceAnalytics* device;
    SDKConsentManagementModule* consent;
    std::string userId;
    std::string toldUser;
};

}  // namespace Tessaly
