#pragma once

#include <map>

#include "backend/ErrorLogger.h"
#include "backend/IUserManager.h"
#include "core/Initializer.h"
#include "engine/device/InstallAttribution.h"
#include "services/IMobileAppTrackingManager.h"
#include "services/consent/SDKConsentManagementModule.h"

namespace Verantis::Pavilo {

// Reports the installation, once, and what new players reach. Nothing is kept for later while they don't allow it.
class MobileAppTrackingManager : public InitializableService, public IMobileAppTrackingManager {
public:
    MobileAppTrackingManager(IMessageBus* bus, InstallAttribution* service, IUserManager* users,
                             Tessaly::SDKConsentManagementModule* consent, ErrorLogger* errors)
        : InitializableService(bus), service(service), users(users), consent(consent), errors(errors) {}

    InitPriority Priority() const override { return InitPriority::Done; }
    void TrackEvent(Events event, const TrackedDetails& details) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { service->Stop(); }  // Nobody listens any more to whether it is still allowed.

private:
    bool IsOn() const { return !appToken.empty() && consent->HasUserAllowedToTrack(Tessaly::SDKIdentifier::Tally); }
    TextPairs Player() const;
    void ReadTokens();
    void FollowConsent();
    Task Track();

    InstallAttribution* service;
    IUserManager* users;
    Tessaly::SDKConsentManagementModule* consent;
    ErrorLogger* errors;
    std::string appToken;  // Empty: this build has no such service.
    std::string appSecret, installToken;
    std::map<Events, std::string> tokens;
    TaskHandle tracking;
    int resendCount = 0;  // In this run of the program.
};

}  // namespace Verantis::Pavilo
