#include "devserver/guilds/GuildLife.h"

#include <algorithm>

#include "devserver/Players.h"
#include "devserver/calls/Notifications.h"
#include "devserver/guilds/Contests.h"
#include "devserver/guilds/Members.h"
#include "devserver/guilds/Treasury.h"
#include "engine/data/Random.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

using Engine::Random;

constexpr int64_t Minute = 60;
constexpr int64_t Hour = 3600;
constexpr int64_t Past = 7 * 24;      // Hours that neighbours' guilds have behind them when the world begins,
constexpr int64_t Longest = 14 * 24;  // and that are worked out at the most.

JsonObject& Index(World& world) { return world.GetShared("guilds").Change(); }

Random DiceFor(const Guild& guild, int64_t player, int64_t time) {
    return Random(static_cast<uint64_t>((guild.Id * 1009 + player) * 1'000'003 + time));
}

// --- Talk

// The lines of data/guilds.json, in the language of the guild if they are known in it.
void Say(Guild& guild, int64_t neighbour, const char* kind, Random& dice, const std::string& name = "") {
    const JsonObject& talk = guild.World().Data("guilds").at("talk").as_object();
    const Json* language = talk.if_contains(Text(guild.Read(), "language"));
    const JsonList& lines = (language ? *language : talk.at("english")).at(kind).as_array();
    guild.Shout(neighbour, Engine::Replace(Text(dice.Pick(lines)), "$name", name));
}

std::vector<int64_t> NeighboursIn(const Guild& guild, int64_t leastRank = 1) {
    std::vector<int64_t> neighbours;
    for (const Json& member : guild.Read().at("members").as_array()) {
        const int64_t id = Whole(member.at("id"));
        if (RankNumber(Text(member.at("rank"))) >= leastRank && FindNeighbour(guild.World(), id))
            neighbours.push_back(id);
    }
    return neighbours;
}

// --- One hour of a neighbour

class MemberHour {
public:
    MemberHour(Guild& guild, int64_t player)
        : guild(guild), player(player), rank(guild.RankOf(player)), dice(DiceFor(guild, player, guild.Now())) {}

    void Live() {
        if (Happens(0.03)) Say(guild, player, "chat", dice);
        if (Happens(guild.Read().at("goal").is_object() ? 0.08 : 0.04)) Pay();
        if (Happens(0.06)) GiveAnimal();
        if (MayCall(rank, "setCurrentDonation") && guild.Read().at("goal").is_null() && Happens(0.1)) PickGoal();
        if (MayCall(rank, "setGuildMemberRank") && Happens(0.05)) Promote();
        if (MayCall(rank, "joinContest")) TakePartInContest();
        if (MayCall(rank, "buyCard") && Happens(0.05)) MakeRoom();
    }

private:
    bool Happens(double chance) { return dice.Fraction() < chance; }

    // Of what they earn in an hour.
    void Pay() {
        if (Happens(0.05)) return PayIntoTreasury(guild, player, dice.Between(1, 5), true);
        const int64_t income = HourlyIncome(ReadProfile(guild.World(), player).Level);
        PayIntoTreasury(guild, player, std::max(int64_t{1}, income * dice.Between(1, 4) / 8 / 50) * 50, false);
    }

    void GiveAnimal() {
        const auto contest = ContestOf(guild);
        const bool forContest = contest && Happens(0.8);
        const auto running = RunningContests(guild.World(), guild.Now());
        GiveAnimals(guild, player, forContest ? contest->Animal : dice.Pick(running).Animal, dice.Between(1, 3));
    }

    // As large as so many can reach.
    void PickGoal() {
        constexpr int64_t EachDay = 700;
        const auto members = static_cast<int64_t>(NeighboursIn(guild).size());
        int64_t best = 0;
        for (const Json& goal : Goals(guild.World())) {
            const int64_t possible = members * EachDay * Whole(goal.at("duration")) / 24;
            const bool fits = best == 0 || Whole(goal.at("amount")) <= possible;
            if (Text(goal.at("currency")) == "default" && fits) best = Whole(goal.at("id"));
        }
        if (StartGoal(guild, player, best)) Say(guild, player, "goal", dice);
    }

    // Those who do much for the guild rise in it.
    void Promote() {
        constexpr int64_t HonorOfDeputies = 3;
        constexpr int64_t HonorOfColeaders = 6;
        const JsonList members = guild.Read().at("members").as_array();
        for (const Json& member : members) {
            const int64_t honor = HonorLevelAt(Whole(member.at("honor")));
            const std::string from = Text(member.at("rank"));
            const char* to = honor >= HonorOfColeaders ? Rank::Coleader : Rank::Deputy;
            if (honor < HonorOfDeputies || RankNumber(to) <= RankNumber(from) || !MayChangeRank(rank, from, to))
                continue;
            const int64_t promoted = Whole(member.at("id"));
            ChangeRank(guild, promoted, to, player);
            return Say(guild, player, "promotion", dice, ReadProfile(guild.World(), promoted).Name);
        }
    }

