#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/DeltaTime.h"
#include "core/Namespace.h"
#include "engine/data/DateTime.h"
#include "engine/data/JsonRecord.h"
#include "social/guilds/GuildMemberPermissions.h"

// What the back end tells about the player's guild, its members and its treasury.
namespace Verantis::Pavilo {

struct VOGuild {
    int Id = 0;
    std::string Name;
    std::string Description;  // Its motto.
    std::string Language;     // "german"
    std::string Rank;         // The player's own.
    int Level = 0;
    int64_t Points = 0;          // Experience.
    int64_t XpCurrentLevel = 0;  // With so many the level began,
    int64_t XpNextLevel = 0;     // and with so many the next one does.
    int64_t Balance = 0;         // Coins in the treasury.
    int64_t BalancePremium = 0;  // Diamonds.
    int Members = 0;             // So many there are,
    int MaxMembers = 0;          // and may be.
    int MaxStorage = 0;          // Cards that fit into its store.
    int BlockMessages = 0;       // 0: other guilds may write to it,
    int BlockApplications = 0;   // and players apply.
    std::string CreationDate;    // Universal time.

    GuildMemberPermissions Permissions() const { return GuildMemberPermissions(Rank); }
    float LevelProgress() const;  // 0 to 1

    // Nothing reads these yet.
    int64_t CollectedMoney = 0;
    int64_t CollectedPremium = 0;
    int ContestPoints = 0;
    int Donated = 0;
    int64_t DonatedValue = 0;
    int FounderUserId = 0;
    bool IsFounder = false;
    std::string JoinedDate;
    std::string Motd;
    int ReservedMoney = 0;
    int MaxEnclosureForest = 0;
    int MaxEnclosureGrass = 0;
    int MaxEnclosureIce = 0;
    int MaxEnclosureJungle = 0;
    int MaxEnclosureRocks = 0;
    int MaxEnclosureSavanna = 0;
    int MaxEnclosureWater = 0;
    std::string Profession;
    int ProfessionBotanic = 0;
    int ProfessionDoctor = 0;
    int ProfessionMechanic = 0;
    int ProfessionNone = 0;
    int ProfessionTransport = 0;
    std::optional<int> ProfessionSwitchedCooldownDeltaTime;

    void Fields(JsonFields& json);
};

// A member, or a player who is invited.
struct VOGuildMember {
    int Id = 0;  // Of the user.
    std::string Username;
    std::string Rank;
    int Level = 0;
    int AvatarId = 0;  // The card whose picture stands for the player.
    int ZooSize = 0;
    std::string InvitedDate, JoinedDate;
    int64_t CollectedMoney = 0;    // Coins and
    int64_t CollectedPremium = 0;  // diamonds that they paid into the treasury.
    int64_t DonatedValue = 0;      // Of the animals that they gave.
    int GuildHonorificLevel = 0;
    DateTime LastDonationTime;  // The smallest date: they never paid.
    int LastDonationMoney = 0;
    int LastDonationPremium = 0;

    // What stands in their park.
    int CountEnclosure = 0;
    int CountAnimal = 0;
    int CountAnimalType = 0;
    int CountBuildingShop = 0;
    int CountBuildingTrash = 0;
    int CountDecoration = 0;
    int CountBuildingToilet = 0;

    int GetNumericRank() const { return GuildMemberPermissions::GetRankNumber(Rank); }
    DateTime InvitationDateObject() const { return DateTime::Parse(InvitedDate).value_or(DateTime()); }

    // Nothing reads these yet.
    int AnimalCommon = 0;
    int AnimalUncommon = 0;
    int AnimalRare = 0;
    int AnimalUnique = 0;
    int BabyUnique = 0;
    int Donated = 0;
    int64_t GuildHonoroficPoints = 0;
    bool IsFounder = false;
    std::string LastLoginDate;
    int Permissions = 0;
    int64_t Points = 0;
    std::string Profession;
    std::optional<int> ProfessionQuestDelta;
    std::optional<int> ProfessionSwitchedCooldownDelta;
    int TradingPossible = 0;

    void Fields(JsonFields& json);
};

struct VOGuildMembers {
    std::vector<VOGuildMember> Members;  // In the back end's order.
    int Offset = 0;
    int Total = 0;
    Json Donation;  // Of the goal that is running: see VOGuildDonation.

    // These may be null.
    const VOGuildMember* Leader() const;
    const VOGuildMember* LastDonation() const;  // Whoever paid last.
    const VOGuildMember* Find(int userId) const;

    void Fields(JsonFields& json) { json("data", Members)("offset", Offset)("total", Total)("donation", Donation); }
};

// A goal that the guild can collect for. Reaching it brings all members a bonus.
struct VOGuildDonationEntry {
    int Id = 0;
    int Amount = 0;
    int Duration = 0;  // In hours.
    std::string RewardBuff;
    float RewardFactor = 0;
    int RewardDuration = 0;  // In minutes.
    std::string Currency;    // "default" or "premium"
    void Fields(JsonFields& json) {
        json("id", Id)("amount", Amount)("duration", Duration)("reward_buff", RewardBuff);
        json("reward_factor", RewardFactor)("reward_duration", RewardDuration)("currency", Currency);
    }
};

// What the guild collects for.
class VOGuildDonation {
public:
    std::optional<std::vector<VOGuildDonationEntry>> DonationEntries;  // None: not known yet.
    bool IsActive = false;                                             // A goal is running.
    int DonationId = 0;
    int DonationAmount = 0;      // Collected so far.
    std::string DonationExpire;  // As it was received.

    void SetRawData(const Json& donation);
    // Seconds left; below 0 when the time is over.
    float DonationDeltaExpire() const { return static_cast<float>(end.Remaining()); }
    void SetDonationDeltaExpire(double seconds) { end = DeltaTime(seconds); }
    const VOGuildDonationEntry* CurrentDonation() const;  // The last one, when none is running. May be null.
    bool IsReached() const;                               // The goal that is running, before its time is over.
    const VOGuildDonationEntry* Find(int donationId) const;

private:
    DeltaTime end;
};

// A player who wants to join.
struct VOGuildApplicationEntry {
    int GuildId = 0;
    int Id = 0;
    int Level = 0;
    std::string Time;
    int UserId = 0;
    std::string Username;
    void Fields(JsonFields& json) {
        json("guild_id", GuildId)("id", Id)("level", Level)("time", Time)("user_id", UserId)("username", Username);
    }
};

}  // namespace Verantis::Pavilo
