/*
 * Keeps account of who did how many jobs in whose park, and turns that into experience, stars,
 * cards and well-kept parks. It rests on the owner's list "helped", which ReportJobs fills with
 * one record for each helper and day. The helper is rewarded at once, while the owner's half star
 * waits until the record is over and TellOfHelp marks it as told. GiveStarCards then turns whole
 * stars into selections of cards. ShowHelp goes through the same records with a mark of its own,
 * so neither depends on the other having run.
 */
#include "devserver/friends/FriendHelp.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>
#include <tuple>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/Players.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/friends/Friends.h"
#include "devserver/guilds/Guild.h"

namespace DevServer {

namespace {

constexpr double HalfStar = 0.5;
constexpr int64_t StarsToACard = 3;
constexpr int64_t StarsInARow = 9;  // Then the row begins anew.
constexpr int64_t DaysKept = 42;    // The star log shows no more.

// Who did how much in a player's park: {"day", "by", "count", "told"}.
const JsonList& HelpIn(World& world, int64_t owner) { return ReadList(world.GetPlayer(owner).Read(), "helped"); }

// Neighbours collect no stars. For players the sum keeps growing over all rows, as GiveStarCards
// counts cards from it; Stars takes full rows off just for display.
void AddStars(World& world, int64_t player, double stars) {
    if (FindNeighbour(world, player)) return;
    JsonObject& state = world.GetPlayer(player).Change();
    state["stars"] = Number(state, "stars") + stars;
    JsonObject& statistics = Object(state, "statistics");
    statistics["friend_stars"] = Number(statistics, "friend_stars") + stars;
}

// --- What the helper does

int64_t ExperienceForAJob(Request& request) { return WholeConstant(request.World, "xp_per_friend_job"); }

// The count is the total of today and not what is new, so a repeated report brings nothing. With 4
// done before and a count of 7, three are new and bring experience, and 3 stay open.
JsonObject Help(Request& request, int64_t owner, int64_t count) {
    const int64_t news = ReportJobs(request.World, request.Player(), owner, count, Today(request.World));
    const int64_t done = JobsDone(request.World, request.Player(), owner);
    return {{"jobs_done", done},
            {"jobs_open", JobsPerDay - done},
            {"granted_xp", GrantExperience(request, news * ExperienceForAJob(request))}};
}

JsonObject JobDone(Request& request, int64_t owner, int64_t, int64_t, int64_t count) {
    if (!AreFriends(request.World, request.Player(), owner)) throw ServerException("You can only help friends.");
    return Help(request, owner, count);
}

JsonObject GuildJobDone(Request& request, int64_t owner, int64_t, int64_t, int64_t count) {
    const std::optional<Guild> guild = Guild::Of(request.World, request.Player());
    // Players are kept out of their own parks here, though they belong to the guild too. Guild
    // jobs go to the same records as those for friends, so both share the ten a day.
    const bool isFellow = guild && owner != request.Player() && RankNumber(guild->RankOf(owner)) > 0;
    if (!isFellow) throw ServerException("You can only help members of your guild.");
    return Help(request, owner, count);
}

JsonObject CompleteJobs(Request& request, int64_t owner) {
    if (!AreFriends(request.World, request.Player(), owner)) RefusePurchase("You can only help friends.");
    // Reports the full ten, so just the rest is new: with 4 done before, experience comes for 6.
    const int64_t news = ReportJobs(request.World, request.Player(), owner, JobsPerDay, Today(request.World));
    if (news == 0) RefusePurchase("There is nothing left to do.");
    Pay(request, "complete_friend_jobs");
    const int64_t experience = ExperienceForAJob(request);
    const JsonObject granted = GrantExperience(request, news * experience);
    return Bought(request, JsonObject{{"xpPerJob", experience}, {"granted_xp", granted}});
}

JsonObject CompleteAllJobs(Request& request) {
    // The price has to be taken before the jobs are reported: afterwards no friend is in need any
    // more, and it would be 0.
    const int64_t price = PriceOfAllJobs(request);
    int64_t news = 0;
    double stars = 0;
    for (const int64_t owner : FriendsOf(request.World, request.Player())) {
        const int64_t done = ReportJobs(request.World, request.Player(), owner, JobsPerDay, Today(request.World));
        news += done;
        // This sum is for the answer; ReportJobs has already given the stars themselves.
        if (done > 0) stars += HalfStar;
    }
    if (news == 0) RefusePurchase("There is nothing left to do.");
    Pay(request, Currency::Premium, price);
    const JsonObject granted = GrantExperience(request, news * ExperienceForAJob(request));
    return Bought(request, JsonObject{{"stars", stars}, {"granted_xp", granted}});
}

double Stars(Request& request) {
    const JsonObject& state = request.State();
    // Rows are taken off by cards given and not by stars, so a full row stays visible until its
    // third card has come. With 13.5 stars and 4 cards, 4 * 3 / 9 is 1 row, and 4.5 stars are
    // shown.
    const int64_t fullRows = Whole(state, "star_cards") * StarsToACard / StarsInARow;
    return Number(state, "stars") - static_cast<double>(fullRows * StarsInARow);
}

// On which days the two have helped each other, the latest first: as the star beside the friend's name tells of today.
JsonList JobsLog(Request& request, int64_t friendId) {
    // Noon is twelve hours from either end of the day, so a shift of a few hours between time
    // zones leaves the date as it is.
    constexpr int64_t Noon = SecondsOfDay / 2;
    const int64_t today = Today(request.World);
    JsonList log;
    for (int64_t day = today; day > today - DaysKept; --day) {
        const int64_t done = JobsDone(request.World, request.Player(), friendId, day);
        const bool isReturned = JobsDone(request.World, friendId, request.Player(), day) == JobsPerDay;
        // A day is left out if this player did nothing and the friend didn't finish: 7 jobs of the
        // friend alone don't show.
        if (done == 0 && !isReturned) continue;
        log.push_back(JsonObject{
            {"date", TimeText(day * SecondsOfDay + Noon)}, {"jobs_done", done}, {"jobs_done_player", isReturned}});
    }
    return log;
}

// --- What the owner hears of it

// Who plays beside them and has done everything is heard of at once. What neighbours do comes together the next
// morning.
bool IsOver(World& world, const Json& help) {
    // A player's unfinished help waits for the next day, because its count may still rise: 7 jobs
    // today aren't over, 10 are.
    const bool isPlayed = !FindNeighbour(world, Whole(help.at("by")));
    return Whole(help.at("day")) < Today(world) || (isPlayed && Whole(help.at("count")) == JobsPerDay);
}

void TellOfHelp(Request& request) {
    const auto isNew = [&](const Json& help) { return !Flag(help.at("told")) && IsOver(request.World, help); };
    if (std::ranges::none_of(HelpIn(request.World, request.Player()), isNew)) return;
    JsonList helpers;
    for (Json& help : List(request.State(), "helped")) {
        if (!isNew(help)) continue;
        // The mark and the star go together, so a record pays once. Both come before the check of
        // the helper: if that one has gone, the owner still gets the half star, and just the name
        // is missing from the notification.
        help.as_object()["told"] = true;
        const double stars = Whole(help.at("count")) >= JobsPerDay ? HalfStar : 0;
        AddStars(request.World, request.Player(), stars);
        const int64_t helper = Whole(help.at("by"));
        if (!IsPlayer(request.World, helper)) continue;  // Nobody knows the name of who has gone.
        RememberFriend(request.World, request.Player(), "help", helper);
        helpers.push_back(JsonObject{{"count", stars}, {"username", ReadProfile(request.World, helper).Name}});
    }
    if (helpers.empty()) return;
    Notify(request.World, request.Player(), NotificationType::FriendHelped, JsonObject{{"users", helpers}});
}

// Three cards to turn over. The first one is the player's: of what they have fewest of, and can place.
JsonList ChooseCards(Request& request, const char* rarity) {
    constexpr int64_t WorthIt = 300;  // Coins: nobody helps for days to get a flower bed.
    std::vector<int64_t> choice;
    for (const Json& card : Cards(request.World)) {
        const JsonObject& each = card.as_object();
        const bool fits = Text(each, "rarity") == rarity && Whole(each, "level") <= Level(request) + 5 &&
                          Whole(each, "price") >= WorthIt;
        if (Flag(each, "in_giftshop") && fits && HasPlaceFor(request, each)) choice.push_back(Whole(each, "id"));
    }
    const int64_t number = Whole(request.State(), "star_cards");
    // False sorts before true, so animals that can't move in soon go last. Then come the cards
    // owned least, and Dice settles what is equal. The number of cards given is among its
    // arguments, so the next selection can fall out differently.
    const auto order = [&](int64_t card) {
        const JsonObject& data = *FindCard(request.World, card);
        return std::tuple(Text(data, "type") == "animal" && !CanMoveInSoon(request, data),
                          CountOwned(request.World, request.Player(), card),
                          Dice(std::numeric_limits<int32_t>::max(), {request.Player(), number, card}));
    };
    std::ranges::sort(choice, {}, order);
    if (choice.size() > 3) choice.resize(3);
    return JsonList(choice.begin(), choice.end());
}

// Every third star brings a card, each better than the one before, until the row of stars is full.
void GiveStarCards(Request& request) {
    // Three rarities, as a row of nine stars brings three cards: given % 3 begins anew with each
    // row. Whoever changes the length of a row has to change this list too.
    static constexpr const char* Rarities[] = {"common", "uncommon", "rare"};
    JsonObject& state = request.State();
    // Half stars don't count yet: 7.5 becomes 7, which has earned 2 cards.
    const auto earned = static_cast<int64_t>(Number(state, "stars")) / StarsToACard;
    for (int64_t given = Whole(state, "star_cards"); given < earned; ++given) {
        // Raised before the choice, because ChooseCards reads it for its dice.
        state["star_cards"] = given + 1;
        JsonList cards = ChooseCards(request, Rarities[given % std::size(Rarities)]);
        // If fewer than three cards of this rarity fit, common ones are offered instead, and even
        // of those there may be fewer than three.
        if (cards.size() < 3) cards = ChooseCards(request, Rarities[0]);
        Notify(request.World, request.Player(), NotificationType::FriendCardSelection, JsonObject{{"cards", cards}});
    }
}

// In this order the stars that TellOfHelp adds can bring a card at once.
const DueNews knownStars([](Request& request) {
    TellOfHelp(request);
    GiveStarCards(request);
});

const ChoiceOf knownChoice(NotificationType::FriendCardSelection,
                           [](Request& request, const JsonObject& parameters, const Json&) {
                               // Whichever card is turned over, the first of the list is given.
                               AddCards(request, Whole(parameters.at("cards").at(0)), 1);
                           });

}  // namespace

int64_t JobsDone(World& world, int64_t helper, int64_t owner, int64_t day) {
    for (const Json& help : HelpIn(world, owner)) {
        if (Whole(help.at("day")) == day && Whole(help.at("by")) == helper) return Whole(help.at("count"));
    }
    return 0;
}

int64_t JobsDone(World& world, int64_t helper, int64_t owner) { return JobsDone(world, helper, owner, Today(world)); }

int64_t FriendsInNeed(Request& request) {
    return std::ranges::count_if(FriendsOf(request.World, request.Player()), [&request](int64_t each) {
        return JobsDone(request.World, request.Player(), each) < JobsPerDay;
    });
}

int64_t PriceOfAllJobs(Request& request) {
    const Json& options = request.World.Data("buy-options");
    const int64_t ofFirst = Whole(options.at("complete_friend_jobs").at("price"));
    const int64_t ofOthers = Whole(options.at("complete_all_friend_jobs").at("price"));
    const int64_t friends = FriendsInNeed(request);
    // With prices of 10 and 5, three friends in need cost 10 + 2 * 5 = 20.
    return friends == 0 ? 0 : ofFirst + (friends - 1) * ofOthers;
}

int64_t ReportJobs(World& world, int64_t helper, int64_t owner, int64_t count, int64_t day) {
    const int64_t before = JobsDone(world, helper, owner, day);
    // More than ten counts as ten. A count that is no higher than before, or is zero or negative,
    // changes nothing, so a record can't shrink.
    const int64_t after = std::min(count, JobsPerDay);
    if (after <= before) return 0;
    JsonList& all = List(world.GetPlayer(owner).Change(), "helped");
    // The earlier record of this helper and day gives way to the new one, and old ones go as well:
    // a report for day 100 removes day 58 and keeps day 59, which is as far back as JobsLog looks.
    RemoveIf(all, [&](const Json& help) {
        const bool same = Whole(help.at("day")) == day && Whole(help.at("by")) == helper;
        return same || Whole(help.at("day")) <= day - DaysKept;
    });
    all.push_back(JsonObject{{"day", day}, {"by", helper}, {"count", after}, {"told", false}, {"shown", false}});
    // Reached once for each helper, owner and day, since a report on a full record has returned
    // above.
    if (after == JobsPerDay) AddStars(world, helper, HalfStar);
    return after - before;
}

void ShowHelp(Request& request) {
    int64_t jobs = 0;
    for (Json& help : List(request.State(), "helped")) {
        if (!IsOver(request.World, help) || Flag(help.at("shown"))) continue;
        help.as_object()["shown"] = true;
        jobs += Whole(help.at("count"));
    }
    if (jobs == 0) return;
    std::vector<Json*> needs;
    // Called before the needs are gathered, as the pointers lead into the park's records: nothing
    // may add or remove records until the last level is written.
    PassTime(request);
    JsonObject& park = OwnPark(request);
    for (const ObjectKind* kind : {&Animals, &Decorations, &EnclosureDecorations}) {
        for (Json& record : List(park, kind->Records)) {
            const JsonObject& prototype = PrototypeOf(request.World, *kind, record.as_object());
            if (Member(prototype, "decoration_type") == "object") continue;  // Nobody waters benches.
            for (const char* need : {"current_food", "current_care", "current_fun", "current_water"}) {
                if (Json* level = record.as_object().if_contains(need)) needs.push_back(level);
            }
        }
    }
    // Each job fills one need, the lowest first: 12 jobs bring the 12 lowest levels to 100. If
    // there are more jobs than needs, the rest has no effect.
    std::ranges::sort(needs, {}, [](const Json* level) { return Number(*level); });
    needs.resize(std::min(needs.size(), static_cast<size_t>(jobs)));
    for (Json* level : needs) *level = 100.0;
}

static const Answers knownFriendHelp([](Calls& calls) {
    calls.Add("friends", "getStars", Stars);
    calls.Add("friends", "jobDone", JobDone);
    calls.Add("friends", "guildJobDone", GuildJobDone);
    calls.Add("friends", "getFriendJobsLog", JobsLog);
    calls.Add("Payment", "completeFriendJobs", CompleteJobs);
    calls.Add("Payment", "completeAllFriendJobs", CompleteAllJobs);
});

}  // namespace DevServer
