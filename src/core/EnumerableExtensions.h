#pragma once

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/Random.h"

namespace Verantis::Core {

// The record with that number; null when there is none.
template <class Record>
std::shared_ptr<Record> FindById(const std::vector<std::shared_ptr<Record>>& records, int id) {
    const auto found = std::ranges::find(records, id, [](const auto& each) { return each->Id; });
    return found == records.end() ? nullptr : *found;
}

// So many different elements of a list, in any order.
template <class T>
std::vector<T> GetRandomDistinctElements(std::vector<T> list, size_t count) {
    if (count > list.size()) throw std::invalid_argument("count > this.Count");
    for (size_t index = 0; index < count; ++index) {
        const int other = GameRandom().Between(static_cast<int>(index), static_cast<int>(list.size()) - 1);
        std::swap(list[index], list[static_cast<size_t>(other)]);
    }
    list.resize(count);
    return list;
}

// The lowest rank first. Each is ranked once, for what takes a while to find out.
template <class T, class Rank>
void SortByRank(std::vector<T>& list, Rank rank) {
    std::vector<std::pair<std::invoke_result_t<Rank, const T&>, T>> ranked;
    for (const T& each : list) ranked.emplace_back(rank(each), each);
    std::ranges::stable_sort(ranked, {}, [](const auto& entry) { return entry.first; });
    std::ranges::transform(ranked, list.begin(), [](const auto& entry) { return entry.second; });
}

}  // namespace Verantis::Core
