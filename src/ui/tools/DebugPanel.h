#pragma once

#include <deque>
#include <string>
#include <vector>

#include "backend/RequestHistory.h"
#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/widgets/View.h"
#include "ui/tools/MemoryData.h"

namespace Verantis::Core {

// For accounts of developers: what the client and the back end say to each other and how long it takes, the log, a
// command line, the memory, and reminders to try out. A button in the lower right corner opens it. The log can also be
// shown over the game: see the configuration.
class DebugPanel : public View {
public:
    void ToggleActive() { open = !open; }
    static std::string DeviceIdentificationHash();  // By which developers know a device again.

    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    enum class Page { Requests, Log, Memory, Reminders };

    void Remember(const std::string& entry);
    void Draw(DeveloperGui& gui);
    void DrawLog(DeveloperGui& gui, size_t latest) const;
    void DrawSpeed(DeveloperGui& gui) const;
    void DrawRequests(DeveloperGui& gui, Rectangle area);
    void DrawReminders(DeveloperGui& gui);
    void SetDetails(const RequestHistory::Exchange& exchange, float width);

    bool open = false;
    Page page = Page::Requests;
    float frameTime = 1.0F / 30;  // Smoothed.
    float scrolledList = 0, scrolledDetails = 0, scrolledLog = 0;
    std::vector<std::string> details;  // Line by line.
    std::deque<std::string> log;       // The latest lines.
    MemoryData memory;
};

}  // namespace Verantis::Core
