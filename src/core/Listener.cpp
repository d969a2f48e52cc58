/*
 * Ends a listener's subscriptions; the list is emptied before the first Dispose, so changes to it
 * meanwhile can't disturb the loop.
 */
#include "core/Listener.h"

namespace Verantis::Core {

void Listener::StopListening() {
    for (MessageSubscriptionToken& token : std::exchange(tokens, {})) token.Dispose();
}

}  // namespace Verantis::Core
