#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/content/Resource.h"

namespace Verantis::Pavilo {

// All pictures of one animal, layer or thing of a tank. They are downloaded once, and everybody who asks gets the same
// set.
struct VivariumResourceDataSet {
    using Callback = std::function<void(VivariumResourceDataSet& set)>;

    std::string Name;
    std::vector<std::string> AssociatedNames;   // Of an animal: under which it was asked for, and not shown yet.
    std::vector<AssetBundlePointer> Templates;  // What moves, in the order of its arrival.
    std::vector<TexturePointer> Images;         // Likewise.
    int LoadingsInProgress = 0;
    std::vector<Callback> QueuedCallbacks;  // Who waits for it.

    bool IsComplete() const { return LoadingsInProgress < 1; }
};

}  // namespace Verantis::Pavilo
