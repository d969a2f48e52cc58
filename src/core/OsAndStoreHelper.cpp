/*
 * Tells the system and the app store of the current device, both derived from
 * Application::Current() on each call.
 */
#include "core/OsAndStoreHelper.h"

#include "engine/app/Application.h"

namespace Verantis::Core {

std::string OsAndStoreHelper::OS() {
    switch (Application::Current().Device.System) {
        case OperatingSystem::Windows:
            return "windows";
        case OperatingSystem::Ios:
            return "ios";
        default:
            return "android";
    }
}

// The stores are function statics, so the returned reference stays valid after the call.
const AppStoreObject& OsAndStoreHelper::AppStore() {
    static const AppStoreObject amazon{"amazon", "https://www.amazon.com/appstore", "amzn://"};
    static const AppStoreObject apple{"apple", "https://apps.apple.com", "itms-apps://"};
    static const AppStoreObject google{"google", "https://play.google.com/store", "market://"};
    const Platform& device = Application::Current().Device;
    if (device.System == OperatingSystem::Ios) return apple;
    // Systems other than iOS get here, Windows too. The search heeds case: "amazon" in the model
    // still gives google.
    return device.DeviceModel.find("Amazon") == std::string::npos ? google : amazon;
}

}  // namespace Verantis::Core
