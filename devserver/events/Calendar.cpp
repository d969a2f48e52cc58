// Calendars with a door for each day. Who comes late can still open it, for diamonds.
#include <optional>
#include <string>
#include <string_view>

#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Rewards.h"
#include "engine/base/Contains.h"
#include "engine/data/DateTime.h"

namespace DevServer {

namespace {

// Data refers to the world's data and isn't copied, so a Calendar is for use within one request.
// Start is in Unix seconds.
struct Calendar {
    const JsonObject& Data;
    int64_t Start;

    const JsonList& Contents() const { return Data.at("doors").as_array(); }
    // The first second after the last door: with 24 doors, 24 days after Start.
    int64_t End() const { return Start + static_cast<int64_t>(Contents().size()) * SecondsOfDay; }
};

// Clients hear of one a day before, so that they have its pictures when it begins.
std::optional<Calendar> CurrentCalendar(Request& request) {
    // The data gives only month and day, so each calendar is tried with last year's date and this
    // year's. One of 24 doors that begins on 20 December is found on 5 January by last year's. The
    // first that fits is taken.
    const int64_t now = request.World.Now();
    const int year = Engine::DateTime::FromUnixSeconds(now).Year();
    for (const Json& data : request.World.Data("season-events").at("calendars").as_array()) {
        for (const int begins : {year - 1, year}) {  // One may last beyond New Year.
            const auto start = Engine::DateTime::Parse(std::to_string(begins) + "-" + Text(data.at("from")));
            const Calendar calendar{data.as_object(), start.value().UnixSeconds()};
            if (calendar.Start - SecondsOfDay <= now && now < calendar.End()) return calendar;
        }
    }
    return std::nullopt;
}

// Doors are numbered by the day that they belong to.
JsonList& Opened(Request& request) { return List(request.State(), "calendar_doors"); }
// Days count from 1970, so doors opened in one year don't show as open in the next.
bool IsOpen(Request& request, int64_t day) { return Engine::Contains(Opened(request), Json(day)); }

// Coins are those for each level: later parks earn more, and a door has to be worth the way.
std::string ContentOf(Request& request, const Calendar& calendar, int64_t number) {
    // "money:50" becomes "money:600" at level 12; anything else stays as it is.
    constexpr std::string_view Coins = "money:";
    const std::string content = Text(calendar.Contents().at(static_cast<size_t>(number)));
    if (!content.starts_with(Coins)) return content;
    const int64_t ofEachLevel = Whole(Json(content.substr(Coins.size())));
    return std::string(Coins) + std::to_string(ofEachLevel * Level(request));
}

// By what it brings, and still a bargain.
int64_t PriceOfLateDoor(Request& request, const Calendar& calendar, int64_t number) {
    // Looks at the raw content, as the price doesn't grow with the level. "money:50" is looked up
    // as "money", a booster by its whole text. Each kind needs a price in the data: DoorAnswer
    // asks for it as soon as the day is over.
    const std::string content = Text(calendar.Contents().at(static_cast<size_t>(number)));
    const std::string kind = content.starts_with("booster") ? content : content.substr(0, content.find(':'));
    return Whole(request.World.Data("season-events").at("late_door_diamonds").at(kind));
}

// In a wall of five columns, whose last place of the first row stays empty. The days are mixed.
void Place(JsonObject& door, int64_t number, int64_t count) {
    constexpr int64_t Columns = 5;
    constexpr int64_t Stride = 7;
    // Doors 0, 1, 2 of 24 go to places 0, 7, 14. No two share a place as long as the count isn't a
    // multiple of 7.
    const int64_t place = number * Stride % count;
    // Skips cell 4, the end of the first row: place 3 stays cell 3, place 4 becomes cell 5, at x 0
    // and y 1.
    const int64_t cell = place < Columns - 1 ? place : place + 1;
    door["x"] = cell % Columns;
    door["y"] = cell / Columns;
}

// "id" is the day that OpenDoor gets back, not the door's number. The deltas are seconds from now
// and turn negative once past. A missed door is "openable" but "premium_later".
JsonObject DoorAnswer(Request& request, const Calendar& calendar, int64_t number) {
    const int64_t now = request.World.Now();
    const int64_t start = calendar.Start + number * SecondsOfDay;
    const int64_t day = start / SecondsOfDay;
    const int64_t today = now / SecondsOfDay;
    const JsonObject freeTime{{"from_delta", start - now}, {"to_delta", start + SecondsOfDay - now}};
    JsonObject door{{"id", day},
                    {"name", std::to_string(Engine::DateTime::FromUnixSeconds(start).Day())},
                    {"content", JsonObject{{"reward", ContentOf(request, calendar, number)}}},
                    {"open_status", day > today    ? "not_ready"
                                    : day == today ? "default"
                                                   : "premium_later"},
                    {"status", IsOpen(request, day) ? "opened"
                               : day > today        ? "closed"
                                                    : "openable"},
                    {"type_default", freeTime}};
    if (day < today) {
        door["open_price"] = {{"price", PriceOfLateDoor(request, calendar, number)}, {"currency", "premium"}};
    }
    Place(door, number, static_cast<int64_t>(calendar.Contents().size()));
    return door;
}

// On the day before the start "from_delta" is still positive and each door "not_ready".
JsonObject CalendarAnswer(Request& request, const Calendar& calendar) {
    JsonList doors;
    for (size_t number = 0; number < calendar.Contents().size(); ++number) {
        doors.push_back(DoorAnswer(request, calendar, static_cast<int64_t>(number)));
    }
    return {{"id", calendar.Start / SecondsOfDay},
            {"name", calendar.Data.at("name")},
            {"skin", calendar.Data.at("skin")},
            {"from_delta", calendar.Start - request.World.Now()},
            {"to_delta", calendar.End() - request.World.Now()},
            {"entries", doors}};
}

// Without a calendar the number is -1, so the first check also guards the uses of the calendar
// below. A day up to today is within the doors, because CurrentCalendar gives none that has ended.
JsonObject OpenDoor(Request& request, int64_t day, bool priceUsed) {
    const std::optional<Calendar> calendar = CurrentCalendar(request);
    const int64_t today = Today(request.World);
    const int64_t number = calendar ? day - calendar->Start / SecondsOfDay : -1;
    if (number < 0 || day > today || IsOpen(request, day)) RefusePurchase("This door can't be opened.");
    if (day < today && !priceUsed) RefusePurchase("The day for this door is over.");
    // Today's door is free even if priceUsed is set. Payment comes before the door is marked and
    // the reward given, so if Pay throws, the door stays shut.
    if (day < today) Pay(request, Currency::Premium, PriceOfLateDoor(request, *calendar, number));
    Opened(request).push_back(day);
    GiveRewards(request, ContentOf(request, *calendar, number));
    return Bought(request, JsonObject{{"calendar", CalendarAnswer(request, *calendar)}});
}

// Clients get a list, which is empty when no calendar is running or about to begin.
static const Answers knownCalendar([](Calls& calls) {
    calls.Add("seasonalEvents", "getCalendarEvents", [](Request& request) {
        const std::optional<Calendar> calendar = CurrentCalendar(request);
        return calendar ? JsonList{CalendarAnswer(request, *calendar)} : JsonList();
    });
    calls.Add("seasonalEvents", "openCalendarEntry", OpenDoor);
});

}  // namespace

}  // namespace DevServer
