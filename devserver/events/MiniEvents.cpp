/*
 * Works out which temporary rule holds at a given second. Calendar events are computed from their
 * number, while those started by hand lie in the world's shared data. EventsBetween joins both,
 * RunningAt picks the first that fits a rule, and the public functions turn it into a number or
 * fall back to the usual one. The list for clients comes from the same EventsBetween, so a change
 * there moves both what players see and what the server reckons.
 */
#include "devserver/events/MiniEvents.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

#include "devserver/Life.h"

namespace DevServer {

namespace {

constexpr int64_t Pause = 5 * SecondsOfHour;  // From one to the next: they wander through the day.
constexpr int64_t Way = 2;  // Seconds that clients may be behind: with their clock, and with what they send.

struct MiniEvent {
    const JsonObject* Kind;
    int64_t Id;
    int64_t Start;
    int64_t End;
};

// Number 7 starts at 7 * 18000 = 126000 and, if it lasts one hour, ends at 129600. The remainder
// picks the kind, so a table of another length gives most numbers another event.
MiniEvent OfCalendar(const JsonList& kinds, int64_t number) {
    const JsonObject& kind = kinds.at(static_cast<size_t>(number) % kinds.size()).as_object();
    const int64_t hours = std::max(int64_t{1}, Whole(kind, "hours"));
    return {&kind, number, number * Pause, number * Pause + hours * SecondsOfHour};
}

// Those that somebody has started go before those of the calendar; of these, the newest first.
std::vector<MiniEvent> EventsBetween(World& world, int64_t first, int64_t last) {
    const JsonList& kinds = world.Data("mini-events").as_array();
    std::vector<MiniEvent> events;
    if (const Json* started = world.GetShared("mini-events").Read().if_contains("started")) {
        for (const Json& each : started->as_array()) {
            const JsonObject& kind = kinds.at(static_cast<size_t>(Whole(each.at("kind")))).as_object();
            events.push_back({&kind, Whole(each.at("id")), Whole(each.at("start")), Whole(each.at("end"))});
        }
    }
    // Looks back one day and Way, as an event that began earlier may still run. That is far enough
    // for kinds of up to 24 hours.
    for (int64_t number = last / Pause; world.HasCalendar && number * Pause > first - SecondsOfDay - Way; --number) {
        events.push_back(OfCalendar(kinds, number));
    }
    // Only the end is checked here. Started events that begin after last stay in, so RunningAt has
    // to compare the start itself.
    std::erase_if(events, [first](const MiniEvent& event) { return event.End + Way <= first; });
    return events;
}

// A null value fits every event of that name. An event counts from Start + delay until just before
// End + Way.
const JsonObject* RunningAt(World& world, int64_t time, std::string_view rule, int64_t delay = 0,
                            const Json& value = {}) {
    for (const MiniEvent& event : EventsBetween(world, time, time)) {
        const bool fits = Text(*event.Kind, "name") == rule && (value.is_null() || event.Kind->at("value") == value);
        if (fits && event.Start + delay <= time) return event.Kind;
    }
    return nullptr;
}

JsonList CurrentEvents(Request& request) {
    const int64_t now = request.World.Now();
    JsonList answer;
    for (const MiniEvent& event : EventsBetween(request.World, now, now + SecondsOfDay)) {
        answer.push_back(JsonObject{{"id", event.Id},
                                    {"name", event.Kind->at("name")},
                                    {"group", event.Kind->at("group")},
                                    {"startDeltaTime", event.Start - now},
                                    {"endDeltaTime", event.End - now},
                                    {"value", event.Kind->at("value")},
                                    {"value2", Number(*event.Kind, "value2")}});
    }
    return answer;
}

}  // namespace

double MiniEventValue(World& world, std::string_view rule, double usual) {
    const JsonObject* event = RunningAt(world, world.Now(), rule);
    return event ? Number(*event, "value") : usual;
}

// Takes the larger number as the better one, and looks at the two moments only, not at what ran
// between them.
double BestMiniEventValue(World& world, int64_t since, std::string_view rule, double usual) {
    const JsonObject* then = RunningAt(world, since, rule);
    return std::max(MiniEventValue(world, rule, usual), then ? Number(*then, "value") : usual);
}

int64_t RefillCharges(World& world, int64_t usual) {
    return usual * static_cast<int64_t>(MiniEventValue(world, "enclosure_object_set_refill_factor", 1));
}

// What was done before the beginning may still be under way, and clients have shown what it brings.
double EnclosureXpFactor(World& world, const Json& enclosureTypes) {
    const JsonObject* event = RunningAt(world, world.Now(), "enclosure_set_animal_xp_factor", Way, enclosureTypes);
    return event ? Number(*event, "value2") : 1;
}

void StartMiniEvent(World& world, std::string_view rule, int64_t beginsIn, int64_t length) {
    const JsonList& kinds = world.Data("mini-events").as_array();
    const auto kind = std::ranges::find_if(kinds, [rule](const Json& each) { return Text(each.at("name")) == rule; });
    if (kind == kinds.end()) throw std::invalid_argument("there is no mini event \"" + std::string(rule) + "\"");
    // Set back by Way so that even rules with that delay hold at once. At 1000 this gives 998 to
    // 4598, and the grace at the end makes it last until 4600, the full hour.
    const int64_t start = world.Now() - Way + beginsIn;
    List(world.GetShared("mini-events").Change(), "started")
        .push_back(JsonObject{
            {"id", world.NewId()}, {"kind", kind - kinds.begin()}, {"start", start}, {"end", start + length}});
}

static const Answers knownMiniEvents([](Calls& calls) { calls.Add("events", "getCurrentEvents", CurrentEvents); });

}  // namespace DevServer
