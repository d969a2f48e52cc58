/*
 * Lets a number run to the balance of one currency, fast at first and slower near the goal.
 */
#include "store/BalanceWidget.h"

#include <algorithm>
#include <cmath>

#include "core/StringUtils.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<BalanceWidget> knownBalanceWidget;

static constexpr float Pace = 8;  // The share of the way that is left, in a second.

void BalanceWidget::Bind(Bindings& bind) { bind("Value", value).Setting("currency", currency); }

void BalanceWidget::OnAwake() { kind = ParseEnum<Currency>(currency, IgnoreCase).value_or(Currency::Default); }

void BalanceWidget::OnFrame(float gameSeconds) {
    // Without a provider the goal is the shown number itself, so nothing moves.
    const int64_t goal = balances ? balances->ShownBalance().Get(kind) : shown;
    if (shown == goal) return;
    const auto way = static_cast<double>(goal - shown);
    const double step = way * std::min(1.0F, Pace * gameSeconds);
    // Rounds away from zero, or the last small steps would become 0 and never arrive. At 1/60
    // second a way of 100 gives 13.3, so 14.
    shown += static_cast<int64_t>(way > 0 ? std::ceil(step) : std::floor(step));
    value->SetText(StringUtils::FormatNumber(shown));
}

}  // namespace Verantis::Pavilo
