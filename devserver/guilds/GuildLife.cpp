/*
 * Plays the part of neighbours in guilds, both their own and those of players. Hours replays each
 * missed hour through LiveUntil and LiveHour, where a MemberHour lets each neighbour act once; the
 * other plans are single events some seconds, minutes or a day ahead. Plans carry only ids and
 * look everything up again when they are due. MeetGuilds has to run before the hours do: it founds
 * the guilds and sets "lived_until" in the guild index, the mark up to which time has been played.
 * Dice depend on guild, player and time, so a replayed hour needs the clock of that hour.
 */
#include "devserver/guilds/GuildLife.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/guilds/Contests.h"
#include "devserver/guilds/Members.h"
#include "devserver/guilds/Treasury.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// The same moment always goes the same way.
class Chance {
public:
    // The time is the guild's own, which At may have set to a past hour. A second Chance for the
    // same guild, player and time starts the same row of rolls again.
    Chance(const Guild& guild, int64_t player) : guild(guild.Id), player(player), time(guild.Now()) {}
    // The counter makes each roll of one object a different one. A roll added in the middle
    // changes the outcome of those after it.
    int64_t Below(int64_t sides) { return Dice(sides, {guild, player, time, ++rolls}); }
    // Both ends are included: Between(2, 5) is 2 + Below(4), so 2, 3, 4 or 5.
    int64_t Between(int64_t lowest, int64_t highest) { return lowest + Below(highest - lowest + 1); }
    bool Happens(int64_t percent) { return Below(100) < percent; }
    template <class List>
    const auto& Pick(const List& list) {
        // The list must not be empty, and the reference lives only as long as the list does.
        return list[static_cast<size_t>(Below(static_cast<int64_t>(list.size())))];
    }

private:
    const int64_t guild, player, time;
    int64_t rolls = 0;
};

// One of the lines of data/guilds.json, in the language of the guild if they are known in it. Nobody repeats what was
// said a moment ago.
void Say(Guild& guild, int64_t neighbour, const std::string& kind, const std::string& name = "") {
    // English must have lines of every kind, since it stands in for languages that aren't there.
    const JsonObject& talk = guild.World().Data("guilds").at("talk").as_object();
    const Json* language = talk.if_contains(Text(guild.Read(), "language"));
    std::vector<std::string> lines;
    for (const Json& line : (language ? *language : talk.at("english")).at(kind).as_array()) {
        // Filled in before the comparison below, because shouts are kept with the name already in
        // them.
        lines.push_back(Engine::Replace(Text(line), "$name", name));
    }
    for (const Json& shout : guild.Read().at("shouts").as_array()) {  // The newest first.
        // Stops at the last line, so that Pick has something left. As the newest shouts come
        // first, the oldest is the one that may return: with lines A, B, C and shouts C, B, A,
        // only A remains. Lines of one kind must differ, because erase takes out all equal ones.
        if (lines.size() > 1) std::erase(lines, Text(shout.at("shout")));
    }
    guild.Shout(neighbour, Chance(guild, neighbour).Pick(lines));
}

// The default of 1 leaves out those with rank number 0, who aren't members. The ids are copied, so
// callers may change the guild while they go through them.
std::vector<int64_t> NeighboursIn(const Guild& guild, int64_t leastRank = 1) {
    std::vector<int64_t> neighbours;
    for (const Json& member : guild.Read().at("members").as_array()) {
        const int64_t id = Whole(member.at("id"));
        const bool isMember = RankNumber(Text(member.at("rank"))) >= leastRank;
        if (isMember && FindNeighbour(guild.World(), id)) neighbours.push_back(id);
    }
    return neighbours;
}

// --- One hour of a neighbour

class MemberHour {
public:
    // The rank is read once and holds for the whole hour.
    MemberHour(Guild& guild, int64_t player)
        : guild(guild), player(player), rank(guild.RankOf(player)), chance(guild, player) {}

