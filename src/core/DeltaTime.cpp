/*
 * Keeps a moment as an absolute reading of RealTime(), so what is left is one subtraction whenever
 * it is asked for and nothing has to be counted down.
 */
#include "core/DeltaTime.h"

#include <algorithm>
#include <cmath>

#include "core/DateUtils.h"
#include "core/MathUtil.h"
#include "engine/app/Application.h"
#include "engine/data/DateTime.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

DeltaTime::DeltaTime(double secondsFromNow) : target(RealTime() + secondsFromNow) {}

std::optional<DeltaTime> DeltaTime::Read(const Json& json) {
    const std::optional<int64_t> seconds = ParseWhole(json.Text());
    if (!seconds) return {};
    return DeltaTime(static_cast<double>(*seconds));
}

DeltaTime DeltaTime::FromNow(const Json& seconds) { return DeltaTime(seconds.Number()); }

double DeltaTime::Remaining() const { return target - RealTime(); }

int DeltaTime::GetRemainingSeconds() const { return MathUtil::Round(Remaining()); }

// Cut to whole seconds first, since DateUtils rounds up: 3599.5 would otherwise choose the form
// without hours, become 3600 and read 00:00.
std::string DeltaTime::GetRemainingTimeString() const {
    const double left = std::floor(std::max(0.0, Remaining()));
    return left < SecondsOfHour ? DateUtils::TimeStringWithoutHours(left) : DateUtils::TimeString(left);
}

}  // namespace Verantis::Core
