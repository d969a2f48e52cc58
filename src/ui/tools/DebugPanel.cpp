/*
 * Draws the developers' panel and the log on top of the game, and keeps the lines and figures that
 * they need. OnCreated connects it to the interface's drawing and to two log sources; Remember
 * fills the log even while the panel is closed, and OnFrame smooths the frame time. Draw then
 * picks one page by its tab, while requests are read straight from RequestHistory. Choosing a
 * request copies its text into details, which is all that the right-hand side shows.
 */
#include "ui/tools/DebugPanel.h"

#include <algorithm>
#include <cmath>

#include "core/Launch.h"
#include "core/Logger.h"
#include "core/PushNotificationMessage.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Hash.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/layout/Views.h"
#include "engine/widgets/DeveloperGui.h"
#include "ui/tools/ScreenShot.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Core {

namespace {

constexpr const char* DeviceIdentificationSalt = "Löwen, Bären und Käuzchen dürfen früh schlafen, Störche am Abend.";
constexpr size_t MostLogLines = 1000;
constexpr size_t LongestLogLine = 300;
constexpr size_t LinesOverTheGame = 10;
constexpr float LetterWidth = 8;  // Nearly: lines are cut before they leave their area.
constexpr Color Green{0.4F, 1, 0.4F, 1}, Yellow{1, 0.9F, 0.3F, 1}, Red{1, 0.45F, 0.4F, 1};

// Green up to the first limit, red above the second.
Color Rate(double value, double fair, double bad) { return value > bad ? Red : value > fair ? Yellow : Green; }
Color RateTime(double seconds) { return Rate(seconds, 0.25, 1); }

double Duration(const RequestHistory::Exchange& exchange) { return exchange.answeredAt - exchange.sentAt; }
// An answer time of zero marks a request that is still pending; Duration means something only once
// this is true.
bool Answered(const RequestHistory::Exchange& exchange) { return exchange.answeredAt > 0; }

std::string TimeText(double seconds) { return NumberText(seconds, 3) + "sec."; }

// An answer that is no JSON is shown as it came, so a plain error text stays legible.
std::string Readable(const std::string& answer) {
    try {
        return Json::Parse(answer).Indented();
    } catch (const JsonError&) {
        return answer;
    }
}

void AppendLines(std::vector<std::string>& lines, const std::string& text, size_t longest) {
    for (const std::string& line : Split(text, '\n')) {
        const std::u32string letters = CodePoints(line);
        // An empty line still gives one row, thanks to the test for zero. With longest at 10, a
        // line of 25 letters gives rows from 0, 10 and 20; counting code points keeps a letter of
        // several bytes whole.
        for (size_t begin = 0; begin == 0 || begin < letters.size(); begin += longest) {
            lines.push_back(Utf8(std::u32string_view(letters).substr(begin, longest)));
        }
    }
}

}  // namespace

static const Views<DebugPanel> knownDebugPanel;

std::string DebugPanel::DeviceIdentificationHash() {
    const Platform& device = Application::Current().Device;
    const std::string source =
        Join({device.DeviceId, device.DeviceModel, device.SystemName, std::to_string(device.GraphicsVendor),
              std::to_string(device.ProcessorMegahertz), DeviceIdentificationSalt},
             "|");
    // Any change to the order, the separator or the salt gives devices a new hash, so that known
    // ones no longer match.
    return UpperHex(Sha512(AsciiText(source)));
}

void DebugPanel::OnCreated() {
    Host().Add<ScreenShot>();
    auto& gui = DeveloperGui::Of(Application::Current().GetInterface());
    gui.Drawing.Connect(this, [this](DeveloperGui& gui) {
        if (Launch::ShowsLog) {
            gui.Area({10, gui.Height() - 300, gui.Width() - 20, 250}, [&] { DrawLog(gui, LinesOverTheGame); });
        }
        if (Launch::DebugAccess) Draw(gui);
    });
    Logged().Connect(this, [this](LogType, const std::string& text, const auto&) { Remember(text); });
    Logger::LoggingMessage().Connect(this, [this](const LogEventArgs& entry) {
        if (entry.level < LogLevel::Warning) Remember(entry.message);  // The others come with the engine's log.
    });
}

// Whole answers of the back end are on the page of the requests.
void DebugPanel::Remember(const std::string& entry) {
    if (!Launch::ShowsLog && !Launch::DebugAccess) return;
    for (const std::string& line : Split(entry, '\n')) {
        log.push_back(Utf8(CodePoints(line.substr(0, LongestLogLine))));
        // One line goes for each that comes, so the log never holds more than 1000 after this.
        if (log.size() > MostLogLines) log.pop_front();
    }
}

void DebugPanel::DrawLog(DeveloperGui& gui, size_t latest) const {
    // Taking the smaller number keeps the unsigned start from wrapping: with 3 lines and 10 wanted
    // it starts at 0, with 1000 lines at 990.
    for (size_t line = log.size() - std::min(log.size(), latest); line < log.size(); ++line) gui.Label(log[line]);
}

