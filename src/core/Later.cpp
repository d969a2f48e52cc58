/*
 * Runs a manager's action after a delay, as a task of that manager, with one pending date at a
 * time.
 */
#include "core/Later.h"

#include "engine/app/Application.h"

namespace Verantis::Core {

void Later::In(double seconds) {
    Cancel();
    due = RealTime() + seconds;
    coming = manager->Start(RunAfter(RealSeconds(seconds), action));
}

void Later::Within(double seconds) {
    // With the action due in 20 seconds, Within(30) changes nothing and Within(10) brings it
    // forward.
    if (!IsComing() || due > RealTime() + seconds) In(seconds);
}

}  // namespace Verantis::Core
