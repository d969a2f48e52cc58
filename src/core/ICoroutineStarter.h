#pragma once

#include "engine/base/Task.h"

namespace Verantis::Core {

// Runs the tasks of services, which have no scene object of their own.
class ICoroutineStarter {
public:
    virtual ~ICoroutineStarter() = default;
    virtual Engine::TaskHandle StartCoroutine(Engine::Task task) = 0;
};

}  // namespace Verantis::Core