    // The order matters: a goal picked here already raises the chance of a payment in the same
    // hour. Rights are asked before the dice, so a rank that may not do something uses up no roll
    // for it.
    void Live() {
        if (chance.Happens(2)) Say(guild, player, "chat");
        if (!HasGoal() && MayCall(rank, "setCurrentDonation") && chance.Happens(10)) PickGoal();
        // Twice as likely while there is a goal to pay for.
        if (chance.Happens(HasGoal() ? 8 : 4)) Pay();
        if (chance.Happens(6)) GiveAnimal();
        if (MayCall(rank, "setGuildMemberRank") && chance.Happens(5)) Promote();
        if (MayCall(rank, "joinContest")) TakePartInContest();
        if (MayCall(rank, "buyCard") && chance.Happens(5)) MakeRoom();
    }

private:
    // Anything but an object, such as null, means that no goal is running.
    bool HasGoal() const { return guild.Read().at("goal").is_object(); }

    // A part of what an animal costs.
    void Pay() {
        if (chance.Happens(5)) return PayIntoTreasury(guild, player, chance.Between(2, 5), true);
        constexpr int64_t Round = 50;
        const int64_t usual = UsualPrice(ReadProfile(guild.World(), player).Level);
        // Whole numbers from left to right: a usual price of 1000 and a roll of 3 give 3000 / 8 =
        // 375, then 375 / 50 * 50 = 350. A price of 100 and a roll of 1 end at 0, which the next
        // line lifts to 50.
        const int64_t amount = usual * chance.Between(1, 4) / 8 / Round * Round;
        PayIntoTreasury(guild, player, std::max(amount, Round), false);
    }

    void GiveAnimal() {
        const auto contest = ContestOf(guild);
        const bool forContest = contest && chance.Happens(80);
        // Gifts outside a contest stop at half of the storage: with room for 20, the tenth animal
        // is the last. Gifts for the contest aren't held back here.
        if (!forContest && 2 * guild.CountAnimals() >= guild.MostAnimals()) return;  // Room for the next contest.
        const auto running = RunningContests(guild.World(), guild.Now());
        // Without a contest of its own the guild collects for one of those that are running, so
        // there has to be at least one for Pick.
        const int64_t animal = forContest ? contest->Animal : chance.Pick(running).Animal;
        const int64_t most = forContest && IsBehind(guild, *contest) ? 8 : 3;  // They try to catch up.
        GiveAnimals(guild, player, animal, chance.Between(1, most));
    }

    // As large as they can reach.
    void PickGoal() {
        int64_t paidInADay = 0;
        for (const int64_t member : NeighboursIn(guild)) {
            // Each neighbour is expected to pay half its usual price a day. Players in the guild
            // aren't counted on.
            paidInADay += UsualPrice(ReadProfile(guild.World(), member).Level) / 2;
        }
        int64_t best = 0;
        for (const Json& goal : Goals(guild.World())) {
            // The duration is in hours: 2400 a day make 4800 possible for a goal of 48.
            const int64_t possible = paidInADay * Whole(goal.at("duration")) / 24;
            // The first goal in the default currency is taken even if it is too large, so that a
            // weak guild has one as well. After that the last one that fits wins, which is the
            // largest only if the data lists goals by rising amount.
            const bool fits = best == 0 || Whole(goal.at("amount")) <= possible;
            if (Text(goal.at("currency")) == "default" && fits) best = Whole(goal.at("id"));
        }
        StartGoal(guild, player, best);
    }

    // Those who do much for the guild rise in it.
    void Promote() {
        constexpr int64_t HonorOfDeputies = 3;
        constexpr int64_t HonorOfColeaders = 6;
        // A copy, because ChangeRank writes into the guild's own list.
        const JsonList members = guild.Read().at("members").as_array();
        for (const Json& member : members) {
            const int64_t honor = HonorLevelAt(Whole(member.at("honor")));
            const std::string from = Text(member.at("rank"));
            const char* to = honor >= HonorOfColeaders ? Rank::Coleader : Rank::Deputy;
            // Nobody is lowered: a coleader with honor level 4 would get Deputy here, which isn't
            // higher, and keeps the rank. A plain member with level 4 rises.
            const bool rises = honor >= HonorOfDeputies && RankNumber(to) > RankNumber(from);
            if (!rises || !MayChangeRank(rank, from, to)) continue;
            // One promotion is enough for this turn; others wait for another hour.
            return ChangeRank(guild, Whole(member.at("id")), to, player);
        }
    }

