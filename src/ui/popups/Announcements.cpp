#include "ui/popups/Announcements.h"

#include <cstdlib>

#include "backend/IUserManager.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/DateTime.h"
#include "engine/data/Settings.h"

namespace Verantis::Core {

bool MayAnnounce(int daysOfSilence) {
    const Service<IUserManager> users;
    const std::string lastDay = users->KeyOfPlayer("announcement_day");
    const auto today = static_cast<int>(users->ServerTime().UnixSeconds() / SecondsOfDay);
    Settings& settings = Application::Current().GetSettings();
    if (std::abs(today - settings.Whole(lastDay)) < daysOfSilence) return false;  // Also when its clock was set back.
    settings.SetWhole(lastDay, today);
    settings.TrySave();
    return true;
}

std::string LastAnnounced(const char* setting) {
    return Application::Current().GetSettings().Text(Service<IUserManager>()->KeyOfPlayer(setting));
}

bool WasAnnounced(const char* setting, const std::string& name) { return LastAnnounced(setting) == name; }

void RememberAnnounced(const char* setting, const std::string& name) {
    Settings& settings = Application::Current().GetSettings();
    settings.SetText(Service<IUserManager>()->KeyOfPlayer(setting), name);
    settings.TrySave();
}

bool MayAnnounceOnce(const char* setting, const std::string& name, int daysOfSilence) {
    if (WasAnnounced(setting, name) || !MayAnnounce(daysOfSilence)) return false;
    RememberAnnounced(setting, name);
    return true;
}

}  // namespace Verantis::Core
