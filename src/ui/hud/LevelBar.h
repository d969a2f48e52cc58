#pragma once

#include "backend/ILevel.h"
#include "backend/UnbookedGains.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// The player's level and how far the next one is.
class LevelBar : public View {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;
    void UpdateLevel(const ILevel& level);
    // A star has arrived, for something that the back end books some seconds later.
    void Count(int64_t experience, const UnbookedGains::Action& action) { stars.Add(experience, action); }

private:
    void Refresh();
    void Cheer();

    ILevel level;
    UnbookedGains stars;
    int64_t shownXp = 0;
    Ref<Image> currentXpFill;
    Ref<Widget> badge;
    Ref<Label> currentLevel;
    Ref<Label> xp;
};

}  // namespace Verantis::Core
