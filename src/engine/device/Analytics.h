#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Engine {

// Counts what players pay with real money. Desktops have no such service: there the log tells it.
class Analytics {
public:
    virtual ~Analytics() = default;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void AddTransaction(const std::string& productId, int64_t priceMicros, const std::string& currency) = 0;
};

// The service itself. The game speaks to Analytics, which knows what the player allows.
class DeviceAnalytics : public Analytics {
public:
    // Where players see what it knows about them. Without a problem there is an address.
    virtual void FindPrivacyPage(std::function<void(const std::string& address, const std::string& problem)> done) = 0;
};

}  // namespace Engine
