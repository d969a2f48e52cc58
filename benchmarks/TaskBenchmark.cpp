/*
 * Compares coroutine tasks with plain virtual calls, each doing no more than raise a counter. Two
 * benchmarks only step what exists already, CallVirtually and StepTasks; the other two also create
 * and destroy everything within each iteration. Each iteration handles Count items, so 500
 * microseconds mean 50 nanoseconds for one.
 */
#include <benchmark/benchmark.h>

#include <memory>

#include "engine/base/Clock.h"
#include "engine/base/Task.h"

// Starting 10,000 tasks and stepping them for one frame, beside a loop over 10,000 virtual calls on objects that exist
// already, and beside one that makes its objects first, as a start must.
namespace Engine {
namespace {

constexpr int Count = 10'000;

struct Step {
    virtual ~Step() = default;
    virtual void Run() = 0;
};
struct CountingStep : Step {
    // A reference to the benchmark's own counter, which has to outlive the steps.
    int& count;
    explicit CountingStep(int& count) : count(count) {}
    void Run() override { ++count; }
};

void CallVirtually(benchmark::State& state) {
    int count = 0;
    std::vector<std::unique_ptr<Step>> steps;
    for (int i = 0; i < Count; ++i) steps.push_back(std::make_unique<CountingStep>(count));
    for (auto _ : state) {
        for (const auto& step : steps) step->Run();
        // Keeps the compiler from dropping a count that nobody reads.
        benchmark::DoNotOptimize(count);
    }
}
BENCHMARK(CallVirtually)->Unit(benchmark::kMicrosecond);

void CreateAndCallVirtually(benchmark::State& state) {
    int count = 0;
    for (auto _ : state) {
        // Declared inside the loop, so that allocating and freeing the 10,000 objects is timed as
        // well.
        std::vector<std::unique_ptr<Step>> steps;
        for (int i = 0; i < Count; ++i) steps.push_back(std::make_unique<CountingStep>(count));
        for (const auto& step : steps) step->Run();
        benchmark::DoNotOptimize(count);
    }
}
BENCHMARK(CreateAndCallVirtually)->Unit(benchmark::kMicrosecond);

// Never ends by itself: it counts once each time it is resumed, then waits for the next frame. The
// coroutine keeps only the reference, so the counter must live longer than the tasks.
Task CountFrames(int& count) {
    for (;;) {
        ++count;
        co_await NextFrame();
    }
}

void StartAndStepTasks(benchmark::State& state) {
    int count = 0;
    const Object owner;
    Clock clock;
    for (auto _ : state) {
        // New in each iteration, so that ending 10,000 unfinished tasks is part of the time, as
        // freeing the objects is above.
        Tasks tasks(clock);
        for (int i = 0; i < Count; ++i) tasks.Start(&owner, CountFrames(count));
        clock.BeginFrame(1 / 30.0);
        tasks.StepFrame();
        benchmark::DoNotOptimize(count);
    }
}
BENCHMARK(StartAndStepTasks)->Unit(benchmark::kMicrosecond);

void StepTasks(benchmark::State& state) {
    int count = 0;
    const Object owner;
    Clock clock;
    Tasks tasks(clock);
    // Started before the timed loop, which leaves only the stepping to be measured.
    for (int i = 0; i < Count; ++i) tasks.Start(&owner, CountFrames(count));
    for (auto _ : state) {
        clock.BeginFrame(1 / 30.0);
        tasks.StepFrame();
        benchmark::DoNotOptimize(count);
    }
}
BENCHMARK(StepTasks)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
