#pragma once

#include <memory>
#include <vector>

#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

// Popups of guilds bring their own buttons, and a cross to close them:
// bus->Publish(GuildPopup<GuildInviteNotification>(this));
template <class View>
ShowPopupMessage GuildPopup(Object* sender, std::shared_ptr<INotificationData> data = nullptr) {
    if (!data) data = std::make_shared<INotificationData>();
    return Popup<View>(sender, std::move(data), NoButtons);
}

}  // namespace Verantis::Pavilo