    // Where the fewest race: nobody should win alone.
    void TakePartInContest() {
        const auto contest = ContestOf(guild);
        // Gives all cards of the contest's animal at once, not just those this neighbour brought.
        if (contest && chance.Happens(20)) GiveToContest(guild, player, guild.CountCards(contest->Animal));
        // The dice for joining are only thrown when the guild is in no contest.
        if (contest || !chance.Happens(15)) return;
        JoinContest(guild, player, EmptiestContest(guild.World(), guild.Now()).Id);
    }

    void MakeRoom() {
        // True when fewer than two places are left: with 10 at most, 9 taken give 11 > 10, while 8
        // give 10 and aren't crowded.
        const bool isCrowded = guild.CountPlaces() + 2 > guild.MostMembers();
        // More than four fifths: of 50 places, 41 animals give 205 > 200, and 40 don't. If both
        // are short, room for members comes first.
        const bool isFull = guild.CountAnimals() * 5 > guild.MostAnimals() * 4;
        const int64_t wanted = isCrowded ? GroupOfMembers : isFull ? GroupOfAnimals : 0;
        for (const Json& card : Cards(guild.World())) {
            const bool helps = Text(card.at("type")) == "guild" && Whole(card.at("category")) == wanted;
            // BuyGuildCard returns the reason for a refusal, so an empty text is a purchase and
            // ends the search. After a refusal the next card is tried.
            if (helps && BuyGuildCard(guild, player, Whole(card.at("id"))).empty()) return;
        }
    }

    Guild& guild;
    const int64_t player;
    const std::string rank;
    Chance chance;
};

void LiveHour(World& world, int64_t time) {
    for (const Guild& each : Guild::All(world)) {
        // The guild gets the clock of the hour that is played, so that dice and entries belong to
        // it and not to the present.
        Guild guild = each.At(time);
        // Before anybody acts, so that a guild whose goal is over can pick the next one in the
        // same hour.
        EndGoalWhenDue(guild);
        for (const int64_t neighbour : NeighboursIn(guild)) MemberHour(guild, neighbour).Live();
    }
}

// Three hours at once, so that the last ones of a day are over before its contest ends.
constexpr int64_t HoursAtOnce = 3;
constexpr int64_t MostHours = int64_t{7} * 24;  // After a longer pause the earlier ones are gone.
// The next run strictly after the given time, at hours 2, 5, 8 and so on up to 23 of the UTC day.
// From 10:20 it is 11 / 3 * 3 + 2 = 11, so 11:00; from 11:00 exactly it is 12 / 3 * 3 + 2 = 14, so
// 14:00.
int64_t NextHours(int64_t time) {
    return ((time / SecondsOfHour + 1) / HoursAtOnce * HoursAtOnce + HoursAtOnce - 1) * SecondsOfHour;
}

void LiveUntil(World& world, int64_t time) {
    // Goes on from where the last run ended, so calling it twice for the same time plays nothing
    // twice. MeetGuilds must have set the mark before.
    int64_t hour = std::max(Whole(GuildIndex(world), "lived_until"), time - MostHours * SecondsOfHour);
    // Only full hours are played: with 10:00 reached and 13:30 given, those of 11:00, 12:00 and
    // 13:00 follow, and the mark stays at 13:00.
    while (hour + SecondsOfHour <= time) {
        hour += SecondsOfHour;
        LiveHour(world, hour);
    }
    GuildIndex(world)["lived_until"] = hour;
}

extern const Later Hours;
// Plans itself again at the end, so it goes on for good once MeetGuilds has planned it the first
// time.
const Later Hours("hours of guilds", [](World& world, int64_t time, const JsonObject&) {
    LiveUntil(world, time);
    // Runs that lie more than a week back are skipped, because LiveUntil would leave their hours
    // out anyway. After 30 days of rest the next one is planned from a week ago.
    Hours.Plan(world, NextHours(std::max(time, world.Now() - MostHours * SecondsOfHour)), {});
});

// --- What follows after some minutes. The guild may be gone by then.

