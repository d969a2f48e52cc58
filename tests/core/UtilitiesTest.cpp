/*
 * Checks the small helpers for dates, numbers, texts, colours, random choice and the device's
 * store, mostly by comparing a result with a literal. Most of them are plain static calls. The
 * formatting of numbers and dates depends on the loaded language, so that test first starts a
 * client against a development server and waits for German. The store test needs a living
 * Application, because the helper reads the device from it.
 */
#include <gmock/gmock.h>

#include "core/DateUtils.h"
#include "core/EnumerableExtensions.h"
#include "core/ILocalization.h"
#include "core/MathUtil.h"
#include "core/OsAndStoreHelper.h"
#include "core/StringUtils.h"
#include "core/TextUtils.h"
#include "engine/base/Log.h"
#include "tests/backend/BackendRun.h"

using namespace Verantis::Core;

namespace {

TEST(DateUtils, WritesDurations) {
    EXPECT_EQ(DateUtils::TimeString(3661), "01:01:01");
    // Parts of a second are rounded up, so a countdown shows 00:00:00 only when nothing is left.
    // Hours do not wrap at 24, as the next line shows.
    EXPECT_EQ(DateUtils::TimeString(0.2), "00:00:01");
    EXPECT_EQ(DateUtils::TimeString(100 * 3600), "100:00:00");
    // 3661 seconds are 1 h 1 min 1 s. Here the text is minutes and seconds with the hour dropped;
    // TimeStringWithoutSeconds gives the same text from hours and minutes.
    EXPECT_EQ(DateUtils::TimeStringWithoutHours(3661), "01:01");
    EXPECT_EQ(DateUtils::TimeStringWithoutHours(-5), "00:00");
    EXPECT_EQ(DateUtils::TimeStringWithoutSeconds(3661), "01:01");

    // The brief form stops after the two largest units and leaves out a second one that is zero: 3
    // h 0 min 30 s becomes 3h. The full form goes down to the seconds. 59.2 is rounded up to 60
    // before it is split, hence 1m 00s, and from one day on the numbers lose their leading zeros.
    const struct {
        double seconds;
        const char* brief;
        const char* full;
    } spans[] = {{0, "0 s", "0 s"},
                 {45, "45s", "45s"},
                 {59.2, "1m 00s", "1m 00s"},
                 {3 * 3600 + 30, "3h", "3h 00m 30s"},
                 {3 * 3600 + 5 * 60, "3h 05m", "3h 05m 00s"},
                 {51 * 3600 + 5 * 60 + 7, "2d 3h", "2d 3h 5m 7s"}};
    for (const auto& span : spans) {
        EXPECT_EQ(DateUtils::TimeSpanString(span.seconds), span.brief);
        EXPECT_EQ(DateUtils::TimeSpanString(span.seconds, true), span.full);
    }
    EXPECT_EQ(DateUtils::DurationString(1200), "20m");
    EXPECT_EQ(DateUtils::DurationString(1230), "20m 30s");
    EXPECT_EQ(DateUtils::DurationString(Engine::SecondsOfDay), "1d");
}

TEST(StringUtils, WritesNumbersAsThePlayerIsUsedTo) {
    DevServer::Server server{{}};
    BackendRun run(server);
    run.Get<ILocalization>().LoadLoca("German");
    // The language arrives over several frames. Without this wait the separators below would not
    // yet be the German ones.
    run.Until([&] { return run.Get<ILocalization>().LocaIsLoaded(); });
    EXPECT_EQ(StringUtils::FormatNumber(1234567), "1.234.567");
    EXPECT_EQ(StringUtils::FormatNumber(-123), "-123");
    // The amount of INT64_MIN does not fit into an int64_t, so an implementation that simply
    // negates the number would overflow here.
    EXPECT_EQ(StringUtils::FormatNumber(INT64_MIN), "-9.223.372.036.854.775.808");
    EXPECT_EQ(StringUtils::FormatNumber(-1234.56F), "-1.234,56");
    EXPECT_EQ(StringUtils::FormatPercent(12.5F), "12,5\u00A0%");
    // The unit changes at 1024 and not at 1000: 1536 / 1024 = 1.5, while 1000 stays in bytes. A
    // fraction of zero is not written.
    EXPECT_EQ(StringUtils::BytesToString(1536), "1,5KB");
    EXPECT_EQ(StringUtils::BytesToString(1000), "1000B");
    EXPECT_EQ(StringUtils::BytesToString(1048576), "1MB");
    EXPECT_EQ(DateUtils::DateString({2024, 2, 29, 7, 5}), "29. Feb. 2024 07:05");
    EXPECT_EQ(DateUtils::FormatDateOnlyString("2024-02-29T07:05:00Z"), "29.\u00A0Feb.\u00A02024");
    // A text that is no date comes back unchanged.
    EXPECT_EQ(DateUtils::FormatDateOnlyString("soon"), "soon");
    // 93900 = 86400 + 2 * 3600 + 5 * 60. A negative span counts as zero.
    EXPECT_EQ(DateUtils::FormatDeltaDaysString(93900), "1T 2h 5m");
    EXPECT_EQ(DateUtils::FormatDeltaDaysString(-5), "0T 0h 0m");
}

TEST(StringUtils, ReadsListsOfConditions) {
    // Semicolons part the conditions and colons their fields: type, value, amount and, if there is
    // one, data. Numbers stay strings, and quotes in a value are escaped, not removed.
    EXPECT_EQ(StringUtils::StringToJson("level:5:1;card:\"7\":2:x").Compact(),
              R"([{"type":"level","value":"5","amount":"1"},{"type":"card","value":"\"7\"","amount":"2","data":"x"}])");
    EXPECT_EQ(StringUtils::StringToJson("").Size(), 0);
}

