#include "social/guilds/GuildButton.h"

#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class GuildTeaserNotification;
class GuildWindowBase;

static const Views<GuildButton> knownGuildButton;

void GuildButton::Bind(Bindings& bind) { bind("OpenGuilds", &GuildButton::OpenGuilds); }

void GuildButton::OpenGuilds() {
    if (GuildManager::GuildsAreActive()) return bus->Publish(OpenWindow<GuildWindowBase>(this, nullptr, false));
    bus->Publish(Popup<GuildTeaserNotification>(this, std::make_shared<INotificationData>(),
                                                {{TextButton("alert_button_yes")}}));
}

}  // namespace Verantis::Pavilo
