#pragma once

#include "devserver/Calls.h"
#include "src/backend/NotificationType.h"

namespace DevServer {

using Verantis::Core::NotificationType;

// Leaves a message for a player. It is listed until the client reports it fetched. Neighbours need none.
void Notify(World& world, int64_t player, NotificationType type, const Json& parameters);
NotificationType TypeOf(const JsonObject& notification);

// With some types the client tells what the player has chosen. Their features give it:
//
//     static const ChoiceOf knownPackage(NotificationType::PaymentSelection,
//                                        [](Request& request, const JsonObject& parameters, const Json& choice) { … });
struct ChoiceOf {
    using Handler = void (*)(Request& request, const JsonObject& parameters, const Json& choice);
    ChoiceOf(NotificationType type, Handler handler);
};

// What becomes news by the time alone: a contract that ends, a baby that is born. Asked before a player's messages are
// listed.
//
//     static const DueNews knownEmployees(Dismiss);
struct DueNews {
    using Look = void (*)(Request& request);
    explicit DueNews(Look look) { All().push_back(look); }
    static std::vector<Look>& All() {
        static std::vector<Look> all;
        return all;
    }
};

}  // namespace DevServer
