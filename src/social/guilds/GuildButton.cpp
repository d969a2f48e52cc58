#include "social/guilds/GuildButton.h"

#include <cmath>

#include "backend/IGameConstants.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardNotificationData.h"

namespace Verantis::Pavilo {

class GuildTeaserNotification;
class GuildWindowBase;

static const Views<GuildButton> known;

static bool GuildsAreActive() {
    return Const::Has("guilds_active") && std::abs(Const::GetNumber("guilds_active") - 1) < 0.1F;
}

void GuildButton::Bind(Bindings& bind) { bind("OpenGuilds", &GuildButton::OpenGuilds); }

void GuildButton::OpenGuilds() {
    if (GuildsAreActive()) return bus->Publish(OpenWindow<GuildWindowBase>(this, nullptr, false));
    bus->Publish(Popup<GuildTeaserNotification>(this, std::make_shared<StandardNotificationData>(),
                                                {{TextButton("alert_button_yes")}}));
}

}  // namespace Verantis::Pavilo
