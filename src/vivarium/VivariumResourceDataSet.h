#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/content/Resource.h"
#include "engine/draw/Skeleton.h"

namespace Verantis::Pavilo {

// All pictures of one animal, layer or thing of a tank. They are downloaded once, and everybody who asks gets the same
// set.
struct VivariumResourceDataSet {
    using Callback = std::function<void(VivariumResourceDataSet& set)>;

    std::string Name;
    std::vector<SkeletonPointer> Templates;  // What moves. Null: a figure that the bundle lacks.
    std::vector<TexturePointer> Images;      // In the order of their arrival.
    int LoadingsInProgress = 0;
    std::vector<Callback> QueuedCallbacks;  // Who waits for it.

    bool IsComplete() const { return LoadingsInProgress < 1; }
};

}  // namespace Verantis::Pavilo