std::optional<Guild> GuildOfPlan(World& world, int64_t time, const JsonObject& plan) {
    // Plans hold the id, not the guild, so it is searched anew. What is returned has the time of
    // the plan as its clock.
    for (const Guild& guild : Guild::All(world)) {
        if (guild.Id == Whole(plan, "guild")) return guild.At(time);
    }
    return {};
}

const Later Talk("talk in a guild", [](World& world, int64_t time, const JsonObject& plan) {
    auto guild = GuildOfPlan(world, time, plan);
    const int64_t about = Whole(plan, "about");
    // An "about" of 0 means nobody in particular. If it names someone who has left in the
    // meantime, nobody speaks of them.
    if (!guild || (about != 0 && guild->RankOf(about).empty())) return;
    std::vector<int64_t> speakers = NeighboursIn(*guild);
    // Nobody welcomes themselves, so a guild whose only neighbour is the new member stays silent.
    std::erase(speakers, about);
    if (speakers.empty()) return;
    Chance chance(*guild, about);
    Say(*guild, chance.Pick(speakers), Text(plan, "kind"), about == 0 ? "" : NameOf(*guild, about));
});

const Later SendingToStart("send animals to the start", [](World& world, int64_t time, const JsonObject& plan) {
    auto guild = GuildOfPlan(world, time, plan);
    const auto contest = guild ? ContestOf(*guild) : std::nullopt;
    // The guild, or its contest, may have ended since the gift.
    if (!contest) return;
    std::vector<int64_t> leaders = NeighboursIn(*guild);
    // The first neighbour whose rank allows it sends the cards. If there is none, they stay until
    // a member who may do it sends them.
    std::erase_if(leaders, [&](int64_t member) { return !MayCall(guild->RankOf(member), "donateToContest"); });
    // Nothing is said unless GiveToContest reports that something was given.
    if (leaders.empty() || !GiveToContest(*guild, leaders.front(), guild->CountCards(contest->Animal))) return;
    Say(*guild, leaders.front(), "start", NameOf(*guild, Whole(plan, "giver")));
});

int64_t TimeToAnswer(World& world, int64_t neighbour) {
    // The neighbour's data counts in minutes. The id has to belong to a neighbour, as the result
    // of the search is used unchecked.
    return Whole(*FindNeighbour(world, neighbour), "answers_after") * SecondsOfMinute;
}

const Later InvitationAnswer("answer an invitation to a guild", [](World& world, int64_t time, const JsonObject& plan) {
    auto guild = GuildOfPlan(world, time, plan);
    const int64_t neighbour = Whole(plan, "neighbour");
    // The invitation may have been withdrawn before the answer was due.
    if (!guild || guild->RankOf(neighbour) != Rank::Invited) return;
    constexpr int64_t Loner = 9 * SecondsOfMinute;
    // Slow ones stay on their own: who needs 9 minutes or more declines, who needs 8 accepts. So
    // the same neighbour answers every invitation alike.
    if (TimeToAnswer(world, neighbour) >= Loner) return DeclineInvitation(*guild, neighbour);
    // If something now stands in the way, such as another guild, the invitation is dropped without
    // the note that DeclineInvitation leaves, so no pause follows from it.
    if (!AcceptInvitation(*guild, neighbour).empty()) return guild->Remove(neighbour);
    Say(*guild, neighbour, "hello");
});

const Later ApplicationAnswer("answer an application to a guild",
                              [](World& world, int64_t time, const JsonObject& plan) {
                                  // The application may be gone or the guild full by then;
                                  // AcceptApplication finds out itself, and its reason isn't
                                  // needed here.
                                  if (auto guild = GuildOfPlan(world, time, plan))
                                      AcceptApplication(*guild, Whole(plan, "application"));
                              });

const Later NewApplication("apply to a guild", [](World& world, int64_t time, const JsonObject& plan) {
    auto guild = GuildOfPlan(world, time, plan);
    if (!guild) return;
    std::vector<int64_t> free;
    for (const Json& neighbour : Neighbours(world)) {
        const int64_t id = Whole(neighbour.at("id"));
        // Leaves out those who couldn't join, who are invited already or who have applied before.
        if (MayJoin(*guild, id) && guild->RankOf(id).empty() && !guild->HasApplied(id)) free.push_back(id);
    }
    // Nobody has been chosen yet, so the dice are thrown for player 0. Apply may still refuse, for
    // instance when the guild is full or takes no applications.
    if (!free.empty()) Apply(*guild, Chance(*guild, 0).Pick(free));
});

