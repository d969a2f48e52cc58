/*
 * Builds the game's one generator on first use, seeded from std::random_device.
 */
#include "engine/data/Random.h"

namespace Engine {

Random& GameRandom() {
    static Random random(std::random_device{}());
    return random;
}

}  // namespace Engine
