#include "ui/hud/LevelBar.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/app/Application.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Core {

static const Views<LevelBar> knownLevelBar;

void LevelBar::Bind(Bindings& bind) { bind("CurrentXpFill", currentXpFill)("CurrentLevel", currentLevel)("Xp", xp); }

void LevelBar::UpdateLevel(const ILevel& newLevel) {
    TakeBooked(newLevel.Xp - level.Xp);
    level = newLevel;
    Refresh();
}

// Whatever brought it: the oldest stars come first.
void LevelBar::TakeBooked(int64_t experience) {
    for (const auto& star : stars) {
        const int64_t booked = std::clamp<int64_t>(experience, 0, star->Experience);
        star->Experience -= booked;
        experience -= booked;
    }
    std::erase_if(stars, [](const auto& star) { return star->Experience == 0; });
}

std::function<void()> LevelBar::Expect(int64_t experience) {
    constexpr double LongEnough = 10;
    const auto star = stars.emplace_back(std::make_shared<Star>(experience, RealTime() + LongEnough));
    return [bar = Ref(this), star] {
        star->HasArrived = true;
        if (bar) bar->Refresh();
    };
}

void LevelBar::OnFrame(float /*gameSeconds*/) {
    if (std::erase_if(stars, [](const auto& star) { return star->Until < RealTime(); }) > 0) Refresh();
}

void LevelBar::Refresh() {
    currentLevel->SetText(std::to_string(level.Level));
    // Before the first answer, and at the last level, there is no way to go.
    const int64_t range = level.NextLevelXp - level.CurrentLevelXp;
    int64_t gained = level.Xp - level.CurrentLevelXp;
    for (const auto& star : stars) gained += star->HasArrived ? star->Experience : 0;
    xp->SetText(range > 0 ? Loca::Get("level_bar_left", {{"points", std::max<int64_t>(0, range - gained)}})
                          : StringUtils::FormatNumber(level.Xp));
    currentXpFill->FillAmount =
        range > 0 ? std::clamp(static_cast<float>(gained) / static_cast<float>(range), 0.0F, 1.0F) : 0.0F;
    ToolTip& tip = ToolTip::FindOrCreateToolTip(Host());
    tip.LocaKey = range > 0 ? "game_module_points_till_next_level" : "";
    tip.ManualReplacements = {
        {"curPoints", level.CurrentLevelXp}, {"neededPoints", level.NextLevelXp}, {"diffPoints", range}};
}

}  // namespace Verantis::Core