// Each start of the game asks for an answer again: who gives none isn't interested.
const Later OldInvitation("withdraw an invitation", [](World& world, int64_t time, const JsonObject& plan) {
    // Does nothing to a player who has accepted, since only the rank Invited is withdrawn.
    if (auto guild = GuildOfPlan(world, time, plan)) WithdrawInvitation(*guild, Whole(plan, "player"));
});

const Later NewInvitation("invite to a guild", [](World& world, int64_t time, const JsonObject& plan) {
    auto guild = GuildOfPlan(world, time, plan);
    const std::vector<int64_t> neighbours = guild ? NeighboursIn(*guild) : std::vector<int64_t>();
    const int64_t player = Whole(plan, "player");
    // The list is also empty when the guild is gone, so this test must come first to keep the
    // second one from using it.
    if (neighbours.empty() || guild->HasApplied(player)) return;  // They have asked first.
    InvitePlayer(*guild, player, neighbours.front());
    // The plan is handed on as it is, because the withdrawal needs the same guild and player.
    OldInvitation.Plan(world, time + SecondsOfDay, plan);
});

void SpeakLater(const Guild& guild, const char* kind, int64_t seconds, int64_t about = 0) {
    Talk.Plan(guild.World(), guild.Now() + seconds, {{"guild", guild.Id}, {"kind", kind}, {"about", about}});
}

// --- The beginning

void FoundGuilds(World& world, int64_t time) {
    constexpr const char* Ranks[] = {Rank::Leader, Rank::Coleader, Rank::Deputy};
    constexpr int64_t DaysForLevel = 30;
    for (const Json& row : world.Data("guilds").at("guilds").as_array()) {
        JsonObject description = row.as_object();
        const JsonList members = row.at("members").as_array();
        const int64_t level = Whole(row.at("level"));
        // The data lists bare ids, while a guild keeps a record for each member. Join makes those
        // below.
        description.erase("members");
        // The first id leads, so each guild in the data needs at least one member.
        description["founder"] = members.front();
        description["points"] = PointsOfGuildLevel(level);
        // Older guilds have higher levels: one of level 4 was founded 120 days before the time
        // given.
        Guild guild = Guild::Found(world, description, time - level * DaysForLevel * SecondsOfDay);
        for (size_t i = 0; i < members.size(); ++i) {
            // The order in the data gives the ranks: leader, coleader, deputy, and plain members
            // from the fourth on.
            guild.Join(Whole(members[i]), i < std::size(Ranks) ? Ranks[i] : Rank::Member);
        }
    }
}

}  // namespace

// They have a week behind them, from midnight on: there is time enough for several to join the first contest that ends.
void MeetGuilds(World& world) {
    // The mark shows that this has been done, so later calls cost nothing.
    if (GuildIndex(world).contains("lived_until")) return;
    const int64_t now = world.Now() / SecondsOfHour * SecondsOfHour;
    // Midnight of the current UTC day, less seven days: called on a Wednesday at 15:20, it starts
    // at 0:00 on the Wednesday before.
    const int64_t begin = now / SecondsOfDay * SecondsOfDay - MostHours * SecondsOfHour;
    // Has to be set before the first LiveUntil, which starts from it.
    GuildIndex(world)["lived_until"] = begin;
    FoundGuilds(world, begin);
    // Each day is played to 23:00, then the contests of midnight end, and the hour of midnight
    // belongs to the next round. In the other order neighbours would still act in a contest after
    // its end.
    for (int64_t day = begin / SecondsOfDay + 1; day * SecondsOfDay <= now; ++day) {
        LiveUntil(world, day * SecondsOfDay - SecondsOfHour);
        EndContests(world, day * SecondsOfDay);
    }
    // What is left of today, up to the last full hour.
    LiveUntil(world, now);
    Hours.Plan(world, NextHours(now), {});
}

void AnswerInvitationLater(const Guild& guild, int64_t neighbour) {
    InvitationAnswer.Plan(guild.World(), guild.Now() + TimeToAnswer(guild.World(), neighbour),
                          {{"guild", guild.Id}, {"neighbour", neighbour}});
}

