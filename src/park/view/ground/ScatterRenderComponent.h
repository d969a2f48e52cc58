#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/data/Random.h"
#include "engine/scene/Component.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

class VisualElementComponent;

// Chooses the plants around the park: sparse and low beside it, dense and high far out. The same choices in every run.
class ScatterRandomizer {
public:
    static constexpr int Rings = 20;
    static constexpr int CrownRings = 8;  // Beyond these.
    // The name of what grows on the next cell of a ring; empty: nothing.
    std::string Next(int ring);
    std::string Next(int ring, Cell cell);  // The crowns of the far forest, too.

private:
    Random dice{19};
};

// The cells that the land around a park consists of, ring by ring; the street stays free.
std::vector<Cell> ScatterRing(const Rectangle2D& park, int ring);

// The land around the park: grass, stones, bushes and trees, which belong to nobody.
class ScatterRenderComponent : public Component {
public:
    void Plant(const Rectangle2D& newPark);  // Over several frames; nothing happens when it is planted already.

private:
    Task PlantAll();
    VisualElementComponent& Take(size_t index);

    Rectangle2D park;
    std::vector<Ref<VisualElementComponent>> plants;  // Those of an earlier run are used again.
};

}  // namespace Verantis::Pavilo
