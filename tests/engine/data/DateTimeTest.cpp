/*
 * Checks reading, writing and subtracting dates, the device's time zone and the clock that can be
 * replaced, and the random numbers as well. Parse returns nothing for a text it can't read as a
 * whole, while a date in JSON throws instead.
 */
#include "engine/data/DateTime.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "engine/data/JsonRecord.h"
#include "engine/data/Random.h"

namespace Engine {
namespace {

TEST(DateTime, ReadsTheFormsThatOccur) {
    // With dots the day comes first, with slashes the month. An offset such as +02:00 is accepted
    // but doesn't shift the time. Days that don't exist, the hour 24 and trailing text make the
    // whole date unreadable.
    const std::pair<const char*, const char*> cases[] = {
        {"2024-02-29", "2024-02-29 00:00:00.000"},
        {"2024-02-29T12:30:05.25Z", "2024-02-29 12:30:05.250"},
        {"2024-02-29 12:30:05+02:00", "2024-02-29 12:30:05.000"},
        {"29.02.2024 7:05", "2024-02-29 07:05:00.000"},
        {"02/29/2024 23:59:59", "2024-02-29 23:59:59.000"},
        {"2023-02-29", "none"},
        {"2024-02-29 24:00", "none"},
        {"2024-02-29 12:00 o'clock", "none"},
        {"0000-00-00", "none"},
        {"17", "none"},
        {"", "none"},
    };
    for (const auto& [text, expected] : cases) {
        const auto date = DateTime::Parse(text);
        EXPECT_EQ(date ? date->Format("yyyy-MM-dd HH:mm:ss.fff") : "none", expected) << text;
    }
}

TEST(DateTime, WritesPatterns) {
    const DateTime date(2024, 3, 5, 15, 4, 9);
    const std::pair<const char*, const char*> cases[] = {
        {"dd.MM.yyyy HH:mm", "05.03.2024 15:04"},
        {"d.M.yy", "5.3.24"},
        {"d. MMM", "5. Mär"},
        {"h:mm:ss tt", "3:04:09 PM"},
        {"HH 'Uhr' mm", "15 Uhr 04"},
    };
    // Twelve names separated by spaces, from which MMM takes the one for the month: the third for
    // March.
    constexpr const char* Months = "Jan Feb Mär Apr Mai Jun Jul Aug Sep Okt Nov Dez";
    for (const auto& [pattern, expected] : cases) EXPECT_EQ(date.Format(pattern, Months), expected);
    EXPECT_EQ(DateTime().Format("yyyy-MM-dd"), "0001-01-01");
    // Ticks are 100 nanoseconds long and count from the first day of the year 1. Up to 2024 that
    // makes 738,885 days of 864,000,000,000 ticks.
    EXPECT_EQ(DateTime(2024, 1, 1).Ticks(), 638'396'640'000'000'000);
}

TEST(DateTime, CountsDifferences) {
    // The leap day lies in between, so 28 February to 1 March is 2 days. Hours, minutes and
    // seconds are what remains after the larger units, not totals.
    const TimeSpan span = DateTime(2024, 3, 1, 3, 5, 7) - DateTime(2024, 2, 28);
    EXPECT_EQ(span.Days(), 2);
    EXPECT_EQ(span.Hours(), 3);
    EXPECT_EQ(span.Minutes(), 5);
    EXPECT_EQ(span.Seconds(), 7);
    EXPECT_LT(DateTime(2024, 2, 28), DateTime(2024, 3, 1));
}

TEST(DateTime, KnowsTheDevicesZoneAndAReplacedClock) {
    // Central European time with summer time, given as a rule so that the result doesn't depend on
    // the machine's own zone. In July it is two hours ahead.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    SetWallClock([] { return 1'720'000'000.5; });  // 3 July 2024, 09:46:40.5
    EXPECT_EQ(DateTime::Universal().Format("d.M.yyyy HH:mm:ss.f"), "3.7.2024 09:46:40.5");
    EXPECT_EQ(DateTime::Local().Format("HH:mm:ss.f"), "11:46:40.5");
    // Gives universal time. In the zone set above it would already be midnight on 1 January.
    EXPECT_EQ(DateTime::FromUnixSeconds(1'704'063'600), DateTime(2023, 12, 31, 23));
    // Brings back the real clock, which other tests in the same process share.
    SetWallClock(nullptr);
    EXPECT_GT(DateTime::Universal(), DateTime(2024, 7, 4));
}

TEST(DateTime, IsAMemberOfRecords) {
    EXPECT_EQ(WriteJson(ReadJson<std::vector<DateTime>>(R"(["2024-02-29 12:00"])")), R"(["2024-02-29T12:00:00"])");
    EXPECT_THROW(ReadJson<DateTime>("\"soon\""), JsonError);
}

TEST(Random, RepeatsItselfAndStaysInRange) {
    Random random(19);
    // Has the same seed and must be asked in the same order, as every draw moves the generator on.
    Random twin(19);
    bool seen[3] = {};
    for (int i = 0; i < 200; ++i) {
        const int number = random.Between(-1, 1);
        ASSERT_TRUE(number >= -1 && number <= 1);
        // Shifts -1, 0 and 1 to the places 0, 1 and 2. All three must turn up, so both bounds
        // belong to the range.
        seen[number + 1] = true;
        ASSERT_EQ(number, twin.Between(-1, 1));
        const float fraction = random.Fraction();
        ASSERT_TRUE(fraction >= 0 && fraction < 1);
        ASSERT_EQ(fraction, twin.Fraction());
    }
    EXPECT_TRUE(seen[0] && seen[1] && seen[2]);
}

}  // namespace
}  // namespace Engine
