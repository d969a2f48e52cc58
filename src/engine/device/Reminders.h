#pragma once

#include <string>

namespace Engine {

struct Reminder {
    std::string Title;
    std::string Text;
    double Delay = 0;  // Seconds from now.
    int Number = 0;    // On its badge.
    std::string SmallIcon;
    std::string LargeIcon;
    std::string Channel;
};

// What the device shows by itself later, also while the game is away.
class Reminders {
public:
    virtual ~Reminders() = default;
    // Players can switch each channel off in the settings of their device, where they see name and description.
    virtual void AddChannel(const std::string& id, const std::string& name, const std::string& description) = 0;
    virtual void Add(const Reminder& reminder) = 0;
    virtual void RemoveAll() = 0;  // Those that wait, and those that are shown.
};

}  // namespace Engine
