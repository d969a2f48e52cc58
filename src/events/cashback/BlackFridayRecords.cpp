/*
 * Reads shop days from JSON and answers what they pay back and which texts and colors their theme
 * has. AfterRead sorts the steps, and the lookup of the percentage relies on that order.
 */
#include "events/cashback/BlackFridayRecords.h"

#include <algorithm>

#include "engine/widgets/Attributes.h"

namespace Verantis::Pavilo {

void VOBlackFriday::Fields(JsonFields& json) {
    json("type", Type)("amount", Amount)("isActive", IsActive)("payback", Payback);
    json("startDeltaTime", StartDeltaTime, DeltaTime::FromNow)("endDeltaTime", EndDeltaTime, DeltaTime::FromNow);
    json("startPayDeltaTime", StartPayDeltaTime, DeltaTime::FromNow);
    json("endPayDeltaTime", EndPayDeltaTime, DeltaTime::FromNow);
}

void VOBlackFriday::AfterRead() { std::ranges::stable_sort(Payback, {}, &PaybackEntry::Amount); }

int VOBlackFriday::CurrentPayback() const {
    if (Payback.empty()) return 0;
    // With 5 percent from 100 and 10 from 500, an amount of 300 finds 500 and steps back to 5; 50
    // finds the first step and keeps its 5; exactly 500 gives 10.
    const auto next = std::ranges::upper_bound(Payback, Amount, {}, &PaybackEntry::Amount);
    return next == Payback.begin() ? next->Payback : std::prev(next)->Payback;
}

std::string VOBlackFriday::Text(const std::string& name, const TextTokens& tokens) const {
    const std::string key = "sale_" + Type + "_" + name;
    return Loca::Has(key) ? Loca::Get(key, tokens) : "";
}

Color VOBlackFriday::FindColor(const std::string& name) const {
    constexpr Color White{1, 1, 1, 1};
    Color color = White;
    return ReadValue(Text(name), color) ? color : White;
}

}  // namespace Verantis::Pavilo
