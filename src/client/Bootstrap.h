#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/ICoroutineStarter.h"
#include "core/IGameRestarter.h"
#include "core/Namespace.h"
#include "engine/base/Event.h"
#include "engine/data/OrderedMap.h"
#include "engine/scene/Component.h"

namespace Verantis::Core {

class GameLifecycle;
class IConfigurable;
class IUpdater;
class ServiceConfig;
class ServiceManager;
class StartUp;
class Termination;

// The composition root, on the first object of the scene: makes the container and everything in it, begins the
// start-up, steps the services once per frame, and starts the client again when the account changes or the game has
// ended.
class Bootstrap : public Component, public ICoroutineStarter, public IGameRestarter {
public:
    // What developers and tests may choose before the start.
    struct Choices {
        std::string Server;  // Address of a development back end; empty: the one of the configuration.
        bool Live = false;
        std::string DeviceId;
        std::string Language;
        bool NobodyIsThere = false;  // Without a window: questions of the start answer themselves.
    };

    Bootstrap();
    ~Bootstrap() override;
    static Bootstrap& Instance();

    static const std::string& GameVersion();

    Choices Chosen;
    bool IsConnectedToLiveServer = false;
    OrderedMap<std::string, int> AppSettings;  // Of the back end.
    Event<> OnResumeGame;                      // The app returns from a pause.

    void InitStartup();
    void RestartGame() override;
    void EndGame();         // Resets every service, behind the loading screen.
    void StartAgain();      // After that.
    void CreateManagers();  // After the login.
    TaskHandle StartCoroutine(Task task) override { return Start(std::move(task)); }

    ServiceManager& Services() const { return *services; }
    StartUp& Starting() const { return *startUp; }

    void OnCreated() override;

private:
    void Wire(Object& service);
    void Update(float gameSeconds);
    void LoadConfiguration();
    static Task SaveWaitingSettings();
    static Task FreeMemory();

    std::unique_ptr<ServiceConfig> config;
    std::unique_ptr<ServiceManager> services;
    std::unique_ptr<StartUp> startUp;
    std::unique_ptr<Termination> termination;
    std::unique_ptr<GameLifecycle> lifecycle;
    std::vector<Ref<IConfigurable>> configurableItems;
    bool configured = false;  // Who comes later is configured at once.
    IUpdater* updater = nullptr;
};

}  // namespace Verantis::Core
