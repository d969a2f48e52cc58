#pragma once

#include <deque>
#include <functional>

#include "core/Namespace.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"

namespace Verantis::Core {

// Runs tasks one after the other. Each begins in a frame of its own, the first one in the frame after it was added.
class TaskQueue : public Object {
public:
    void Add(std::function<Task()> makeTask);

private:
    Task Run();

    std::deque<std::function<Task()>> waiting;
    TaskHandle running;
};

}  // namespace Verantis::Core
