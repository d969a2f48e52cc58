#pragma once

#include <optional>
#include <vector>

#include "core/Initializer.h"
#include "events/IMiniEventManager.h"

namespace Verantis::Pavilo {

class EventService;
class ExecutionBatchManager;

// Knows the events of the next hours, and tells when one begins or ends.
class MiniEventManager : public InitializableService, public IMiniEventManager {
public:
    MiniEventManager(IMessageBus* bus, EventService* service, ExecutionBatchManager* batches);

    InitPriority Priority() const override { return InitPriority::Done; }
    const std::vector<VOMiniEvent>& CurrentEvents() const { return events; }
    const VOMiniEvent* CurrentActiveEvent() const;  // The first one; null: none is running.
    const VOMiniEvent* GetEvent(const std::string& name, float value) const override;

    static std::string PictureOf(const VOMiniEvent& event);  // Below the address of the content.

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { events.clear(); }

private:
    void Receive(const std::vector<VOMiniEvent>& received);
    void TellChange();
    std::optional<double> NextChange() const;  // Seconds until an event begins or ends.
    Task Follow();

    EventService* service;
    ExecutionBatchManager* batches;
    std::vector<VOMiniEvent> events;
    TaskHandle following;
};

}  // namespace Verantis::Pavilo
