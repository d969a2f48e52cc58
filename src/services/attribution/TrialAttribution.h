#pragma once

#include <optional>

#include "core/Namespace.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "engine/device/InstallAttribution.h"

namespace Verantis::Pavilo {

// Stands for the platform's service where there is none: the development back end takes its events, and tells those who
// ask what it has got.
class TrialAttribution : public Object, public InstallAttribution {
public:
    TrialAttribution() = default;

    void Start(const AttributionSession& begun) override { session = begun; }
    void Stop() override;
    void Pause() override {}
    void Resume() override {}
    void Send(const AttributionEvent& event, std::function<void(const std::string& problem)> done) override;

private:
    std::optional<AttributionSession> session;
};

}  // namespace Verantis::Pavilo
