/*
 * Steps the motions under way, in the order in which they began. Begin enters one in a shared
 * list; StepAll walks it, then drops what has stopped or is gone. A motion that isn't running
 * keeps its entry and is passed over.
 */
#include "engine/scene/Motion.h"

#include <algorithm>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Engine {

namespace {

// In the order in which they began.
std::vector<Ref<Motion>>& Listed() {
    static std::vector<Ref<Motion>> motions;
    return motions;
}

}  // namespace

void Motion::Begin() {
    // Nulled, not erased, because StepAll may be walking the list by index: when A in [A, B]
    // begins again, it becomes [null, B, A].
    if (std::exchange(listed, true)) std::replace(Listed().begin(), Listed().end(), Ref<Motion>(this), Ref<Motion>());
    Listed().emplace_back(this);
    moving = true;
}

void Motion::Finish() {
    // Cleared before the event, so a listener can begin the motion again.
    moving = false;
    Finished();
}

void Motion::StepAll(const Clock& clock) {
    const size_t count = Listed().size();  // Those that begin meanwhile have their first step in the next frame.
    for (size_t index = 0; index < count; ++index) {
        // A copy, since Step may make the list grow and move, or null this entry.
        const Ref<Motion> motion = Listed()[index];
        if (!motion || !motion->moving || !motion->Running()) continue;
        try {
            motion->Step(motion->RealTime ? clock.RealFrameTime() : clock.FrameTime());
        } catch (...) {
            LogException(motion ? TypeNameOf(*motion) + ".Step" : "A motion");
        }
    }
    std::erase_if(Listed(), [](const Ref<Motion>& motion) {
        if (motion && motion->moving) return false;
        if (motion) motion->listed = false;
        return true;
    });
}

}  // namespace Engine
