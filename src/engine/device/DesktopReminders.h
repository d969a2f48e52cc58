#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "engine/device/Reminders.h"

struct sd_bus;
struct sd_bus_message;

namespace Engine {

// Reminders become notifications of the desktop, as long as the program runs. Without a window or such a desktop only
// the log tells them.
class DesktopReminders : public Object, public Reminders {
public:
    DesktopReminders() = default;

    void AddChannel(const std::string& /*id*/, const std::string& /*name*/, const std::string& /*text*/) override {}
    void Add(const Reminder& reminder) override;
    void RemoveAll() override;

private:
    Task Show(Reminder reminder);
    bool Connect();
    std::shared_ptr<sd_bus_message> Describe(const Reminder& reminder) const;

    std::shared_ptr<sd_bus> bus;  // Of the player's session.
    std::vector<uint32_t> shown;
};

}  // namespace Engine
