#pragma once

#include "backend/WebError.h"
#include "core/MessageBus.h"

namespace Verantis::Core {

enum class TerminateError { UncaughtException = 0, CriticalCommunicationFault = 1, CriticalCommunicationTimeout = 2 };

// The one way to end the running game: an error popup follows, and its button starts the client again.
class TerminateGameMessage : public MessageBase {
public:
    TerminateGameMessage(Engine::Object* sender, TerminateError type, WebError error = {})
        : MessageBase(sender), ErrorType(type), Error(std::move(error)) {}
    TerminateError ErrorType;
    WebError Error;
};

}  // namespace Verantis::Core
