#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// Tells the back end which content couldn't be loaded. These reports don't count among the errors of a run.
class IErrorLogger {
public:
    virtual ~IErrorLogger() = default;
    virtual void LogAssetLoadingError(const std::string& resourceName, const std::string& fullMessage) = 0;
    virtual void LogDownloadError(const std::string& error, const std::string& url) = 0;
};

}  // namespace Verantis::Core
