#pragma once

#include <string>
#include <vector>

#include "core/MessageBus.h"
#include "engine/base/Object.h"

namespace Verantis::Core {

class Bootstrap;

// What the device does to the game: pause and return, the back key, the end. While the game is away, reminders call the
// player back.
class GameLifecycle : public Object {
public:
    explicit GameLifecycle(Bootstrap& bootstrap);
    void Update();  // Once per frame: the back key.

private:
    bool GameRuns() const;  // There is a player, and their park.
    void PauseGame(bool pause);
    bool LeaveTopmost();
    void GoBack();
    void Quit();
    void AddReminders();
    void AskToEndTracking();
    void FetchRewards();

    Bootstrap& bootstrap;
    IMessageBus& bus;
    bool paused = false;
    std::vector<std::string> withdrawn;  // Software that the player has just forbidden.
};

}  // namespace Verantis::Core
