#include "core/Logger.h"

#include <chrono>

#include "core/WebError.h"

namespace Verantis::Core {

namespace {

long long Milliseconds() {
    using namespace std::chrono;
    static const auto start = steady_clock::now();
    return duration_cast<milliseconds>(steady_clock::now() - start).count();
}

long long lastTimeLog = 0;

}  // namespace

Event<const LogEventArgs&>& Logger::LoggingMessage() {
    static Event<const LogEventArgs&> event;
    return event;
}

void Logger::Log(const std::string& message, LogLevel level) { LoggingMessage()({message, level}); }

void Logger::Log(const WebError& error) {
    std::string text = error.message + "\n";
    for (const std::string& line : error.data) text += line + "\n";
    Log(text, LogLevel::Error);
}

void Logger::ResetTime() { lastTimeLog = Milliseconds(); }

void Logger::TimeLog(const std::string& tag) {
    Log("[time]" + tag + " took " + std::to_string(Milliseconds() - lastTimeLog) + "ms");
    lastTimeLog = Milliseconds();
}

}  // namespace Verantis::Core
