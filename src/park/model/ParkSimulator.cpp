#include "park/model/ParkSimulator.h"

#include <algorithm>

#include "core/GamePausedMessage.h"
#include "core/ICoroutineStarter.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Random.h"
#include "park/life/JobProviderRegistry.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkService.h"

namespace Verantis::Pavilo {

static const Offer<ParkSimulator> offerParkSimulator;

ParkSimulator::ParkSimulator(IMessageBus* bus, ParkService* parkService, IInstanceManager* instanceManager,
                             ExecutionBatchManager* batches)
    : InitializableService(bus), parkService(parkService), instanceManager(instanceManager), batches(batches) {
    instanceManager->Own().Park->Answered.Connect(this, [this] {
        simulatedUntil = RealTime();
        backEndSimulatedUntil = this->instanceManager->Own().Park->ParkData().SimulatedUntil;
    });
}

// --- Life

void ParkSimulator::InitializeSelf() {
    answers = parkService->getParkSimulation.OnComplete.Connect(this, &ParkSimulator::ReceiveSimulation);
    Listen<EntitiesAddedMessage>([this](const auto& message) {
        for (const GameEntityPointer& entity : message.Entities) {
            for (auto* listener : entity->template GetModules<ISimulationListener>())
                RegisterSimulationListener(listener);
        }
    });
    Listen<EntitiesRemovedMessage>([this](const auto& message) {
        for (const GameEntityPointer& entity : message.Entities) {
            for (auto* listener : entity->template GetModules<ISimulationListener>())
                DeregisterSimulationListener(listener);
        }
    });
    for (ExecutionBatch* batch : {&batches->ImmediateBatch, &batches->LazyBatch}) {
        Listen(batch->Added, [this](IExecutionBatchTarget* target) { handled.insert(target->GetEntity().get()); });
    }
    Listen<GameResumedMessage>([this] {
        Logger::Log("[Game:b]Park Simulator resuming - Getting state from server");
        simTickDelta = SimTickTime;
    });
}

void ParkSimulator::DeInitializeSelf() {
    answers.Disconnect();
    mainParkState.SetData({});
    starting.Stop();
    timerStarted = false;
    gameTickDelta = 0;
    simTickDelta = 0;
}

void ParkSimulator::InitPhase(InitPriority phase) {
    if (phase != InitPriority::Done || timerStarted || starting.Running()) return;
    starting = Service<ICoroutineStarter>()->StartCoroutine(StartTimer());
}

Task ParkSimulator::StartTimer() {
    co_await Seconds(StartDelay);
    timerStarted = true;
    gameTickDelta = GameTickTime;  // Who has grown up meanwhile is told with the other news.
    SimTick();
}

// --- Ticks

// One game tick in a frame at the most, however long the frame was.
bool ParkSimulator::TimedUpdate(float seconds) {
    if (!IsInitialized() || !timerStarted) return true;
    gameTickDelta += seconds;
    simTickDelta += seconds;
    if (gameTickDelta >= GameTickTime) {
        GameTick();
        gameTickDelta -= GameTickTime;
    }
    if (simTickDelta >= SimTickTime) SimTick();
    return true;
}

void ParkSimulator::GameTick() {
    ForEachListener([](ISimulationListener& listener) { listener.UpdateSimulation(); });
    bus->Publish(GameTickMessage(this));
}

void ParkSimulator::SimTick() {
    RefreshMainParkSimulation();
    bus->Publish(SimTickMessage(this));
}

void ParkSimulator::RefreshMainParkSimulation() {
    simTickDelta = 0;
    if (!asking.Running()) asking = Start(AskForSimulation());
}

// Everybody hears of one answer before the next. Time passes for what the player has done, too: the back end must know
// of it before it simulates the park.
Task ParkSimulator::AskForSimulation() {
    co_await Until([this] { return !parkService->getParkSimulation.IsUnderWay() && !advancing.Running(); });
    batches->SendLazyBatch();
    co_await Until([this] { return !batches->ImmediateBatch.IsUnderWay() && !batches->LazyBatch.IsUnderWay(); });
    handled.clear();
    parkService->getParkSimulation();
}

// An answer tells what a minute brings and takes. The next one may come sooner, when the player returns to the game.
static GetParkSimulationResponse For(float minutes, GetParkSimulationResponse answer) {
    using Answer = GetParkSimulationResponse;
    for (float Answer::*amount :
         {&Answer::AnimalNeedModifier, &Answer::PlantDecay, &Answer::TrashInPark, &Answer::TrashFillModifier}) {
        answer.*amount *= minutes;
    }
    return answer;
}

// It may have been on its way while the player was away for hours, of which it doesn't know.
double ParkSimulator::SecondsToldBy(const GetParkSimulationResponse& answer) {
    const double sinceLast = RealTime() - std::exchange(simulatedUntil, RealTime());
    const int64_t before = std::exchange(backEndSimulatedUntil, answer.SimulatedUntil);
    if (before == 0 || answer.SimulatedUntil == 0) return sinceLast;
    return static_cast<double>(std::max<int64_t>(0, answer.SimulatedUntil - before));
}

void ParkSimulator::ReceiveSimulation(const GetParkSimulationResponse& answer) {
    mainParkState.Minutes = static_cast<float>(SecondsToldBy(answer) / SimTickTime);
    mainParkState.SetData(For(mainParkState.Minutes, answer));
    instanceManager->Own().Park->UpdateParkState(mainParkState);
    advancing = Start(Advance(answer.EmployeeData));
}

// All of a large park at once would hold up what the player does.
Task ParkSimulator::Advance(OrderedMap<std::string, int> jobs) {
    constexpr size_t ListenersOfAFrame = 1000;
    constexpr size_t PlacesOfAFrame = 500;
    const auto listeners = simulationListeners;
    for (size_t told = 0; told < listeners.size(); ++told) {
        if (told > 0 && told % ListenersOfAFrame == 0) co_await NextFrame();
        if (listeners[told] && !WasHandled(*listeners[told])) listeners[told]->AdvanceSimulation(mainParkState);
    }
    // The staff has worked while the player was away, wherever there was something to do.
    const auto isLeft = [&] { return std::ranges::any_of(jobs, [](const auto& job) { return job.second > 0; }); };
    StaffWorkedMessage report(this);
    std::vector<Ref<GameEntity>> places;
    if (isLeft()) {
        const auto entities = instanceManager->Own().EntityManager->GetEntities();
        for (const GameEntityPointer& entity : entities) places.emplace_back(entity.get());
    }
    for (size_t visited = 1; isLeft() && !places.empty(); ++visited) {
        if (visited % PlacesOfAFrame == 0) co_await NextFrame();
        std::swap(GameRandom().Pick(places), places.back());
        if (places.back()) CatchUpOnWork(*places.back(), jobs, report);
        places.pop_back();
    }
    if (!report.Jobs.empty()) bus->Publish(report);
    parkService->getDynamicPins(true);
}

// Then the back end has simulated it as it was before, and tells with its answer to the player's action how it is now.
bool ParkSimulator::WasHandled(const ISimulationListener& listener) const {
    const auto* module = handled.empty() ? nullptr : dynamic_cast<const IGameEntityModule*>(&listener);
    return module && handled.contains(module->Owner);
}

void ParkSimulator::CatchUpOnWork(GameEntity& place, OrderedMap<std::string, int>& jobs, StaffWorkedMessage& report) {
    if (!place.HasModule<JobProviderModule>()) return;
    const Object listener;  // As long as they work here.
    bus->Subscribe<ShowEffectMessage>(&listener, [&report](const ShowEffectMessage& gain) {
        using enum EffectType;
        if (gain.Effect == XpGainEffect || gain.Effect == XpGainVivariumEffect) report.Experience += gain.Amount;
        if (gain.Effect == MoneyGainEffect) report.Coins += gain.Amount;
    });
    for (IJobProvider* provider : place.GetModules<IJobProvider>()) {
        for (auto& [name, count] : jobs) {
            const JobType job = ParseEnum<JobType>(name).value_or(JobType::None);
            for (; count > 0 && provider->HasJob(job); --count) {
                provider->DoJob(job);
                ++report.Jobs[job];
            }
        }
    }
}

// --- Listeners

void ParkSimulator::RegisterSimulationListener(ISimulationListener* listener) {
    if (!Contains(simulationListeners, listener)) simulationListeners.emplace_back(listener);
}

void ParkSimulator::DeregisterSimulationListener(ISimulationListener* listener) {
    std::erase_if(simulationListeners, [listener](const auto& known) { return !known || known == listener; });
}

// They may come and go while they are told.
template <class Call>
void ParkSimulator::ForEachListener(Call call) {
    const auto listeners = simulationListeners;
    for (const auto& listener : listeners) {
        if (listener) call(*listener);
    }
}

}  // namespace Verantis::Pavilo
