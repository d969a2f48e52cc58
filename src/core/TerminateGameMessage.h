#pragma once

#include "core/MessageBus.h"
#include "core/WebError.h"

namespace Verantis::Core {

enum class TerminateError { UncaughtException = 0, CriticalCommunicationFault = 1, CriticalCommunicationTimeout = 2 };

// The one way to end the running game: an error popup follows, and its button starts the client again.
struct TerminateGameMessage : MessageBase {
    TerminateError ErrorType = {};
    WebError Error = {};
};

}  // namespace Verantis::Core
