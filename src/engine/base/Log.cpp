/*
 * Formats log entries and passes each to the error output and the listeners. Every way of logging
 * ends in Write.
 */
#include "engine/base/Log.h"

#include <array>
#include <cstdio>
#include <exception>

#include "engine/base/TypeName.h"

namespace Engine {

namespace {

bool silent = false;

void Write(LogType type, const std::string& text, const std::string& stack) {
    // Indexed by the value of LogType, so the order must match the enum.
    static constexpr std::array Names{"error: ", "assert: ", "warning: ", "", "exception: "};
    if (!silent) std::fprintf(stderr, "%s%s\n", Names.at(static_cast<size_t>(type)), text.c_str());
    Logged()(type, text, stack);
}

}  // namespace

std::string DescribeException() {
    try {
        // Throws the handled error again to learn its class; outside a catch block this ends the
        // program.
        throw;
    } catch (const std::exception& error) {
        std::string text = TypeNameOf(error) + ": " + error.what();
        try {
            std::rethrow_if_nested(error);
        } catch (...) {
            // Here the cause is the handled error, so the recursion walks down the chain.
            return text + ", because of " + DescribeException();
        }
        return text;
    } catch (...) {
        return "unknown error";
    }
}

void Log(LogType type, const std::string& text) { Write(type, text, ""); }

void LogException(const std::string& where) {
    Write(LogType::Exception, DescribeException() + " (in " + where + ")", "at " + where);
}

Event<LogType, const std::string&, const std::string&>& Logged() {
    // Created at first use, so even early entries find it.
    static Event<LogType, const std::string&, const std::string&> event;
    return event;
}

void SetLogSilent(bool value) { silent = value; }

}  // namespace Engine