TEST(MathUtil, TurnsTheColourWheel) {
    // The % of C++ would give -1 here, which is no index into a list of five.
    EXPECT_EQ(MathUtil::PositiveModulo(-1, 5), 4);
    EXPECT_THROW(MathUtil::PositiveModulo(1, 0), std::invalid_argument);
    EXPECT_EQ(MathUtil::ColorFromHSV(0, 1, 1), (Engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(MathUtil::ColorFromHSV(180, 1, 0.5F), (Engine::Color{0, 0.5F, 0.5F, 1}));
    EXPECT_EQ(MathUtil::ColorFromHSV(60, 0, 0.3F), (Engine::Color{0.3F, 0.3F, 0.3F, 1}));
    for (const float hue : {0.0F, 60.0F, 200.0F, 300.0F}) {
        EXPECT_NEAR(MathUtil::ColorToHSV(MathUtil::ColorFromHSV(hue, 0.5F, 0.8F)).Hue, hue, 0.01F);
    }
    // Grey has no hue, which is told by -1. This is why the loop above uses a saturation of 0.5.
    EXPECT_EQ(MathUtil::ColorToHSV({0.3F, 0.3F, 0.3F, 1}).Hue, -1);
}

TEST(TextUtils, BreaksTextsByHand) {
    // Every byte is one unit wide, so the limit of 8 means eight characters. "sea-lion-" would be
    // nine, so the line ends after "sea-" and keeps its hyphen. A word without a place to break
    // stays whole even if it is too wide.
    const auto letters = [](const std::string& text) { return static_cast<float>(text.size()); };
    const std::pair<const char*, const char*> cases[] = {{"short", "short"},
                                                         {"a lion sleeps here", "a lion\nsleeps\nhere"},
                                                         {"sea-lion-house", "sea-\nlion-\nhouse"},
                                                         {"hippopotamus", "hippopotamus"},
                                                         {"", ""}};
    for (const auto& [text, broken] : cases) EXPECT_EQ(TextUtils::FitTextToWidth(text, 8, letters), broken);
    EXPECT_EQ(TextUtils::ReplaceFirst("a b a", "a", "c"), "c b a");
    // Bold turns into a colour tag and a break into a new line, other tags vanish, and a lone <
    // stays text.
    EXPECT_EQ(HtmlGlossStringParser::ReplaceHtmlInText("<b>A</b><br/><p class='x'>1 < 2</p>"), "[FF0000]A[-]\n1 < 2");
}

TEST(DescribeException, NamesTheCauses) {
    try {
        try {
            throw std::runtime_error("full disk");
        } catch (...) {
            std::throw_with_nested(std::logic_error("not saved"));
        }
    } catch (...) {
        // DescribeException takes the exception that is being handled, so it must be called inside
        // the catch block. The pattern leaves room around logic_error because throw_with_nested
        // throws a type of the library's own.
        EXPECT_THAT(Engine::DescribeException(),
                    testing::MatchesRegex(".*logic_error.*: not saved, because of runtime_error: full disk"));
    }
}

TEST(GetRandomDistinctElements, TakesEachOnce) {
    // Three out of three must be all of them, in whatever order; a fourth does not exist and is
    // refused.
    EXPECT_THAT(GetRandomDistinctElements<int>({1, 2, 3}, 3), testing::UnorderedElementsAre(1, 2, 3));
    EXPECT_THROW(GetRandomDistinctElements<int>({1, 2, 3}, 4), std::invalid_argument);
}

TEST(OsAndStoreHelper, KnowsTheStoreOfTheDevice) {
    Engine::Application application{{}};
    EXPECT_EQ(OsAndStoreHelper::OS(), "android");
    EXPECT_EQ(OsAndStoreHelper::AppStore().Scheme, "market://");
    application.Device.System = Engine::OperatingSystem::Ios;
    EXPECT_EQ(OsAndStoreHelper::AppStore().Name, "apple");
}

}  // namespace
