#include "engine/data/DateTime.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <stdexcept>

#include "engine/data/Json.h"
#include "engine/data/Text.h"

namespace Engine {

namespace {

using std::chrono::days;
using std::chrono::sys_days;
using std::chrono::year_month_day;

constexpr int64_t TicksPerSecond = 10'000'000;
constexpr int64_t TicksPerDay = 86'400 * TicksPerSecond;
constexpr sys_days FirstDay = std::chrono::year(1) / 1 / 1;
constexpr int64_t UnixEpoch = (sys_days() - FirstDay).count() * TicksPerDay;

std::function<double()>& WallClock() {
    static std::function<double()> clock;
    return clock;
}

year_month_day DateOf(int64_t ticks) { return FirstDay + days(ticks / TicksPerDay); }

std::string Padded(int64_t number, size_t width) {
    const std::string digits = std::to_string(number);
    return std::string(width - std::min(width, digits.size()), '0') + digits;
}

// The texts of dates come in these orders; each is told by its separator.
struct DateOrder {
    const char* pattern;
    int year, month, day;  // Which of the three numbers.
};
constexpr DateOrder DateOrders[] = {
    {"%4d-%2d-%2d%n", 0, 1, 2}, {"%2d.%2d.%4d%n", 2, 1, 0}, {"%2d/%2d/%4d%n", 2, 0, 1}, {"%4d/%2d/%2d%n", 0, 1, 2}};

bool IsZone(std::string_view text) {
    if (text.empty() || text == "Z" || text == "z") return true;
    if (text.front() != '+' && text.front() != '-') return false;
    return text.size() <= 6 && text.find_first_not_of("0123456789:", 1) == std::string_view::npos;
}

// Reads what follows the date; nothing when it is no time of day.
std::optional<double> TimeOfDay(const char* text) {
    if (!*text) return 0;
    if (*text != 'T' && *text != ' ') return std::nullopt;
    int hour = 0, minute = 0, second = 0, length = 0;
    if (std::sscanf(++text, "%2d:%2d%n", &hour, &minute, &length) != 2) return std::nullopt;
    text += length;
    length = 0;
    if (std::sscanf(text, ":%2d%n", &second, &length) == 1) text += length;
    double fraction = 0, digit = 0.1;
    if (*text == '.') {
        for (++text; *text >= '0' && *text <= '9'; ++text, digit /= 10) fraction += (*text - '0') * digit;
    }
    const bool fits = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
    return fits && IsZone(text) ? std::optional(hour * SecondsOfHour + minute * 60 + second + fraction) : std::nullopt;
}

}  // namespace

int64_t TimeSpan::Days() const { return static_cast<int64_t>(TotalSeconds / SecondsOfDay); }
int TimeSpan::Hours() const { return static_cast<int>(std::fmod(TotalSeconds / SecondsOfHour, 24)); }
int TimeSpan::Minutes() const { return static_cast<int>(std::fmod(TotalSeconds / 60, 60)); }
int TimeSpan::Seconds() const { return static_cast<int>(std::fmod(TotalSeconds, 60)); }

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second) {
    const auto date = std::chrono::year(year) / month / day;
    if (!date.ok() || year < 1) throw std::out_of_range("There is no such date");
    const int64_t seconds = hour * SecondsOfHour + minute * 60 + second;
    ticks = (sys_days(date) - FirstDay).count() * TicksPerDay + seconds * TicksPerSecond;
}

DateTime DateTime::Universal() {
    using std::chrono::system_clock;
    const double seconds =
        WallClock() ? WallClock()() : std::chrono::duration<double>(system_clock::now().time_since_epoch()).count();
    return FromUnixSeconds(0).AddSeconds(seconds);
}

DateTime DateTime::Local() { return Universal().UniversalToLocal(); }

DateTime DateTime::FromUnixSeconds(int64_t seconds) {
    DateTime result;
    result.ticks = UnixEpoch + seconds * TicksPerSecond;
    return result;
}

