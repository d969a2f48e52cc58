#pragma once

#include <cmath>
#include <cstdint>

namespace Verantis::Pavilo {

// What a price becomes in a bargain, halves to the even neighbour. Client and back end both reckon so, and always from
// the full price of all that is bought: 3 pieces at 99 cost 223 at a factor of 0.75, though one costs 74.
inline int64_t BargainPrice(double factor, int64_t price) {
    return static_cast<int64_t>(std::nearbyint(factor * static_cast<double>(price)));
}

}  // namespace Verantis::Pavilo
