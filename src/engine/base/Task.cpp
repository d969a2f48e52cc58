/*
 * Steps coroutines from frame to frame and recycles their memory. A run takes its first step when
 * it is started; the wait it leaves in its root promise is copied into the run as a kind and a due
 * value, which later passes compare with the clock. While steps are under way runs are only marked
 * as stopped; the outermost pass erases them at its end, so indices stay valid. Ids rise along the
 * list, which lets handles find their run by binary search.
 */
#include "engine/base/Task.h"

#include <algorithm>
#include <array>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"

namespace Engine {

namespace {

constexpr size_t Granularity = 64;
constexpr size_t Classes = 16;

#if __has_feature(address_sanitizer)
constexpr bool KeepFrames = false;  // The sanitizer must see every frame come and go.
#else
constexpr bool KeepFrames = true;
#endif

struct FreeFrame {
    FreeFrame* next;
};
// Each thread has its own lists, so no lock is needed; a frame joins the list of the thread that
// frees it.
std::array<FreeFrame*, Classes>& FreeFrames() {
    thread_local std::array<FreeFrame*, Classes> frames{};
    return frames;
}

// A condition that fails will fail for ever: the task goes on and meets the error itself.
bool Holds(const std::function<bool()>& condition) {
    try {
        return condition();
    } catch (...) {
        LogException("the condition of a waiting task");
        return true;
    }
}

}  // namespace

void* Task::promise_type::operator new(size_t size) {
    // Rounds up to steps of 64 bytes: 100 bytes give class 2 and a block of 128. From 961 bytes on
    // the class is 16 and the plain heap serves.
    const size_t sizeClass = (size + Granularity - 1) / Granularity;
    if (!KeepFrames || sizeClass >= Classes) return ::operator new(size);
    FreeFrame*& free = FreeFrames()[sizeClass];
    if (!free) return ::operator new(sizeClass* Granularity);
    return std::exchange(free, free->next);
}

void Task::promise_type::operator delete(void* frame, size_t size) {
    // Has to give the same class as in operator new, or a short block would later be handed out
    // for a longer frame.
    const size_t sizeClass = (size + Granularity - 1) / Granularity;
    if (!KeepFrames || sizeClass >= Classes) return ::operator delete(frame);
    FreeFrame*& free = FreeFrames()[sizeClass];
    // The link lies inside the freed frame itself, so the list needs no memory of its own.
    free = new (frame) FreeFrame{free};
}

bool Task::Step() {
    if (Done()) return false;
    promise_type& promise = handle.promise();
    // Goes straight to the innermost awaited task; when that ends, its Finish resumes the one that
    // awaits it.
    promise.innermost.resume();
    if (!handle.done()) return true;
    if (promise.error) std::rethrow_exception(std::exchange(promise.error, nullptr));
    return false;
}

const Wait& Task::Current() const { return handle.promise().wait; }

bool TaskHandle::Running() const {
    const Tasks::Run* run = tasks ? tasks->Find(id) : nullptr;
    return run && !run->stopped && !run->task.Done();
}

void TaskHandle::Stop() {
    if (const Tasks::Run* run = tasks ? tasks->Find(id) : nullptr) const_cast<Tasks::Run*>(run)->stopped = true;
}

TaskHandle Tasks::Start(const Object* owner, Task task, const char* name) {
    runs.push_back({++lastId, std::move(task), owner, Reference(owner), name});
    // Taken before the step, because the task may start others and so raise lastId.
    const size_t id = lastId;
    ++depth;
    Step(runs.size() - 1);
    --depth;
    return {this, id};
}

void Tasks::StopAll(const Object* owner) {
    // Only marks the runs: a task may stop itself this way, and its frame must last until it has
    // suspended.
    for (Run& run : runs) run.stopped |= run.owner == owner;
}

void Tasks::StopAll(const Object* owner, std::string_view name) {
    for (Run& run : runs) run.stopped |= run.owner == owner && run.name == name;
}

void Tasks::StepFrame() { StepDue(false); }
void Tasks::StepEndOfFrame() { StepDue(true); }

bool Tasks::Due(const Run& run, bool endOfFrame) const {
    switch (run.kind) {
        case WaitFor::EndOfFrame:
            return endOfFrame;
        case WaitFor::Frames:
            return !endOfFrame && static_cast<double>(clock.FrameNumber()) >= run.due;
        case WaitFor::GameTime:
            return !endOfFrame && clock.GameTime() >= run.due;
        case WaitFor::RealTime:
            return !endOfFrame && clock.RealTime() >= run.due;
        case WaitFor::Condition:
            return !endOfFrame && Holds(*run.condition);
    }
    return false;
}

// The list may grow inside the step, so the run is looked at again afterwards.
void Tasks::Step(size_t index) {
    bool goesOn = false;
    // Copied before the step: a task started inside it may make the vector move its runs, while
    // the coroutine frame stays where it is.
    const Task::Handle handle = runs[index].task.handle;
    try {
        handle.promise().innermost.resume();
        goesOn = !handle.done();
        // The promise has caught the error and the coroutine is done by now; it is thrown again
        // only to be logged, and the run is stopped below.
        if (handle.promise().error) std::rethrow_exception(handle.promise().error);
    } catch (...) {
        LogException(runs[index].name[0] ? std::string("task ") + runs[index].name : "a task");
    }
    Run& run = runs[index];
    if (!goesOn) {
        run.stopped = true;
        return;
    }
    const Wait& wait = handle.promise().wait;
    run.kind = wait.kind;
    // Points into the awaiter inside the suspended frame, so it is valid until the task is resumed
    // or destroyed.
    run.condition = wait.condition;
    const double now = wait.kind == WaitFor::Frames     ? static_cast<double>(clock.FrameNumber())
                       : wait.kind == WaitFor::GameTime ? clock.GameTime()
                                                        : clock.RealTime();
    // One frame awaited in frame 10 is due at 11. Waits for a condition or the end of the frame
    // ignore this value.
    run.due = now + wait.amount;
}

void Tasks::StepDue(bool endOfFrame) {
    ++depth;
    const size_t count = runs.size();  // What starts during this pass has had its step.
    for (size_t index = 0; index < count; ++index) {
        const Run& run = runs[index];
        // A run without an owner doesn't depend on any object; only its own end or a stop takes it
        // out.
        if (run.stopped || (run.owner && !run.ownerAlive.Alive())) continue;
        if (Due(run, endOfFrame)) Step(index);
    }
    if (--depth == 0) Sweep();
}

void Tasks::Sweep() {
    std::vector<Task> ended;  // Their destructors may start or stop tasks: run them when the list is whole again.
    const auto isOver = [](const Run& run) { return run.stopped || (run.owner && !run.ownerAlive.Alive()); };
    const auto firstOver = std::ranges::find_if(runs, isOver);
    if (firstOver == runs.end()) return;
    // Closes the gaps without changing the order: ids 1, 2, 3, 4 with 2 over become 1, 3, 4. Find
    // relies on that order.
    auto keep = firstOver;
    for (auto run = firstOver; run != runs.end(); ++run) {
        if (isOver(*run)) {
            ended.push_back(std::move(run->task));
        } else {
            *keep++ = std::move(*run);
        }
    }
    runs.erase(keep, runs.end());
}

const Tasks::Run* Tasks::Find(size_t id) const {
    const auto found =
        std::lower_bound(runs.begin(), runs.end(), id, [](const Run& run, size_t wanted) { return run.id < wanted; });
    return found != runs.end() && found->id == id ? &*found : nullptr;
}

Task RunAfter(SimpleWait pause, std::function<void()> action) {
    co_await pause;
    action();
}

}  // namespace Engine
