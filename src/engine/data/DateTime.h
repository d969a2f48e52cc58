#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

class Json;

constexpr int64_t SecondsOfMinute = 60;
constexpr int64_t SecondsOfHour = 60 * SecondsOfMinute;
constexpr int64_t SecondsOfDay = 24 * SecondsOfHour;

// A span of time in the parts that texts show. All parts of a negative span are negative or 0.
struct TimeSpan {
    double TotalSeconds = 0;

    int64_t Days() const;
    int Hours() const;    // 0 to 23
    int Minutes() const;  // 0 to 59
    int Seconds() const;  // 0 to 59
};

// What calendar and clock show at some place: a date and a time of day, without a time zone of its own.
//
//     DateTime::Local().Format("dd.MM.yyyy HH:mm")        DateTime::Parse("2024-02-29T12:00:00Z")->AddSeconds(90)
class DateTime {
public:
    DateTime() = default;  // The smallest: 1 January of the year 1, 00:00.
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    static DateTime Local();
    static DateTime Universal();
    static DateTime FromUnixSeconds(int64_t seconds);  // Universal time.
    // "2024-02-29", "2024-02-29T12:30:00.5Z", "29.02.2024 12:30", "02/29/2024 12:30:00": the time of day may be
    // missing. A zone is read over: the result shows what the text shows.
    static std::optional<DateTime> Parse(std::string_view text);

    int Year() const;
    int Month() const;
    int Day() const;
    int Hour() const;
    int Minute() const;
    int Second() const;
    int Millisecond() const;

    // Letters: d dd M MM MMM yy yyyy H HH h hh m mm s ss f ff fff t tt; 'quoted text' and everything else stand for
    // themselves. MMM is one of the months' names, "Jan Feb Mar …".
    std::string Format(std::string_view pattern, std::string_view months = {}) const;

    DateTime AddSeconds(double seconds) const;
    TimeSpan operator-(DateTime earlier) const { return {static_cast<double>(ticks - earlier.ticks) / TicksPerSecond}; }
    auto operator<=>(const DateTime&) const = default;

    DateTime UniversalToLocal() const;
    int64_t UnixSeconds() const;             // Of a universal time; to the nearest second.
    int64_t Ticks() const { return ticks; }  // Of 100 nanoseconds, since the smallest date.

    void FromJson(const Json& json);
    Json ToJson() const;

private:
    static constexpr int64_t TicksPerSecond = 10'000'000;
    int64_t ticks = 0;
};

// Replaces the clock that Local and Universal read: Unix seconds. Without a function it is the device's again.
void SetWallClock(std::function<double()> clock);

}  // namespace Engine
