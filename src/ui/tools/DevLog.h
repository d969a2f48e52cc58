#pragma once

#include <string>

#include "backend/JsonCall.h"

namespace Verantis::Core {

// Lets developers leave notes in the log of the back end: "note NAME TEXT" on the console.
class DevLog : public BaseService {
public:
    explicit DevLog(IRemoteServices* remoting);
    ~DevLog() override;
    void LogEvent(const std::string& identifier, const std::string& content) { track(identifier, content); }

    TsJsonCall<Json(std::string identifier, std::string content)> track{*this, "track"};
};

}  // namespace Verantis::Core
