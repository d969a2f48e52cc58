#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/DeltaTime.h"
#include "core/ILocalization.h"
#include "engine/data/JsonRecord.h"

// What the back end tells about contests, the list of all guilds, and the cards that the guild holds.
namespace Verantis::Pavilo {

// Guilds collect animals of one kind for some days; those with the most win cards.
struct VOGuildContestEntry {
    int Id = 0;              // Of the guild's entry,
    int GuildContestId = 0;  // and of the contest.
    int CardId = 0;          // The animal.
    int RewardCardId = 0;
    bool IsOwn = false;  // The player's guild takes part.
    int Members = 0;     // Guilds that do.
    int Score = 0;       // Animals that the player's guild has given.
    std::string StartDate;

    float DurationDelta() const;  // Seconds left, never below 0.
    void SetDurationDelta(double seconds) { end = DeltaTime(seconds); }

    // Nothing reads these yet.
    int Done = 0;
    int Duration = 0;
    std::string EndDate;

    void Fields(JsonFields& json);

private:
    DeltaTime end;
};

struct VOGuildContestHighscoreEntry {
    int Id = 0;
    std::string Name;
    int Score = 0;
    void Fields(JsonFields& json) { json("id", Id)("name", Name)("score", Score); }
};

// One page of the guilds in a contest, best first.
struct GuildContestHighscore {
    std::vector<VOGuildContestHighscoreEntry> Data;
    int GuildContestGroupId = 0;
    int GuildContestId = 0;
    int Offset = 0;  // Of the page.
    int Total = 0;
    std::string Filter;  // What their names contain. Then nobody tells which places they have.
    void Fields(JsonFields& json) {
        json("data", Data)("guild_contest_group_id", GuildContestGroupId)("guild_contest_id", GuildContestId);
        json("offset", Offset)("total", Total);
    }
};

struct VOGuildContestRewardEntry {
    int CardAmount = 0;
    int Quality = 0;
    void Fields(JsonFields& json) { json("card_amount", CardAmount)("quality", Quality); }
};

class GuildContest {
public:
    std::vector<VOGuildContestEntry> Contests;         // That are running.
    std::vector<VOGuildContestEntry> ContestsHistory;  // That are over.
    std::optional<GuildContestHighscore> Highscore;    // The page that was asked for last.

    void SetRawData(const Json& data);
    const VOGuildContestEntry* CurrentContest() const;  // In which the player's guild takes part. May be null.
    float SecondsToNextContest() const;                 // When one ends, another begins. 0 when none is known.
    TextTokens TimeToNextContest() const;               // The same as "time", in words, or piece by piece.
    const VOGuildContestRewardEntry& GetReward(int rank) const;
    static std::string GetContestName(const VOGuildContestEntry& contest);

private:
    VOGuildContestRewardEntry defaultReward;
    std::map<int, VOGuildContestRewardEntry> rewards;  // By rank.
};

struct VOGuildHighScoreEntry {
    int Id = 0;
    std::string Name;
    std::string Description;
    std::string Language;
    int64_t Points = 0;
    int Level = 0;
    int MembersCount = 0;
    int MembersMax = 0;
    int BlockMessages = 0;      // 0: the player may write to it,
    int BlockApplications = 0;  // and apply.
    int ContestPoints = 0;      // Nothing reads these yet.
    void Fields(JsonFields& json) {
        json("id", Id)("name", Name)("description", Description)("language", Language)("points", Points);
        json("level", Level)("members", MembersCount)("max_members", MembersMax)("block_messages", BlockMessages);
        json("block_applications", BlockApplications)("contest_points", ContestPoints);
    }
};

// One page of all guilds.
struct VOGuildHighScore {
    std::vector<VOGuildHighScoreEntry> HighScoreEntries;
    int Total = 0;
    int Offset = 0;  // Of the page.
    std::string Order;
    bool Desc = false;
    Json SearchFilter;
    void Fields(JsonFields& json) {
        json("data", HighScoreEntries)("total", Total)("offset", Offset)("order", Order)("desc", Desc);
        json("searchFilter", SearchFilter);
    }
};

struct GuildCardInventoryEntry {
    int Amount = 0;
    int CardId = 0;
    void Fields(JsonFields& json) { json("count", Amount)("card_id", CardId); }
};

class GuildCardInventory {
public:
    std::vector<GuildCardInventoryEntry> Cards;

    int AnimalAmount() const;
    int GetCardAmount(int cardId) const;
    // Until the back end sends the true ones.
    void ChangeCardAmount(int cardId, int amountDelta);
};

}  // namespace Verantis::Pavilo
