/*
 * Keeps the parsed configuration in one XML tree and reads or overwrites single values in it by
 * path. Separately, it registers the services in a fixed order and connects sections of the
 * content manifest to the services that take them. The two halves share no state: only the value
 * methods touch configData, so LoadConfig has to run before SetValue can succeed or GetValue can
 * find anything.
 */
#include "client/ServiceConfig.h"

#include "core/Logger.h"
#include "core/content/DownloadQueue.h"
#include "core/content/ManifestLoader.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceLoaders.h"
#include "core/content/ResourceManager.h"
#include "core/content/ResourceTypes.h"
#include "park/definitions/ComponentDefinitions.h"
#include "park/objects/TamberlyFactoryManager.h"
#include "park/view/animation/AnimationRepository.h"
#include "tasks/TipManager.h"
#include "tasks/TipWindow.h"
#include "tasks/tutorial/TutorialFactory.h"

namespace Verantis::Core {

namespace {

// After the login the managers are made in this order, unless one needs another earlier. It decides who starts first in
// a phase. Managers that are not named here follow.
const std::vector<std::string_view> CreationOrder{
    "IInitializer",
    "IUpdater",
    "IRemoteServices",
    "UtilService",
    "IMessageBus",
    "ILocalization",
    "IResourceManager",
    "IManifestLoader",
    "WWWResourceLoader",
    "SpriteArrayRepository",
    "TextureRepository",
    "SoundRepository",
    "PrefabRepository",
    "IGameEntityFactory",
    "IUserManager",
    "IUserLevelProvider",
    "UserService",
    "ParkService",
    "GameComponentRepository",
    "ExecutionBatchManager",
    "IBackendNotificationManager",
    "InputManager",
    "IInitializableFactoryManager",
    "ISoundManager",
    "ImageLoader",
    "TextLoader",
    "AssetbundleLoader",
    "AnimationRepository",
    "ErrorLogger",
    "ErrorLoggerService",
    "IGameConstants",
    "IFactoryManager",
    "IInstanceManager",
    "ICardManager",
    "VisitorManager",
    "TrashManager",
    "IAchievementManager",
    "IBreedingManager",
    "IFriendsManager",
    "IgnoreService",
    "IgnoreManager",
    "ITutorialManager",
    "IStoryTaskManager",
    "IEmployeeManager",
    "IStatistics",
    "IStatActionProvider",
    "ICardPartManager",
    "CardPartTradeManager",
    "IBoosterManager",
    "NewsManager",
    "ParkSimulator",
    "RatingManager",
    "SeasonEventService",
    "SeasonEventManager",
    "BargainService",
    "BargainManager",
    "BreedingTaskManager",
    "VotingManager",
    "BlackFridayManager",
    "LevelChallengeManager",
    "EventService",
    "MiniEventManager",
    "PushNotificationManager",
    "PrimeOfferService",
    "PrimeOfferManager",
    "StaticBuildingService",
    "StaticBuildingManager",
    "AbstractSlotsService",
    "AbstractSlotsManager",
    "IAdsManager",
    "GuildService",
    "GuildManager",
    "CoinChestManager",
    "IGooglePlayGamesManager",
    "HighscoreManager",
    "HighscoreService",
    "ITaskCollectionsManager",
    "TaskCollectionsService",
    "MuseumManager",
    "DynamicPinManager",
    "IMiniTaskManager",
};

// Gives each section of that name in the manifest to the service's Load.
template <class TService>
void ReadSection(const std::string& name, ServiceManager& locator) {
    // The service is looked up now, not when its section arrives, and the callback holds on to the
    // result. So the services have to be registered before the readers are.
    IManifestLoader& manifests = Need(locator.GetService<IManifestLoader>());
    manifests.AddLoader(name,
                        [service = locator.GetService<TService>()](const auto& section) { service->Load(section); });
}

}  // namespace

// Replaces the whole tree, so values written by SetValue are lost on a reload. If the text can't
// be parsed, the exception comes before the assignment and the earlier tree stays.
void ServiceConfig::LoadConfig(const std::string& text) { configData = Xml::Parse(text, "configuration", "config"); }

// Changes an element that is already there and creates none; an unknown path ends in Fail.
void ServiceConfig::SetValue(const std::string& path, const std::string& value) {
    Xml element = configData.Select(path);
    if (!element) configData.Fail("no element " + path);
    // Relies on Select giving a view into configData: changing a detached copy would leave the
    // configuration as it was.
    element.SetText(value);
}

// Problems go to the log, not to the caller: a configuration that isn't loaded and an unknown path
// both give an empty string, which looks the same as an element without text.
std::string ServiceConfig::GetValue(const std::string& path) const {
    if (!configData) {
        Logger::Log("_configData not loaded, yet! Trying to get Value: " + path);
        return {};
    }
    const Xml element = configData.Select(path);
    if (!element) {
        Logger::Log("Tried to get unknown config value: " + path, LogLevel::Error);
        return {};
    }
    return element.Text();
}

// The names are views of string literals, which live as long as the program, so they stay valid
// even if the manager keeps them.
void ServiceConfig::ConfigureServiceLocator(ServiceManager& locator) { locator.RegisterOffered(CreationOrder); }

// The strings are section names as the manifest spells them, "tipps" included, so a change here
// needs the same change in the manifest.
void ServiceConfig::RegisterManifestLoaders(ServiceManager& locator) {
    RegisterResourceLoaders(locator);
    ReadSection<IResourceManager>("resources", locator);
    ReadSection<SpriteArrayRepository>("spritesheets", locator);
    ReadSection<Pavilo::GameComponentRepository>("gamecomponents", locator);
    ReadSection<Pavilo::IInitializableFactoryManager>("gameobjects", locator);
    ReadSection<Pavilo::AnimationRepository>("animationSets", locator);
    ReadSection<Pavilo::ITipManager>("tipps", locator);
    ReadSection<Pavilo::TutorialFactory>("tutorials", locator);
}

}  // namespace Verantis::Core
