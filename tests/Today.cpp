#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "engine/data/DateTime.h"

namespace {

// Every test begins at the same moment of a quiet day, so what passes today passes tomorrow. TODAY=2028-02-29T23:59:55
// is for people who want to know what another day would bring.
class Today : public testing::EmptyTestEventListener {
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
