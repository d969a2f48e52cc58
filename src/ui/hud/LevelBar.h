#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "backend/ILevel.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// The player's level and how far the next one is.
class LevelBar : public View {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;
    void UpdateLevel(const ILevel& level);
    // A star is on its way here, for something that the back end books some seconds later. What this returns counts it
    // when it arrives.
    std::function<void()> Expect(int64_t experience);

private:
    struct Star {
        int64_t Experience;
        double Until;  // On the real-time clock: by then it is booked, or refused.
        bool HasArrived = false;
    };
    void TakeBooked(int64_t experience);
    void Refresh();

    ILevel level;
    std::vector<std::shared_ptr<Star>> stars;  // That are not booked yet.
    Ref<Image> currentXpFill;
    Ref<Label> currentLevel;
    Ref<Label> xp;
};

}  // namespace Verantis::Core
