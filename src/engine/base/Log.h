#pragma once

#include <string>

#include "engine/base/Event.h"

namespace Engine {

enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

// Writes one line to the standard error output and tells every listener of Logged().
void Log(LogType type, const std::string& text);
inline void Log(const std::string& text) { Log(LogType::Log, text); }
inline void LogWarning(const std::string& text) { Log(LogType::Warning, text); }
inline void LogError(const std::string& text) { Log(LogType::Error, text); }
// Call inside a catch block: logs the error that is being handled. `where` says who failed: "BankWindow.Update".
void LogException(const std::string& where);
std::string DescribeException();  // Likewise: class and text of that error, and of its causes.
// Runs a step that must not keep others from theirs: what it throws is logged.
template <class Step>
void Guard(const std::string& where, Step&& step) {
    try {
        step();
    } catch (...) {
        LogException(where);
    }
}

// Type, text, and the stack text (empty but for exceptions).
Event<LogType, const std::string&, const std::string&>& Logged();

// Tests set this to keep their output readable: entries reach the listeners only.
void SetLogSilent(bool silent);

}  // namespace Engine
