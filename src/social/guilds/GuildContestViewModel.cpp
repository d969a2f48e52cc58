/*
 * Shows the race while the guild takes part in a contest and the selection while it doesn't, and
 * refreshes just the one that is shown.
 */
#include "social/guilds/GuildContestViewModel.h"

#include "social/guilds/GuildContestRace.h"
#include "social/guilds/GuildContestSelection.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

static const Views<GuildContestViewModel> knownGuildContestViewModel;

void GuildContestViewModel::Bind(Bindings& bind) {
    bind("SelectContest", selectContest)("CurrentContest", currentContest);
}

// The race may still hold its flag from before when it is hidden, so the flag counts only while
// its panel is active.
bool GuildContestViewModel::IsLookingAround() const {
    return currentContest->Host().Active() && currentContest->IsLookingAround();
}

void GuildContestViewModel::Setup(GuildWindowBase& /*baseWindow*/) {
    const bool isRunning = Service<GuildManager>()->Contest.CurrentContest() != nullptr;
    currentContest->Host().SetActive(isRunning);
    selectContest->Host().SetActive(!isRunning);
    isRunning ? currentContest->Refresh() : selectContest->Refresh();
}

}  // namespace Verantis::Pavilo
