/*
 * Answers what a rank may do by looking its name up in one constant table of names, numbers and
 * permission bits. Check and CurrentPermissions start from the object's own rank, while the static
 * functions translate between names and numbers. A name outside the table falls back to a rank
 * with number -1 and no rights.
 */
#include "social/guilds/GuildMemberPermissions.h"

#include <algorithm>

namespace Verantis::Pavilo {

namespace {

struct Rank {
    std::string_view Name;
    int Number;
    unsigned Permissions;
};

using enum GuildMemberPermissions::Permissions;
// DonateAnimal is the highest bit, 1 << 25, so this sets bits 0 to 25. A permission added above it
// has to take its place here.
constexpr unsigned AllRights = (DonateAnimal << 1) - 1;
constexpr unsigned OfColeader = AllRights & ~(ActionChangeDesc | DeleteGuild);
constexpr unsigned OfDeputy = OfColeader & ~(ActionChangeAnimals | ActionChangeRangers | ActionBuy | CancelDonation |
                                             AccelerateDonation | JoinContest | BlockMessages | BlockApplications);

constexpr Rank Ranks[] = {
    {GuildMemberPermissions::Leader, 5, AllRights},
    {GuildMemberPermissions::Coleader, 4, OfColeader},
    {GuildMemberPermissions::Deputy, 3, OfDeputy},
    {GuildMemberPermissions::Member, 2, ActionInvite | SendMail | DonateAnimal},
    {GuildMemberPermissions::JuniorMember, 1, 0},
    {GuildMemberPermissions::Invited, -2, 0},
};
constexpr Rank NoRank{"", -1, 0};

const Rank& Find(std::string_view name) {
    const auto* found = std::ranges::find(Ranks, name, &Rank::Name);
    return found == std::end(Ranks) ? NoRank : *found;
}

}  // namespace

bool GuildMemberPermissions::Check(Permissions action, std::string_view targetMemberRank) const {
    const Rank& own = Find(currentRank);
    if ((own.Permissions & action) == 0) return false;
    if (action != ActionChangeUserRank) return true;
    // A deputy (3) may change a member (2), but not another deputy, as 3 < 3 fails.
    return targetMemberRank != Leader && (own.Name == Leader || GetRankNumber(targetMemberRank) < own.Number);
}

unsigned GuildMemberPermissions::CurrentPermissions() const { return Find(currentRank).Permissions; }

int GuildMemberPermissions::GetRankNumber(std::string_view rank) { return Find(rank).Number; }

std::string GuildMemberPermissions::GetRank(int numericRank) {
    // Numbers without a rank, such as 0, give an empty name.
    const auto* found = std::ranges::find(Ranks, numericRank, &Rank::Number);
    return std::string(found == std::end(Ranks) ? NoRank.Name : found->Name);
}

}  // namespace Verantis::Pavilo
