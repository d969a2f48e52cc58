#pragma once

#include "core/Namespace.h"
#include "engine/data/EnumNames.h"
#include "engine/device/AppStore.h"

namespace Verantis::Pavilo {

struct TrackedDetails {
    int NewLevel = 0;
    StoreProduct Paid = {};
};

// Tells the maker how far new players get, if they allow it.
class IMobileAppTrackingManager {
public:
    enum class Events { LevelUp, Payment, TutorialDone };

    virtual ~IMobileAppTrackingManager() = default;
    virtual void TrackEvent(Events event, const TrackedDetails& details = {}) = 0;
};
ENUM_NAMES(IMobileAppTrackingManager::Events, LevelUp, Payment, TutorialDone)

}  // namespace Verantis::Pavilo
