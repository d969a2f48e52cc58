#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "devserver/Calls.h"
#include "devserver/Catalogue.h"

namespace DevServer {

namespace Rank {
inline constexpr const char* Leader = "leader";
inline constexpr const char* Coleader = "coleader";
inline constexpr const char* Deputy = "deputy";
inline constexpr const char* Member = "member";
inline constexpr const char* Junior = "junior";
inline constexpr const char* Invited = "invited";  // Not a member yet.
}  // namespace Rank
int64_t RankNumber(std::string_view rank);  // 5 for the leader down to 1 for juniors; 0: no member.

// Clients don't offer what a rank may not do, by the same rules.
bool MayCall(std::string_view rank, std::string_view method);
bool MayChangeRank(std::string_view own, std::string_view from, std::string_view to);

// One guild. It is a shared table of its own:
//
//     {"name", "points", "balance", "members": [{"id", "rank", "honor", …}], "cards": [{"card_id", "count"}],
//      "applications", "shouts", "log", "goal": null or {"id", "ends", "amount"}, …}
class Guild {
public:
    Guild(World& world, int64_t id) : Id(id), world(&world), now(world.Now()) {}
    static std::vector<Guild> All(World& world);
    static std::optional<Guild> Of(World& world, int64_t player);
    static std::optional<Guild> Called(World& world, const std::string& name);
    static Guild Found(World& world, const JsonObject& description, int64_t time);

    int64_t Id;
    const JsonObject& Read() const;
    JsonObject& Table();
    DevServer::World& World() const { return *world; }
    // What is worked out later has happened earlier.
    int64_t Now() const { return now; }
    Guild At(int64_t time) const;

    // --- Members
    JsonObject* FindMember(int64_t player);  // Also one who is only invited. Null when there is none.
    std::string RankOf(int64_t player) const;
    std::vector<int64_t> Leaders() const;
    int64_t CountMembers() const;
    int64_t CountPlaces() const;  // Whoever is invited has one, too.
    bool IsFull() const { return CountPlaces() >= MostMembers(); }
    bool HasApplied(int64_t player) const;
    void Invite(int64_t player);
    void Forget(int64_t player);  // Their application or invitation.
    void Join(int64_t player, const char* rank);
    void Remove(int64_t player);  // Also an invitation. When the last member goes, the guild ends.
    void Dissolve();

    // --- What it has
    int64_t Level() const;
    int64_t MostMembers() const;
    int64_t MostAnimals() const;
    int64_t CountAnimals() const;
    int64_t CountCards(int64_t card) const;
    bool AddCards(int64_t card, int64_t amount);        // False when there aren't that many.
    void Earn(int64_t player, int64_t points);          // Honour for the member, experience for the guild.
    void RememberGift(int64_t player, int64_t animal);  // When it was, for contests, also if they leave and come back.

    // --- What is told about it
    void Shout(int64_t player, const std::string& text);
    void Log(const char* type, JsonObject parameters);

private:
    void TakeNewsBack(int64_t invited) const;
    int64_t Bought(GuildCardGroup group) const;

    DevServer::World* world;
    int64_t now;
};

JsonObject& GuildIndex(World& world);  // Which guilds there are, who belongs to which, and what all have in common.
std::string NameOf(const Guild& guild, int64_t player);
bool HasLevelForGuilds(World& world, int64_t player);

constexpr int64_t PointsOfGuildLevel(int64_t level) { return 100 * level * (level - 1); }  // At which it begins.
int64_t HonorLevelAt(int64_t points);                                                      // 0 to 10

}  // namespace DevServer
