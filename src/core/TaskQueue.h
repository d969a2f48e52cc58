#pragma once

#include <deque>
#include <functional>

#include "engine/base/Object.h"
#include "engine/base/Task.h"

namespace Verantis::Core {

// Runs tasks one after the other. Each begins in a frame of its own, the first one in the frame after it was added.
class TaskQueue : public Engine::Object {
public:
    void Add(std::function<Engine::Task()> makeTask);

private:
    Engine::Task Run();

    std::deque<std::function<Engine::Task()>> waiting;
    Engine::TaskHandle running;
};

}  // namespace Verantis::Core
