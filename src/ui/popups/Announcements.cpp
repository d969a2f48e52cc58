/*
 * Keeps in the settings what each player has been told and on which day, so that news that comes
 * unasked stays rare. The checks look under the player's own key. Those that grant a first telling
 * write it down at once; TellOnce leaves that to the closing of its popup.
 */
#include "ui/popups/Announcements.h"

#include <cstdlib>
#include <map>

#include "backend/IUserManager.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/DateTime.h"
#include "engine/data/Settings.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

bool MayAnnounce(int daysOfSilence) {
    const Service<IUserManager> users;
    const std::string lastDay = users->KeyOfPlayer("announcement_day");
    const auto today = static_cast<int>(users->LocalDateIn(0).UnixSeconds() / SecondsOfDay);
    Settings& settings = Application::Current().GetSettings();
    // Counts changes of the day, not hours. With a silence of 3 and day 100 noted, days 101 and
    // 102 are refused and 103 is granted.
    if (std::abs(today - settings.Whole(lastDay)) < daysOfSilence) return false;  // Also when its clock was set back.
    settings.SetWhole(lastDay, today);
    settings.TrySave();
    return true;
}

std::string LastAnnounced(const std::string& setting) {
    return Application::Current().GetSettings().Text(Service<IUserManager>()->KeyOfPlayer(setting));
}

bool WasAnnounced(const std::string& setting, const std::string& name) { return LastAnnounced(setting) == name; }

void RememberAnnounced(const std::string& setting, const std::string& name) {
    if (WasAnnounced(setting, name)) return;
    Settings& settings = Application::Current().GetSettings();
    settings.SetText(Service<IUserManager>()->KeyOfPlayer(setting), name);
    settings.TrySave();
}

bool IsFirstTime(const std::string& setting, const std::string& name) {
    if (WasAnnounced(setting, name)) return false;
    RememberAnnounced(setting, name);
    return true;
}

void TellOnce(const std::string& setting, const std::string& name, const ShowPopupMessage& news) {
    static std::map<std::string, std::weak_ptr<INotificationData>> waiting;  // By their settings.
    std::weak_ptr<INotificationData>& last = waiting[setting];
    // A weak pointer, so a popup that was dropped unclosed doesn't block the next attempt. While
    // one waits, other names under the same setting are turned away too.
    if (WasAnnounced(setting, name) || !last.expired()) return;
    INotificationData& data = *news.Config.Data;
    data.OnClose = [setting, name](INotification&) { RememberAnnounced(setting, name); };
    data.NeedsOnClose = true;
    // The capture copies the earlier condition before the assignment replaces it, so both still
    // count.
    data.IsOver = [setting, name, isOver = data.IsOver] { return WasAnnounced(setting, name) || (isOver && isOver()); };
    last = news.Config.Data;
    Service<IMessageBus>()->Publish(news);
}

bool MayAnnounceOnce(const std::string& setting, const std::string& name, int daysOfSilence) {
    // The order matters: MayAnnounce uses up the day, so it must not be asked about a name that
    // was told already.
    return !WasAnnounced(setting, name) && MayAnnounce(daysOfSilence) && IsFirstTime(setting, name);
}

}  // namespace Verantis::Core
