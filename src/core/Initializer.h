#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/Listener.h"
#include "core/MessageBus.h"
#include "core/Namespace.h"
#include "core/Updater.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"

namespace Verantis::Core {

// The phases in which services start after the login, in their order.
enum class InitPriority { PreInit = 1, Init = 2, PostInit = 3, Done = 4 };

class IInitializable {
public:
    virtual ~IInitializable() = default;
    virtual InitPriority Priority() const = 0;
    virtual bool IsInitialized() const = 0;
    virtual void Initialize() = 0;
    virtual void DeInitialize() = 0;
    virtual void InitPhase(InitPriority phase) = 0;  // The initializer has entered a phase.
};

// A service has just finished its start.
struct InitializedMessage : MessageBase {
    IInitializable* InitializedObject;
};

// Every registered service has finished its start.
struct AllInitializedMessage : MessageBase {};

// The client restarts: every service resets itself.
struct DeInitializeApplicationMessage : MessageBase {};

// The base of every manager: it starts in its phase, once its dependencies have started, and is reset by a restart.
class InitializableService : public Object, public IInitializable, public Listener {
public:
    explicit InitializableService(IMessageBus* bus) : Listener(bus) {}

    InitPriority Priority() const override { return InitPriority::Init; }
    bool IsInitialized() const override { return IsInitializedSelf; }
    void Initialize() final;
    void DeInitialize() final;
    void InitPhase(InitPriority) override {}

    // The service whose InitializeSelf is running, or null.
    static InitializableService* Starting();
    // What it waits for will never come: the others go on without it.
    void GiveUpStart(const std::string& problem);

protected:
    virtual std::vector<IInitializable*> Dependencies() { return {}; }
    // The start. It is done when this returns, unless StartedWith names what it waits for.
    virtual void InitializeSelf() = 0;
    virtual void DeInitializeSelf() {}

    // The start lasts until the call is answered or fails, or until the event. To be named before the call is made: its
    // answer may be there at once.
    template <class Call>
    void StartedWith(Call& call) {
        StartedWith(call.OnComplete);
        Listen(call.OnError, [this, &call] { StopWaitingFor(&call.OnComplete); });
    }
    template <class... Sent>
    void StartedWith(Event<Sent...>& event) {
        awaited.push_back(&event);
        Listen(event, [this, &event] { StopWaitingFor(&event); });
    }

    // A task that ends with the service's reset, at the latest.
    TaskHandle Start(Task task);

    // An answer got lost, and only the back end knows what became of something: at the next tick the service asks for
    // it, once for all losses until then.
    void RefreshAtNextTick();
    virtual void RefreshAll() {}

    bool IsInitializedSelf = false;

private:
    friend class Later;
    void DependencyStarted(const InitializedMessage& message);
    void StartDependencies();
    void StartSelf();
    void TryToStart(const std::function<void()>& step);
    void StopWaitingFor(const void* event);
    void StopWaiting();

    bool initializing = false;
    std::vector<const void*> awaited;  // The dependencies, then the events that StartedWith names.
    MessageSubscriptionToken subscription;
    MessageSubscriptionToken nextTick;
    std::vector<TaskHandle> tasks;
};

class IInitializer {
public:
    virtual ~IInitializer() = default;
    virtual bool AllInitialized() const = 0;
    virtual void InitializeAll() = 0;
    virtual void RegisterInitializable(IInitializable* item) = 0;
};

// Walks the registered services through the phases, one phase per frame at the most. A phase begins in the frame after
// the last service of the one before has reported, or after a long time without it. A service registered later starts a
// new walk.
class ApplicationInitializer : public Object, public IInitializer, public IUpdatable {
public:
    explicit ApplicationInitializer(IMessageBus* bus);

    bool AllInitialized() const override;
    void InitializeAll() override;
    void RegisterInitializable(IInitializable* item) override;
    void SetUpdater(IUpdater* value) override { updater = value; }
    bool TimedUpdate(float seconds) override;

private:
    void StartWalk();
    void StartServicesOfPhase();
    void GiveUpSlowServices(float seconds);
    void ReportFinishedServices();
    void EnterNextPhase();
    void Reset();

    IMessageBus* bus;
    IUpdater* updater = nullptr;
    std::vector<IInitializable*> toInitialize;  // Services live as long as the container, and so do these entries.
    std::vector<IInitializable*> initializing;
    bool ready = false;
    bool isInitializing = false;
    InitPriority currentPriority = InitPriority::PreInit;
    float phaseTime = 0;  // Seconds.
};

}  // namespace Verantis::Core
