#include "park/model/InstanceManager.h"

#include "backend/ILocalization.h"
#include "core/ParkSwitchedMessage.h"
#include "core/TerminateGameMessage.h"
#include "park/model/EntityManager.h"
#include "park/model/ParkMessages.h"
#include "ui/LoadingScreenMessages.h"
#include "ui/Popups.h"

namespace Verantis::Pavilo {

InstanceManager::InstanceManager(Core::IMessageBus* bus, IGameEntityFactory* factory, ExecutionBatchManager* batches,
                                 ParkService* parkService, Core::IUserManager* userManager)
    : InitializableService(bus),
      factory(factory),
      batches(batches),
      parkService(parkService),
      userManager(userManager),
      own(CreateInstance({})),
      current(own.get()) {
    own->Park->Answered.Connect(this,
                                [this] { IsInitializedSelf = true; });  // The other services need not wait longer.
    bus->Subscribe<SwitchToFriendParkMessage>(
        this, [this](const auto& message) { SwitchToFriend(message.ParkId, message.Callback); });
    bus->Subscribe<SwitchToOwnParkMessage>(this, [this](const auto& message) { SwitchToOwn(message.Callback); });
}

InstanceManager::~InstanceManager() = default;

std::unique_ptr<Instance> InstanceManager::CreateInstance(std::optional<int> friendId) {
    auto instance = std::make_unique<Instance>();
    instance->IsOwn = !friendId;
    if (friendId) {
        instance->EntityManager = std::make_unique<SilentEntityManager>(bus);
    } else {
        instance->EntityManager = std::make_unique<EntityManager>(bus);
    }
    instance->Paths = std::make_unique<PathManager>(*instance->EntityManager, factory, batches);
    instance->Park =
        std::make_unique<ParkManager>(ParkManager::Services{bus, factory, parkService, userManager, &pathTemplates},
                                      *instance->EntityManager, *instance->Paths, friendId);
    return instance;
}

// --- The own park

void InstanceManager::InitializeSelf() {
    own->Park->Load({}, [this] {
        bus->Publish(Core::TerminateGameMessage(this, Core::TerminateError::CriticalCommunicationFault,
                                                {"the park could not be loaded"}));
    });
}

void InstanceManager::DeInitializeSelf() {
    switching = false;
    if (visited) {
        Show(*own);
        visited.reset();
    }
    ParkManager::InOwnPark = true;
    own->Park->TearDown();
}

// --- Visits

void InstanceManager::SwitchToFriend(int parkId, const std::function<void()>& callback) {
    if (switching || visited) {
        bus->Publish(Core::HideLoadingScreenMessage(this));  // Whoever asked may have shown it.
        return;
    }
    switching = true;
    visited = CreateInstance(parkId);
    visited->Park->Load(
        [this, callback] {
            Show(*visited);
            switching = false;
            if (callback) callback();
        },
        [this] { AbortVisit(); });
}

void InstanceManager::SwitchToOwn(const std::function<void()>& callback) {
    if (switching || !visited) return;
    ParkManager::InOwnPark = true;
    Show(*own);
    visited.reset();
    if (callback) callback();
}

void InstanceManager::AbortVisit() {
    switching = false;
    ParkManager::InOwnPark = true;
    visited.reset();
    bus->Publish(Core::HideLoadingScreenMessage(this));
    bus->Publish<Core::ShowPopupMessage>(Core::ShowErrorMessage(this, Core::Loca::Get("visit_failed_text")));
}

void InstanceManager::Show(Instance& instance) {
    current = &instance;
    bus->Publish(Core::ParkSwitchedMessage(this, instance.IsOwn));
}

}  // namespace Verantis::Pavilo
