#include "core/Updater.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Verantis::Core {

static const Offer<IUpdater, ApplicationUpdater> offerApplicationUpdater;

void ApplicationUpdater::AddUpdatable(IUpdatable* item) { updatables.emplace_back(item); }

// The place stays until the end of the pass: an item may remove itself, or others, while it is called.
void ApplicationUpdater::RemoveUpdatable(IUpdatable* item) {
    const auto found = std::ranges::find(updatables, item);
    if (found != updatables.end()) *found = nullptr;
}

void ApplicationUpdater::Update(float seconds) {
    for (size_t index = 0; index < updatables.size(); ++index) {
        IUpdatable* item = updatables[index].Get();
        if (!item) continue;
        bool goesOn = true;
        try {
            goesOn = item->TimedUpdate(seconds);
        } catch (...) {
            LogException(TypeNameOf(*item) + ".TimedUpdate");
        }
        if (!goesOn && updatables[index] == item) updatables[index] = nullptr;
    }
    std::erase_if(updatables, [](const auto& item) { return !item; });
}

}  // namespace Verantis::Core
