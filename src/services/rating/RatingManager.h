#pragma once

#include "backend/UserMessages.h"
#include "core/Initializer.h"

namespace Verantis::Pavilo {

// With every second level it asks how the player likes the game, until they have said it in the store or want to hear
// no more of it.
class RatingManager : public InitializableService {
public:
    explicit RatingManager(IMessageBus* bus) : InitializableService(bus) {}

    InitPriority Priority() const override { return InitPriority::Done; }
    void Show();
    void Rate(int rating);  // Of five stars.
    void DontShowAgain();

protected:
    void InitializeSelf() override { Listen<LevelUp>(&RatingManager::OnLevelUp); }

private:
    void OnLevelUp(const LevelUp& message);
};

}  // namespace Verantis::Pavilo
