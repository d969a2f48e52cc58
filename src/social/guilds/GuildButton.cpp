/*
 * Opens the guild window from a button, and keeps a badge and a welcome sign up to date. A press
 * leads to the window or to a teaser, depending on GuildsAreActive. The counter and the sign keep
 * no numbers: each message they listen for makes them ask GuildManager anew, and Init calls Show
 * once because no message need come by then. Without a GuildManager both stay hidden.
 */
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

static const Views<GuildButton, GuildCounter, GuildWelcomeSign> knownGuildButton;

void GuildButton::Bind(Bindings& bind) { bind("OpenGuilds", &GuildButton::OpenGuilds); }

void GuildButton::OpenGuilds() {
    if (GuildManager::GuildsAreActive()) return bus->Publish(OpenWindow<GuildWindowBase>(this, nullptr, false));
    bus->Publish(Popup<GuildTeaserNotification>(this, std::make_shared<INotificationData>(),
                                                {{TextButton("alert_button_yes")}}));
}

void GuildCounter::Bind(Bindings& bind) { bind("Badge", badge)("ApplicationCounterLabel", counter).Setting("of", of); }

void GuildCounter::Init() {
    Listen<GuildApplicationsChangedMessage>(&GuildCounter::Show);
    Listen<GuildInvitationsChangedMessage>(&GuildCounter::Show);
    Listen<GuildDataUpdatedMessage>(&GuildCounter::Show);  // With another rank, too.
    Show();
}

void GuildCounter::Show() {
    badge->SetActive(Count() > 0);
    counter->SetText(std::to_string(Count()));
}

size_t GuildCounter::Count() const {
    const Service<GuildManager> guilds;
    if (!guilds) return 0;
    // Any other value of "of", or none, adds everything up: 2 applications, 1 invitation and 3
    // unread notes give 6, while "applications" gives 2 and "wall" 3. Invitations count only in
    // the sum.
    if (of == "applications") return guilds->CountWaitingApplications();
    if (of == "wall") return guilds->UnreadShouts;
    return guilds->CountWaitingApplications() + guilds->InvitationBackendData.size() + guilds->UnreadShouts;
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