    void TakePartInContest() {
        const auto contest = ContestOf(guild);
        if (!contest && Happens(0.15)) {
            const Contest newest = RunningContests(guild.World(), guild.Now()).front();
            if (JoinContest(guild, player, newest.Id)) Say(guild, player, "contest", dice);
        } else if (contest && Happens(0.2)) {
            GiveToContest(guild, player, guild.CountCards(contest->Animal));
        }
    }

    void MakeRoom() {
        const bool isCrowded = guild.CountMembers() + 2 > guild.MostMembers();
        const bool isFull = guild.CountAnimals() * 5 > guild.MostAnimals() * 4;
        const int64_t wanted = isCrowded ? GroupOfMembers : isFull ? GroupOfAnimals : 0;
        for (const Json& card : Cards(guild.World())) {
            const bool helps = Text(card.at("type")) == "guild" && Whole(card.at("category")) == wanted;
            if (helps && BuyGuildCard(guild, player, Whole(card.at("id"))).empty()) return;
        }
    }

    Guild& guild;
    const int64_t player;
    const std::string rank;
    Random dice;
};

// --- Plans

void Plan(Guild& guild, const char* what, int64_t seconds, int64_t who = 0) {
    const int64_t at = guild.Now() + seconds;
    List(guild.Table(), "plans").push_back({{"do", what}, {"at", at}, {"who", who}});
    JsonObject& index = Index(guild.World());
    index["next"] = std::min(at, Whole(index, "next"));
}

void AnswerInvitation(Guild& guild, int64_t neighbour, Random& dice) {
    if (guild.RankOf(neighbour) != Rank::Invited) return;
    if (dice.Fraction() > 0.85) return DeclineInvitation(guild, neighbour);
    if (!AcceptInvitation(guild, neighbour).empty()) return guild.Remove(neighbour);
    Say(guild, neighbour, "hello", dice);
}

// One of those who are in no guild.
void SendApplication(Guild& guild, Random& dice) {
    std::vector<int64_t> free;
    for (const Json& neighbour : Neighbours(guild.World())) {
        const int64_t id = Whole(neighbour.at("id"));
        if (!Guild::Of(guild.World(), id) && guild.RankOf(id).empty()) free.push_back(id);
    }
    if (!free.empty()) Apply(guild, dice.Pick(free));
}

void CarryOut(Guild& guild, const JsonObject& plan) {
    const std::string what = Text(plan, "do");
    const int64_t who = Whole(plan, "who");
    Random dice = DiceFor(guild, who, guild.Now());
    const std::vector<int64_t> neighbours = NeighboursIn(guild);
    if (what == "answer") return AnswerInvitation(guild, who, dice);
    if (what == "apply") return SendApplication(guild, dice);
    if (what == "accept") return void(AcceptApplication(guild, who));
    if (what == "invite" && !neighbours.empty()) return void(InvitePlayer(guild, who, neighbours.front()));
    if (neighbours.empty() || (what == "welcome" && guild.RankOf(who).empty())) return;
    const std::string name = who == 0 ? "" : ReadProfile(guild.World(), who).Name;
    int64_t speaker = dice.Pick(neighbours);
    if (speaker == who) speaker = neighbours.front();
    if (speaker != who) Say(guild, speaker, what.c_str(), dice, name);
}

void CarryOutPlans(Guild& guild, int64_t until) {
    for (;;) {
        const JsonList& plans = guild.Read().at("plans").as_array();
        const auto due = std::ranges::min_element(plans, {}, [](const Json& plan) { return Whole(plan.at("at")); });
        if (due == plans.end() || Whole(due->at("at")) > until) return;
        const JsonObject plan = due->as_object();
        const auto place = due - plans.begin();
        JsonList& changed = List(guild.Table(), "plans");
        changed.erase(changed.begin() + place);
        Guild then = guild.At(Whole(plan, "at"));
        CarryOut(then, plan);
    }
}

// --- The time that passes

void LiveUntil(World& world, int64_t time) {
    for (Guild& guild : Guild::All(world)) {
        CarryOutPlans(guild, time);
        const Json& goal = guild.Read().at("goal");
        if (!goal.is_object() || Whole(goal.at("ends")) > time) continue;
        Guild then = guild.At(Whole(goal.at("ends")));
        EndGoal(then);
    }
    EndContests(world, time);
}

void LiveHour(World& world, int64_t time) {
    LiveUntil(world, time);
    for (const Guild& each : Guild::All(world)) {
        Guild guild = each.At(time);
        for (const int64_t neighbour : NeighboursIn(guild)) MemberHour(guild, neighbour).Live();
    }
}

