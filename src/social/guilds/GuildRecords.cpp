/*
 * Turns the back end's JSON into records of the guild, its members and its donation goal, and
 * answers questions about them. The Fields methods tie keys to members, and nested objects go
 * through the small readers at the top, which write into the record that is passed along. Lookups
 * share FindBy and return pointers into the vectors, or null.
 */
#include "social/guilds/GuildRecords.h"

#include <algorithm>

namespace Verantis::Pavilo {

namespace {

// Brings a number into the range of a non-negative int before narrowing it: -5 becomes 0, and
// 3000000000 becomes 2147483647.
int ReadCount(const Json& json) { return static_cast<int>(std::clamp<int64_t>(json.Whole(), 0, INT32_MAX)); }

// A guild without its level is no guild.
void ReadLevelUp(const Json& json, VOGuild& guild) {
    // Both keys are checked before either is stored, so a failure leaves the two limits untouched.
    for (const char* key : {"current_level_xp", "next_level_xp"}) {
        if (!json.Has(key)) throw JsonError(std::string("a guild without ") + key);
    }
    guild.XpCurrentLevel = json["current_level_xp"].As<int64_t>();
    guild.XpNextLevel = json["next_level_xp"].As<int64_t>();
}

void ReadLastGuildPayment(const Json& json, VOGuildMember& member) {
    const auto time = DateTime::Parse(json["time"].Text());
    // Without a readable time the amounts are skipped as well, so time and amounts always belong
    // to the same payment, and a new record keeps the smallest date that stands for never having
    // paid.
    if (!time) return;
    member.LastDonationTime = *time;
    member.LastDonationMoney = ReadCount(json["amount_default"]);
    member.LastDonationPremium = ReadCount(json["amount_premium"]);
}

void ReadParkStats(const Json& json, VOGuildMember& member) {
    member.CountEnclosure = ReadCount(json["count_enclosure"]);
    member.CountAnimal = ReadCount(json["count_animal"]);
    member.CountAnimalType = ReadCount(json["count_animal_type"]);
    member.CountBuildingShop = ReadCount(json["count_building_shop"]);
    member.CountBuildingTrash = ReadCount(json["count_building_trash"]);
    // This key is in the plural, unlike the field and the other keys.
    member.CountDecoration = ReadCount(json["count_decorations"]);
    member.CountBuildingToilet = ReadCount(json["count_building_toilet"]);
}

// Searches from the front and returns the first match. The pointer leads into the vector, so it is
// valid only until that vector is changed or destroyed.
template <class T, class Value>
const T* FindBy(const std::vector<T>& items, Value T::*member, const Value& value) {
    const auto found = std::ranges::find(items, value, member);
    return found == items.end() ? nullptr : &*found;
}

}  // namespace

float VOGuild::LevelProgress() const {
    // Subtracted as doubles, since the difference of two extreme 64-bit numbers could overflow. A
    // level from 100 to 300 with 150 points gives 50 / 200, so 0.25.
    const double needed = static_cast<double>(XpNextLevel) - static_cast<double>(XpCurrentLevel);
    const double reached = static_cast<double>(Points) - static_cast<double>(XpCurrentLevel);
    // A level without any width would divide by zero. It counts as full once the points are past
    // its start, and as empty before.
    if (needed <= 0) return reached > 0 ? 1 : 0;
    return static_cast<float>(std::clamp(reached / needed, 0.0, 1.0));
}

void VOGuild::Fields(JsonFields& json) {
    json("id", Id)("name", Name)("description", Description)("language", Language)("rank", Rank)("level", Level);
    // The level's limits come in an object of their own, so the whole guild is passed for
    // ReadLevelUp to fill in two of its fields.
    json("points", Points)("level_up", *this, ReadLevelUp)("balance", Balance)("balance_premium", BalancePremium);
    json("members", Members)("max_members", MaxMembers)("max_storage", MaxStorage)("block_messages", BlockMessages);
    json("block_applications", BlockApplications);
    json("created", CreationDate)("collected_money", CollectedMoney)("collected_premium", CollectedPremium);
    json("contest_points", ContestPoints)("donated", Donated)("donated_value", DonatedValue)("founder", FounderUserId);
    json("is_founder", IsFounder)("joined", JoinedDate)("motd", Motd)("reserved_money", ReservedMoney);
    json("max_enclosure_forest", MaxEnclosureForest)("max_enclosure_grass", MaxEnclosureGrass);
    json("max_enclosure_ice", MaxEnclosureIce)("max_enclosure_jungle", MaxEnclosureJungle);
    json("max_enclosure_rocks", MaxEnclosureRocks)("max_enclosure_savanna", MaxEnclosureSavanna);
    json("max_enclosure_water", MaxEnclosureWater)("profession", Profession)("profession_botanic", ProfessionBotanic);
    json("profession_doctor", ProfessionDoctor)("profession_mechanic", ProfessionMechanic);
    json("profession_none", ProfessionNone)("profession_transport", ProfessionTransport);
    json("profession_switched_cooldown_delta", ProfessionSwitchedCooldownDeltaTime);
}

void VOGuildMember::Fields(JsonFields& json) {
    json("id", Id)("username", Username)("rank", Rank)("level", Level)("avatar_id", AvatarId)("zoosize", ZooSize);
    json("invited", InvitedDate)("collected_money", CollectedMoney)("collected_premium", CollectedPremium);
    json("donated_value", DonatedValue)("guild_honorific_level", GuildHonorificLevel);
    // Both objects are spread over fields of this same member by their readers.
    json("last_guild_payment", *this, ReadLastGuildPayment)("parkstats", *this, ReadParkStats);
    json("animal_common", AnimalCommon)("animal_uncommon", AnimalUncommon)("animal_rare", AnimalRare);
    json("animal_unique", AnimalUnique)("baby_unique", BabyUnique)("donated", Donated);
    json("guild_honorofic_points", GuildHonoroficPoints)("is_founder", IsFounder)("joined", JoinedDate);
    json("last_login", LastLoginDate)("permissions", Permissions)("points", Points)("profession", Profession);
    json("profession_quest_delta", ProfessionQuestDelta);
    json("profession_switched_cooldown_delta", ProfessionSwitchedCooldownDelta)("trading_possible", TradingPossible);
}

// --- The members

const VOGuildMember* VOGuildMembers::Leader() const {
    // Made a std::string because FindBy takes the type of the value from the field and from the
    // argument, and the two must agree.
    return FindBy(Members, &VOGuildMember::Rank, std::string(GuildMemberPermissions::Leader));
}
const VOGuildMember* VOGuildMembers::LastDonation() const {
    // Null only for an empty list. If nobody has paid, all dates are equal and the first member
    // comes back, so LastDonationTime tells whether there was a payment at all.
    const auto last = std::ranges::max_element(Members, {}, &VOGuildMember::LastDonationTime);
    return last == Members.end() ? nullptr : &*last;
}
const VOGuildMember* VOGuildMembers::Find(int userId) const { return FindBy(Members, &VOGuildMember::Id, userId); }

// --- The goal

// Without a goal the value is a flag, and the last one stays known.
void VOGuildDonation::SetRawData(const Json& donation) {
    // Anything but an object means that no goal is running. Returning here leaves the id and the
    // amount in place, and CurrentDonation still finds the last goal by them.
    IsActive = donation.IsObject();
    if (!IsActive) return;
    DonationId = ReadCount(donation["donation_id"]);
    // The same value is read twice: as a number of seconds to start the countdown, and below as
    // the text that was received.
    SetDonationDeltaExpire(donation["donation_delta_expire"].Number());
    DonationExpire = donation["donation_delta_expire"].Text();
    DonationAmount = ReadCount(donation["donation_amount"]);
}

const VOGuildDonationEntry* VOGuildDonation::CurrentDonation() const { return Find(DonationId); }
bool VOGuildDonation::IsReached() const {
    // Not reached without a running goal, nor while its entry is unknown. The exact amount is
    // enough: 500 collected of 500 counts.
    const VOGuildDonationEntry* goal = IsActive ? CurrentDonation() : nullptr;
    return goal && DonationAmount >= goal->Amount;
}
const VOGuildDonationEntry* VOGuildDonation::Find(int donationId) const {
    // Null has two meanings here: the entries are not loaded yet, or none of them has this id.
    return DonationEntries ? FindBy(*DonationEntries, &VOGuildDonationEntry::Id, donationId) : nullptr;
}

}  // namespace Verantis::Pavilo
