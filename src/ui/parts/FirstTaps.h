#pragma once

#include "core/Namespace.h"
#include "engine/base/Task.h"
#include "engine/scene/SceneObject.h"

namespace Verantis::Core {

// For buttons that have just come up by themselves: the first taps were meant for what they cover, and go there.
// Whoever stops the task before it ends has to call this again.
TaskHandle IgnoreFirstTaps(SceneObject& buttons);

}  // namespace Verantis::Core
