#pragma once

#include <functional>
#include <string>

#include "engine/device/Http.h"

namespace Engine {

struct AttributionSession {
    std::string AppToken;
    std::string AppSecret;
    bool Sandbox = false;  // For trials: it counts nothing.
    TextPairs Parameters;
};

struct AttributionEvent {
    std::string Token;  // What the service calls this kind of event.
    TextPairs Parameters;
    double Revenue = 0;
    std::string Currency = {};  // By its code.
    std::string TransactionId = {};
};

// Learns which advertisement a new player has followed, and how far they get.
class InstallAttribution {
public:
    virtual ~InstallAttribution() = default;
    virtual void Start(const AttributionSession& session) = 0;  // Only when the player allows it.
    virtual void Stop() = 0;                                    // From now on it neither learns nor sends anything.
    virtual void Pause() = 0;                                   // The game goes to the background,
    virtual void Resume() = 0;                                  // and comes back.
    // The text tells what went wrong; empty: nothing.
    virtual void Send(const AttributionEvent& event, std::function<void(const std::string& problem)> done) = 0;
};

}  // namespace Engine
