#include "social/guilds/GuildButton.h"

#include "engine/widgets/Label.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class GuildTeaserNotification;
class GuildWindowBase;

static const Views<GuildButton, GuildApplicationCounter, GuildWelcomeSign> knownGuildButton;

void GuildButton::Bind(Bindings& bind) { bind("OpenGuilds", &GuildButton::OpenGuilds); }

void GuildButton::OpenGuilds() {
    if (GuildManager::GuildsAreActive()) return bus->Publish(OpenWindow<GuildWindowBase>(this, nullptr, false));
    bus->Publish(Popup<GuildTeaserNotification>(this, std::make_shared<INotificationData>(),
                                                {{TextButton("alert_button_yes")}}));
}

void GuildApplicationCounter::Bind(Bindings& bind) { bind("Badge", badge)("ApplicationCounterLabel", counter); }

void GuildApplicationCounter::Init() {
    Listen<GuildApplicationsChangedMessage>(&GuildApplicationCounter::Show);
    Listen<GuildInvitationsChangedMessage>(&GuildApplicationCounter::Show);
    Listen<GuildDataUpdatedMessage>(&GuildApplicationCounter::Show);  // With another rank, too.
    Show();
}

void GuildApplicationCounter::Show() {
    const Service<GuildManager> guilds;
    const size_t count = guilds ? guilds->CountWaitingApplications() + guilds->InvitationBackendData.size() : 0;
    badge->SetActive(count > 0);
    counter->SetText(std::to_string(count));
}

void GuildWelcomeSign::Bind(Bindings& bind) { bind("Sign", sign); }

void GuildWelcomeSign::Init() {
    Listen<GuildDataUpdatedMessage>(&GuildWelcomeSign::Show);
    Show();
}

void GuildWelcomeSign::Show() {
    const Service<GuildManager> guilds;
    sign->SetShown(guilds && guilds->IsExpected());
}

}  // namespace Verantis::Pavilo
