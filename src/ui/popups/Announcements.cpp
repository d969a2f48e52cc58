#include "ui/popups/Announcements.h"

#include <cstdlib>

#include "backend/IUserManager.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/DateTime.h"
#include "engine/data/Settings.h"

namespace Verantis::Core {

bool MayAnnounce(int daysOfSilence) {
    constexpr const char* LastDay = "announcement_day";
    const auto today = static_cast<int>(Service<IUserManager>()->ServerTime().UnixSeconds() / SecondsOfDay);
    Settings& settings = Application::Current().GetSettings();
    if (std::abs(today - settings.Whole(LastDay)) < daysOfSilence) return false;  // Also when its clock was set back.
    settings.SetWhole(LastDay, today);
    settings.TrySave();
    return true;
}

bool MayAnnounceOnce(const char* setting, const std::string& name, int daysOfSilence) {
    Settings& settings = Application::Current().GetSettings();
    if (settings.Text(setting) == name || !MayAnnounce(daysOfSilence)) return false;
    settings.SetText(setting, name);
    settings.TrySave();
    return true;
}

}  // namespace Verantis::Core
