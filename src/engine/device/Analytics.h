#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

// Counts what players pay with real money, and how far new ones get. Desktops have no such service: there the log tells
// it.
class Analytics {
public:
    virtual ~Analytics() = default;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void TrackEvent(const std::string& /*name*/, const std::vector<std::string>& /*arguments*/) {}
    virtual void AddTransaction(const std::string& productId, int64_t priceMicros, const std::string& currency) = 0;
};

// The service itself. The game speaks to Analytics, which knows what the player allows.
class DeviceAnalytics : public Analytics {};

}  // namespace Engine
