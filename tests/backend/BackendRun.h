#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "backend/UserService.h"
#include "client/ServiceConfig.h"
#include "core/DBCache.h"
#include "core/ICoroutineStarter.h"
#include "core/IGameRestarter.h"
#include "devserver/Server.h"
#include "engine/app/Application.h"
#include "tests/FrameClock.h"
#include "tests/TemporaryFolder.h"
#include "ui/popups/Popups.h"

// The back-end services of a client without its start-up and interface. They talk to a development back end.
//
//     BackendRun run(server);
//     run.Get<IUserManager>().Login("", "English");
//     run.Until([&] { return run.LoggedIn; });
class BackendRun : public Engine::Object,
                   private Verantis::Core::IGameRestarter,
                   private Verantis::Core::ICoroutineStarter {
public:
    // A folder of an earlier run is the same device again.
    explicit BackendRun(const DevServer::Server& server, const std::filesystem::path& folder = {});
    ~BackendRun() override;

    template <class T>
    T& Get() {
        return Engine::Need(container.GetService<T>());
    }
    void Until(const std::function<bool()>& condition);  // Steps; throws when it takes too long.
    void Step(int frames = 1);
    void RestartGame() override;  // Every service resets itself. The test logs in again.
    Engine::TaskHandle StartCoroutine(Engine::Task task) override;
    // What the popups said since the last time. Closing one runs what its owner wanted then.
    std::vector<std::string> TakeTexts();
    void ClosePopup(size_t index = 0);
    void PressButton(size_t index = 0);  // Of the last popup.

private:
    const DevServer::Server& server;
    FrameClock clock;
    TemporaryFolder folder;

public:
    Engine::Application Application;
    Verantis::Core::DBCache& Cache;
    std::vector<Verantis::Core::NotificationConfig> Popups;
    std::vector<std::string> Terminations;  // What their errors said.
    std::string Log;                        // Of the game's own code.
    int Restarts = 0;
    bool LoggedIn = false;

private:
    Verantis::Core::ServiceConfig config;
    Verantis::Core::ServiceManager container{&config};
};
