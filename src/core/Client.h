#pragma once

#include "core/ClientOptions.h"
#include "engine/app/Application.h"

namespace Verantis::Core {

// The client in this process: an application with the scene that starts the game.
class Client {
public:
    // The folder holds what ships with the client.
    Client(const ClientOptions& options, const std::filesystem::path& contentFolder);

    Engine::Application Application;
};

int RunClient(const ClientOptions& options);  // Returns the exit status.

}  // namespace Verantis::Core
