/*
 * Announces a new page of notifications, without carrying the page itself.
 */
#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

struct SystemNotificationsReceivedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
