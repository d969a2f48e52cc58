#pragma once

#include <functional>
#include <string>

#include "core/Namespace.h"
#include "engine/base/Event.h"

namespace Verantis::Core {

struct WebError;

enum class LogLevel { Trace = 0, Log = 1, Warning = 2, Error = 3 };

struct LogEventArgs {
    const std::string& message;
    LogLevel level;
};

// The log of the game's own code; texts usually begin with the tag of their area: "[RPC]", "[Cache]". It stores
// nothing: each entry goes at once to whoever listens, which is the debug panel. Warnings and errors go on to the
// engine's log, and so to the console. Errors are faults of the client: they are reported to the back end, and end the
// game on phones. Broken content, or an answer that can't be used, is a warning.
class Logger {
public:
    static void Log(const std::string& message, LogLevel level = LogLevel::Log);
    static void Log(const WebError& error);  // What a call came to, as a warning.
    // Runs a step that goes by what has come from outside. False, and a warning: it can't be used, and costs nothing
    // else.
    static bool Attempt(const std::string& what, const std::function<void()>& step);

    // Stopwatch for stretches of work: ResetTime(); …; TimeLog("parse"); logs "[time]parse took 12ms".
    static void ResetTime();
    static void TimeLog(const std::string& tag);

    static Event<const LogEventArgs&>& LoggingMessage();
};

}  // namespace Verantis::Core
