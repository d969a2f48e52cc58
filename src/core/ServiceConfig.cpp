/*
 * Holds the configuration as a parsed XML tree and tells the service container which class serves
 * which interface. LoadConfig fills the tree; after that, values are read and overwritten by path.
 * ConfigureServiceLocator records how services are made, and the container calls it from its
 * constructor on the config it is given. RegisterManifestLoaders has to come later, because it
 * asks the container for registered services and ties them to sections of the manifest.
 */
#include "core/ServiceConfig.h"

#include "backend/GameConstants.h"
#include "backend/Localization.h"
#include "backend/RemoteServices.h"
#include "backend/UserManager.h"
#include "backend/UserService.h"
#include "backend/UtilService.h"
#include "core/ErrorLogger.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/MessageBus.h"
#include "core/SoundManager.h"
#include "core/Updater.h"
#include "core/content/DownloadQueue.h"
#include "core/content/ManifestLoader.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceLoaders.h"
#include "core/content/ResourceManager.h"
#include "core/content/ResourceTypes.h"
#include "park/model/ComponentDefinitions.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/GameEntityFactory.h"
#include "park/model/InstanceManager.h"
#include "park/model/ParkService.h"
#include "park/model/ParkSimulator.h"
#include "park/model/TamberlyFactoryManager.h"
#include "park/view/AnimationRepository.h"
#include "park/view/InputManager.h"
#include "ui/BackendNotificationManager.h"

namespace Verantis::Core {

namespace {

// Gives each section of that name in the manifest to the service's Load.
template <class TService>
void ReadSection(const std::string& name, ServiceManager& locator) {
    IManifestLoader& manifests = Engine::Need(locator.GetService<IManifestLoader>());
    // The service is fetched now, not when the section arrives, so this call builds it if nobody
    // has asked for it yet. The lambda keeps a bare pointer: TService must be registered
    // beforehand, and the container must live as long as sections may still be read.
    manifests.AddLoader(name,
                        [service = locator.GetService<TService>()](const auto& section) { service->Load(section); });
}

}  // namespace

void ServiceConfig::LoadConfig(const std::string& text) {
    // Replaces the whole tree, so values set through SetValue have to be set after the load, not
    // before.
    configData = Engine::Xml::Parse(text, "configuration");
    if (configData.Name() != "config") configData.Fail("the configuration begins with <config>");
}

// Overwrites elements that exist and adds none; an unknown path counts as a failure here, while
// GetValue only logs it.
void ServiceConfig::SetValue(const std::string& path, const std::string& value) {
    Engine::Xml element = configData.Select(path);
    if (!element) configData.Fail("no element " + path);
    element.SetText(value);
}

// The result is empty in two cases that the log tells apart: before LoadConfig, and, as an error,
// for an unknown path. The caller has to bring its own default.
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

// After the login the managers are made in this order, unless one needs another earlier. Where a type stands twice the
// later line serves.
void ServiceConfig::ConfigureServiceLocator(ServiceManager& locator) {
    // Each line only stores a recipe and constructs nothing. A constructor's parameters are looked
    // up when the service is built, so a service may stand above those it needs.
    locator.RegisterSingleton<IInitializer, ApplicationInitializer>();
    locator.RegisterSingleton<IUpdater, ApplicationUpdater>();
    locator.RegisterSingleton<IRemoteServices, RemoteServices>();
    // With a single type the class is registered under itself, and callers must ask for exactly
    // that class.
    locator.RegisterSingleton<UtilService>();
    locator.RegisterSingleton<IMessageBus, MessageBus>();
    locator.RegisterSingleton<IGameConstants, GameConstants>();
    locator.RegisterSingleton<ILocalization, Localization>();
    locator.RegisterSingleton<IResourceManager, ResourceManager>();
    locator.RegisterSingleton<IManifestLoader, ManifestLoader>();
    locator.RegisterSingleton<WWWResourceLoader>();
    locator.RegisterSingleton<SpriteArrayRepository>();
    locator.RegisterSingleton<TextureRepository>();
    locator.RegisterSingleton<SoundRepository>();
    locator.RegisterSingleton<PrefabRepository>();
    locator.RegisterSingleton<Pavilo::IGameEntityFactory, Pavilo::GameEntityFactory>();
    locator.RegisterSingleton<IUserManager, UserManager>();
    // An alias makes no object: asking for IUserLevelProvider resolves IUserManager and casts the
    // result, so both lead to the same UserManager.
    locator.RegisterAlias<IUserLevelProvider, IUserManager>();
    locator.RegisterSingleton<UserService>();
    locator.RegisterSingleton<Pavilo::ParkService>();
    locator.RegisterSingleton<Pavilo::GameComponentRepository>();
    locator.RegisterSingleton<Pavilo::ExecutionBatchManager>();
    locator.RegisterSingleton<IBackendNotificationManager, BackendNotificationManager>();
    locator.RegisterSingleton<Pavilo::InputManager>();
    locator.RegisterSingleton<Pavilo::IInstanceManager, Pavilo::InstanceManager>();
    locator.RegisterSingleton<Pavilo::ParkSimulator>();
    locator.RegisterSingleton<Pavilo::IFactoryManager, Pavilo::TamberlyFactoryManager>();
    // Has to be an alias: a singleton of its own would be a second factory manager, and the
    // "gameobjects" section would be loaded into an object that users of IFactoryManager never
    // see.
    locator.RegisterAlias<Pavilo::IInitializableFactoryManager, Pavilo::IFactoryManager>();
    locator.RegisterSingleton<ISoundManager, SoundManager>();
    locator.RegisterSingleton<ImageLoader>();
    locator.RegisterSingleton<TextLoader>();
    locator.RegisterSingleton<AssetbundleLoader>();
    locator.RegisterSingleton<Pavilo::AnimationRepository>();
    locator.RegisterSingleton<ErrorLogger>();
    locator.RegisterSingleton<ErrorLoggerService>();
}

void ServiceConfig::RegisterManifestLoaders(ServiceManager& locator) {
    RegisterResourceLoaders(locator);
    ReadSection<IResourceManager>("resources", locator);
    ReadSection<SpriteArrayRepository>("spritesheets", locator);
    ReadSection<Pavilo::GameComponentRepository>("gamecomponents", locator);
    // Goes through the alias to the one factory manager, which is made here at the latest.
    ReadSection<Pavilo::IInitializableFactoryManager>("gameobjects", locator);
    ReadSection<Pavilo::AnimationRepository>("animationSets", locator);
}

}  // namespace Verantis::Core
