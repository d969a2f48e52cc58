#include "core/ServiceConfig.h"

#include "backend/GameConstants.h"
#include "backend/Localization.h"
#include "backend/RemoteServices.h"
#include "backend/UserManager.h"
#include "backend/UserService.h"
#include "backend/UtilService.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/MessageBus.h"
#include "core/Updater.h"

namespace Verantis::Core {

void ServiceConfig::LoadConfig(const std::string& text) {
    configData = Engine::Xml::Parse(text, "configuration");
    if (configData.Name() != "config") configData.Fail("the configuration begins with <config>");
}

void ServiceConfig::SetValue(const std::string& path, const std::string& value) {
    Engine::Xml element = configData.Select(path);
    if (!element) configData.Fail("no element " + path);
    element.SetText(value);
}

std::optional<std::string> ServiceConfig::GetValue(const std::string& path) const {
    if (!configData) {
        Logger::Log("_configData not loaded, yet! Trying to get Value: " + path);
        return {};
    }
    const Engine::Xml element = configData.Select(path);
    if (!element) {
        Logger::Log("Tried to get unknown config value: " + path, LogLevel::Error);
        return {};
    }
    return element.Text();
}

// The order matters only where a type stands twice: the later line serves.
void ServiceConfig::ConfigureServiceLocator(ServiceManager& locator) {
    locator.RegisterSingleton<IInitializer, ApplicationInitializer>();
    locator.RegisterSingleton<IUpdater, ApplicationUpdater>();
    locator.RegisterSingleton<IRemoteServices, RemoteServices>();
    locator.RegisterSingleton<UtilService>();
    locator.RegisterSingleton<IMessageBus, MessageBus>();
    locator.RegisterSingleton<IGameConstants, GameConstants>();
    locator.RegisterSingleton<ILocalization, Localization>();
    locator.RegisterSingleton<IUserManager, UserManager>();
    locator.RegisterAlias<IUserLevelProvider, IUserManager>();
    locator.RegisterSingleton<UserService>();
}

void ServiceConfig::RegisterManifestLoaders(ServiceManager&) {}

}  // namespace Verantis::Core
