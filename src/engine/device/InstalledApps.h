#pragma once

#include <string>

namespace Engine {

// Other apps on the device, by the names of their packages.
class InstalledApps {
public:
    virtual ~InstalledApps() = default;
    virtual bool IsInstalled(const std::string& package) const = 0;
    virtual void Launch(const std::string& package) = 0;
};

}  // namespace Engine
