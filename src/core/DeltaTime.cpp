#include "core/DeltaTime.h"

#include <algorithm>

#include "core/MathUtil.h"
#include "engine/app/Application.h"
#include "engine/data/DateTime.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}  // namespace

DeltaTime::DeltaTime(double secondsFromNow) : target(RealTime() + secondsFromNow) {}

std::optional<DeltaTime> DeltaTime::Read(const Json& json) {
    const std::optional<int64_t> seconds = ParseWhole(json.Text());
    if (!seconds) return {};
    return DeltaTime(static_cast<double>(*seconds));
}

DeltaTime DeltaTime::FromNow(const Json& seconds) { return DeltaTime(seconds.Number()); }

double DeltaTime::Remaining() const { return target - RealTime(); }

int DeltaTime::GetRemainingSeconds() const { return MathUtil::Round(Remaining()); }

std::string DeltaTime::GetRemainingTimeString() const {
    const TimeSpan left{std::max(0.0, Remaining())};
    const int hours = static_cast<int>(left.Days()) * 24 + left.Hours();
    const std::string minutes = TwoDigits(left.Minutes()) + ":" + TwoDigits(left.Seconds());
    return hours > 0 ? TwoDigits(hours) + ":" + minutes : minutes;
}

}  // namespace Verantis::Core
