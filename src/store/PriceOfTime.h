#pragma once

#include <cmath>
#include <cstdint>

namespace Verantis::Pavilo {

// What it costs not to wait any longer, by whole minutes. Client and back end both reckon so. In the museum the minutes
// are doubles: prices are rounded up, so that one diamond may differ.
template <class Minutes = float>
int64_t PriceOfTime(float seconds, float factor, float power) {
    const Minutes minutes = std::ceil(seconds / 60);
    return static_cast<int64_t>(std::ceil(factor * std::pow(minutes, power)));
}

}  // namespace Verantis::Pavilo
