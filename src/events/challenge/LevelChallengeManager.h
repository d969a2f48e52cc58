#pragma once

#include <optional>
#include <string>

#include "core/Initializer.h"
#include "core/Later.h"
#include "events/challenge/LevelChallengeRecords.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {
class IBackendNotificationManager;
class UserService;
struct VOBackendNotification;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class IRewardManager;

// Asks for the player's challenge at the start, with each new level and when the game comes back.
class LevelChallengeManager : public InitializableService {
public:
    LevelChallengeManager(IMessageBus* bus, UserService* userService, IBackendNotificationManager* notifications,
                          IRewardManager* rewards);

    InitPriority Priority() const override { return InitPriority::Done; }
    void GetLevelChallenge();
    // Null: there is none, or the answer is under way.
    const VOLevelChallenge* CurrentLevelChallenge() const { return challenge ? &*challenge : nullptr; }
    void ShowChallenge(double delay = 0);  // Seconds.
    void SetRead();

    static std::string PictureOf(int challengeId);  // Below the address of the content.

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void Receive(const Json& answer);
    void Announce();
    bool MustBeRead() const;
    void TellOfDefeat();
    NotificationConfig HandleSuccess(const VOBackendNotification& notification);

    UserService* userService;
    IBackendNotificationManager* notifications;
    IRewardManager* rewards;
    std::optional<VOLevelChallenge> challenge;
    std::string announced;  // Since the game has begun.
    Later awaitingEnd{this, [this] { GetLevelChallenge(); }};
};

}  // namespace Verantis::Pavilo
