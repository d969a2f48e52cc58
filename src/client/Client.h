#pragma once

#include "client/ClientOptions.h"
#include "core/MessageBus.h"
#include "engine/app/Application.h"

namespace Verantis::Core {

// The client in this process: an application with the scene that starts the game.
class Client {
public:
    enum class Player { Present, Absent };
    // The folder holds what ships with the client.
    Client(const ClientOptions& options, const std::filesystem::path& contentFolder, Player player = Player::Present);

    Application Application;

private:
    void ShowWhenStarted(const std::string& name);

    MessageSubscriptionToken started;
};

int RunClient(const ClientOptions& options);  // Returns the exit status.

}  // namespace Verantis::Core
