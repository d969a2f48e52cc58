#pragma once

#include "core/ClientOptions.h"
#include "engine/app/Application.h"

namespace Verantis::Core {

// The client in this process: an application with the scene that starts the game.
class Client {
public:
    enum class Player { Present, Absent };
    // The folder holds what ships with the client.
    Client(const ClientOptions& options, const std::filesystem::path& contentFolder, Player player = Player::Present);

    Engine::Application Application;
};

int RunClient(const ClientOptions& options);  // Returns the exit status.

}  // namespace Verantis::Core
