/*
 * Declares the service that owns the player's own park and, during a visit, a friend's, and that
 * tells which one is shown. Loading the own park is part of initialization, while visits are
 * driven by messages on the bus.
 */
#pragma once

#include <functional>
#include <memory>

#include "core/Initializer.h"
#include "park/model/IInstanceManager.h"

namespace Verantis::Pavilo {

class ExecutionBatchManager;
struct SwitchToFriendParkMessage;

class InstanceManager : public InitializableService, public IInstanceManager {
public:
    InstanceManager(IMessageBus* bus, IGameEntityFactory* factory, ExecutionBatchManager* batches,
                    ParkService* parkService, IUserManager* userManager);
    ~InstanceManager() override;

    Instance& Own() override { return *own; }
    Instance* Friend() override { return visited.get(); }
    Instance& Current() override { return *current; }
    bool Switching() const override { return switching; }

    InitPriority Priority() const override { return InitPriority::PreInit; }

protected:
    std::vector<IInitializable*> Dependencies() override;  // Objects look up constants while they are made.
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    std::unique_ptr<Instance> CreateInstance(std::optional<int> friendId);
    void SwitchToFriend(const SwitchToFriendParkMessage& message);
    void EnterFriend(const std::function<void()>& callback);
    void SwitchToOwn(const std::function<void()>& callback);
    void AbortVisit();
    void Refuse(const std::function<void()>& failed);
    void ForgetFriend();
    void Show(Instance& instance);

    IGameEntityFactory* factory;
    ExecutionBatchManager* batches;
    ParkService* parkService;
    IUserManager* userManager;
    // Both parks get its address. It must stay declared before own, whose initializer already
    // builds a park with it; the service pointers above are needed there too.
    RecordList<VOAttachmentTemplate> pathTemplates;
    std::unique_ptr<Instance> own;
    // Set from the start of a load, thus also while the own park is still shown.
    std::unique_ptr<Instance> visited;
    // Points to own or visited and owns neither.
    Instance* current = nullptr;
    bool switching = false;
    std::function<void()> visitFailed;
    TaskHandle waitingForFriend;
};

}  // namespace Verantis::Pavilo
