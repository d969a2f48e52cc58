#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>
#include <string>

#include "engine/data/DateTime.h"

namespace {

// Every test begins at the same moment of a quiet day, in the same place: what passes here today passes everywhere and
// tomorrow. TODAY=2028-02-29T23:59:55 and TZ=Pacific/Auckland tell what others would bring. Time goes on with the
// frames of a game only, so that a busy machine changes nothing.
class Today : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        setenv("TZ", zone.c_str(), true);
        tzset();
        Engine::SetWallClock([now = static_cast<double>(day.UnixSeconds())] { return now; });
    }
    static std::string Wanted(const char* variable, const char* usual) {
        const char* wanted = std::getenv(variable);
        return wanted ? wanted : usual;
    }
    const std::string zone = Wanted("TZ", "UTC");
    const Engine::DateTime day = Engine::DateTime::Parse(Wanted("TODAY", "2026-10-13T12:00:00")).value();
};

[[maybe_unused]] const auto known = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new Today);
    return true;
}();

}  // namespace