// Each frame moves the value a tenth of the way to the latest: from 0.030, a frame of 0.130 gives
// 0.040.
void DebugPanel::OnFrame(float) { frameTime += (Application::Current().Time.RealFrameTime() - frameTime) * 0.1F; }

void DebugPanel::Draw(DeveloperGui& gui) {
    if (gui.Button("DebugPanel", {gui.Width() - 170, gui.Height() - 55, 100, 50})) ToggleActive();
    if (!open) return;

    DrawSpeed(gui);
    // In the order of Page: the index of a tab is cast to it, so both must change together.
    constexpr std::array Pages{"Requests", "Log", "Memory", "Reminders"};
    for (size_t index = 0; index < Pages.size(); ++index) {
        const Rectangle tab{320 + static_cast<float>(index) * 110, 10, 100, 30};
        if (gui.Button(Pages[index], tab)) page = static_cast<Page>(index);
    }
    gui.Area({320, 48, 430, 60}, [&gui] { TestConsole::Draw(gui); });

    // Ends 65 above the lower edge, which is 10 above the button that closes the panel.
    const Rectangle area{10, 118, gui.Width() - 20, gui.Height() - 183};
    // This page has two scroll areas of its own; the other three share one, and its position.
    if (page == Page::Requests) return DrawRequests(gui, area);
    gui.ScrollArea(area, scrolledLog, [&] {
        if (page == Page::Memory) return memory.Print(gui);
        if (page == Page::Reminders) return DrawReminders(gui);
        DrawLog(gui, MostLogLines);
    });
}

void DebugPanel::DrawSpeed(DeveloperGui& gui) const {
    const auto& exchanges = RequestHistory::Exchanges();
    const auto answered = static_cast<double>(std::ranges::count_if(exchanges, Answered));
    const double pending = static_cast<double>(exchanges.size()) - answered;
    double total = 0;
    for (const auto& exchange : exchanges) total += Answered(exchange) ? Duration(exchange) : 0;
    const double average = answered > 0 ? total / answered : 0;

    // The floor avoids a division by zero and caps the display at 1000.
    const double framesPerSecond = std::round(1 / std::max(frameTime, 0.001F));
    const double missing = 1 - framesPerSecond / Application::Current().TargetFrameRate;
    gui.Area({10, 10, 300, 98}, [&] {
        // The limits sit just under a quarter and a half: with a target of 60, 46 is green, 45 is
        // yellow (0.25 missing) and 30 is red (0.5 missing).
        gui.Label("FPS: " + NumberText(framesPerSecond), Rate(missing, 0.249, 0.499));
        gui.Label("Pending Requests: " + NumberText(pending), Rate(pending, 1, 4));
        gui.Label("Average Request Time: " + TimeText(average), RateTime(average));
    });
}

void DebugPanel::DrawRequests(DeveloperGui& gui, Rectangle area) {
    const float listWidth = std::round(area.width * 0.4F);
    const Rectangle detailArea{area.x + listWidth + 10, area.y, area.width - listWidth - 10, area.height};
    const auto& exchanges = RequestHistory::Exchanges();
    gui.ScrollArea({area.x, area.y, listWidth, area.height}, scrolledList, [&] {
        // From the back, so that the last entry of the history is on top.
        for (auto exchange = exchanges.rbegin(); exchange != exchanges.rend(); ++exchange) {
            const std::string time = Answered(*exchange) ? TimeText(Duration(*exchange)) : "pending";
            const Color ink = Answered(*exchange) ? RateTime(Duration(*exchange)) : Yellow;
            const std::string row = time + "  " + std::to_string(exchange->id) + ": " + exchange->request;
            // The details are a copy from this moment: a request chosen while pending shows its
            // answer only when it is chosen again.
            if (gui.Button(row, listWidth, ink)) SetDetails(*exchange, detailArea.width);
        }
    });
    gui.ScrollArea(detailArea, scrolledDetails, [&] {
        for (const std::string& line : details) gui.Label(line);
    });
}

void DebugPanel::SetDetails(const RequestHistory::Exchange& exchange, float width) {
    const auto longest = static_cast<size_t>(width / LetterWidth);
    scrolledDetails = 0;
    details.clear();
    details.push_back("RequestId: " + std::to_string(exchange.id));
    if (Answered(exchange)) details.push_back("ExecutionTime: " + TimeText(Duration(exchange)));
    details.insert(details.end(), {"", "Request:"});
    AppendLines(details, exchange.request, longest);
    details.insert(details.end(), {"", "Response:"});
    AppendLines(details, Readable(exchange.response), longest);
}

void DebugPanel::DrawReminders(DeveloperGui& gui) {
    gui.Label("Remind me now of:");
    for (const EnumEntry& type : EnumTableOf(PushNotificationType{}).Entries()) {
        const auto reminder = static_cast<PushNotificationType>(type.value);
        // The first test skips All before a button for it is drawn.
        if (reminder == PushNotificationType::All || !gui.Button(type.name, 240)) continue;
        Service<IMessageBus>()->Publish(
            PushNotificationMessage(this, PushNotificationMessage::ActionType::Add, reminder, 0, 13));
    }
}

}  // namespace Verantis::Core