std::optional<DateTime> DateTime::Parse(std::string_view view) {
    const std::string text(view);
    for (const DateOrder& order : DateOrders) {
        int numbers[3] = {}, length = 0;
        const int found = std::sscanf(text.c_str(), order.pattern, &numbers[0], &numbers[1], &numbers[2], &length);
        const int year = numbers[order.year], month = numbers[order.month], day = numbers[order.day];
        if (found != 3 || year < 1 || !(std::chrono::year(year) / month / day).ok()) continue;
        const auto seconds = TimeOfDay(text.c_str() + length);
        return seconds ? std::optional(DateTime(year, month, day).AddSeconds(*seconds)) : std::nullopt;
    }
    return std::nullopt;
}

int DateTime::Year() const { return static_cast<int>(DateOf(ticks).year()); }
int DateTime::Month() const { return static_cast<int>(static_cast<unsigned>(DateOf(ticks).month())); }
int DateTime::Day() const { return static_cast<int>(static_cast<unsigned>(DateOf(ticks).day())); }
int DateTime::Hour() const { return static_cast<int>(ticks / TicksPerSecond / SecondsOfHour % 24); }
int DateTime::Minute() const { return static_cast<int>(ticks / TicksPerSecond / 60 % 60); }
int DateTime::Second() const { return static_cast<int>(ticks / TicksPerSecond % 60); }
int DateTime::Millisecond() const { return static_cast<int>(ticks / (TicksPerSecond / 1000) % 1000); }

std::string DateTime::Format(std::string_view pattern, std::string_view months) const {
    const std::vector<std::string> names = Split(months, ' ');
    std::string text;
    while (!pattern.empty()) {
        const char letter = pattern.front();
        if (letter == '\'') {
            const size_t end = std::min(pattern.find('\'', 1), pattern.size());
            text += pattern.substr(1, end - 1);
            pattern.remove_prefix(std::min(end + 1, pattern.size()));
            continue;
        }
        const size_t count = std::min(pattern.find_first_not_of(letter), pattern.size());
        switch (letter) {
            case 'd':
                text += Padded(Day(), count);
                break;
            case 'M':
                text += count == 3 && names.size() == 12 ? names[Month() - 1] : Padded(Month(), count);
                break;
            case 'y':
                text += Padded(count < 3 ? Year() % 100 : Year(), count);
                break;
            case 'H':
                text += Padded(Hour(), count);
                break;
            case 'h':
                text += Padded((Hour() + 11) % 12 + 1, count);
                break;
            case 'm':
                text += Padded(Minute(), count);
                break;
            case 's':
                text += Padded(Second(), count);
                break;
            case 'f':
                text += Padded(Millisecond(), 3).substr(0, count);
                break;
            case 't':
                text += std::string(Hour() < 12 ? "AM" : "PM").substr(0, count);
                break;
            default:
                text += pattern.substr(0, count);
        }
        pattern.remove_prefix(count);
    }
    return text;
}

DateTime DateTime::AddSeconds(double seconds) const {
    DateTime result;
    result.ticks = std::max<int64_t>(ticks + std::llround(seconds * TicksPerSecond), 0);
    return result;
}

DateTime DateTime::UniversalToLocal() const {
    const std::time_t unix = UnixSeconds();
    std::tm local{};
    localtime_r(&unix, &local);
    return AddSeconds(static_cast<double>(local.tm_gmtoff));
}

int64_t DateTime::UnixSeconds() const {
    return std::llround(static_cast<double>(ticks - UnixEpoch) / static_cast<double>(TicksPerSecond));
}

void DateTime::FromJson(const Json& json) {
    const std::string text = json.Text();
    const auto date = text.empty() ? DateTime() : Parse(text);
    if (!date) throw JsonError("\"" + text + "\" is no date");
    *this = *date;
}

Json DateTime::ToJson() const { return Format("yyyy-MM-ddTHH:mm:ss"); }

void SetWallClock(std::function<double()> clock) { WallClock() = std::move(clock); }

}  // namespace Engine
