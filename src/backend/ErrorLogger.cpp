/*
 * Sends error reports to the back end, together with the device and the latest traffic.
 * ErrorLogger decides what is reported and counts the errors; ErrorLoggerService fills in the
 * report and makes the call. Only LogError is limited by the count.
 */
#include "backend/ErrorLogger.h"

#include "backend/RequestHistory.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"

namespace Verantis::Core {

static const Offer<ErrorLogger> offerErrorLogger;
static const OfferAlias<IErrorLogger, ErrorLogger> offerIErrorLogger;
static const Offer<ErrorLoggerService> offerErrorLoggerService;

// A report that fails must not end the game, or one error would lead to the next.
ErrorLoggerService::ErrorLoggerService(IRemoteServices* remoting) : BaseService(remoting, "Util") {
    OnlyLogFailuresOf(throwException);
}
ErrorLoggerService::~ErrorLoggerService() = default;

void ErrorLoggerService::ThrowException(LogType type, const std::string& error, const std::string& fullMessage,
                                        int logCount) {
    const Platform& device = Application::Current().Device;
    OrderedMap<std::string, std::string> report;
    report["FullMessage"] = fullMessage;
    report["Message"] = error;
    report["DeviceType"] = device.DeviceModel;
    report["OSVersion"] = device.SystemName;
    report["ClientVersion"] = device.Version;
    report["IsEditor"] = device.Kind == DeviceKind::Editor ? "1" : "0";
    // The first counted error has 1 and isn't consequential; from the second on, an earlier one
    // may be the cause. Uncounted reports pass 0 and so are not marked either.
    report["IsConsequentialError"] = logCount > 1 ? "1" : "0";
    if (const std::string request = RequestHistory::LastRequest(); !request.empty()) report["LastRequest"] = request;
    if (const std::string response = RequestHistory::LastResponse(); !response.empty())
        report["LastResponse"] = response;
    throwException(static_cast<int>(type), report);
}

void ErrorLogger::LogError(LogType type, const std::string& log, const std::string& fullMessage) {
    // Other types don't raise the count but are held back by it: after a fourth error nothing more
    // goes out from here, until ResetErrorCount.
    const bool counts = type == LogType::Error || type == LogType::Exception;
    if (counts) ++loggedErrors;
    if (loggedErrors <= MostReports) service->ThrowException(type, log, fullMessage, loggedErrors);
}

void ErrorLogger::LogAssetLoadingError(const std::string& resourceName, const std::string& fullMessage) {
    // Passes by the limit and leaves the count alone, so missing assets don't use up the reports
    // meant for errors.
    service->ThrowException(LogType::Log, "failed to load asset: " + resourceName, fullMessage, 0);
}

void ErrorLogger::LogDownloadError(const std::string& error, const std::string& url) {
    service->ThrowException(LogType::Error, error, url, 0);
}

}  // namespace Verantis::Core
