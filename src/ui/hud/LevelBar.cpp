#include "ui/hud/LevelBar.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/Fireworks.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Core {

static const Views<LevelBar> knownLevelBar;

void LevelBar::Bind(Bindings& bind) {
    bind("CurrentXpFill", currentXpFill)("Badge", badge)("CurrentLevel", currentLevel)("Xp", xp);
}

void LevelBar::UpdateLevel(const ILevel& newLevel) {
    const bool hasRisen = level.Level > 0 && newLevel.Level > level.Level;
    level = newLevel;
    Refresh();
    if (hasRisen) Cheer();
}

// At once: the popup that tells more may have to wait until the player has placed what they hold.
void LevelBar::Cheer() {
    BurstStars(badge->Host(), {.Count = 24});
    TweenFrom(badge->Host(), TweenProperty::Scale, {1.6F, 1.6F, 1}, {.Duration = 0.8F, .Shape = Ease::BounceOut});
}

void LevelBar::OnFrame(float /*gameSeconds*/) {
    if (shownXp != level.Xp + stars.Sum()) Refresh();
}

void LevelBar::Refresh() {
    currentLevel->SetText(std::to_string(level.Level));
    // Before the first answer, and at the last level, there is no way to go.
    const int64_t range = level.NextLevelXp - level.CurrentLevelXp;
    shownXp = level.Xp + stars.Sum();
    const int64_t gained = shownXp - level.CurrentLevelXp;
    xp->SetText(range > 0 ? Loca::Get("level_bar_left", {{"points", std::max<int64_t>(0, range - gained)}})
                          : StringUtils::FormatNumber(shownXp));
    currentXpFill->FillAmount =
        range > 0 ? std::clamp(static_cast<float>(gained) / static_cast<float>(range), 0.0F, 1.0F) : 0.0F;
    ToolTip& tip = ToolTip::FindOrCreateToolTip(Host());
    tip.LocaKey = range > 0 ? "game_module_points_till_next_level" : "";
    tip.ManualReplacements = {
        {"curPoints", level.CurrentLevelXp}, {"neededPoints", level.NextLevelXp}, {"diffPoints", range}};
}

}  // namespace Verantis::Core
