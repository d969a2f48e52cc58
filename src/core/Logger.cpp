/*
 * Passes log entries to listeners and, from warnings on, to the engine's log. It also turns
 * exceptions of a step into warnings and measures stretches of time.
 */
#include "core/Logger.h"

#include <chrono>

#include "core/WebError.h"
#include "engine/base/Log.h"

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
    // Created at the first use, so it is there even for code that logs while other static objects
    // are being set up.
    static Event<const LogEventArgs&> event;
    return event;
}

void Logger::Log(const std::string& message, LogLevel level) {
    // Listeners come first. The entry refers to the caller's message, so whoever wants it later
    // has to copy the text.
    LoggingMessage()({message, level});
    if (level == LogLevel::Warning) LogWarning(message);
    if (level == LogLevel::Error) LogError(message);
}

void Logger::Log(const WebError& error) {
    std::string text = error.message;
    for (const std::string& line : error.data) text += "\n" + line;
    Log(text, LogLevel::Warning);
}

bool Logger::Attempt(const std::string& what, const std::function<void()>& step) {
    try {
        step();
        // Only what derives from std::exception becomes a warning; anything else thrown passes
        // through to the caller.
        return true;
    } catch (const std::exception&) {
        Log(what + ": " + DescribeException(), LogLevel::Warning);
        return false;
    }
}

void Logger::ResetTime() { lastTimeLog = Milliseconds(); }

void Logger::TimeLog(const std::string& tag) {
    Log("[time]" + tag + " took " + std::to_string(Milliseconds() - lastTimeLog) + "ms");
    // Restarts the stopwatch, so that TimeLog calls in a row each measure their own stretch.
    lastTimeLog = Milliseconds();
}

}  // namespace Verantis::Core
