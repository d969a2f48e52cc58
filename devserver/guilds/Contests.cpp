/*
 * Runs guild contests that are numbered by day and worked out from that number alone; what is
 * stored are the scores, the promised prizes and the last contest paid. A guild joins with a score
 * of 0, then gives animals from its own stock, which raises the score and notes who gave. Once a
 * day EndContests pays what has ended since the last time, ranks the guilds and forgets old
 * tables. The answers for clients at the end read the same tables, and showing a contest already
 * fixes the prize a player will get.
 */
#include "devserver/guilds/Contests.h"

#include <algorithm>

#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Notifications.h"
#include "devserver/guilds/GuildAnswers.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// Times are divided into whole days and this is taken off, so contest 812 begins on day 20812 and
// DayAt gives 812 throughout that day.
constexpr int64_t FirstDay = 20'000;  // Contests are numbered from there.
constexpr int64_t Days = 3;
// EndContests deletes by this number and the history lists by it, so both show the same ten
// contests.
constexpr int64_t Remembered = 10;  // Contests that are over.

// The best guild's members win a pair, those of all others that gave something one animal.
constexpr int64_t Pair = 2;
// First place with a score of 14 gives 2, second place with 3 gives 1, and a guild that joined but
// gave nothing gets 0, even in first place.
int64_t PrizeOf(size_t place, int64_t score) { return score < 1 ? 0 : place == 0 ? Pair : 1; }

// Guilds collect what is common, and win what isn't.
JsonList AnimalsUpTo(World& world, int64_t highestLevel, bool asPrize) {
    // A card has to be an animal with a level from 1 to the highest one; level 0 and below is left
    // out whatever the rarity.
    JsonList animals;
    for (const Json& card : Cards(world)) {
        const int64_t level = Whole(card.at("level"));
        const std::string rarity = Text(card.at("rarity"));
        const bool fits = asPrize ? rarity == "uncommon" || rarity == "rare" : rarity == "common";
        const bool isKnown = level > 0 && level <= highestLevel;
        if (Text(card.at("type")) == "animal" && fits && isKnown) animals.push_back(card.at("id"));
    }
    return animals;
}

constexpr int64_t HighestLevel = 12;
// The choice between prizes and animals is a template parameter so that each variant is a plain
// function of the world, as it is handed to World::Data below.
template <bool AsPrize>
Json AnimalsFor(World& world) {
    return AnimalsUpTo(world, HighestLevel, AsPrize);
}

// Who has the prize already gets what they lack, or have fewest of. Nothing that a beginner could sell for a fortune.
int64_t ChoosePrize(World& world, int64_t player, int64_t prize) {
    constexpr int64_t LevelsAhead = 3;
    // A player of level 5 is offered cards up to level 12, one of level 20 up to level 23. The
    // limit isn't lower than the one for the contest's own prize, so that prize is among the
    // candidates.
    const int64_t highestLevel = std::max(HighestLevel, ReadProfile(world, player).Level + LevelsAhead);
    JsonList prizes = AnimalsUpTo(world, highestLevel, true);
    // The contest's prize moves to the front, because min_element takes the first of equals:
    // whoever owns equally few of several cards gets the advertised one. The list must not be
    // empty, as the result is dereferenced.
    std::ranges::rotate(prizes, std::ranges::find(prizes, Json(prize)));
    return Whole(*std::ranges::min_element(prizes, {},
                                           [&](const Json& card) { return CountOwned(world, player, Whole(card)); }));
}

// They take turns.
int64_t Choose(const Json& cards, int64_t day) {
    // With ten cards the days from 0 on take positions 0, 7, 4, 1, 8, 5, 2, 9, 6, 3 and then start
    // again. The list needs at least one card.
    constexpr int64_t Step = 7;  // So that neighbouring days differ.
    return Whole(cards.at(static_cast<size_t>(day * Step) % cards.as_array().size()));
}

// The same day gives the same contest as long as the card lists stay the same, so nothing about it
// is stored. The end is the first moment that no longer belongs to it: 812 ends when day 815
// begins.
Contest ContestOfDay(World& world, int64_t day) {
    const int64_t begins = (FirstDay + day) * SecondsOfDay;
    return {day, begins, begins + Days * SecondsOfDay,
            Choose(world.Data("animals of contests", AnimalsFor<false>), day),
            Choose(world.Data("prizes of contests", AnimalsFor<true>), day)};
}
int64_t DayAt(int64_t time) { return time / SecondsOfDay - FirstDay; }

