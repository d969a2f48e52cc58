#pragma once

#include <string>
#include <vector>

#include "core/IConfig.h"
#include "engine/base/Event.h"
#include "engine/base/Object.h"
#include "engine/data/EnumNames.h"

namespace Tessaly {

// Software of others that learns something about the player.
enum class SDKIdentifier { Tally, StageAds, StageAnalytics, GooglePlayGamesSDK, GoogleFirebase, GoogleAdmob };
ENUM_NAMES(SDKIdentifier, Tally, StageAds, StageAnalytics, GooglePlayGamesSDK, GoogleFirebase, GoogleAdmob)

// Whether the player allows it, one by one. The configuration says which of it this build uses. Whoever starts such
// software asks here first, and listens: it has to stop at once when the player withdraws the permission.
class SDKConsentManagementModule : public Engine::Object, public Verantis::Core::IConfigurable {
public:
    Engine::Event<SDKIdentifier> SDKConsentChangedAction;

    bool HasUserAllowedToTrack(SDKIdentifier software) const;  // Not until the player has said so.
    void SetUserHasAllowedToTrack(SDKIdentifier software, bool allowed);
    const std::vector<SDKIdentifier>& GetSDKsInProject() const { return inUse; }
    // The game can't do without it. It stores nothing about players who don't use it themselves.
    static bool IsNecessary(SDKIdentifier software) { return software == SDKIdentifier::GooglePlayGamesSDK; }
    // The player has not decided about everything that is in use: also after an update that brought something new.
    bool AndroidPopupNeedsToBeDisplayed() const;
    std::string PrivacyPage() const;

    void Configure(const Verantis::Core::IConfig& config) override;

private:
    std::string KeyOf(SDKIdentifier software) const;

    std::string appName;
    std::string domain;
    std::vector<SDKIdentifier> inUse;
};

}  // namespace Tessaly
