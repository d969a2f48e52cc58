#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Leaves a message for a player. It is listed until the client reports it fetched.
void Notify(World& world, int64_t player, int type, const Json& parameters, int delaySeconds = 0);

// With some types the client tells what the player has chosen. Their features give it:
//
//     static const ChoiceOf chosen(174, [](Request& request, const JsonObject& parameters, const Json& choice) { … });
struct ChoiceOf {
    using Handler = void (*)(Request& request, const JsonObject& parameters, const Json& choice);
    ChoiceOf(int type, Handler handler);
};

}  // namespace DevServer
