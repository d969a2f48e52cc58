/*
 * Keeps the timed bonuses of a player in the "buffs" list of the state. GrantBuff merges a new one
 * with what is still running, Buffs tells the client and marks each as told, and BuffFactor gives
 * 1 until that has happened.
 */
#include "devserver/calls/Buffs.h"

#include <algorithm>
#include <cmath>

#include "devserver/Life.h"

namespace DevServer {

namespace {

JsonList Buffs(Request& request) {
    const int64_t now = request.World.Now();
    JsonList answer;
    for (Json& buff : List(request.State(), "buffs")) {
        const int64_t end = Whole(buff.as_object(), "expires_at");
        // Expired ones are passed over but stay in the list until the same bonus is granted again.
        if (end <= now) continue;
        buff.as_object()["told"] = true;
        answer.push_back({{"buff", buff.at("buff")},
                          {"factor", buff.at("factor")},
                          {"expire", DateAndTime(end)},
                          {"delta_expire", end - now}});
    }
    return answer;
}

}  // namespace

void GrantBuff(World& world, int64_t player, const std::string& buff, double factor, int64_t seconds) {
    JsonList& buffs = List(world.GetPlayer(player).Change(), "buffs");
    const JsonObject* held = Find(buffs, "buff", boost::json::string(buff));
    const int64_t left = held ? std::max(int64_t{0}, Whole(*held, "expires_at") - world.Now()) : 0;
    const double heldFactor = left > 0 ? Number(*held, "factor") : 1;
    // A running bonus that the client knows goes on counting when it is extended; an expired one
    // has to be told anew.
    const bool isKnown = left > 0 && Flag(*held, "told");

    const double best = std::max(factor, heldFactor);
    // Worth is the gain above 1 times the seconds. 1.5 with 100 seconds left and a new 2 for 100
    // are worth 50 + 100 = 150, so 2 lasts 150 seconds.
    const double worth = (factor - 1) * static_cast<double>(seconds) + (heldFactor - 1) * static_cast<double>(left);
    // Without a gain above 1 there is nothing to divide by, and the given time stands.
    const int64_t time = best > 1 ? std::llround(worth / (best - 1)) : seconds;
    // The held record lies in this list, so everything has to be read from it before it is
    // removed.
    Remove(buffs, "buff", Json(buff));
    buffs.push_back({{"buff", buff}, {"factor", best}, {"expires_at", world.Now() + time}, {"told", isKnown}});
}

double BuffFactor(Request& request, std::string_view buff) {
    const JsonObject* held = Find(List(request.State(), "buffs"), "buff", boost::json::string(buff));
    const bool counts = held && Flag(*held, "told") && Whole(*held, "expires_at") > request.World.Now();
    return counts ? std::max(1.0, Number(*held, "factor")) : 1;
}

static const Answers knownBuffs([](Calls& calls) { calls.Add("user", "getBuffs", Buffs); });

}  // namespace DevServer
