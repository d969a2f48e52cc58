#pragma once

#include <functional>
#include <string>

namespace Engine {

// The platform's list of what a player has achieved in all games, for friends to see.
class GameServices {
public:
    virtual ~GameServices() = default;
    virtual void SignIn(std::function<void(bool success)> done) = 0;
    // By the name that the service's catalogue gives it. Once it is at 100 percent it stays there.
    virtual void ReportProgress(const std::string& achievement, double percent) = 0;
    virtual void Increment(const std::string& achievement, int steps) = 0;
    virtual void ShowAchievements() = 0;
};

}  // namespace Engine
