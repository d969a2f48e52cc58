#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

class VersionCheck {
public:
    // Whether this client is as new as "major.minor[.build[.revision]]". The revision doesn't count, and no client is
    // as new as something that is no version.
    static bool CheckMinimumVersion(const std::string& version, bool skipOnDevServer);
};

}  // namespace Verantis::Core
