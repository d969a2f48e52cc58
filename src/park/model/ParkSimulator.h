#pragma once

#include <set>
#include <vector>

#include "core/Initializer.h"
#include "engine/base/Task.h"
#include "park/model/GameEntity.h"
#include "park/model/ParkState.h"

namespace Verantis::Pavilo {

class ExecutionBatchManager;
class IInstanceManager;
class ParkService;
struct StaffWorkedMessage;

// Implemented by modules of the own park that live by its clock.
class ISimulationListener {
public:
    virtual ~ISimulationListener() = default;
    virtual void AdvanceSimulation(const ParkState& state) = 0;  // The back end has simulated the park.
    virtual void UpdateSimulation() = 0;                         // Every three seconds.
};

// Lets time pass for a single entity.
class ModuleUpdater {
public:
    explicit ModuleUpdater(const GameEntity& entity) : entity(entity) {}
    void UpdateSimulation() const {
        entity.ForEachModule<ISimulationListener>([](auto& module) { module.UpdateSimulation(); });
    }
    void AdvanceSimulation(const ParkState& state) const {
        entity.ForEachModule<ISimulationListener>([&](auto& module) { module.AdvanceSimulation(state); });
    }

private:
    const GameEntity& entity;
};

// The clock of the own park. The back end simulates visitors, income and decay; between its answers a tick drives what
// the client counts down by itself.
class ParkSimulator : public InitializableService, public IUpdatable {
public:
    static constexpr float GameTickTime = 3;
    static constexpr float SimTickTime = 60;
    static constexpr double StartDelay = 5;  // Seconds after the last service has started.

    ParkSimulator(IMessageBus* bus, ParkService* parkService, IInstanceManager* instanceManager,
                  ExecutionBatchManager* batches);

    ParkState& GetCurrentParkState() { return mainParkState; }
    void RefreshMainParkSimulation();
    void RegisterSimulationListener(ISimulationListener* listener);
    void DeregisterSimulationListener(ISimulationListener* listener);

    InitPriority Priority() const override { return InitPriority::PreInit; }
    void InitPhase(InitPriority phase) override;
    void SetUpdater(IUpdater* updater) override { updater->AddUpdatable(this); }
    bool TimedUpdate(float seconds) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    Task StartTimer();
    void GameTick();
    void SimTick();
    Task AskForSimulation();
    void ReceiveSimulation(const GetParkSimulationResponse& answer);
    double SecondsToldBy(const GetParkSimulationResponse& answer);
    Task Advance(OrderedMap<std::string, int> jobs);
    bool WasHandled(const ISimulationListener& listener) const;
    void CatchUpOnWork(GameEntity& place, OrderedMap<std::string, int>& jobs, StaffWorkedMessage& report);
    template <class Call>
    void ForEachListener(Call call);

    ParkService* parkService;
    IInstanceManager* instanceManager;
    ExecutionBatchManager* batches;
    ParkState mainParkState;
    float gameTickDelta = 0;
    float simTickDelta = 0;
    double simulatedUntil = 0;          // In real time.
    int64_t backEndSimulatedUntil = 0;  // By its own clock; 0: it hasn't said.
    bool timerStarted = false;
    TaskHandle starting;
    TaskHandle asking;
    TaskHandle advancing;
    std::set<const GameEntity*> handled;  // By the player, since the back end was asked.
    Connection answers;
    std::vector<Ref<ISimulationListener>> simulationListeners;
};

}  // namespace Verantis::Pavilo
