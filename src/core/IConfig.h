#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// The configuration text, by path: "remote/endpoint". Everybody may ask the container for it: Service<IConfig>.
class IConfig {
public:
    virtual ~IConfig() = default;
    virtual std::string GetValue(const std::string& path) const = 0;  // Empty when it has none.
};

// What the start-up itself needs stands before the configuration has been read, and is given it then.
class IConfigurable {
public:
    virtual ~IConfigurable() = default;
    virtual void Configure(const IConfig& config) = 0;
};

}  // namespace Verantis::Core