// {"812": {"3": 14}}: the card that each player has been promised. They may win it elsewhere meanwhile.
JsonObject& Promises(World& world) { return world.GetShared("guild-contest-prizes").Change(); }
// The first call chooses and writes the choice down, later ones repeat it. Without that, the card
// could change between being shown and being given, since ChoosePrize depends on what the player
// owns at the moment.
int64_t PrizeFor(World& world, int64_t player, const Contest& contest) {
    const std::string id = std::to_string(contest.Id), to = std::to_string(player);
    const Json& promised = Member(world.GetShared("guild-contest-prizes").Read(), id);
    if (promised.is_object() && promised.get_object().contains(to)) return Whole(promised.at(to));
    const int64_t prize = ChoosePrize(world, player, contest.Reward);
    Object(Promises(world), id)[to] = prize;
    return prize;
}

// {"812": {"1003": 14}}: what each guild has given.
JsonObject& Scores(World& world) { return world.GetShared("guild-contests").Change(); }
// A score of 0 means that the guild has joined and given nothing yet, which is why absence has to
// be -1. ContestOf and ContestAnswer rely on the difference.
int64_t ScoreOf(World& world, int64_t contest, int64_t guild) {
    const Json& scores = Member(world.GetShared("guild-contests").Read(), std::to_string(contest));
    const Json* score = scores.is_object() ? scores.get_object().if_contains(std::to_string(guild)) : nullptr;
    return score ? Whole(*score) : -1;  // Doesn't take part.
}

// The type is written with its namespace because the field of the same name hides it.
struct Entry {
    DevServer::Guild Guild;
    int64_t Score;
};
// Guilds that are gone make room for the others.
std::vector<Entry> Ranking(World& world, int64_t contest) {
    std::vector<Entry> ranking;
    const Json& scores = Member(world.GetShared("guild-contests").Read(), std::to_string(contest));
    if (!scores.is_object()) return ranking;
    const std::vector<Guild> guilds = Guild::All(world);
    for (const auto& [id, score] : scores.get_object()) {
        const auto guild = std::ranges::find(guilds, Engine::ParseWhole(id), &Guild::Id);
        if (guild != guilds.end()) ranking.push_back({*guild, Whole(score)});
    }
    // Guilds with equal scores keep the order they have in the table, so only one of them is first
    // and wins the pair.
    std::ranges::stable_sort(ranking, std::greater(), &Entry::Score);
    return ranking;
}

// Nobody who has just founded a guild waits for midnight.
int64_t CollectsFrom(const Guild& guild, const Contest& contest) {
    const int64_t founded = Whole(guild.Read(), "created");
    // A guild founded at noon of day 811 collects for contest 812 from that noon on; one founded
    // on day 810 or before has to wait until 812 begins.
    return founded >= contest.Begins - SecondsOfDay ? founded : contest.Begins;
}

// Relies on the newest contest being in front. A guild gets the three running ones, and on the day
// of its founding the next one before them. The guild's own clock decides, not the world's.
std::vector<Contest> ContestsFor(const Guild& guild) {
    std::vector<Contest> contests = RunningContests(guild.World(), guild.Now());
    const Contest next = ContestOfDay(guild.World(), contests.front().Id + 1);
    if (CollectsFrom(guild, next) <= guild.Now()) contests.insert(contests.begin(), next);
    return contests;
}

// Just the time of the latest gift of each animal is kept. A gift for an earlier contest with the
// same animal lies before the start of this one and so doesn't count.
bool HasHelped(const Guild& guild, int64_t player, const Contest& contest) {
    const Json& all = Member(guild.Read(), "gifts");
    const Json& gifts = all.is_object() ? Member(all.get_object(), std::to_string(player)) : all;
    return gifts.is_object() &&
           Whole(gifts.get_object(), std::to_string(contest.Animal)) >= CollectsFrom(guild, contest);
}

// The card must be in the catalogue, since the pointer is dereferenced without a check.
Json CardName(World& world, int64_t card) { return {{"text", Text(*FindCard(world, card), "name") + "_name"}}; }

void GivePrizes(World& world, const Contest& contest) {
    const std::vector<Entry> ranking = Ranking(world, contest.Id);
    for (size_t place = 0; place < ranking.size(); ++place) {
        // The clock is set to the end of the contest, so that the log shows that time even when
        // the prizes are worked out days later.
        Guild guild = ranking[place].Guild.At(contest.Ends);
        const int64_t prizeOfGuild = PrizeOf(place, ranking[place].Score);
        if (prizeOfGuild > 0) {
            guild.Log("contest_reward",
                      {{"reward_amount", prizeOfGuild}, {"reward_card", CardName(world, contest.Reward)}});
        }
        for (const Json& member : guild.Read().at("members").as_array()) {
            const int64_t player = Whole(member.at("id"));
            // Those who are merely invited stand in the same list, with rank number 0.
            const bool isMember = RankNumber(Text(member.at("rank"))) > 0;
            // For all others the race is no news: there are two a week.
            if (!isMember || FindNeighbour(world, player) || !HasHelped(guild, player, contest)) continue;
            // Asked for even if the guild wins nothing, because the notification names the card in
            // either case.
            const int64_t card = PrizeFor(world, player, contest);
            if (prizeOfGuild > 0) AddCards(world, player, card, prizeOfGuild);
            Notify(world, player, NotificationType::GuildContestEnded,
                   JsonObject{{"reward", prizeOfGuild > 0},
                              {"reward_amount", prizeOfGuild},
                              {"reward_card_id", card},
                              {"card_id", contest.Animal},
                              {"group", contest.Id},
                              {"contest", contest.Id},
                              {"position", place + 1}});
        }
    }
}

}  // namespace

