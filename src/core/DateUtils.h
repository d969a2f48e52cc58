#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/data/DateTime.h"

namespace Verantis::Core {

// Durations and dates as players read them. Seconds are rounded up: "00:00" means that the time is over.
// Unix times, sums and differences of dates are the DateTime's own.
class DateUtils {
public:
    static std::string TimeString(double seconds);                // "01:05:09"; the hours go beyond 24.
    static std::string TimeStringWithoutHours(double seconds);    // "05:09"
    static std::string TimeStringWithoutSeconds(double seconds);  // "01:05"
    // As short as possible: "45s", "1m 05s", "3h 05m", "2d 3h"; or down to the seconds: "2d 3h 5m 7s".
    // Other languages have another letter for days.
    static std::string TimeSpanString(double seconds, bool forceSeconds = false);
    static std::string DurationString(double seconds);  // Likewise, for what doesn't count down: "20m", not "20m 00s".
    static std::string FormatDeltaDaysString(double seconds);  // "2d 3h 5m", in the player's language.

    // Dates in the player's format. For local times convert them first: date.UniversalToLocal().
    static std::string DateString(DateTime date);
    static std::string DateOnlyString(DateTime date);
    static std::string FormatDateOnlyString(const std::string& date);  // What is no date stays as it is.
    static std::string TimeOnlyString(DateTime date);
    static std::string MessageDateString(DateTime date);  // Without the year.
};

}  // namespace Verantis::Core
