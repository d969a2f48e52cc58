#pragma once

#include <coroutine>
#include <cstddef>
#include <exception>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Object.h"

// Work that spreads over several frames, written as one function:
//
//     Task Bootstrap::FreeMemory() {
//         for (;;) {
//             co_await Seconds(20);
//             assets.UnloadUnused();
//         }
//     }
//     Start(FreeMemory());  // in a component: the first step runs inside this call
//
// A task that awaits another task relays its waits without an extra frame. A task ends with its owner.
// Parameters of a task are copied into it; references and captures of a lambda are not, so avoid lambdas as tasks.
namespace Engine {

class Clock;

enum class WaitFor { Frames, EndOfFrame, GameTime, RealTime, Condition };

struct Wait {
    WaitFor kind = WaitFor::Frames;
    double amount = 1;  // Frames or seconds.
    const std::function<bool()>* condition = nullptr;
};

class [[nodiscard]] Task {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Task(Task&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Task() {
        if (handle) handle.destroy();
    }

    // By hand, without a scheduler: runs to the next wait. False when the task has ended; its errors arrive here.
    bool Step();
    bool Done() const { return !handle || handle.done(); }
    const Wait& Current() const;

    struct Relay;
    Relay operator co_await() &&;

private:
    friend class Tasks;
    explicit Task(Handle handle) : handle(handle) {}
    Handle handle;
};

struct Task::promise_type {
    promise_type* root = this;          // The task that the scheduler steps.
    std::coroutine_handle<> innermost;  // Of a root: what goes on at the next step.
    std::coroutine_handle<> awaiting;   // Who goes on when this task has ended.
    Wait wait;
    std::exception_ptr error;

    struct Finish {
        bool await_ready() noexcept { return false; }
        std::coroutine_handle<> await_suspend(Handle ended) noexcept {
            promise_type& promise = ended.promise();
            if (!promise.awaiting) return std::noop_coroutine();
            promise.root->innermost = promise.awaiting;
            return promise.awaiting;
        }
        void await_resume() noexcept {}
    };

    Task get_return_object() {
        const Handle handle = Handle::from_promise(*this);
        innermost = handle;
        return Task(handle);
    }
    std::suspend_always initial_suspend() noexcept { return {}; }
    Finish final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    // Frames of tasks come and go all the time: freed ones are kept for the next of their size.
    static void* operator new(size_t size);
    static void operator delete(void* frame, size_t size);
};

struct Task::Relay {
    Task inner;
    bool await_ready() const { return inner.Done(); }
    Handle await_suspend(Handle outer) {
        promise_type& promise = inner.handle.promise();
        promise.root = outer.promise().root;
        promise.awaiting = outer;
        promise.root->innermost = inner.handle;
        return inner.handle;
    }
    void await_resume() const {
        if (inner.handle && inner.handle.promise().error) std::rethrow_exception(inner.handle.promise().error);
    }
};

inline Task::Relay Task::operator co_await() && { return {std::move(*this)}; }

struct SimpleWait {
    Wait wait;
    bool await_ready() const { return false; }
    void await_suspend(Task::Handle task) const { task.promise().root->wait = wait; }
    void await_resume() const {}
};

inline SimpleWait NextFrame() { return {{WaitFor::Frames, 1}}; }
inline SimpleWait EndOfFrame() { return {{WaitFor::EndOfFrame}}; }                    // After layout and drawing.
inline SimpleWait Seconds(double seconds) { return {{WaitFor::GameTime, seconds}}; }  // Stands still while paused.
inline SimpleWait RealSeconds(double seconds) { return {{WaitFor::RealTime, seconds}}; }

Task RunAfter(SimpleWait pause, std::function<void()> action);

// Goes on in the first frame in which the condition holds; at once when it holds already.
struct Until {
    std::function<bool()> condition;
    explicit Until(std::function<bool()> condition) : condition(std::move(condition)) {}
    bool await_ready() const { return condition(); }
    void await_suspend(Task::Handle task) const { task.promise().root->wait = {WaitFor::Condition, 0, &condition}; }
    void await_resume() const {}
};

class Tasks;

// Names a started task, also after its end.
class TaskHandle {
public:
    TaskHandle() = default;
    bool Running() const;
    void Stop();

private:
    friend class Tasks;
    TaskHandle(Tasks* tasks, size_t id) : tasks(tasks), id(id) {}
    Tasks* tasks = nullptr;
    size_t id = 0;
};

// Steps the started tasks, in the order of their start.
class Tasks {
public:
    explicit Tasks(const Clock& clock) : clock(clock) {}
    Tasks(const Tasks&) = delete;

    // Runs the first step now. Errors of a step are logged and end the task. Names are literals: they are not copied.
    TaskHandle Start(const Object* owner, Task task, const char* name = "");
    void StopAll(const Object* owner);
    void StopAll(const Object* owner, std::string_view name);

    void StepFrame();
    void StepEndOfFrame();
    size_t Count() const { return runs.size(); }
    const Clock& GetClock() const { return clock; }

private:
    friend class TaskHandle;
    struct Run {
        size_t id;
        Task task;
        const Object* owner;
        Reference ownerAlive;
        const char* name;
        WaitFor kind = WaitFor::Frames;
        double due = 0;
        const std::function<bool()>* condition = nullptr;
        bool stopped = false;
    };

    bool Due(const Run& run, bool endOfFrame) const;
    void Step(size_t index);
    void StepDue(bool endOfFrame);
    void Sweep();
    const Run* Find(size_t id) const;

    const Clock& clock;
    std::vector<Run> runs;
    size_t lastId = 0;
    int depth = 0;  // Of steps inside steps: the list is swept outside of all of them.
};

}  // namespace Engine
