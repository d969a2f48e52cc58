#pragma once

#include <string>

#include "backend/JsonCall.h"
#include "core/Namespace.h"
#include "core/content/IErrorLogger.h"
#include "engine/base/Log.h"
#include "engine/data/OrderedMap.h"

namespace Verantis::Core {

class ErrorLoggerService : public BaseService {
public:
    explicit ErrorLoggerService(IRemoteServices* remoting);
    ~ErrorLoggerService() override;

    // Reports an error to the back end. The count says the how manieth of this run it is; 0: not counted.
    void ThrowException(LogType type, const std::string& error, const std::string& fullMessage, int logCount);

    TsJsonCall<Json(int logType, OrderedMap<std::string, std::string> report)> throwException{*this, "throwException"};
};

// Reports the first errors of each run, so that a broken client doesn't flood the back end.
class ErrorLogger : public Object, public IErrorLogger {
public:
    static constexpr int MostReports = 3;
    explicit ErrorLogger(ErrorLoggerService* service) : service(service) {}

    void LogError(LogType type, const std::string& log, const std::string& fullMessage);
    void LogAssetLoadingError(const std::string& resourceName, const std::string& fullMessage) override;
    void LogDownloadError(const std::string& error, const std::string& url) override;
    void ResetErrorCount() { loggedErrors = 0; }

private:
    ErrorLoggerService* service;
    int loggedErrors = 0;
};

}  // namespace Verantis::Core
