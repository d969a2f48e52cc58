#pragma once

#include <optional>
#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// The configuration text, by path: "remote/endpoint".
class IConfig {
public:
    virtual ~IConfig() = default;
    virtual std::optional<std::string> GetValue(const std::string& path) const = 0;
};

// The start-up driver configures every such service that the container makes.
class IConfigurable {
public:
    virtual ~IConfigurable() = default;
    virtual void Configure(const IConfig& config) = 0;
};

}  // namespace Verantis::Core
