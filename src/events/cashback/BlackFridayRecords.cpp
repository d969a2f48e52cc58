#include "events/cashback/BlackFridayRecords.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "engine/widgets/Attributes.h"

namespace Verantis::Pavilo {

static DeltaTime ReadDeadline(const Json& seconds) { return DeltaTime(static_cast<double>(seconds.Whole())); }

void VOBlackFriday::Fields(JsonFields& json) {
    json("type", Type)("amount", Amount)("isActive", IsActive)("payback", Payback);
    json("startDeltaTime", StartDeltaTime, ReadDeadline)("endDeltaTime", EndDeltaTime, ReadDeadline);
    json("startPayDeltaTime", StartPayDeltaTime, ReadDeadline)("endPayDeltaTime", EndPayDeltaTime, ReadDeadline);
}

void VOBlackFriday::AfterRead() { std::ranges::stable_sort(Payback, {}, &PaybackEntry::Amount); }

int VOBlackFriday::CurrentPayback() const {
    if (Payback.empty()) return 0;
    const auto next = std::ranges::upper_bound(Payback, Amount, {}, &PaybackEntry::Amount);
    return next == Payback.begin() ? next->Payback : std::prev(next)->Payback;
}

Color VOBlackFriday::FindColor(const std::string& name) const {
    Color color{1, 1, 1, 1};
    return Engine::ReadValue(Loca::Get(TextKey(name)), color) ? color : Color{1, 1, 1, 1};
}

}  // namespace Verantis::Pavilo
