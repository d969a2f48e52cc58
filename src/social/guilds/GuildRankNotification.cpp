/*
 * Lets the player choose a new rank for a member, or remove them, with one toggle for each rank
 * number. ProcessData takes the member from the popup's data and decides which toggles are shown
 * and usable, by the player's own rank in the guild. OnOkay turns the chosen toggle's index back
 * into a rank number and leaves the rest to GuildManager.
 */
#include "social/guilds/GuildRankNotification.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "core/ILocalization.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

static const Views<GuildRankNotification> knownGuildRankNotification;

void GuildRankNotification::Bind(Bindings& bind) {
    bind("RankToggles", ranks)("RemoveLabel", removeLabel)("OnOkay", &GuildRankNotification::OnOkay);
}

void GuildRankNotification::ProcessData(GuildRankNotificationData& data) {
    member = data.Member;
    const IUser* user = Service<IUserManager>()->User();
    // Has to be settled before the loop, since MayRemove and MayGive both read it, as they do the
    // member.
    isSelf = user && user->Id == member.Id;
    const bool isInvited = member.GetNumericRank() < 1;
    removeLabel->SetText(Loca::Get(isSelf      ? "guild_ranks_toggle_leave"
                                   : isInvited ? "guild_ranks_toggle_remove_invitation"
                                               : "guild_ranks_toggle_remove"));
    const auto& guild = Service<GuildManager>()->Guild;
    const GuildMemberPermissions own(guild ? guild->Rank : "");
    for (int rank = 0; rank < static_cast<int>(ranks.size()); ++rank) {
        Toggle& toggle = *ranks[static_cast<size_t>(rank)];
        // The first toggle is never preselected, not even for an invited player whose rank number
        // is 0, so that a mere click on okay removes nobody.
        const bool isCurrent = rank > 0 && rank == member.GetNumericRank();
        const bool isOpen = rank == 0 ? MayRemove(own) : MayGive(own, rank);
        toggle.SetValue(isCurrent);
        toggle.SetUsable(isOpen);
        // The member's present rank stays visible even if the player may not give it; it is then
        // only locked.
        toggle.Host().SetActive(isOpen || isCurrent);
    }
}

// Leaving is open to everyone, and taking back an invitation needs the right to invite. Otherwise
// the player must stand strictly higher: rank 3 removes rank 2, but not another 3.
bool GuildRankNotification::MayRemove(const GuildMemberPermissions& own) const {
    if (isSelf) return true;
    if (member.GetNumericRank() < 1) return own.Check(GuildMemberPermissions::ActionInvite);
    return own.GetNumericRank() > member.GetNumericRank();
}

// Nobody makes others as high as they are themselves, but for a leader.
bool GuildRankNotification::MayGive(const GuildMemberPermissions& own, int rank) const {
    const bool isLeader = own.GetNumericRank() == GuildMemberPermissions::GetRankNumber(GuildMemberPermissions::Leader);
    // Nobody changes their own rank, and an invited player has none to change yet. A player of
    // rank 3 can give 1 or 2, a leader any, and both still need the permission to act on the
    // member's present rank.
    return !isSelf && member.GetNumericRank() > 0 && (isLeader || rank < own.GetNumericRank()) &&
           own.Check(GuildMemberPermissions::ActionChangeUserRank, member.Rank);
}

void GuildRankNotification::OnOkay() {
    // The first toggle that is on wins. Its position is the rank number, so the order of the bound
    // toggles must match the ranks, with removal at 0.
    const auto chosen = std::ranges::find_if(ranks, [](const Ref<Toggle>& toggle) { return toggle->Value(); });
    if (chosen != ranks.end()) {
        Service<GuildManager>()->OnRankChanged(member, static_cast<int>(chosen - ranks.begin()));
    }
    // Closes in any case, also when nothing was chosen.
    CloseInstant();
}

}  // namespace Verantis::Pavilo