// At any time on day 815 these are 815, 814 and 813; contest 812 ended as that day began.
std::vector<Contest> RunningContests(World& world, int64_t time) {
    std::vector<Contest> contests;
    for (int64_t day = DayAt(time); day > DayAt(time) - Days; --day) contests.push_back(ContestOfDay(world, day));
    return contests;
}

Contest EmptiestContest(World& world, int64_t time) {
    const std::vector<Contest> contests = RunningContests(world, time);
    // Among equally empty ones the newest wins, as it comes first. Guilds that are gone don't
    // count, because Ranking drops them.
    return *std::ranges::min_element(contests, {}, [&](const Contest& each) { return Ranking(world, each.Id).size(); });
}

// The first match is enough, since JoinContest refuses a guild that already has one. For a new
// guild this can be a contest that hasn't begun.
std::optional<Contest> ContestOf(const Guild& guild) {
    for (const Contest& contest : ContestsFor(guild)) {
        if (ScoreOf(guild.World(), contest.Id, guild.Id) >= 0) return contest;
    }
    return {};
}

// Also true for a guild that doesn't take part while others do, and for one that shares the
// highest score but isn't listed first. Without entries nobody is behind.
bool IsBehind(const Guild& guild, const Contest& contest) {
    const std::vector<Entry> ranking = Ranking(guild.World(), contest.Id);
    return !ranking.empty() && ranking.front().Guild.Id != guild.Id;
}

bool JoinContest(Guild& guild, int64_t player, int64_t id) {
    const std::vector<Contest> contests = ContestsFor(guild);
    const auto contest = std::ranges::find(contests, id, &Contest::Id);
    // Compared strictly, so a guild founded while a contest runs can't join it, even though
    // ContestsFor lists it.
    const bool isOpen = contest != contests.end() && Whole(guild.Read(), "created") < contest->Begins;
    if (!isOpen || ContestOf(guild)) return false;
    // The zero is what makes the guild a participant, see ScoreOf.
    Object(Scores(guild.World()), std::to_string(id))[std::to_string(guild.Id)] = 0;
    guild.Log("contest_join", {{"member", ReadProfile(guild.World(), player).Name},
                               {"card", CardName(guild.World(), contest->Animal)}});
    return true;
}

bool GiveToContest(Guild& guild, int64_t player, int64_t amount) {
    const auto contest = ContestOf(guild);
    // The order matters: AddCards takes the animals and comes last, so nothing is lost when
    // another condition fails. An amount below 1 must be refused before, or the minus would turn
    // it into a present to the guild. With 5 in stock, giving 7 changes nothing.
    if (!contest || amount < 1 || !guild.AddCards(contest->Animal, -amount)) return false;
    Json& score = Object(Scores(guild.World()), std::to_string(contest->Id))[std::to_string(guild.Id)];
    score = Whole(score) + amount;
    // HasHelped looks for this when the prizes are given; without it the member would go away
    // empty-handed.
    guild.RememberGift(player, contest->Animal);
    guild.Log("contest_donate", {{"member", ReadProfile(guild.World(), player).Name},
                                 {"card", CardName(guild.World(), contest->Animal)},
                                 {"amount", amount}});
    return true;
}

void EndContests(World& world, int64_t time) {
    const int64_t lastEnded = DayAt(time) - Days;
    const JsonObject& table = world.GetShared("guild-contests").Read();
    // If 810 was paid last and today is day 815, contests 811 and 812 are due. Without any record
    // it starts with the one that ended last, and older ones are passed over.
    const int64_t first = table.contains("paid") ? Whole(table, "paid") + 1 : lastEnded;
    if (first > lastEnded) return;
    // Written before any prize is given, so that another call for the same day returns above. The
    // key stands beside the contest numbers in the same table.
    Scores(world)["paid"] = lastEnded;
    for (int64_t day = first; day <= lastEnded; ++day) {
        GivePrizes(world, ContestOfDay(world, day));
        // After paying 812 this drops 802 and leaves 803 to 812, just what the history shows. The
        // promises have to stay as long as the scores, or a prize in the history would be chosen
        // anew.
        Scores(world).erase(std::to_string(day - Remembered));
        Promises(world).erase(std::to_string(day - Remembered));
    }
}

