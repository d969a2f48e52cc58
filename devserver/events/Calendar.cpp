// A calendar with a door for each day. Who comes late can still open it, for diamonds.

#include "devserver/Life.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Rewards.h"
#include "engine/base/Contains.h"
#include "engine/data/DateTime.h"

namespace DevServer {

namespace {

const JsonObject& Data(Request& request) { return request.World.Data("season-events").at("calendar").as_object(); }

struct Month {
    int64_t Start;
    int64_t End;
};
Month MonthOf(Request& request) {
    const int year = Engine::DateTime::FromUnixSeconds(request.World.Now()).Year();
    const int month = static_cast<int>(Whole(Data(request), "month"));
    return {Engine::DateTime(year, month, 1).UnixSeconds(),
            Engine::DateTime(month == 12 ? year + 1 : year, month % 12 + 1, 1).UnixSeconds()};
}

bool IsRunning(Request& request, int64_t before = 0) {
    const Month month = MonthOf(request);
    return month.Start - before <= request.World.Now() && request.World.Now() < month.End;
}

// Doors are numbered by the day that they belong to.
JsonList& Opened(Request& request) { return List(request.State(), "calendar_doors"); }
bool IsOpen(Request& request, int64_t day) { return Engine::Contains(Opened(request), Json(day)); }

JsonObject Price(Request& request) { return {{"price", Data(request).at("diamonds")}, {"currency", "premium"}}; }

// In a wall of five columns, whose last place of the first row stays empty. The days are mixed.
void Place(JsonObject& door, int64_t number, int64_t count) {
    constexpr int64_t Columns = 5;
    constexpr int64_t Stride = 7;
    const int64_t place = number * Stride % count;
    const int64_t cell = place < Columns - 1 ? place : place + 1;
    door["x"] = cell % Columns;
    door["y"] = cell / Columns;
}

JsonObject DoorAnswer(Request& request, int64_t number, const JsonList& contents) {
    const int64_t now = request.World.Now();
    const int64_t start = MonthOf(request).Start + number * SecondsOfDay;
    const int64_t day = start / SecondsOfDay;
    const int64_t today = now / SecondsOfDay;
    const JsonObject freeTime{{"from_delta", start - now}, {"to_delta", start + SecondsOfDay - now}};
    JsonObject door{{"id", day},
                    {"name", std::to_string(number + 1)},
                    {"content", JsonObject{{"reward", contents.at(static_cast<size_t>(number))}}},
                    {"open_status", day > today    ? "not_ready"
                                    : day == today ? "default"
                                                   : "premium_later"},
                    {"status", IsOpen(request, day) ? "opened"
                               : day > today        ? "closed"
                                                    : "openable"},
                    {"type_default", freeTime}};
    if (day < today) door["open_price"] = Price(request);
    Place(door, number, static_cast<int64_t>(contents.size()));
    return door;
}

JsonObject CalendarAnswer(Request& request) {
    const Month month = MonthOf(request);
    const JsonList& contents = Data(request).at("doors").as_array();
    JsonList doors;
    for (int64_t number = 0; number < static_cast<int64_t>(contents.size()); ++number) {
        doors.push_back(DoorAnswer(request, number, contents));
    }
    return {{"id", month.Start / SecondsOfDay},
            {"name", Data(request).at("name")},
            {"skin", Data(request).at("skin")},
            {"from_delta", month.Start - request.World.Now()},
            {"to_delta", month.End - request.World.Now()},
            {"entries", doors}};
}

JsonObject OpenDoor(Request& request, int64_t day, bool priceUsed) {
    const JsonList& contents = Data(request).at("doors").as_array();
    const int64_t today = Today(request.World);
    const int64_t first = MonthOf(request).Start / SecondsOfDay;
    const int64_t end = first + static_cast<int64_t>(contents.size());
    const bool exists = IsRunning(request) && day >= first && day < end;
    if (!exists || day > today || IsOpen(request, day)) RefusePurchase("This door can't be opened.");
    if (day < today && !priceUsed) RefusePurchase("The day of this door is over.");
    if (day < today) Pay(request, Currency::Premium, Whole(Data(request), "diamonds"));
    Opened(request).push_back(day);
    GiveRewards(request, Text(contents.at(static_cast<size_t>(day - first))));
    return Bought(request, JsonObject{{"calendar", CalendarAnswer(request)}});
}

static const Answers knownCalendar([](Calls& calls) {
    // Clients hear of it a day before, so that they have its pictures when it begins.
    calls.Add("seasonalEvents", "getCalendarEvents", [](Request& request) {
        return IsRunning(request, SecondsOfDay) ? JsonList{CalendarAnswer(request)} : JsonList();
    });
    calls.Add("seasonalEvents", "openCalendarEntry", OpenDoor);
});

}  // namespace

}  // namespace DevServer
