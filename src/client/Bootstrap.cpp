#include "client/Bootstrap.h"

#include "backend/ErrorLogger.h"
#include "backend/SkeinMessageQueue.h"
#include "client/GameLifecycle.h"
#include "client/ServiceConfig.h"
#include "client/StartUp.h"
#include "client/Termination.h"
#include "core/DBCache.h"
#include "core/Initializer.h"
#include "core/Launch.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SoundManager.h"
#include "core/Updater.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/base/Log.h"
#include "engine/data/Settings.h"
#include "ui/hud/LoadingScreenMessages.h"

namespace Verantis::Core {

namespace {

Bootstrap* instance = nullptr;

std::string ReadConfiguration(const std::string& name) {
    const auto text = Application::Current().GetLibrary().ReadFile("config/" + name + ".xml");
    if (!text) throw std::runtime_error("the configuration " + name + " is missing");
    return *text;
}

// Secrets belong to the deployment, not to the sources.
void SetFromEnvironment(ServiceConfig& config, const std::string& path, const char* variable) {
    const char* secret = std::getenv(variable);
    if (secret && *secret) config.SetValue(path, secret);
}

}  // namespace

Bootstrap::Bootstrap() : config(std::make_unique<ServiceConfig>()) { instance = this; }

Bootstrap::~Bootstrap() { instance = nullptr; }

Bootstrap& Bootstrap::Instance() { return Need(instance); }

const std::string& Bootstrap::GameVersion() { return Application::Current().Device.Version; }

void Bootstrap::OnCreated() {
    AppSettings["reserveMemory"] = 262144;
    services = std::make_unique<ServiceManager>();
    ServiceLocator::Publish(services.get());
    services->Activated.Connect(this, &Bootstrap::Wire);
    Host().GetOrAdd<DBCache>();
    services->RegisterInstance<IWebMessageQueue>(&Host().GetOrAdd<SkeinMessageQueue>(), "WebMessageQueue");
    services->RegisterInstance<IConfig>(config.get());
    services->RegisterInstance<ICoroutineStarter>(this);
    services->RegisterInstance<IGameRestarter>(this);
    config->ConfigureServiceLocator(*services);
    config->RegisterManifestLoaders(*services);
    SoundManager::AddToScene(*services->GetService<ISoundManager>());
    updater = services->GetService<IUpdater>();
    termination = std::make_unique<Termination>(*this);
    startUp = std::make_unique<StartUp>(*this);
    lifecycle = std::make_unique<GameLifecycle>(*this);
    Application::Current().Updating.Connect(this, &Bootstrap::Update);
    Start(SaveWaitingSettings());
    Start(FreeMemory());
}

// What the container makes joins the client by its interfaces. These come from the container themselves: fetching them
// may bring further services to life.
void Bootstrap::Wire(Object& service) {
    if (auto* configurable = dynamic_cast<IConfigurable*>(&service)) {
        configurableItems.emplace_back(configurable);
        if (configured) configurable->Configure(*config);
    }
    if (auto* updatable = dynamic_cast<IUpdatable*>(&service)) updatable->SetUpdater(services->GetService<IUpdater>());
    if (auto* initializable = dynamic_cast<IInitializable*>(&service)) {
        services->GetService<IInitializer>()->RegisterInitializable(initializable);
    }
}

void Bootstrap::InitStartup() {
    LoadConfiguration();
    configured = true;
    for (const auto& item : configurableItems) {
        if (item) item->Configure(*config);
    }
    startUp->Begin();
}

void Bootstrap::LoadConfiguration() {
    const Platform& device = Application::Current().Device;
    const bool isPlayers = device.Kind == DeviceKind::Phone && !device.DebugBuild;
    const bool live = Chosen.Server.empty() && (Chosen.Live || isPlayers);
    IsConnectedToLiveServer = live;
    config->LoadConfig(ReadConfiguration(!Chosen.Server.empty() ? "config_fake" : live ? "config" : "config_dev"));
    if (!Chosen.Server.empty()) {
        const std::string server = Chosen.Server.substr(0, Chosen.Server.find_last_not_of('/') + 1);
        config->SetValue("cdn/baseurl", server + "/assets/");
        config->SetValue("remote/endpoint", server + "/jsonrpc.php");
        config->SetValue("payment/baseurl", server + "/pay/central_payment/");
        config->SetValue("crosspromotion/host", server);
        config->SetValue("attribution/address", server + "/attribution/event");
    }
    SetFromEnvironment(*config, "remote/credentials", "ZOO_CREDENTIALS");
    SetFromEnvironment(*config, "payment/secret", "ZOO_PAYMENT_SECRET");
    SetFromEnvironment(*config, "attribution/secret", "ZOO_ATTRIBUTION_SECRET");
    SetFromEnvironment(*config, "signature/salt", "ZOO_SIGNATURE_SALT");
    SetFromEnvironment(*config, "crosspromotion/secret", "ZOO_CROSSPROMOTION_SECRET");
    SetFromEnvironment(*config, "tutorial/password", "ZOO_GUEST_PASSWORD");
    Launch::CdnUrl = config->GetValue("cdn/baseurl");
    Launch::ShowsLog = config->GetValue("debug/console") == "true";
}

// All of them, before the initializer walks its phases: most are needed by nobody, and work all the same.
void Bootstrap::CreateManagers() { services->CreateAll(); }

// After the tasks: an answer that came with this frame is handed on in it.
void Bootstrap::Update(float gameSeconds) {
    Guard("GameLifecycle", [&] { lifecycle->Update(); });
    Guard("StartUp", [&] { startUp->Update(); });
    Guard("IUpdater", [&] { updater->Update(gameSeconds); });
    Guard("Termination", [&] { termination->Update(gameSeconds); });
}

// They tell how the player reaches the zoo again. A full disk takes them as soon as it has room.
Task Bootstrap::SaveWaitingSettings() {
    for (Settings& settings = Application::Current().GetSettings();;) {
        co_await RealSeconds(2);
        if (settings.MustSaveAgain()) settings.TrySave();
    }
}

Task Bootstrap::FreeMemory() {
    for (Library& library = Application::Current().GetLibrary();;) {
        co_await Seconds(20);
        library.UnloadUnused();
    }
}

// Not again while a restart is under way: a button and the closing of its popup may both ask for one.
void Bootstrap::RestartGame() {
    if (startUp->CurrentStep() != StartUp::Step::Running && startUp->CurrentStep() != StartUp::Step::Login) return;
    EndGame();
    startUp->AllowDownload();
    StartAgain();
}

// Whoever kept something of the old session would take it into the next one.
void Bootstrap::EndGame() {
    auto* bus = services->GetService<IMessageBus>();
    bus->PublishToAll(DeInitializeApplicationMessage(this));
    services->GetService<IRemoteServices>()->ForgetCalls();  // Some services have said a last thing.
    bus->PublishToAll(ShowLoadingScreenMessage(this));
}

void Bootstrap::StartAgain() {
    Application::Current().GetSettings().TrySave();
    services->GetService<ErrorLogger>()->ResetErrorCount();
    startUp->Begin();
}

}  // namespace Verantis::Core
