/*
 * Shows the level of the player's guild, the one after it, and the experience between them.
 * UpdateData reads the guild from GuildManager each time and leaves everything as it was if there
 * is none.
 */
#include "social/guilds/GuildProgressViewModel.h"

#include "core/StringUtils.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

static const Views<GuildProgressViewModel> knownGuildProgressViewModel;

void GuildProgressViewModel::Bind(Bindings& bind) {
    bind("CurrentLevelLabel", currentLevel)("NextLevelLabel", nextLevel)("XpLabel", xp)("XpProgressBar", progress);
}

void GuildProgressViewModel::UpdateData() {
    const auto& guild = Service<GuildManager>()->Guild;
    if (!guild) return;
    currentLevel->SetText(std::to_string(guild->Level));
    // Widened before adding, as the highest int plus one would overflow.
    nextLevel->SetText(std::to_string(int64_t{guild->Level} + 1));
    // The bar counts from the start of the level, the label below from zero: with a level from 100
    // to 200 and 150 points the bar is at 0.5 and the label reads 150 / 200.
    progress->SetValue(guild->LevelProgress());
    xp->SetText(StringUtils::FormatNumber(guild->Points) + " / " + StringUtils::FormatNumber(guild->XpNextLevel));
}

}  // namespace Verantis::Pavilo
