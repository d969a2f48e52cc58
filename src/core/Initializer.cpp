/*
 * Starts services phase by phase and resets them for a restart. Registered services are collected
 * until InitializeAll; then TimedUpdate starts those of the current phase, waits for them and
 * moves on. An InitializableService starts its dependencies first, waits for the
 * InitializedMessage of those not ready, then runs InitializeSelf, which may name events to wait
 * for. Both kinds of waiting use the list awaited, one after the other. If its start throws or
 * takes too long, it counts as finished, so that the walk goes on.
 */
#include "core/Initializer.h"

#include <algorithm>
#include <array>

#include "core/ICoroutineStarter.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Verantis::Core {

static const Offer<IInitializer, ApplicationInitializer> offerApplicationInitializer;

namespace {

constexpr float LongestPhase = 180;  // Seconds. A call may take a minute before it fails, and another may follow.

InitializableService* starting = nullptr;

const char* NameOf(InitPriority phase) {
    static constexpr std::array Names{"", "PreInit", "Init", "PostInit", "Done"};
    return Names.at(static_cast<size_t>(phase));
}

}  // namespace

// --- One service

InitializableService* InitializableService::Starting() { return starting; }

// The flag stays up until DeInitialize, so a further call does nothing, and two services that
// depend on each other don't call Initialize in an endless circle.
void InitializableService::Initialize() {
    if (initializing || IsInitializedSelf) return;
    initializing = true;
    TryToStart([this] {
        StartDependencies();
        if (awaited.empty()) return StartSelf();
        subscription = bus->Subscribe<InitializedMessage>(this, &InitializableService::DependencyStarted);
    });
}

void InitializableService::StartDependencies() {
    const std::vector<IInitializable*> dependencies = Dependencies();
    for (IInitializable* dependency : dependencies) {
        if (!dependency->IsInitialized()) dependency->Initialize();
    }
    // Asked only after all of them were told to start: those that finished at once need no
    // waiting.
    std::ranges::copy_if(dependencies, std::back_inserter(awaited),
                         [](const IInitializable* dependency) { return !dependency->IsInitialized(); });
}

// Messages about other services erase nothing and are ignored. The last awaited dependency ends
// the subscription before StartSelf runs, which needs the list empty for its events.
void InitializableService::DependencyStarted(const InitializedMessage& message) {
    if (std::erase(awaited, message.InitializedObject) == 0 || !awaited.empty()) return;
    StopWaiting();
    TryToStart([this] { StartSelf(); });
}

// InitializeSelf may have put events into the list through StartedWith. Then StopWaitingFor sets
// the flag, once the last of them has come or its call has failed.
void InitializableService::StartSelf() {
    InitializeSelf();
    if (awaited.empty()) IsInitializedSelf = true;
}

void InitializableService::StopWaitingFor(const void* event) {
    std::erase(awaited, event);
    if (awaited.empty()) IsInitializedSelf = true;
}

// One service that can't start must not keep the player out of the game.
void InitializableService::TryToStart(const std::function<void()>& step) {
    // Starting a dependency nests this call, so the outer service is kept and put back afterwards,
    // also when the step has thrown.
    InitializableService* outer = std::exchange(starting, this);
    try {
        step();
    } catch (...) {
        LogException(TypeNameOf(*this) + ".Initialize");
        // Without the flag the phase would wait for this service until the time limit.
        IsInitializedSelf = true;
    }
    starting = outer;
}

void InitializableService::GiveUpStart(const std::string& problem) {
    if (!initializing || IsInitializedSelf) return;
    Logger::Log("[Init] The game goes on without " + TypeNameOf(*this) + ": " + problem, LogLevel::Warning);
    IsInitializedSelf = true;
}

void InitializableService::StopWaiting() {
    subscription.Dispose();
    awaited.clear();
}

// DeInitializeSelf runs while the service's subscriptions and tasks still exist; they end after
// it. Lowering both flags at the end lets Initialize run again after the restart.
void InitializableService::DeInitialize() {
    StopWaiting();
    Guard(TypeNameOf(*this) + ".DeInitialize", [this] { DeInitializeSelf(); });
    StopListening();
    nextTick.Dispose();
    for (TaskHandle& task : std::exchange(tasks, {})) task.Stop();
    initializing = false;
    IsInitializedSelf = false;
}

TaskHandle InitializableService::Start(Task task) {
    // Handles of ended tasks are dropped at each start, or the list would grow until the reset.
    std::erase_if(tasks, [](const TaskHandle& started) { return !started.Running(); });
    return tasks.emplace_back(Service<ICoroutineStarter>()->StartCoroutine(std::move(task)));
}

void InitializableService::RefreshAtNextTick() {
    if (nextTick.Subscribed()) return;
    nextTick = bus->Subscribe<SimTickMessage>(this, [this](const auto&) {
        // Disposed first, so that RefreshAll may ask for another refresh: while this subscription
        // stands, RefreshAtNextTick returns at once.
        nextTick.Dispose();
        RefreshAll();
    });
}

// --- All of them

