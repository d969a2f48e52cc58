#pragma once

#include "social/guilds/GuildRecords.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class GuildRankNotification;

// Whose rank is to be changed.
class GuildRankNotificationData : public INotificationData {
public:
    VOGuildMember Member;
};

}  // namespace Verantis::Pavilo
