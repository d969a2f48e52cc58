#pragma once

#include <cstdint>
#include <random>

namespace Engine {

// The game's dice. The same seed gives the same game; for secrets see Hash.h.
//
//     GameRandom().Between(1, 6)      GameRandom().Fraction()      GameRandom().Pick(visitors)
class Random {
public:
    explicit Random(uint64_t seed) : generator(seed) {}

    int Between(int lowest, int highest) { return std::uniform_int_distribution(lowest, highest)(generator); }
    float Between(float low, float high) { return low + (high - low) * Fraction(); }
    float Fraction() { return static_cast<float>(generator() >> 40) * 0x1p-24F; }  // 0 can come, 1 can't.

    template <class List>
    auto& Pick(List& list) {  // Of a list that is not empty.
        return list[static_cast<size_t>(Between(0, static_cast<int>(list.size()) - 1))];
    }

private:
    std::mt19937_64 generator;
};

// The one that the game uses; a test seeds it: GameRandom() = Random(19).
Random& GameRandom();

}  // namespace Engine