// The day comes as a whole number and is turned into the time at which it begins, when contests
// end, too.
static const Daily Ending([](World& world, int64_t day) { EndContests(world, day * SecondsOfDay); });

// --- As clients read them

namespace {

JsonObject ContestAnswer(const Guild& guild, int64_t player, const Contest& contest) {
    World& world = guild.World();
    const int64_t score = ScoreOf(world, contest.Id, guild.Id);
    // Asking for the prize here stores the promise, so this answer isn't a mere read. A guild that
    // doesn't take part has -1, which is shown as a score of 0 with is_own false.
    return {{"id", contest.Id},
            {"guild_contest_id", contest.Id},
            {"card_id", contest.Animal},
            {"reward_card_id", PrizeFor(world, player, contest)},
            {"is_own", score >= 0},
            {"members", Ranking(world, contest.Id).size()},
            {"score", std::max(score, int64_t{0})},
            {"start", DateAndTime(contest.Begins)},
            {"end", DateAndTime(contest.Ends)},
            {"duration", Days * SecondsOfDay},
            {"duration_delta", std::max(contest.Ends - world.Now(), int64_t{0})},
            {"done", contest.Ends <= world.Now() ? 1 : 0}};
}

// Tells clients the same rule that PrizeOf applies, with places counted from 1; a change to one
// needs the other.
JsonObject Rewards() {
    const auto reward = [](int64_t amount) { return JsonObject{{"card_amount", amount}, {"quality", amount}}; };
    return {{"default", reward(1)}, {"list", JsonObject{{"1", reward(Pair)}}}};
}

// Players without a guild get two empty lists, but still the rewards. Past contests in which no
// existing guild took part are left out of the history.
JsonObject Contests(Request& request) {
    const auto guild = Guild::Of(request.World, request.Player());
    JsonList current;
    JsonList history;
    if (guild) {
        for (const Contest& contest : ContestsFor(*guild)) {
            current.push_back(ContestAnswer(*guild, request.Player(), contest));
        }
        const int64_t last = DayAt(request.World.Now()) - Days;
        for (int64_t day = last; day > last - Remembered; --day) {
            if (!Ranking(request.World, day).empty()) {
                history.push_back(ContestAnswer(*guild, request.Player(), ContestOfDay(request.World, day)));
            }
        }
    }
    return Named(request, "contest", JsonObject{{"current", current}, {"history", history}, {"rewards", Rewards()}});
}

JsonObject Highscore(Request& request, int64_t contest, int64_t, int64_t count, const std::optional<int64_t>& offset,
                     const std::optional<std::string>& name) {
    const auto own = Guild::Of(request.World, request.Player());
    JsonList places;
    int64_t ownPlace = 0;
    for (const auto& [guild, score] : Ranking(request.World, contest)) {
        const std::string guildName = Text(guild.Read(), "name");
        if (!Engine::NameContains(guildName, name.value_or(""))) continue;
        // The place is counted among the guilds that match the name, because the pages are made of
        // those.
        if (own && own->Id == guild.Id) ownPlace = static_cast<int64_t>(places.size());
        places.push_back({{"id", guild.Id}, {"name", guildName}, {"score", score}});
    }
    // Without an offset the page with the own guild opens: place 27 with 10 to a page starts at
    // 20. A count below 1 would divide by zero and starts at 0 instead, as does a list without the
    // own guild.
    JsonObject page = Page(places, count, offset.value_or(count < 1 ? 0 : ownPlace / count * count));
    page["guild_contest_id"] = page["guild_contest_group_id"] = contest;
    return page;
}

bool Join(Request& request, int64_t contest) {
    Guild guild = OwnGuild(request, "joinContest");
    const auto current = ContestOf(guild);
    // Checked before JoinContest, which would refuse a guild that already takes part.
    if (current && current->Id == contest) return true;  // Somebody else was faster.
    if (!JoinContest(guild, request.Player(), contest)) throw ServerException("Your guild can't join this contest.");
    return true;
}

bool Donate(Request& request, int64_t amount) {
    Guild guild = OwnGuild(request, "donateToContest");
    // Asked separately to tell the two failures apart: past this point a refusal is about the
    // amount.
    if (!ContestOf(guild)) throw ServerException("This contest is over.");
    if (!GiveToContest(guild, request.Player(), amount)) throw ServerException("There aren't that many animals.");
    return true;
}

}  // namespace

static const Answers knownContests([](Calls& calls) {
    calls.Add("guild", "getContests", Contests);
    calls.Add("guild", "getContestHighscore", Highscore);
    calls.Add("guild", "joinContest", Join);
    calls.Add("guild", "donateToContest", Donate);
});

}  // namespace DevServer
