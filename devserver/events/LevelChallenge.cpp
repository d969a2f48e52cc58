#include "devserver/events/LevelChallenge.h"

#include <algorithm>

#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Rewards.h"

namespace DevServer {

namespace {

constexpr int64_t Fortnight = 14 * SecondsOfDay;

// {"fortnight", "number", "from", "to", "ends"}; "ends" is 0 when it is done.
JsonObject& HeldChallenge(Request& request) { return Object(request.State(), "level_challenge"); }

const JsonObject& KindOf(Request& request) {
    const JsonList& kinds = request.World.Data("level-challenges").as_array();
    return kinds.at(static_cast<size_t>(Whole(HeldChallenge(request), "number")) % kinds.size()).as_object();
}

JsonList CurrentChallenge(Request& request) {
    const int64_t now = request.World.Now();
    if (request.World.HasCalendar && Whole(HeldChallenge(request), "fortnight") != now / Fortnight)
        BeginLevelChallenge(request);
    const JsonObject& held = HeldChallenge(request);
    if (Whole(held, "ends") <= now) return {};
    const int64_t target = ExperienceOf(Whole(held, "to"));
    return {JsonObject{{"challengeId", KindOf(request).at("id")},
                       {"timeRemain", Whole(held, "ends") - now},
                       {"levelStart", held.at("from")},
                       {"levelTarget", held.at("to")},
                       {"xpRemain", target - Whole(Object(request.State(), "level"), "xp")},
                       {"xpTarget", target}}};
}

// What is won arrives when the player hears of it.
const ChoiceOf knownReward(NotificationType::LevelChallengeDone,
                           [](Request& request, const JsonObject& parameters, const Json&) {
                               JsonObject rewards = parameters.at("rewards").as_object();
                               Give(request, rewards);
                           });

const Answers knownLevelChallenge([](Calls& calls) { calls.Add("user", "getLevelChallenge", CurrentChallenge); });

}  // namespace

void BeginLevelChallenge(Request& request) {
    const int64_t now = request.World.Now();
    JsonObject& held = HeldChallenge(request);
    held["number"] = held.contains("number") ? Whole(held, "number") + 1 : 0;
    held["fortnight"] = now / Fortnight;
    held["from"] = Level(request);
    held["to"] = Level(request) + Whole(KindOf(request), "levels");
    held["ends"] = now + Whole(KindOf(request), "days") * SecondsOfDay;
}

void EndLevelChallenge(Request& request, int64_t levelReached) {
    JsonObject& held = HeldChallenge(request);
    if (Whole(held, "ends") <= request.World.Now() || levelReached != Whole(held, "to")) return;
    held["ends"] = 0;
    const JsonObject& kind = KindOf(request);
    JsonObject won = ReadRewards(Text(kind, "rewards"));
    JsonList& shown = List(won, "rewards");  // The popup lists the diamonds, too.
    shown.insert(shown.begin(), JsonObject{{"type", "premium"}, {"value", won.at("balance_premium_gain")}});
    Notify(request.World, request.Player(), NotificationType::LevelChallengeDone,
           JsonObject{{"challengeId", kind.at("id")}, {"rewards", won}});
}

}  // namespace DevServer
