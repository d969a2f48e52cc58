/*
 * Sets the message bus and the service container against the plainest means of doing the same.
 * CallFunctions is the yardstick for Publish, and LookUpKey the one for LookUpService. Both halves
 * of a pair do the same amount of work in a round, so their times can be divided directly.
 */
#include <benchmark/benchmark.h>

#include <array>

#include "core/MessageBus.h"
#include "core/ServiceManager.h"

// Publishing to ten subscribers costs at most twice as much as calling ten functions, and looking up a service at most
// three times as much as looking up a key in a hash map.
namespace Verantis::Core {
namespace {

constexpr int Subscribers = 10;

struct CountMessage : MessageBase {
    using MessageBase::MessageBase;
};

// Calls through std::function, as a plain call could be inlined and would leave nothing to compare
// with.
void CallFunctions(benchmark::State& state) {
    const MessageBus sender;
    const CountMessage message(const_cast<MessageBus*>(&sender));
    int count = 0;
    std::vector<std::function<void(const CountMessage&)>> functions;
    for (int i = 0; i < Subscribers; ++i) functions.emplace_back([&count](const CountMessage&) { ++count; });
    for (auto _ : state) {
        for (const auto& function : functions) function(message);
        benchmark::DoNotOptimize(count);
    }
}
BENCHMARK(CallFunctions);

void Publish(benchmark::State& state) {
    MessageBus bus;
    const CountMessage message(&bus);
    int count = 0;
    // The bus is also the sender of the message. All ten handlers raise one counter, so a round
    // adds 10 to it.
    for (int i = 0; i < Subscribers; ++i) bus.Subscribe<CountMessage>(&bus, [&count](const auto&) { ++count; });
    for (auto _ : state) {
        bus.Publish(message);
        benchmark::DoNotOptimize(count);
    }
}
BENCHMARK(Publish);

// As many services as the game has.
constexpr size_t ServiceCount = 126;
// Each number makes a type of its own, and so a key of its own in the container and in the map.
template <size_t>
struct Service : Engine::Object {};

// Registers all services before it asks for the first, then asks for each once, so that no first
// request falls into a timed loop. The ids come back in the order of the numbers.
template <size_t... Number>
std::vector<Engine::TypeId> Register(ServiceManager& container, std::index_sequence<Number...>) {
    (container.RegisterSingleton<Service<Number>>(), ...);
    (container.GetService<Service<Number>>(), ...);
    return {Engine::TypeId::Of<Service<Number>>()...};
}

void LookUpKey(benchmark::State& state) {
    ServiceManager container;
    std::unordered_map<Engine::TypeId, int> map;
    for (const auto type : Register(container, std::make_index_sequence<ServiceCount>())) map[type] = 1;
    for (auto _ : state) {
        // The id is worked out inside the loop, because GetService also starts from the type
        // alone.
        benchmark::DoNotOptimize(map.find(Engine::TypeId::Of<Service<7>>()));
        benchmark::DoNotOptimize(map.find(Engine::TypeId::Of<Service<100>>()));
    }
}
BENCHMARK(LookUpKey);

void LookUpService(benchmark::State& state) {
    ServiceManager container;
    Register(container, std::make_index_sequence<ServiceCount>());
    for (auto _ : state) {
        benchmark::DoNotOptimize(container.GetService<Service<7>>());
        benchmark::DoNotOptimize(container.GetService<Service<100>>());
    }
}
BENCHMARK(LookUpService);

}  // namespace
}  // namespace Verantis::Core