ApplicationInitializer::ApplicationInitializer(IMessageBus* bus) : bus(bus) {
    bus->Subscribe<DeInitializeApplicationMessage>(this, &ApplicationInitializer::Reset);
}

bool ApplicationInitializer::AllInitialized() const {
    return std::ranges::all_of(toInitialize, [](const auto* item) { return item->IsInitialized(); });
}

void ApplicationInitializer::InitializeAll() {
    if (std::exchange(ready, true)) return;
    StartWalk();
}

// Before InitializeAll a service is only noted. During a walk in PostInit (3), a service for Init
// (2) sends the walk back to PreInit, while one for PostInit is picked up without that.
void ApplicationInitializer::RegisterInitializable(IInitializable* item) {
    toInitialize.push_back(item);
    if (!ready) return;
    // A walk that has passed the phase of the new service begins again; services that have started are skipped.
    if (isInitializing && item->Priority() < currentPriority) currentPriority = InitPriority::PreInit;
    StartWalk();
}

void ApplicationInitializer::StartWalk() {
    if (std::exchange(isInitializing, true)) return;
    Logger::Log("[Init]StartInitialize");
    currentPriority = InitPriority::PreInit;
    phaseTime = 0;
    // SetUpdater must have been called by now; Reset is the one place that copes with a null
    // updater.
    updater->AddUpdatable(this);
}

// Returns true while a service is unfinished. Giving up comes before reporting, so an overdue
// service can leave the list in the same update and the next phase can begin.
bool ApplicationInitializer::TimedUpdate(float seconds) {
    StartServicesOfPhase();
    GiveUpSlowServices(seconds);
    ReportFinishedServices();
    if (initializing.empty()) EnterNextPhase();
    while (AllInitialized() && currentPriority != InitPriority::Done)
        EnterNextPhase();  // Everybody hears of each phase.
    if (!AllInitialized()) return true;
    // The flag is down before the handlers run, so a service that they register gets past the
    // check in StartWalk.
    if (std::exchange(isInitializing, false)) bus->PublishToAll(AllInitializedMessage(this));
    return false;
}

// The lists grow while they are walked: starting a service may create others.
void ApplicationInitializer::StartServicesOfPhase() {
    for (size_t index = 0; index < toInitialize.size(); ++index) {
        IInitializable* item = toInitialize[index];
        const bool started = Contains(initializing, item);
        if (item->IsInitialized() || item->Priority() != currentPriority || started) continue;
        Logger::Log("[Init] " + TypeNameOf(*item));
        Guard(TypeNameOf(*item) + ".Initialize", [item] { item->Initialize(); });
        // Added even if it finished during Initialize, because ReportFinishedServices looks only
        // at this list.
        initializing.push_back(item);
    }
}

// Calls that fail are noticed at once: whoever still waits does so for something that never comes. Players hardly
// notice; tests fail.
void ApplicationInitializer::GiveUpSlowServices(float seconds) {
    phaseTime += seconds;
    if (phaseTime < LongestPhase) return;
    phaseTime = 0;
    // Only an InitializableService can be given up; for another kind of IInitializable the phase
    // keeps waiting.
    for (IInitializable* item : initializing) {
        if (auto* service = dynamic_cast<InitializableService*>(item)) service->GiveUpStart("it takes too long");
    }
}

void ApplicationInitializer::ReportFinishedServices() {
    for (size_t index = 0; index < initializing.size(); ++index) {
        IInitializable* item = initializing[index];
        if (!item->IsInitialized()) continue;
        Logger::Log("[Init] " + TypeNameOf(*item) + " initialized");
        bus->PublishToAll(InitializedMessage(this, item));
    }
    std::erase_if(initializing, [](const IInitializable* item) { return item->IsInitialized(); });
}

// A walk begins in PreInit without announcing it, so the first phase that services hear of is Init
// (1 + 1 = 2). At Done nothing is announced: the walk stays there or goes back to PreInit.
void ApplicationInitializer::EnterNextPhase() {
    if (currentPriority == InitPriority::Done) {
        if (!AllInitialized()) currentPriority = InitPriority::PreInit;  // Somebody came late.
        return;
    }
    currentPriority = static_cast<InitPriority>(static_cast<int>(currentPriority) + 1);
    phaseTime = 0;
    Logger::Log(std::string("[Init] phase: ") + NameOf(currentPriority));
    for (size_t index = 0; index < toInitialize.size(); ++index) {
        IInitializable* item = toInitialize[index];
        Guard(TypeNameOf(*item) + ".InitPhase", [=, this] { item->InitPhase(currentPriority); });
    }
}

// The registered services are kept, so the next InitializeAll starts them again. Since ready falls
// first, a service registered during the reset doesn't start a walk.
void ApplicationInitializer::Reset() {
    if (updater) updater->RemoveUpdatable(this);
    ready = false;
    isInitializing = false;
    for (size_t index = 0; index < toInitialize.size(); ++index) {
        IInitializable* item = toInitialize[index];
        Guard(TypeNameOf(*item) + ".DeInitialize", [item] { item->DeInitialize(); });
    }
    initializing.clear();
}

}  // namespace Verantis::Core
