#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "engine/data/Hash.h"

// What players win is left to chance. What happens by itself isn't: see Dice in Life.h.
namespace DevServer {

inline size_t RandomBelow(size_t end) {
    return static_cast<size_t>(Engine::SecureNumber(0, static_cast<int64_t>(end) - 1));
}

template <class List>
void Shuffle(List& list) {
    for (size_t left = list.size(); left > 1; --left) std::swap(list[left - 1], list[RandomBelow(left)]);
}

}  // namespace DevServer
