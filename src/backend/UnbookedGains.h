#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Verantis::Core {

// What the player has earned by actions that the back end hasn't answered yet: counters show it in advance.
class UnbookedGains {
public:
    using Action = std::weak_ptr<const void>;  // Lives until its answer.

    void Add(int64_t amount, Action action) { gains.emplace_back(amount, std::move(action)); }
    int64_t Sum() {
        std::erase_if(gains, [](const auto& gain) { return gain.second.expired(); });
        int64_t sum = 0;
        for (const auto& [amount, action] : gains) sum += amount;
        return sum;
    }

private:
    std::vector<std::pair<int64_t, Action>> gains;
};

}  // namespace Verantis::Core