void AnswerApplicationLater(const Guild& guild, int64_t id) {
    const std::vector<int64_t> leaders = NeighboursIn(guild, RankNumber(Rank::Leader));
    // Without a neighbour as leader nothing is planned, and the application waits for a player.
    if (leaders.empty()) return;
    ApplicationAnswer.Plan(guild.World(), guild.Now() + TimeToAnswer(guild.World(), leaders.front()),
                           {{"guild", guild.Id}, {"application", id}});
}

void ApplyLater(const Guild& guild) {
    // Each plan chooses its applicant only when it is due, so one who has applied by then isn't
    // chosen again.
    for (const int64_t minutes : {3, 11, 40}) {
        NewApplication.Plan(guild.World(), guild.Now() + minutes * SecondsOfMinute,
                            {{"guild", guild.Id}, {"after", minutes}});
    }
}

void InviteLater(World& world, int64_t player, int64_t pause) {
    if (ReadProfile(world, player).Name.empty()) return;  // Nobody would know whom.
    JsonObject& noticed = Object(GuildIndex(world), "noticed");
    const std::string key = std::to_string(player);
    // Only the moment is kept, and the caller brings the pause. Somebody noticed two days ago is
    // still left alone by GuildDetail with its 30 days, but not by the list with its single day.
    if (noticed.contains(key) && Whole(noticed, key) + pause > world.Now()) return;
    // Noted before a guild is found, so the pause also runs when none has room.
    noticed[key] = world.Now();
    std::vector<Guild> guilds = Guild::All(world);
    // An invitation needs a neighbour who signs it and a free place.
    std::erase_if(guilds, [](const Guild& guild) { return NeighboursIn(guild).empty() || guild.IsFull(); });
    if (guilds.empty()) return;
    // Any guild would do for the clock; the first is used, and it is sure to exist after the line
    // above.
    const Guild& guild = Chance(guilds.front(), player).Pick(guilds);
    NewInvitation.Plan(world, world.Now() + 2 * SecondsOfMinute, {{"guild", guild.Id}, {"player", player}});
}

// If the player leaves within this minute, Talk stays silent.
void WelcomeLater(const Guild& guild, int64_t player) { SpeakLater(guild, "welcome", SecondsOfMinute, player); }

// Players who have each other to talk to aren't interrupted.
void ReplyLater(const Guild& guild, const std::string& shout) {
    // What is left after taking away the neighbours are players. With one of them neighbours
    // reply, from two on they don't.
    if (guild.CountMembers() - std::ssize(NeighboursIn(guild)) > 1) return;
    // The spaces at both ends and in place of punctuation let whole words be found: "Hi!" becomes
    // " hi  " and contains " hi ", but "this" doesn't.
    std::string words = " " + Engine::LowerCase(shout) + " ";
    std::ranges::replace_if(
        words, [](char letter) { return std::string_view(",.!?").find(letter) != std::string_view::npos; }, ' ');
    const auto contains = [&](const char* word) { return words.find(word) != std::string::npos; };
    // Counted in bytes and with the two added spaces, so a greeting has at most 27 of its own.
    constexpr size_t OnlyGreeting = 30;  // Letters. Who says more wants to hear something about that.
    const bool greets = words.size() < OnlyGreeting &&
                        std::ranges::any_of(std::array{" hello ", " hi ", " hallo ", " hey ", " moin "}, contains);
    // Looked up in the shout itself, because the question mark has been replaced in the words.
    const bool asks = shout.find('?') != std::string::npos;
    // A short greeting goes before a question: "Hi, how are you?" is greeted, not answered.
    SpeakLater(guild, greets ? "greeting" : asks ? "answer" : "reply", SecondsOfMinute / 2);
}

void SendToStartLater(const Guild& guild, int64_t giver) {
    constexpr int64_t Seconds = 15;
    // The cards are counted when the plan is due, so what others give within these seconds goes
    // along.
    SendingToStart.Plan(guild.World(), guild.Now() + Seconds, {{"guild", guild.Id}, {"giver", giver}});
}

}  // namespace DevServer
