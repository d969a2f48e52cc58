#pragma once

#include "core/Namespace.h"
#include "engine/base/Task.h"

namespace Verantis::Core {

// Runs the tasks of services, which have no scene object of their own.
class ICoroutineStarter {
public:
    virtual ~ICoroutineStarter() = default;
    virtual TaskHandle StartCoroutine(Task task) = 0;
};

}  // namespace Verantis::Core
