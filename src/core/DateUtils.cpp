/*
 * Turns seconds and dates into text for the player. The duration methods split a TimeSpan into
 * days, hours, minutes and seconds, after rounding up except in FormatDeltaDaysString. The date
 * methods hand a localization key to Write, which looks up the pattern and the month names.
 */
#include "core/DateUtils.h"

#include <algorithm>
#include <cmath>

#include "core/ILocalization.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

// Rounding comes before the split, so that it carries over: 59.2 becomes 60 and reads 01:00, not
// 00:60.
TimeSpan RoundedUp(double seconds) { return {std::ceil(seconds)}; }

int64_t TotalHours(TimeSpan time) { return time.Days() * 24 + time.Hours(); }

std::string Write(DateTime date, const char* pattern) {
    return date.Format(Loca::Get(pattern), Loca::Get("date_month_names"));
}

std::string TwoDigits(int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}  // namespace

std::string DateUtils::TimeString(double seconds) {
    const TimeSpan time = RoundedUp(std::max(0.0, seconds));
    return TwoDigits(TotalHours(time)) + ":" + TwoDigits(time.Minutes()) + ":" + TwoDigits(time.Seconds());
}

// Whole hours are dropped, so it suits times below one hour: 3700 gives 01:40.
std::string DateUtils::TimeStringWithoutHours(double seconds) {
    const TimeSpan time = RoundedUp(std::max(0.0, seconds));
    return TwoDigits(time.Minutes()) + ":" + TwoDigits(time.Seconds());
}

std::string DateUtils::TimeStringWithoutSeconds(double seconds) {
    const TimeSpan time = RoundedUp(std::max(0.0, seconds));
    return TwoDigits(TotalHours(time)) + ":" + TwoDigits(time.Minutes());
}

std::string DateUtils::TimeSpanString(double seconds, bool forceSeconds) {
    if (seconds == 0) return "0 s";
    const TimeSpan time = RoundedUp(seconds);
    const std::string days = std::to_string(time.Days()) + Loca::GetOr("time_span_days", "d") + " ";
    const std::string hours = std::to_string(time.Hours()) + "h";
    const std::string minutes = std::to_string(time.Minutes()) + "m";
    std::string wholeSeconds = std::to_string(time.Seconds()) + "s";
    // Beside days, the minutes are cut and not rounded: 2d 3h 59m reads 2d 3h.
    if (time.Days() > 0) return days + hours + (forceSeconds ? " " + minutes + " " + wholeSeconds : "");
    if (time.Hours() > 0) {
        // Minutes are padded after hours, unlike after days: 3900 gives 1h 05m.
        const std::string aligned = hours + " " + TwoDigits(time.Minutes()) + "m";
        if (forceSeconds) return aligned + " " + TwoDigits(time.Seconds()) + "s";
        return time.Minutes() > 0 ? aligned : hours;
    }
    if (time.Minutes() > 0) return minutes + " " + TwoDigits(time.Seconds()) + "s";
    return wholeSeconds;
}

// Cuts one last part that is zero: 1200 goes from 20m 00s to 20m, 172800 from 2d 0h to 2d. The
// space in the compared ending keeps 2d 10h whole.
std::string DateUtils::DurationString(double seconds) {
    const std::string text = TimeSpanString(seconds);
    return text.ends_with(" 00s") || text.ends_with(" 0h") ? text.substr(0, text.rfind(' ')) : text;
}

// Not rounded up: 3599.5 gives 59 minutes, where TimeString shows 01:00:00. Times below zero count
// as zero.
std::string DateUtils::FormatDeltaDaysString(double seconds) {
    const TimeSpan time{std::max(0.0, seconds)};
    return Loca::Get("date_format_string_days_hours_and_minutes",
                     {{"days", time.Days()}, {"hours", time.Hours()}, {"minutes", time.Minutes()}});
}

std::string DateUtils::DateString(DateTime date) { return Write(date, "date_format_string_full_date_stage"); }
std::string DateUtils::DateOnlyString(DateTime date) {
    return Replace(Write(date, "date_format_string_day_only"), " ", "\u00A0");  // It stays on one line.
}
std::string DateUtils::FormatDateOnlyString(const std::string& date) {
    const std::optional<DateTime> parsed = DateTime::Parse(date);
    return parsed ? DateOnlyString(*parsed) : date;
}
std::string DateUtils::TimeOnlyString(DateTime date) { return Write(date, "date_format_string_time_only"); }
std::string DateUtils::MessageDateString(DateTime date) { return Write(date, "date_format_string_message_date_stage"); }

}  // namespace Verantis::Core
