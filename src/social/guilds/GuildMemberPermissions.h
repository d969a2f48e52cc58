#pragma once

#include <string>
#include <string_view>

namespace Verantis::Pavilo {

// What a rank may do in its guild. Views offer nothing else; the back end decides by the same table.
class GuildMemberPermissions {
public:
    static constexpr const char* Leader = "leader";
    static constexpr const char* Coleader = "coleader";
    static constexpr const char* Deputy = "deputy";
    static constexpr const char* Member = "member";
    static constexpr const char* JuniorMember = "junior";
    static constexpr const char* Invited = "invited";  // Not a member yet.

    enum Permissions : unsigned {
        ActionChangeUserRank = 1,
        ActionInvite = 1 << 1,
        ActionDeleteInvite = 1 << 2,
        ActionChangeAnimals = 1 << 3,
        ActionChangeRangers = 1 << 4,
        ActionChangeMsg = 1 << 5,
        ActionChangeMotd = 1 << 6,
        ActionChangeDesc = 1 << 7,
        ActionBuy = 1 << 8,
        ActionChangeDonation = 1 << 9,
        ActionPinShout = 1 << 10,
        ActionDeleteShout = 1 << 11,
        ChangeQuestPrio = 1 << 12,
        ChangeReservedMoney = 1 << 13,
        CancelDonation = 1 << 14,
        AccelerateDonation = 1 << 15,
        JoinContest = 1 << 16,
        ReadDonationLog = 1 << 17,
        ChangeLanguage = 1 << 18,
        SendMail = 1 << 19,
        SendMassMail = 1 << 20,
        DeleteGuild = 1 << 21,
        BlockMessages = 1 << 22,
        BlockApplications = 1 << 23,
        HandleApplications = 1 << 24,
        DonateAnimal = 1 << 25,
    };

    explicit GuildMemberPermissions(std::string_view rank = {}) : currentRank(rank) {}

    // A rank can only be changed by somebody above it, and a leader's by nobody.
    bool Check(Permissions action, std::string_view targetMemberRank = {}) const;
    unsigned CurrentPermissions() const;  // All of them.
    int GetNumericRank() const { return GetRankNumber(currentRank); }

    // 5 for the leader down to 1; below 0 for who is no member.
    static int GetRankNumber(std::string_view rank);
    static std::string GetRank(int numericRank);  // Empty when there is none.

private:
    std::string currentRank;
};

}  // namespace Verantis::Pavilo
