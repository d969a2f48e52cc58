#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// What the guild's views show has changed: the guild itself, or the bonuses that it brings the player.
struct GuildDataUpdatedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
