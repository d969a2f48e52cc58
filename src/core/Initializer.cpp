#include "core/Initializer.h"

#include <algorithm>
#include <array>

#include "core/ICoroutineStarter.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Verantis::Core {

static const Offer<IInitializer, ApplicationInitializer> offer;

namespace {

// A service that fails must not keep the others from their turn.
template <class Step>
void Guard(const IInitializable& item, const char* step, Step&& run) {
    try {
        run();
    } catch (...) {
        LogException(TypeNameOf(item) + "." + step);
    }
}

const char* NameOf(InitPriority phase) {
    static constexpr std::array Names{"", "PreInit", "Init", "PostInit", "Done"};
    return Names.at(static_cast<size_t>(phase));
}

}  // namespace

// --- One service

void InitializableService::Initialize() {
    if (initializing || IsInitializedSelf) return;
    initializing = true;
    const std::vector<IInitializable*> dependencies = Dependencies();
    for (IInitializable* dependency : dependencies) {
        if (!dependency->IsInitialized()) dependency->Initialize();
    }
    std::copy_if(dependencies.begin(), dependencies.end(), std::back_inserter(waitingForDependencies),
                 [](const IInitializable* dependency) { return !dependency->IsInitialized(); });
    if (waitingForDependencies.empty()) return InitializeSelf();
    subscription = bus->Subscribe<InitializedMessage>(
        this, [this](const InitializedMessage& message) { DependencyStarted(message); });
}

void InitializableService::DependencyStarted(const InitializedMessage& message) {
    if (std::erase(waitingForDependencies, message.InitializedObject) == 0 || !waitingForDependencies.empty()) return;
    StopWaiting();
    InitializeSelf();
}

void InitializableService::StopWaiting() {
    subscription.Dispose();
    waitingForDependencies.clear();
}

void InitializableService::DeInitialize() {
    StopWaiting();
    DeInitializeSelf();
    StopListening();
    for (TaskHandle& task : std::exchange(tasks, {})) task.Stop();
    initializing = false;
    IsInitializedSelf = false;
}

TaskHandle InitializableService::Start(Task task) {
    std::erase_if(tasks, [](const TaskHandle& started) { return !started.Running(); });
    return tasks.emplace_back(Need(ServiceLocator::Get<ICoroutineStarter>()).StartCoroutine(std::move(task)));
}

// --- All of them

ApplicationInitializer::ApplicationInitializer(IMessageBus* bus) : bus(bus) {
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) { Reset(); });
}

bool ApplicationInitializer::AllInitialized() const {
    return std::all_of(toInitialize.begin(), toInitialize.end(),
                       [](const auto* item) { return item->IsInitialized(); });
}

void ApplicationInitializer::InitializeAll() {
    if (std::exchange(ready, true)) return;
    StartWalk();
}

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
    updater->AddUpdatable(this);
}

bool ApplicationInitializer::TimedUpdate(float) {
    StartServicesOfPhase();
    ReportFinishedServices();
    if (initializing.empty()) EnterNextPhase();
    while (AllInitialized() && currentPriority != InitPriority::Done)
        EnterNextPhase();  // Everybody hears of each phase.
    if (!AllInitialized()) return true;
    if (std::exchange(isInitializing, false)) bus->Publish(AllInitializedMessage(this));
    return isInitializing;  // A subscriber may have brought a new service to life.
}

// The lists grow while they are walked: starting a service may create others.
void ApplicationInitializer::StartServicesOfPhase() {
    for (size_t index = 0; index < toInitialize.size(); ++index) {
        IInitializable* item = toInitialize[index];
        const bool started = std::find(initializing.begin(), initializing.end(), item) != initializing.end();
        if (item->IsInitialized() || item->Priority() != currentPriority || started) continue;
        Logger::Log("[Init] " + TypeNameOf(*item));
        Guard(*item, "Initialize", [item] { item->Initialize(); });
        initializing.push_back(item);
    }
}

void ApplicationInitializer::ReportFinishedServices() {
    for (size_t index = 0; index < initializing.size(); ++index) {
        IInitializable* item = initializing[index];
        if (!item->IsInitialized()) continue;
        Logger::Log("[Init] " + TypeNameOf(*item) + " initialized");
        bus->Publish(InitializedMessage(this, item));
    }
    std::erase_if(initializing, [](const IInitializable* item) { return item->IsInitialized(); });
}

void ApplicationInitializer::EnterNextPhase() {
    if (currentPriority == InitPriority::Done) {
        if (!AllInitialized()) currentPriority = InitPriority::PreInit;  // Somebody came late.
        return;
    }
    currentPriority = static_cast<InitPriority>(static_cast<int>(currentPriority) + 1);
    Logger::Log(std::string("[Init] phase: ") + NameOf(currentPriority));
    for (size_t index = 0; index < toInitialize.size(); ++index) {
        IInitializable* item = toInitialize[index];
        Guard(*item, "InitPhase", [=, this] { item->InitPhase(currentPriority); });
    }
}

void ApplicationInitializer::Reset() {
    if (updater) updater->RemoveUpdatable(this);
    ready = false;
    isInitializing = false;
    for (size_t index = 0; index < toInitialize.size(); ++index) {
        IInitializable* item = toInitialize[index];
        Guard(*item, "DeInitialize", [item] { item->DeInitialize(); });
    }
    initializing.clear();
}

}  // namespace Verantis::Core
