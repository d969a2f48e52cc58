#pragma once

#include <cstddef>
#include <limits>
#include <typeinfo>
#include <unordered_map>

namespace Verantis::Pavilo {

// The same as dynamic_cast, but each class is asked only once where its T lies: modules are looked up so often that the
// search through their bases shows.
template <class T, class Module>
T* ModuleCast(Module* module) {
    constexpr std::ptrdiff_t IsNone = std::numeric_limits<std::ptrdiff_t>::min();
    static std::unordered_map<const std::type_info*, std::ptrdiff_t> places;
    if (!module) return nullptr;
    auto* whole = static_cast<std::byte*>(dynamic_cast<void*>(module));
    const auto [place, isNew] = places.try_emplace(&typeid(*module), IsNone);
    if (isNew) {
        if (T* found = dynamic_cast<T*>(module)) {
            place->second = static_cast<std::byte*>(static_cast<void*>(found)) - whole;
        }
    }
    return place->second == IsNone ? nullptr : static_cast<T*>(static_cast<void*>(whole + place->second));
}

}  // namespace Verantis::Pavilo
