/*
 * Keeps guilds in shared tables: one for each guild, and an index that lists the guilds and says
 * which player belongs to which. A Guild object is a light handle with an id, a world and a clock,
 * so copies work on the same table. Join, Remove and Dissolve change both the member list and the
 * index and must keep them in step, while an invitation stands in the member list alone. Ranks are
 * compared by number, and levels and room are worked out from points and cards whenever they are
 * asked for.
 */
#include "devserver/guilds/Guild.h"

#include <algorithm>
#include <tuple>

#include "devserver/Catalogue.h"
#include "devserver/Players.h"
#include "devserver/calls/Notifications.h"

namespace DevServer {

namespace {

constexpr size_t LongestWall = 200;
constexpr size_t LongestLog = 400;

// Each rank may do what the ranks below it may.
struct Right {
    std::string_view Method;
    // As RankNumber counts: 2 is a member, 3 a deputy, 4 a coleader, 5 a leader.
    int64_t LeastRank;
};
constexpr Right Rights[] = {
    {"createInviteByUsername", 2},
    {"donateCard", 2},
    {"removeInvite", 2},
    {"setGuildMemberRank", 3},
    {"removeMember", 2},
    {"acceptGuildApplication", 3},
    {"removeGuildApplication", 3},
    {"getGuildApplications", 3},
    {"setCurrentDonation", 3},
    {"createMultiMessage", 3},  // To all members.
    {"pinShout", 3},
    {"pinNotification", 3},
    {"removeShout", 3},
    {"buyCard", 4},
    {"releaseCard", 4},
    {"donateToContest", 4},
    {"joinContest", 4},
    {"setGuildBlockMessages", 4},
    {"setGuildBlockApplications", 4},
    {"setGuildDescription", 5},
    {"setGuildLanguage", 5},
    {"removeAllMembers", 5},
    {"instantFinishCurrentDonation", 4},
};

// From the lowest to the highest, as the position gives the rank number. Invited is missing on
// purpose of the rules below: it gets 0, like any unknown text.
constexpr std::string_view Ranks[] = {Rank::Junior, Rank::Member, Rank::Deputy, Rank::Coleader, Rank::Leader};

std::string TableOf(int64_t guild) { return "guilds/" + std::to_string(guild); }

}  // namespace

// Looks like {"ids": [1003], "members": {"3": 1003}}. Players who are only invited aren't in its
// members.
JsonObject& GuildIndex(World& world) { return world.GetShared("guilds").Change(); }
std::string NameOf(const Guild& guild, int64_t player) { return ReadProfile(guild.World(), player).Name; }

bool HasLevelForGuilds(World& world, int64_t player) {
    return ReadProfile(world, player).Level >= WholeConstant(world, "guild_min_level");
}

int64_t RankNumber(std::string_view rank) {
    const auto* found = std::ranges::find(Ranks, rank);
    // A deputy is at position 2 and gets 3.
    return found == std::end(Ranks) ? 0 : found - std::begin(Ranks) + 1;
}

// A method that isn't in the table is open to everybody from junior up, but not to those invited,
// whose number is 0. A deputy may call pinShout, which needs 3, but not joinContest, which needs
// 4.
bool MayCall(std::string_view rank, std::string_view method) {
    const auto* right = std::ranges::find(Rights, method, &Right::Method);
    return RankNumber(rank) >= (right == std::end(Rights) ? 1 : right->LeastRank);
}

// A leader makes others leaders, and nobody moves a leader.
bool MayChangeRank(std::string_view own, std::string_view from, std::string_view to) {
    const int64_t rank = RankNumber(own);
    if (!MayCall(own, "setGuildMemberRank") || RankNumber(from) == 0 || RankNumber(to) == 0) return false;
    // Below the leader, both the old and the new rank must be lower than one's own: a coleader can
    // make a member a deputy, but not another coleader. Invitations have number 0 and were refused
    // above, so this is no way into the guild.
    return from != Rank::Leader && (own == Rank::Leader || (RankNumber(from) < rank && RankNumber(to) < rank));
}

// Level 1 takes 20 points, level 2 takes 60, level 3 takes 120 and level 10 takes 1100. With 100
// points the loop stops at 2.
int64_t HonorLevelAt(int64_t points) {
    constexpr int64_t Highest = 10;
    int64_t level = 0;
    while (level < Highest && 10 * (level + 1) * (level + 2) <= points) ++level;
    return level;
}

// --- All of them

std::vector<Guild> Guild::All(DevServer::World& world) {
    // The handles are a copy of the list, so callers may change or dissolve guilds while they go
    // through them. They come in the order of founding.
    std::vector<Guild> guilds;
    for (const Json& id : ReadList(world.GetShared("guilds").Read(), "ids")) guilds.emplace_back(world, Whole(id));
    return guilds;
}

// The name has to match exactly, including upper and lower case.
std::optional<Guild> Guild::Called(DevServer::World& world, const std::string& name) {
    for (const Guild& guild : All(world)) {
        if (Text(guild.Read(), "name") == name) return guild;
    }
    return {};
}

// Goes by the index, so an invitation or application doesn't make anybody a member. An id of 0
// stands for no guild.
std::optional<Guild> Guild::Of(DevServer::World& world, int64_t player) {
    const Json& members = Member(world.GetShared("guilds").Read(), "members");
    const int64_t id = members.is_object() ? Whole(members.get_object(), std::to_string(player)) : 0;
    return id == 0 ? std::nullopt : std::optional(Guild(world, id));
}

// The new guild has no members yet; the founder has to be brought in with Join. The handle that is
// returned keeps the given time as its clock.
Guild Guild::Found(DevServer::World& world, const JsonObject& description, int64_t time) {
    const Guild guild = Guild(world, world.NewId()).At(time);
    JsonObject& table = world.GetShared(TableOf(guild.Id)).Change();
    table = {{"points", 0},           {"balance", 0},
             {"balance_premium", 0},  {"block_messages", 0},
             {"description", ""},     {"block_applications", 0},
             {"created", time},       {"goal", nullptr},
             {"members", JsonList()}, {"applications", JsonList()},
             {"cards", JsonList()},   {"shouts", JsonList()},
             {"log", JsonList()}};
    // Comes after the defaults so that it can replace them. The name has to come from here, as
    // there is no default for it.
    for (const auto& [key, value] : description) table[key] = value;
    List(GuildIndex(world), "ids").push_back(guild.Id);
    return guild;
}

const JsonObject& Guild::Read() const { return world->GetShared(TableOf(Id)).Read(); }
JsonObject& Guild::Table() { return world->GetShared(TableOf(Id)).Change(); }

// Only the clock differs. What is done through the copy happens to the same guild, but gets the
// other date.
Guild Guild::At(int64_t time) const {
    Guild guild = *this;
    guild.now = time;
    return guild;
}

// --- Members

JsonObject* Guild::FindMember(int64_t player) { return Find(List(Table(), "members"), "id", player); }

// Strangers get an empty text, for which RankNumber gives 0.
std::string Guild::RankOf(int64_t player) const {
    for (const Json& member : Read().at("members").as_array()) {
        if (Whole(member.at("id")) == player) return Text(member.at("rank"));
    }
    return "";
}

// There can be several, since a leader may promote others to the same rank.
std::vector<int64_t> Guild::Leaders() const {
    std::vector<int64_t> leaders;
    for (const Json& member : Read().at("members").as_array()) {
        if (Text(member.at("rank")) == Rank::Leader) leaders.push_back(Whole(member.at("id")));
    }
    return leaders;
}

int64_t Guild::CountMembers() const {
    return std::ranges::count_if(Read().at("members").as_array(),
                                 [](const Json& member) { return RankNumber(Text(member.at("rank"))) > 0; });
}
int64_t Guild::CountPlaces() const { return static_cast<int64_t>(Read().at("members").as_array().size()); }

void Guild::Invite(int64_t player) {
    // Whoever is on the list already keeps their rank and honour. Whether there is room isn't
    // checked here.
    if (FindMember(player)) return;
    List(Table(), "members")
        .push_back({{"id", player},
                    {"rank", Rank::Invited},
                    {"invited", now},
                    {"joined", 0},
                    {"honor", 0},
                    {"money", 0},
                    {"premium", 0},
                    {"animals", 0},
                    {"last_payment", nullptr}});
}

bool Guild::HasApplied(int64_t player) const {
    return std::ranges::any_of(Read().at("applications").as_array(),
                               [&](const Json& each) { return Whole(each.at("user_id")) == player; });
}

void Guild::Forget(int64_t player) {
    if (HasApplied(player)) DevServer::Remove(List(Table(), "applications"), "user_id", player);
    // Members are left alone, since only the rank of an invitation leads to Remove. That lets Join
    // call this on all guilds.
    if (RankOf(player) == Rank::Invited) Remove(player);
}

// Nobody can be in two guilds, or wait for one any more.
void Guild::Join(int64_t player, const char* rank) {
    // Takes back applications and invitations, also those of this guild, but ends no membership;
    // that has to happen before.
    for (Guild& guild : All(*world)) guild.Forget(player);
    Invite(player);
    // Can't be null, because Invite has just added an entry where there was none.
    JsonObject& member = *FindMember(player);
    member["rank"] = rank;
    member["joined"] = now;
    Object(GuildIndex(*world), "members")[std::to_string(player)] = Id;
}

// Whoever hasn't read of the invitation yet never will.
void Guild::TakeNewsBack(int64_t invited) const {
    // Neighbours are left out before their player data would be touched. Below, both type and
    // guild are compared, so invitations from other guilds stay.
    if (FindNeighbour(*world, invited)) return;
    RemoveIf(List(world->GetPlayer(invited).Change(), "notifications"), [this](const Json& news) {
        return TypeOf(news.as_object()) == NotificationType::GuildInvitation && news.at("params").at("id") == Id;
    });
}

void Guild::Remove(int64_t player) {
    // Read before the entry is deleted, as it decides below what else has to happen.
    const std::string rank = RankOf(player);
    JsonList& members = List(Table(), "members");
    DevServer::Remove(members, "id", player);
    // An invitation isn't in the index and leaves nothing to inherit, so the rest would be wrong
    // for it: the player may belong to another guild there.
    if (rank == Rank::Invited) return TakeNewsBack(player);
    Object(GuildIndex(*world), "members").erase(std::to_string(player));

    const auto isNeighbour = [this](int64_t member) { return FindNeighbour(*world, member) != nullptr; };
    const auto right = [&](const Json& member) {  // Players pass it on to players.
        const int64_t number = RankNumber(Text(member.at("rank")));
        // Compared from left to right: real members come before invited ones, then the same kind
        // as whoever leaves, then the higher rank. When a player goes, a junior who is a player is
        // preferred to a coleader who is a neighbour. Among equals the first on the list wins.
        return std::tuple(number > 0, isNeighbour(Whole(member.at("id"))) == isNeighbour(player), number);
    };
    const auto heir = std::ranges::max_element(members, {}, right);
    // If even the best candidate is no real member, then none is left. The check for an empty list
    // must come first, as the second one dereferences.
    if (heir == members.end() || !std::get<0>(right(*heir))) return Dissolve();
    if (rank == Rank::Leader) heir->as_object()["rank"] = Rank::Leader;
}

void Guild::Dissolve() {
    JsonObject& index = GuildIndex(*world);
    for (const Json& member : Read().at("members").as_array()) {
        const std::string id = std::to_string(Whole(member.at("id")));
        if (member.at("rank") == Rank::Invited) TakeNewsBack(Whole(member.at("id")));
        // Someone invited here may be a member elsewhere, and their entry in the index must
        // survive.
        if (Whole(Object(index, "members"), id) == Id) Object(index, "members").erase(id);
    }
    JsonList& ids = List(index, "ids");
    // The id must still be listed here. Once it is gone, All and with it the contest rankings no
    // longer find the guild, though its table remains.
    ids.erase(std::ranges::find(ids, Json(Id)));
    List(Table(), "members").clear();
}

// --- What it has

int64_t Guild::Level() const {
    // Level 2 begins at 200 points, level 3 at 600 and level 4 at 1200, so 700 points make level
    // 3.
    int64_t level = 1;
    while (PointsOfGuildLevel(level + 1) <= Whole(Read(), "points")) ++level;
    return level;
}

// The places that cards of its shop have brought.
int64_t Guild::Bought(GuildCardGroup group) const {
    int64_t places = 0;
    for (const Json& entry : Read().at("cards").as_array()) {
        const JsonObject* card = FindCard(*world, Whole(entry.at("card_id")), "guild");
        // Counted once for each entry, whatever its count says.
        if (card && Whole(*card, "category") == group) places += Whole(*card, "places");
    }
    return places;
}
// A guild of level 1 has 10 places and one of level 3 has 12, before anything is bought.
int64_t Guild::MostMembers() const { return 9 + Level() + Bought(GroupOfMembers); }  // Each level makes room for one.
int64_t Guild::MostAnimals() const { return 50 + Bought(GroupOfAnimals); }

int64_t Guild::CountAnimals() const {
    int64_t count = 0;
    for (const Json& entry : Read().at("cards").as_array()) {
        // Cards from the guild shop are in the same list, but aren't animals and take up no room.
        if (FindCard(*world, Whole(entry.at("card_id")), "animal")) count += Whole(entry.at("count"));
    }
    return count;
}

int64_t Guild::CountCards(int64_t card) const {
    for (const Json& entry : Read().at("cards").as_array()) {
        if (Whole(entry.at("card_id")) == card) return Whole(entry.at("count"));
    }
    return 0;
}

// Taking 5 of 5 removes the entry, taking 7 of 5 returns false and changes nothing. Each card
// keeps a single entry, which CountCards relies on. The limit of MostAnimals isn't checked here.
bool Guild::AddCards(int64_t card, int64_t amount) {
    const int64_t count = CountCards(card) + amount;
    if (count < 0) return false;
    JsonList& cards = List(Table(), "cards");
    DevServer::Remove(cards, "card_id", card);
    if (count > 0) cards.push_back({{"card_id", card}, {"count", count}});
    return true;
}

void Guild::Earn(int64_t player, int64_t points) {
    // Kept to notice a new level: going from 190 to 220 points passes 200 and is logged. A jump
    // over several levels gives one entry, with the last of them.
    const int64_t before = Level();
    JsonObject& table = Table();
    table["points"] = Whole(table, "points") + points;
    if (JsonObject* member = FindMember(player)) (*member)["honor"] = Whole(*member, "honor") + points;
    if (Level() > before) Log("guild_levelup", {{"level", Level()}});
}

void Guild::RememberGift(int64_t player, int64_t animal) {
    // A later gift of the same animal replaces the time of the earlier one. The gifts aren't among
    // the fields of a new guild; they appear with the first one.
    Object(Object(Table(), "gifts"), std::to_string(player))[std::to_string(animal)] = now;
}

// --- What is told about it

namespace {

// What is pinned stays.
void AddNewest(JsonList& entries, JsonObject entry, size_t most) {
    // The newest stands in front, so the search from the back finds the oldest that isn't pinned.
    // If all the others are pinned, the new entry itself is dropped again.
    entries.insert(entries.begin(), std::move(entry));
    if (entries.size() <= most) return;
    const auto oldest =
        std::find_if(entries.rbegin(), entries.rend(), [](const Json& each) { return Whole(each.at("pinned")) == 0; });
    // The base of a reverse iterator points one past its element, hence the step back.
    entries.erase(std::prev(oldest == entries.rend() ? entries.end() : oldest.base()));
}

}  // namespace

void Guild::Shout(int64_t player, const std::string& text) {
    AddNewest(List(Table(), "shouts"),
              {{"id", world->NewId()}, {"created", now}, {"user_id", player}, {"shout", text}, {"pinned", 0}},
              LongestWall);
}

// Dated by the clock of the handle, so a caller that works something out late has to use At first.
void Guild::Log(const char* type, JsonObject parameters) {
    AddNewest(
        List(Table(), "log"),
        {{"id", world->NewId()}, {"type", type}, {"created", now}, {"params", std::move(parameters)}, {"pinned", 0}},
        LongestLog);
}

}  // namespace DevServer
