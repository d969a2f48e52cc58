#pragma once

#include <vector>

#include "backend/UserRecords.h"
#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// What the guild's views show has changed: the guild itself, or the bonuses that it brings the player.
struct GuildDataUpdatedMessage : MessageBase {};

// Guilds have invited the player, or an invitation is answered. These are left.
struct GuildInvitationsChangedMessage : MessageBase {
    std::vector<VOBackendNotification> InvitationNotifications;
};

// An application to the player's guild is answered.
struct GuildApplicationsChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
