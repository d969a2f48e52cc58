#include "store/BalanceWidget.h"

#include <algorithm>
#include <cmath>

#include "backend/Balance.h"
#include "core/Initializer.h"
#include "core/StringUtils.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<BalanceWidget> knownBalanceWidget;

static constexpr float Pace = 8;  // The share of the way that is left, in a second.

void BalanceWidget::Bind(Bindings& bind) { bind("Value", value).Setting("currency", currency); }

void BalanceWidget::OnAwake() {
    const Currency kind = ParseEnum<Currency>(currency, IgnoreCase).value_or(Currency::Default);
    bus->Subscribe<BalanceChanged>(this, [this, kind](const auto& message) { amount = message.NewBalance.Get(kind); });
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) { Show(amount = 0); });
}

void BalanceWidget::OnFrame(float gameSeconds) {
    const int64_t goal = amount + gains.Sum();
    if (shown == goal) return;
    const auto way = static_cast<double>(goal - shown);
    const double step = way * std::min(1.0F, Pace * gameSeconds);
    Show(shown + static_cast<int64_t>(way > 0 ? std::ceil(step) : std::floor(step)));
}

void BalanceWidget::Show(int64_t number) {
    shown = number;
    value->SetText(StringUtils::FormatNumber(number));
}

}  // namespace Verantis::Pavilo
