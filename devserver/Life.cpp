/*
 * Catches up with the time that has passed since the last call. Later objects enter their function
 * under a name and Daily objects theirs in a list; LetTimePass then goes from the stored day to
 * now and calls them in the order in which they were due. The shared document "life" holds the
 * last day begun and the plans, sorted by time.
 */
#include "devserver/Life.h"

#include <algorithm>
#include <map>
#include <vector>

#include "devserver/World.h"
#include "engine/data/DateTime.h"

namespace DevServer {

namespace {

constexpr int64_t MostDays = 7;  // After a longer pause the earlier ones are gone.

// Local to a function, so that the map exists as soon as the first static Later registers,
// whichever file's statics come first.
std::map<std::string, Later::Happen, std::less<>>& Happenings() {
    static std::map<std::string, Later::Happen, std::less<>> all;
    return all;
}
std::vector<Daily::Happen>& Habits() {
    static std::vector<Daily::Happen> all;
    return all;
}

// What goes wrong is over, too: it would go wrong before every call.
void Try(World& world, const Report& report, const std::function<void()>& happen) {
    world.Keep();
    try {
        happen();
        world.Keep();
    } catch (const std::exception& error) {
        world.Revert();
        report(std::string("by itself: ") + error.what());
    }
}

void BeginDay(World& world, int64_t day, const Report& report) {
    world.GetShared("life").Change()["day"] = day;
    for (const Daily::Happen habit : Habits()) Try(world, report, [&] { habit(world, day); });
}

void CarryOut(World& world, const Report& report) {
    JsonList& plans = List(world.GetShared("life").Change(), "plans");
    // A copy, taken off the list before it happens: the function may plan something itself, which
    // can move the list's elements. A plan whose name is no longer registered is dropped.
    const JsonObject plan = plans.front().as_object();
    plans.erase(plans.begin());
    const auto happening = Happenings().find(Text(plan, "name"));
    if (happening == Happenings().end()) return;
    Try(world, report, [&] { happening->second(world, Whole(plan, "time"), plan.at("plan").as_object()); });
}

}  // namespace

Later::Later(const char* name, Happen happen) : name(name) { Happenings()[name] = happen; }

void Later::Plan(World& world, int64_t time, JsonObject plan) const {
    JsonList& plans = List(world.GetShared("life").Change(), "plans");
    // The time is not compared: planning the same for another time keeps the first one.
    const auto isSame = [&](const Json& each) { return each.at("name") == name && each.at("plan") == plan; };
    if (std::ranges::any_of(plans, isSame)) return;
    // Behind those of the same time, so that they happen in the order of planning. LetTimePass
    // looks at the front plan alone and needs this sorting.
    const auto next =
        std::ranges::upper_bound(plans, time, {}, [](const Json& each) { return Whole(each.at("time")); });
    plans.insert(next, JsonObject{{"name", name}, {"time", time}, {"plan", std::move(plan)}});
}

Daily::Daily(Happen happen) { Habits().push_back(happen); }

int64_t Today(const World& world) { return world.Now() / SecondsOfDay; }
int64_t LeftOfToday(const World& world) { return SecondsOfDay - world.Now() % SecondsOfDay; }

std::string TimeText(int64_t time) {
    return Engine::DateTime::FromUnixSeconds(time).Format("yyyy-MM-dd'T'HH:mm:ss'Z'");
}
std::string DateAndTime(int64_t time) { return Engine::DateTime::FromUnixSeconds(time).Format("yyyy-MM-dd HH:mm:ss"); }

void LetTimePass(World& world, const Report& report) {
    const int64_t now = world.Now();
    const int64_t today = now / SecondsOfDay;
    Document& life = world.GetShared("life");
    if (!life.Read().contains("day")) life.Change() = {{"day", today}, {"plans", JsonList()}};
    for (;;) {
        // With day 100 stored and today 110 this is max(101, 104), so days 104 to 110 begin and
        // 101 to 103 are skipped.
        const int64_t day = std::max(Whole(life.Read(), "day") + 1, today - MostDays + 1);
        const JsonList& plans = life.Read().at("plans").as_array();
        const int64_t plan = plans.empty() ? now + 1 : Whole(plans.front().at("time"));
        if (plan <= now && plan < day * SecondsOfDay) {
            CarryOut(world, report);
        } else if (day <= today) {
            BeginDay(world, day, report);
        } else {
            return;
        }
    }
}

int64_t Dice(int64_t sides, std::initializer_list<int64_t> about) {
    uint64_t mixed = 0x9E3779B97F4A7C15;
    for (const int64_t each : about) {
        mixed = (mixed ^ static_cast<uint64_t>(each)) * 0xBF58476D1CE4E5B9;
        mixed ^= mixed >> 29;
    }
    // 48 bits are left after the shift, so the result is not negative. `sides` must be above 0.
    return static_cast<int64_t>((mixed >> 16) % static_cast<uint64_t>(sides));
}

}  // namespace DevServer
