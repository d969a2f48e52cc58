#include "engine/app/Application.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace Engine {
namespace {

// Countdowns go on while the machine sleeps. Nothing in the game leaps.
TEST(ApplicationTest, OnlyTheRealTimePassesDuringAStandstill) {
    Application application{{}};
    constexpr std::chrono::milliseconds Standstill{600};
    Object listener;
    application.Updating.Connect(&listener, [=](float) { std::this_thread::sleep_for(Standstill); });
    application.Run(60, 2);
    EXPECT_GE(application.Time.RealTime(), 0.6);
    EXPECT_LE(application.Time.GameTime(), 0.5);
}

}  // namespace
}  // namespace Engine
