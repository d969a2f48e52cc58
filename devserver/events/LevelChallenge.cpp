#include "devserver/events/LevelChallenge.h"

#include <algorithm>

#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Rewards.h"

namespace DevServer {

namespace {

constexpr int64_t Fortnight = 14 * SecondsOfDay;

// {"fortnight", "number", "from", "to", "ends", "days"}; "ends" is 0 when it is done. The days, of the last week, tell
// what experience the player began them with.
JsonObject& HeldChallenge(Request& request) { return Object(request.State(), "level_challenge"); }

const JsonObject& KindOf(Request& request, int64_t number) {
    const JsonList& kinds = request.World.Data("level-challenges").as_array();
    return kinds.at(static_cast<size_t>(number) % kinds.size()).as_object();
}

int64_t DayOf(const Json& known) { return Whole(known.as_object(), "day"); }

JsonList& KnownDays(Request& request) {
    constexpr int64_t Week = 7;
    const int64_t today = Today(request.World);
    JsonList& days = List(HeldChallenge(request), "days");
    if (days.empty() || DayOf(days.back()) != today) {
        days.push_back(JsonObject{{"day", today}, {"xp", Experience(request)}});
    }
    const auto isFirstEver = [](const Json& known) { return Whole(known.as_object(), "xp") == 0; };
    while (days.size() > 1 && (DayOf(days[1]) <= today - Week || isFirstEver(days[0]))) days.erase(days.begin());
    return days;
}

// If the player goes on as in the last week. Nobody goes on as on the first day.
int64_t ExperienceAfter(Request& request, int64_t days) {
    constexpr int64_t Fewest = 3;
    const JsonList& known = KnownDays(request);
    const int64_t earned = Experience(request) - Whole(known.front().as_object(), "xp");
    const int64_t daysUntilNow = DayOf(known.back()) - DayOf(known.front()) + 1;
    return Experience(request) + earned * days / std::max(Fewest, daysUntilNow);
}

// The next challenge, or as many levels of it as are within reach. Without any it waits for livelier days.
void BeginWithinReach(Request& request) {
    JsonObject& held = HeldChallenge(request);
    const int64_t now = request.World.Now();
    const int64_t number = held.contains("number") ? Whole(held, "number") + 1 : 0;
    const JsonObject& kind = KindOf(request, number);
    const int64_t level = Level(request);
    const int64_t within = LevelAt(ExperienceAfter(request, Whole(kind, "days")));
    if (within <= level || Whole(held, "ends") > now || Whole(held, "fortnight") == now / Fortnight) return;
    held["number"] = number;
    held["fortnight"] = now / Fortnight;
    held["from"] = level;
    held["to"] = std::min(within, level + Whole(kind, "levels"));
    held["ends"] = now + Whole(kind, "days") * SecondsOfDay;
}

JsonList CurrentChallenge(Request& request) {
    if (request.World.HasCalendar) BeginWithinReach(request);
    const int64_t now = request.World.Now();
    const JsonObject& held = HeldChallenge(request);
    if (Whole(held, "ends") <= now) return {};
    const int64_t target = ExperienceOf(Whole(held, "to"));
    return {JsonObject{{"challengeId", KindOf(request, Whole(held, "number")).at("id")},
                       {"timeRemain", Whole(held, "ends") - now},
                       {"levelStart", held.at("from")},
                       {"levelTarget", held.at("to")},
                       {"xpRemain", target - Experience(request)},
                       {"xpTarget", target}}};
}

// What is won arrives when the player hears of it.
const ChoiceOf knownReward(NotificationType::LevelChallengeDone,
                           [](Request& request, const JsonObject& parameters, const Json&) {
                               JsonObject rewards = parameters.at("rewards").as_object();
                               Give(request, rewards);
                           });

// From the first login on: whoever takes weeks to their first challenge can win it, too.
const DueNews knownDays([](Request& request) { KnownDays(request); });

const Answers knownLevelChallenge([](Calls& calls) { calls.Add("user", "getLevelChallenge", CurrentChallenge); });

}  // namespace

void EndLevelChallenge(Request& request, int64_t levelReached) {
    JsonObject& held = HeldChallenge(request);
    if (Whole(held, "ends") <= request.World.Now() || levelReached != Whole(held, "to")) return;
    held["ends"] = 0;
    const JsonObject& kind = KindOf(request, Whole(held, "number"));
    JsonObject won = ReadRewards(Text(kind, "rewards"));
    JsonList& shown = List(won, "rewards");  // The popup lists the diamonds, too.
    shown.insert(shown.begin(), JsonObject{{"type", "premium"}, {"value", won.at("balance_premium_gain")}});
    Notify(request.World, request.Player(), NotificationType::LevelChallengeDone,
           JsonObject{{"challengeId", kind.at("id")}, {"rewards", won}});
}

}  // namespace DevServer
