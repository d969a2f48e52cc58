/*
 * Decides who enters a guild, who leaves it and who rises in it, and answers the clients' calls
 * about that. The functions at the top work on a guild for players and neighbours alike and report
 * a refusal as a short reason, where an empty text means success. The handlers further down find
 * the guild, check the caller's rank and turn the reason into an answer. People come in by
 * invitation or by application, and both ways end in Join, a log entry and a planned welcome. What
 * neighbours have to decide is handed to GuildLife, which later calls back into the same
 * functions.
 */
#include "devserver/guilds/Members.h"

#include <map>
#include <set>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/Players.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/friends/FriendLife.h"
#include "devserver/friends/Friends.h"
#include "devserver/guilds/GuildAnswers.h"
#include "devserver/guilds/GuildLife.h"
#include "devserver/guilds/Treasury.h"
#include "engine/base/Contains.h"

namespace DevServer {

namespace {

// What keeps somebody from becoming a member, whoever asks.
std::string Obstacle(const Guild& guild, int64_t player) {
    World& world = guild.World();
    // Being invited must not count as having a guild here, because AcceptInvitation asks this
    // about people who are still invited.
    if (Guild::Of(world, player)) return "guild";
    return HasLevelForGuilds(world, player) ? "" : "level";
}

// Who has said no isn't asked again at once.
bool IsTiredOf(const Guild& guild, int64_t player) {
    constexpr int64_t Pause = 3600;
    const Json& declined = Member(guild.Read(), "declined");
    // Who declines at 12:00 can be asked again from 13:00 on. Before anybody has declined, the
    // table may have no such object.
    return declined.is_object() && Whole(declined.get_object(), std::to_string(player)) + Pause > guild.Now();
}

// What others decide about somebody, a letter tells them. Neighbours sign it; players don't know of it, so it comes
// from the guild.
void Tell(const Guild& guild, int64_t player, int64_t from, const std::string& occasion) {
    World& world = guild.World();
    // Nobody gets a letter about what they did themselves, and neighbours get none at all.
    if (player == from || FindNeighbour(world, player)) return;
    const std::string sender = FindNeighbour(world, from) ? NameOf(guild, from) : Text(guild.Read(), "name");
    Deliver(world, sender, player, LetterFor(world, from, player, occasion, guild.Now()));
}

void TellOfAcceptance(const Guild& guild, int64_t player) {
    // AcceptApplication isn't told who accepted, so the first leader signs.
    const std::vector<int64_t> leaders = guild.Leaders();
    if (!leaders.empty()) Tell(guild, player, leaders.front(), "accepted");
}

// The pointer leads into the guild's own table. Take what you need from it before the applications
// change.
const JsonObject* FindApplication(const Guild& guild, int64_t id) {
    for (const Json& application : guild.Read().at("applications").as_array()) {
        if (Whole(application.at("id")) == id) return &application.as_object();
    }
    return nullptr;
}

}  // namespace

// Looks only at the player. Whether the guild is full or takes applications is left to Apply.
bool MayJoin(const Guild& guild, int64_t player) { return Obstacle(guild, player).empty(); }

// --- Invitations

std::string InvitePlayer(Guild& guild, int64_t player, int64_t inviter) {
    // All reasons against it are checked before Invite changes anything. The order decides which
    // one is read when several hold.
    if (player == inviter) return "user";
    if (player == 0 || !IsPlayer(guild.World(), player)) return "unknown";
    // Before the obstacles, so that a second invitation is called that and nothing else.
    if (guild.RankOf(player) == Rank::Invited) return "invited";
    if (std::string reason = Obstacle(guild, player); !reason.empty()) return reason;
    if (Ignores(guild.World(), player, inviter)) return "blocked";
    if (IsTiredOf(guild, player)) return "cooldown";
    if (guild.IsFull()) return "amount";
    guild.Invite(player);
    guild.Log("guild_invite", {{"username", NameOf(guild, inviter)}, {"invited", NameOf(guild, player)}});
    // A neighbour can't read a notification, so its answer is planned and the rest is only for
    // players.
    if (FindNeighbour(guild.World(), player)) {
        AnswerInvitationLater(guild, player);
        return "";
    }
    // Shows the guild as it is now; later changes don't reach a notification that has been sent.
    Notify(guild.World(), player, NotificationType::GuildInvitation,
           JsonObject{{"id", guild.Id},
                      {"username", NameOf(guild, inviter)},
                      {"guildname", guild.Read().at("name")},
                      {"level", guild.Level()},
                      {"members", guild.CountMembers()},
                      {"language", guild.Read().at("language")}});
    return "";
}

std::string AcceptInvitation(Guild& guild, int64_t player) {
    // Checked again, since the player may have joined another guild after being invited. Whether
    // the guild is full was asked when the invitation was made and isn't asked here.
    if (std::string reason = Obstacle(guild, player); !reason.empty()) return reason;
    if (guild.RankOf(player) != Rank::Invited) return "unknown";
    guild.Join(player, Rank::Member);
    guild.Log("guild_invite_accept", {{"username", NameOf(guild, player)}});
    WelcomeLater(guild, player);
    return "";
}

void DeclineInvitation(Guild& guild, int64_t player) {
    if (guild.RankOf(player) != Rank::Invited) return;
    guild.Remove(player);
    // This time is what IsTiredOf reads. Keys in JSON are texts, so the id is written as one.
    Object(guild.Table(), "declined")[std::to_string(player)] = guild.Now();
    guild.Log("guild_invite_decline", {{"username", NameOf(guild, player)}});
}

// Unlike declining, this leaves no note, so the player can be invited again at once. It writes no
// log either; RemoveInvitation does that for players.
bool WithdrawInvitation(Guild& guild, int64_t player) {
    if (guild.RankOf(player) != Rank::Invited) return false;
    guild.Remove(player);
    return true;
}

// --- Applications

std::string Apply(Guild& guild, int64_t player) {
    if (std::string reason = Obstacle(guild, player); !reason.empty()) return reason;
    if (Whole(guild.Read(), "block_applications") != 0) return "blocked";
    if (guild.HasApplied(player)) return "invited";
    // Both sides want it, so there is nothing to wait for: the player becomes a member at once.
    // This comes before the test for a full guild.
    if (guild.RankOf(player) == Rank::Invited) return AcceptInvitation(guild, player);
    if (guild.IsFull()) return "amount";
    const int64_t id = guild.World().NewId();
    List(guild.Table(), "applications").push_back({{"id", id}, {"user_id", player}, {"time", guild.Now()}});
    // Only plans something if a neighbour leads the guild.
    AnswerApplicationLater(guild, id);
    return "";
}

std::string AcceptApplication(Guild& guild, int64_t id) {
    const JsonObject* application = FindApplication(guild, id);
    if (!application) return "unknown";
    // Read before Join, which changes the guild that the pointer leads into.
    const int64_t player = Whole(*application, "user_id");
    // The applicant may have found another guild in the meantime. The application isn't removed
    // here in that case.
    if (std::string reason = Obstacle(guild, player); !reason.empty()) return reason;
    if (guild.IsFull()) return "amount";
    guild.Join(player, Rank::Member);
    guild.Log("guild_invite_accept", {{"username", NameOf(guild, player)}});
    TellOfAcceptance(guild, player);
    WelcomeLater(guild, player);
    return "";
}

// Checks no rights: SetRank and Promote ask MayChangeRank first. The player must be in the guild,
// because the record is used without a test.
void ChangeRank(Guild& guild, int64_t player, const std::string& rank, int64_t by) {
    (*guild.FindMember(player))["rank"] = rank;
    guild.Log("guild_member_changed", {{"username", NameOf(guild, by)},
                                       {"member", NameOf(guild, player)},
                                       {"rank", JsonObject{{"text", "guild_rank_" + rank}}}});
    Tell(guild, player, by, "new rank: " + rank);
}

// --- As clients read them

namespace {

JsonObject ParkStats(const JsonObject& park, World& world) {
    // Counts the records of one kind in the park.
    const auto count = [&](const ObjectKind& kind) { return ReadList(park, kind.Records).size(); };
    std::set<int64_t> species;
    // A set keeps each kind once: five animals of one kind and two of another are 7 animals, but 2
    // types.
    for (const Json& animal : park.at(Animals.Records).as_array()) species.insert(Whole(animal.at("animal_id")));
    std::map<std::string, int64_t> buildings;
    for (const Json& building : park.at(Buildings.Records).as_array()) {
        // The type stands in the prototype, not in the building's own record. Types that a park
        // lacks are created as 0 when they are read below.
        ++buildings[Text(PrototypeOf(world, Buildings, building.as_object()), "building_type")];
    }
    return {{"count_enclosure", count(Enclosures)},
            {"count_animal", count(Animals)},
            {"count_animal_type", species.size()},
            {"count_building_shop", buildings["food"] + buildings["souvenir"]},
            {"count_building_trash", buildings["trash"]},
            {"count_decorations", count(Decorations)},
            {"count_building_toilet", buildings["toilet"]}};
}

JsonObject MemberAnswer(const Guild& guild, const JsonObject& member) {
    const int64_t id = Whole(member, "id");
    const Profile profile = ReadProfile(guild.World(), id);
    const JsonObject& park = ParkOf(guild.World(), id);
    // The honor level is worked out from the points at each call and isn't stored. The size of the
    // zoo starts at 1, for a park without expansions.
    JsonObject answer{{"id", id},
                      {"username", profile.Name},
                      {"level", profile.Level},
                      {"avatar_id", profile.Avatar},
                      {"rank", member.at("rank")},
                      {"invited", DateAndTime(Whole(member, "invited"))},
                      {"joined", DateAndTime(Whole(member, "joined"))},
                      {"collected_money", member.at("money")},
                      {"collected_premium", member.at("premium")},
                      {"donated_value", member.at("animals")},
                      {"guild_honorific_level", HonorLevelAt(Whole(member, "honor"))},
                      {"guild_honorofic_points", member.at("honor")},
                      {"zoosize", Whole(ParkRecord(park, id), "expansions") + 1},
                      {"parkstats", ParkStats(park, guild.World())}};
    // Left out entirely for a member who has never paid, instead of being sent as null.
    if (member.at("last_payment").is_object()) answer["last_guild_payment"] = member.at("last_payment");
    return answer;
}

JsonObject Members(Request& request, int64_t count, int64_t offset, const Json&) {
    const auto guild = Guild::Of(request.World, request.Player());
    if (!guild) return Named(request, "members");
    JsonList members;
    for (const Json& member : guild->Read().at("members").as_array()) {
        members.push_back(MemberAnswer(*guild, member.as_object()));
    }
    JsonObject page = Page(members, count, offset);
    // Put in after the paging, so the goal comes with every page.
    page["donation"] = GoalAnswer(*guild);
    return Named(request, "members", page);
}

// --- What players do

JsonObject Outcome(const std::string& reason) {
    // The reasons are codes for the client, such as "amount" for a full guild, not sentences to
    // show.
    if (reason.empty()) return {{"success", true}};
    return {{"success", false}, {"reason", reason}};
}

// Finds any guild, as those who accept, decline or apply aren't in it yet.
std::optional<Guild> FindGuild(Request& request, int64_t id) {
    for (const Guild& guild : Guild::All(request.World)) {
        if (guild.Id == id) return guild;
    }
    return {};
}

// The caller's, when their rank allows it.
std::optional<Guild> FindOwnGuild(Request& request, std::string_view method) {
    auto guild = Guild::Of(request.World, request.Player());
    // The quiet counterpart of OwnGuild: it returns nothing instead of throwing, for calls that
    // answer with a reason or an empty list.
    return guild && MayCall(guild->RankOf(request.Player()), method) ? guild : std::nullopt;
}

JsonObject InviteByName(Request& request, const std::string& name, const std::string&) {
    auto guild = FindOwnGuild(request, "createInviteByUsername");
    if (!guild) return Outcome("permission");
    // A name that nobody has is left to InvitePlayer, which answers "unknown" for player 0.
    return Outcome(InvitePlayer(*guild, PlayerCalled(request.World, name), request.Player()));
}

bool RemoveInvitation(Request& request, int64_t player) {
    Guild guild = OwnGuild(request, "removeInvite");
    if (!WithdrawInvitation(guild, player)) return false;
    // Logged here and not in WithdrawInvitation, because invitations that run out after a day go
    // the same way and leave no entry.
    guild.Log("guild_invite_removed",
              {{"username", NameOf(guild, request.Player())}, {"invited", NameOf(guild, player)}});
    return true;
}

JsonObject AcceptInvite(Request& request, int64_t id) {
    auto guild = FindGuild(request, id);
    return Outcome(guild ? AcceptInvitation(*guild, request.Player()) : "unknown");
}

bool DeclineInvite(Request& request, int64_t id) {
    auto guild = FindGuild(request, id);
    if (guild) DeclineInvitation(*guild, request.Player());
    // Says whether the guild exists, not whether there was an invitation to decline.
    return guild.has_value();
}

JsonObject ApplyToGuild(Request& request, int64_t id) {
    auto guild = FindGuild(request, id);
    return Outcome(guild ? Apply(*guild, request.Player()) : "unknown");
}

JsonList Applications(Request& request) {
    JsonList answer;
    const auto guild = FindOwnGuild(request, "getGuildApplications");
    // Who may not see them reads an empty list, not an error.
    if (!guild) return answer;
    for (const Json& application : guild->Read().at("applications").as_array()) {
        const Profile profile = ReadProfile(request.World, Whole(application.at("user_id")));
        answer.push_back({{"guild_id", guild->Id},
                          {"id", application.at("id")},
                          {"level", profile.Level},
                          {"time", DateAndTime(Whole(application.at("time")))},
                          {"user_id", profile.Id},
                          {"username", profile.Name}});
    }
    return answer;
}

JsonObject AcceptGuildApplication(Request& request, int64_t id) {
    auto guild = FindOwnGuild(request, "acceptGuildApplication");
    // "permission" stands both for having no guild and for too low a rank.
    return Outcome(guild ? AcceptApplication(*guild, id) : "permission");
}

bool RemoveApplication(Request& request, int64_t id) {
    Guild guild = OwnGuild(request, "removeGuildApplication");
    const JsonObject* application = FindApplication(guild, id);
    if (!application) return false;
    // The letter has to come before the removal, because the pointer leads into the list that
    // loses the entry.
    Tell(guild, Whole(*application, "user_id"), request.Player(), "not accepted");
    return Remove(List(guild.Table(), "applications"), "id", id);
}

bool SetRank(Request& request, int64_t player, const std::string& rank) {
    // No call is named here, since the right depends on the old and the new rank, which
    // MayChangeRank compares below.
    Guild guild = OwnGuild(request, "");
    const std::string former = guild.RankOf(player);
    // Covers strangers and those who are only invited.
    if (RankNumber(former) == 0) throw ServerException("This player isn't a member.");
    // Before the check of rights, so that sending the same rank never fails for a low one.
    if (former == rank) return true;  // Whoever has only looked sends it, too.
    const bool allowed = MayChangeRank(guild.RankOf(request.Player()), former, rank);
    if (!allowed) throw ServerException("Your rank doesn't allow this.");
    ChangeRank(guild, player, rank, request.Player());
    return true;
}

void Leave(Guild& guild, int64_t player) {
    // Remembered before the removal: whoever leads afterwards but didn't before has become leader
    // by it and is told so.
    const std::vector<int64_t> before = guild.Leaders();
    guild.Remove(player);
    guild.Log("guild_member_leaved", {{"membername", NameOf(guild, player)}});
    for (const int64_t leader : guild.Leaders()) {
        if (!Engine::Contains(before, leader)) Tell(guild, leader, player, "new rank: leader");
    }
}

// Runs when a player is taken out of the world. Leave comes first, so that a guild losing its
// leader goes through the same steps as when they leave by themselves.
const Farewell knownFarewell([](World& world, int64_t player) {
    if (auto guild = Guild::Of(world, player)) Leave(*guild, player);
    // Goes through all guilds, because shouts may remain in some the player was in earlier.
    for (Guild& guild : Guild::All(world)) {
        guild.Forget(player);
        RemoveIf(List(guild.Table(), "shouts"),
                 [player](const Json& shout) { return Whole(shout.at("user_id")) == player; });
    }
});

bool RemoveMember(Request& request, int64_t player) {
    const bool leaves = player == request.Player();
    // Leaving is asked for without the name of the call, so the right to remove others isn't
    // needed for it.
    Guild guild = OwnGuild(request, leaves ? "" : "removeMember");
    const std::string rank = guild.RankOf(player);
    if (RankNumber(rank) == 0) return false;
    const std::string own = guild.RankOf(request.Player());
    // Only those of a lower rank can be removed: two deputies can't remove each other.
    if (!leaves && RankNumber(rank) >= RankNumber(own)) throw ServerException("Your rank doesn't allow this.");
    if (leaves) {
        Leave(guild, player);
    } else {
        // The rank was read above, as the record is gone from here on.
        guild.Remove(player);
        guild.Log("guild_member_removed",
                  {{"username", NameOf(guild, request.Player())}, {"membername", NameOf(guild, player)}});
        Tell(guild, player, request.Player(), "removed from the guild");
    }
    return true;
}

bool RemoveAllMembers(Request& request) {
    Guild guild = OwnGuild(request, "removeAllMembers");
    for (const Json& member : guild.Read().at("members").as_array()) {
        // Those who were only invited lose nothing and get no letter.
        const bool isMember = member.at("rank") != Rank::Invited;
        if (isMember) Tell(guild, Whole(member.at("id")), request.Player(), "end of the guild");
    }
    // Comes last, since the letters need the list of members and the name of the guild.
    guild.Dissolve();
    return true;
}

}  // namespace

// The names must match those given to OwnGuild and FindOwnGuild above, where the rank is checked
// against them.
static const Answers knownMembers([](Calls& calls) {
    calls.Add("guild", "getGuildMembers", Members);
    calls.Add("guild", "createInviteByUsername", InviteByName);
    calls.Add("guild", "removeInvite", RemoveInvitation);
    calls.Add("guild", "acceptInvite", AcceptInvite);
    calls.Add("guild", "declineInvite", DeclineInvite);
    calls.Add("guild", "applyToGuild", ApplyToGuild);
    calls.Add("guild", "getGuildApplications", Applications);
    calls.Add("guild", "acceptGuildApplication", AcceptGuildApplication);
    calls.Add("guild", "removeGuildApplication", RemoveApplication);
    calls.Add("guild", "setGuildMemberRank", SetRank);
    calls.Add("guild", "removeMember", RemoveMember);
    calls.Add("guild", "removeAllMembers", RemoveAllMembers);
});

}  // namespace DevServer
