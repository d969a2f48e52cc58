#pragma once

#include "core/TerminateGameMessage.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"

namespace Verantis::Core {

class Bootstrap;

// Ends the running game when something went wrong that it cannot survive: every service is reset, a popup says why, and
// closing it starts the client again. It also watches the engine's log and reports errors to the back end.
class Termination : public Object {
public:
    explicit Termination(Bootstrap& bootstrap);
    void Update(float gameSeconds);

private:
    enum class State { Running, Ending, PopupShown };

    void Request(const TerminateGameMessage& message);
    void ReadLog(LogType type, const std::string& text, const std::string& stack);
    void ShowPopup();
    std::string Title() const;
    std::string Content() const;
    std::string Reason() const;
    const char* AccountProblem() const;
    bool ServerSays() const { return error.fromServer && !AccountProblem(); }  // Its message tells the player why.

    Bootstrap& bootstrap;
    IMessageBus& bus;
    State state = State::Running;
    TerminateError type = TerminateError::UncaughtException;
    WebError error;
    float countdown = 0;
    bool readingLog = false;
};

}  // namespace Verantis::Core
