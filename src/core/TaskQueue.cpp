/*
 * Add appends a function that makes a task and starts the loop in Run unless it is still going;
 * Run ends when nothing is waiting.
 */
#include "core/TaskQueue.h"

#include "engine/app/Application.h"
#include "engine/base/Log.h"

namespace Verantis::Core {

void TaskQueue::Add(std::function<Task()> makeTask) {
    waiting.push_back(std::move(makeTask));
    if (!running.Running()) running = Application::Current().Tasks.Start(this, Run());
}

Task TaskQueue::Run() {
    while (!waiting.empty()) {
        co_await NextFrame();
        // Kept here until its task has ended: a coroutine made by a lambda reads its captures from
        // the function object.
        const auto makeTask = std::move(waiting.front());
        waiting.pop_front();
        try {
            co_await makeTask();
        } catch (const std::exception&) {
            // A task that fails is logged, and those behind it still get their turn.
            LogException("TaskQueue");
        }
    }
}

}  // namespace Verantis::Core