void FoundGuilds(World& world, int64_t time) {
    constexpr const char* Ranks[] = {Rank::Leader, Rank::Coleader, Rank::Deputy};
    for (const Json& row : world.Data("guilds").at("guilds").as_array()) {
        JsonObject description = row.as_object();
        const JsonList members = description.at("members").as_array();
        description["points"] = PointsOfGuildLevel(Whole(description, "level"));
        description["founder"] = members.front();
        description.erase("members");
        description.erase("level");
        Guild guild = Guild::Found(world, description, time - Whole(row.at("level")) * 30 * 24 * Hour);
        for (size_t i = 0; i < members.size(); ++i) {
            guild.Join(Whole(members[i]), i < std::size(Ranks) ? Ranks[i] : Rank::Member);
        }
    }
}

int64_t NextEvent(World& world, int64_t nextHour) {
    int64_t next = nextHour;
    for (const Guild& guild : Guild::All(world)) {
        const Json& goal = guild.Read().at("goal");
        if (goal.is_object()) next = std::min(next, Whole(goal.at("ends")));
        for (const Json& plan : guild.Read().at("plans").as_array()) next = std::min(next, Whole(plan.at("at")));
    }
    return next;
}

}  // namespace

void MeetGuilds(World& world) {
    if (!world.GetShared("guilds").Read().contains("next")) {
        const int64_t begin = (world.Now() / Hour - Past) * Hour;
        Index(world)["next"] = begin;
        Index(world)["lived_until"] = begin;
        FoundGuilds(world, begin);
    }
    LetGuildsLive(world);
}

void LetGuildsLive(World& world) {
    const int64_t now = world.Now();
    const JsonObject& index = world.GetShared("guilds").Read();
    if (!index.contains("next") || now < Whole(index, "next")) return;
    int64_t hour = std::max(Whole(index, "lived_until"), now / Hour * Hour - Longest * Hour);
    for (; hour + Hour <= now; hour += Hour) LiveHour(world, hour + Hour);
    LiveUntil(world, now);
    Index(world)["lived_until"] = hour;
    Index(world)["next"] = NextEvent(world, hour + Hour);
}

// --- What happens after some minutes

void PlanAnswerToInvitation(Guild& guild, int64_t neighbour) {
    Plan(guild, "answer", Whole(*FindNeighbour(guild.World(), neighbour), "answers_after") * Minute, neighbour);
}

void PlanAnswerToApplication(Guild& guild, int64_t application) {
    constexpr int64_t LeaderOnly = 5;
    const std::vector<int64_t> leaders = NeighboursIn(guild, LeaderOnly);
    if (leaders.empty()) return;
    const int64_t minutes = Whole(*FindNeighbour(guild.World(), leaders.front()), "answers_after");
    Plan(guild, "accept", minutes * Minute / 2, application);
}

void PlanApplications(Guild& guild) {
    for (const int64_t minutes : {3, 11, 40}) Plan(guild, "apply", minutes * Minute);
}

void PlanInvitation(World& world, int64_t player) {
    constexpr int64_t Pause = 24 * Hour;
    JsonObject& noticed = Object(Index(world), "noticed");
    const std::string key = std::to_string(player);
    if (noticed.contains(key) && Whole(noticed, key) + Pause > world.Now()) return;
    std::vector<Guild> guilds = Guild::All(world);
    std::erase_if(guilds, [](const Guild& guild) { return NeighboursIn(guild).empty() || guild.IsFull(); });
    if (guilds.empty()) return;
    noticed[key] = world.Now();
    Random dice(static_cast<uint64_t>(player * Hour + world.Now()));
    Plan(dice.Pick(guilds), "invite", 2 * Minute, player);
}

void PlanWelcome(Guild& guild, int64_t player) { Plan(guild, "welcome", Minute, player); }

void PlanReply(Guild& guild, const std::string& shout) {
    constexpr const char* Kinds[] = {"greeting", "answer", "reply"};
    for (const Json& plan : guild.Read().at("plans").as_array()) {
        if (std::ranges::count(Kinds, Text(plan.at("do"))) > 0) return;  // Nobody interrupts.
    }
    const std::string text = Engine::LowerCase(shout);
    const bool greets =
        std::ranges::any_of(std::initializer_list<const char*>{"hello", "hi ", "hallo", "hey", "moin"},
                            [&](const char* word) { return (text + " ").find(word) != std::string::npos; });
    Plan(guild, greets ? "greeting" : text.find('?') != std::string::npos ? "answer" : "reply", Minute / 2);
}

// The invitation of a guild is news.
static const DueNews due([](Request& request) { LetGuildsLive(request.World); });

}  // namespace DevServer
