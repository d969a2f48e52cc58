#pragma once

#include <optional>
#include <string>

#include "core/Namespace.h"
#include "engine/data/Json.h"

namespace Verantis::Core {

// A moment that the back end told as seconds from now: the end of a construction, of a cool-down, of an offer. Time
// spent in the background counts.
//
//     std::optional<DeltaTime> CompletionTime;  …  json("completion_delta_time", CompletionTime, DeltaTime::Read)
class DeltaTime {
public:
    DeltaTime() = default;  // Has passed.
    explicit DeltaTime(double secondsFromNow);
    static std::optional<DeltaTime> Read(const Json& json);  // None for what is no whole number.
    static DeltaTime FromNow(const Json& seconds);           // For a moment that is always told.

    double Remaining() const;                    // Seconds; negative once the moment has passed.
    int GetRemainingSeconds() const;             // To the nearest whole number, halves to the even one.
    std::string GetRemainingTimeString() const;  // "02:05", "01:02:05"
    bool Passed() const { return Remaining() <= 0; }

    void Add(double seconds) { target += seconds; }

private:
    double target = 0;  // Of the real-time clock.
};

}  // namespace Verantis::Core
