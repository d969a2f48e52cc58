#pragma once

#include <functional>
#include <string>

#include "core/Namespace.h"
#include "engine/device/Http.h"

namespace Verantis::Core {

// Headers of requests. Each is there once: adding another of the same name throws std::invalid_argument.
class WWWHeaders {
public:
    static std::string CreateAuthorization(const std::string& userName, const std::string& password);
    static void AddAuthorizationHeader(TextPairs& headers, const std::string& userName, const std::string& password);
    static void AddCookieHeader(TextPairs& headers, const std::string& cookie);
    static void AddHeaderField(TextPairs& headers, const std::string& name, const std::string& value);
};

class NetworkHelper {
public:
    // Asks without reading: the answer is true when the address exists. Start it as a task.
    static Task IsUrlReachable(std::string url, std::function<void(bool)> answer);
};

}  // namespace Verantis::Core
