#include "services/consent/SDKConsentManagementModule.h"

#include <algorithm>

#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "services/languages/LanguageHelper.h"

namespace Tessaly {

using Engine::Application;
using Verantis::Core::Logger;

static const Verantis::Core::Offer<SDKConsentManagementModule> offerSDKConsentManagementModule;

void SDKConsentManagementModule::Configure(const Verantis::Core::IConfig& config) {
    appName = config.GetValue("consent/app");
    domain = config.GetValue("consent/domain");
    inUse.clear();
    for (const std::string& name : Engine::Split(config.GetValue("consent/software"), ' ')) {
        if (const auto software = Engine::ParseEnum<SDKIdentifier>(name)) inUse.push_back(*software);
    }
    std::ranges::sort(inUse);
}

std::string SDKConsentManagementModule::KeyOf(SDKIdentifier software) const {
    return "tessaly_" + appName + "_" + Engine::EnumName(software) + "_allowed_to_track";
}

bool SDKConsentManagementModule::HasUserAllowedToTrack(SDKIdentifier software) const {
    return Engine::Contains(inUse, software) && Application::Current().GetSettings().Whole(KeyOf(software)) == 1;
}

void SDKConsentManagementModule::SetUserHasAllowedToTrack(SDKIdentifier software, bool allowed) {
    Engine::Settings& settings = Application::Current().GetSettings();
    const int decision = allowed ? 1 : 0;
    if (settings.Whole(KeyOf(software), -1) == decision) return;
    settings.SetWhole(KeyOf(software), decision);
    settings.TrySave();
    Logger::Log("[SDKConsentManager] Set User Permission to track for " + Engine::EnumName(software) + " to " +
                std::to_string(decision));
    SDKConsentChangedAction(software);
}

bool SDKConsentManagementModule::AndroidPopupNeedsToBeDisplayed() const {
    const Engine::Settings& settings = Application::Current().GetSettings();
    return std::ranges::any_of(inUse, [&](SDKIdentifier software) { return !settings.Has(KeyOf(software)); });
}

std::string SDKConsentManagementModule::PrivacyPage() const {
    const std::string code = LanguageHelper::GetLanguageCode(Application::Current().Device.SystemLanguage);
    return "https://" + Engine::LowerCase(code) + "." + domain + "/privacy";
}

}  // namespace Tessaly
