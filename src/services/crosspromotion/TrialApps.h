#pragma once

#include "engine/base/Object.h"
#include "engine/device/InstalledApps.h"

namespace Tessaly {

// Desktops have no store for the house's games. There one counts as installed once the player has opened its page in
// the trial store of the development back end, and starting it opens that page again.
class TrialApps : public Engine::Object, public Engine::InstalledApps {
public:
    TrialApps();
    bool IsInstalled(const std::string& package) const override;
    void Launch(const std::string& package) override;
};

}  // namespace Tessaly
