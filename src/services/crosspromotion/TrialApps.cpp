/*
 * Remembers in the settings which store pages were opened, each address under a key made from its
 * package. An opened link reaches InstallFrom, which writes the entry; IsInstalled only asks
 * whether there is one, and Launch opens the address kept in it.
 */
#include "services/crosspromotion/TrialApps.h"

#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/device/Http.h"
#include "engine/device/Links.h"

namespace Tessaly {

using namespace Engine;

static const Verantis::Core::Offer<InstalledApps, TrialApps> offerTrialApps;

namespace {

std::string KeyOf(const std::string& package) { return "trial_app_" + package; }

void InstallFrom(const std::string& address) {
    constexpr std::string_view Page = "/crosspromo/store?app=";
    const size_t page = address.find(Page);
    if (page == address.npos) return;
    const std::string rest = address.substr(page + Page.size());
    Settings& settings = Application::Current().GetSettings();
    // From "/crosspromo/store?app=a.b&x=1" this takes "a.b"; without an '&' the rest of the
    // address is the package. It is unescaped so that the key matches the one IsInstalled builds
    // from the plain name.
    settings.SetText(KeyOf(UnescapeUrl(rest.substr(0, rest.find('&')))), address);
    settings.TrySave();
}

}  // namespace

TrialApps::TrialApps() { LinkOpened().Connect(this, InstallFrom); }

bool TrialApps::IsInstalled(const std::string& package) const {
    return Application::Current().GetSettings().Has(KeyOf(package));
}

void TrialApps::Launch(const std::string& package) {
    OpenLink(Application::Current().GetSettings().Text(KeyOf(package)));
}

}  // namespace Tessaly
