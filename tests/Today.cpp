#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "engine/data/DateTime.h"

namespace {

// Every test begins at the same moment of a quiet day, in the same place: what passes here today passes everywhere and
// tomorrow. TODAY=2028-02-29T23:59:55 and TZ=Pacific/Auckland tell what others would bring.
class Today : public testing::EmptyTestEventListener {
public:
    Today() { setenv("TZ", "UTC", 0); }

private:
    void OnTestStart(const testing::TestInfo&) override {
        const char* other = std::getenv("TODAY");
        const auto day = Engine::DateTime::Parse(other ? other : "2026-10-13T12:00:00").value();
        Engine::SetWallClock([begin = static_cast<double>(day.UnixSeconds()), start = Clock::now()] {
            return begin + std::chrono::duration<double>(Clock::now() - start).count();
        });
    }
    using Clock = std::chrono::steady_clock;
};

[[maybe_unused]] const auto known = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new Today);
    return true;
}();

}  // namespace
