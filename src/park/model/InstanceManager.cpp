/*
 * Keeps the player's own park and builds a friend's beside it for a visit. A request creates the
 * friend's instance and loads it while the own park stays current; it is shown once its paths and
 * visitors are ready. A failed load or a time-out ends in AbortVisit, which drops the unfinished
 * park and tells whoever asked. On the way home the own park is shown before the friend's is
 * destroyed, so that current does not point into a dead instance.
 */
#include "park/model/InstanceManager.h"

#include "backend/IGameConstants.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ParkSwitchedMessage.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/TerminateGameMessage.h"
#include "park/life/VisitorManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityManager.h"
#include "park/model/ParkMessages.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/Popups.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {

static const Offer<IInstanceManager, InstanceManager> offerInstanceManager;

namespace {

// Show moves the focus to this cell at every switch, in either park.
constexpr Cell Entrance{74, 90};
constexpr double Patience = 30;  // Seconds of the game until the back end tells what stands in a friend's park.

}  // namespace

InstanceManager::InstanceManager(IMessageBus* bus, IGameEntityFactory* factory, ExecutionBatchManager* batches,
                                 ParkService* parkService, IUserManager* userManager)
    : InitializableService(bus),
      factory(factory),
      batches(batches),
      parkService(parkService),
      userManager(userManager),
      own(CreateInstance({})),
      current(own.get()) {
    bus->Subscribe<SwitchToFriendParkMessage>(this, &InstanceManager::SwitchToFriend);
    bus->Subscribe<SwitchToOwnParkMessage>(this, [this](const auto& message) { SwitchToOwn(message.Callback); });
    // The command goes over the bus like other requests, so it ends in SwitchToOwn with the same
    // checks.
    TestConsole::Commands()["home"] = [self = Ref(this)](const auto&) {
        self->bus->Publish(SwitchToOwnParkMessage(self.Get()));
    };
}

InstanceManager::~InstanceManager() = default;

// Without a friendId this is the own park. The order matters: the paths and the path network take
// the entity manager by reference, and the park takes both the entity manager and the paths.
std::unique_ptr<Instance> InstanceManager::CreateInstance(std::optional<int> friendId) {
    auto instance = std::make_unique<Instance>();
    instance->IsOwn = !friendId;
    if (friendId) {
        instance->EntityManager = std::make_unique<SilentEntityManager>(bus);
    } else {
        instance->EntityManager = std::make_unique<EntityManager>(bus);
    }
    instance->Paths = std::make_unique<PathManager>(*instance->EntityManager, factory, batches);
    instance->PathNetwork = std::make_unique<PathNetwork>(bus, *instance->EntityManager);
    instance->Park =
        std::make_unique<ParkManager>(ParkManager::Services{bus, factory, parkService, userManager, &pathTemplates},
                                      *instance->EntityManager, *instance->Paths, friendId);
    return instance;
}

// --- The own park

std::vector<IInitializable*> InstanceManager::Dependencies() {
    // The list is empty when the service is not there or cannot be initialized, and then nothing
    // is waited for.
    IGameConstants* found = Service<IGameConstants>();
    auto* constants = dynamic_cast<IInitializable*>(found);
    return constants ? std::vector{constants} : std::vector<IInitializable*>();
}

void InstanceManager::InitializeSelf() {
    StartedWith(own->Park->Answered);  // The other services need not wait longer.
    // Without the own park there is no game, so an error here ends it, while one in a friend's
    // park only ends the visit.
    own->Park->Load({}, [this](const WebError& error) {
        bus->Publish(TerminateGameMessage(this, TerminateError::CriticalCommunicationFault, error));
    });
}

void InstanceManager::DeInitializeSelf() {
    switching = false;
    // Dropped without a call: whoever asked for a visit is not told about a shutdown.
    visitFailed = {};
    if (visited) {
        Show(*own);
        ForgetFriend();
    }
    own->Park->TearDown();
}

// --- Visits

void InstanceManager::SwitchToFriend(const SwitchToFriendParkMessage& message) {
    // One visit at a time: a request during a load or from within a friend's park is refused, and
    // the pending one keeps its own visitFailed.
    if (switching || visited) return Refuse(message.Failed);
    // Set before the instance is made, because BuildsOwnPark compares it with the shown park: own
    // shown and switching gives true != true, so new objects count as the friend's unless a
    // MakesForOwnPark is alive.
    switching = true;
    visitFailed = message.Failed;
    visited = CreateInstance(message.ParkId);
    waitingForFriend = Start(RunAfter(Seconds(Patience), [this] { AbortVisit(); }));
    // Connected before Load, so that even an immediate answer stops the clock. The 30 seconds
    // limit the wait for the answer, not the building that follows it.
    visited->Park->Answered.Connect(this, [this] { waitingForFriend.Stop(); });
    visited->Park->Load([this, callback = message.Callback] { EnterFriend(callback); },
                        [this](const WebError&) { AbortVisit(); });
}

void InstanceManager::EnterFriend(const std::function<void()>& callback) {
    // The own park is still current here, so an exception from either step can drop the friend's
    // park without anything having been shown.
    try {
        visited->PathNetwork->Initialize();
        Service<VisitorManager>()->Populate(*visited);
    } catch (const std::exception& error) {
        Logger::Log(std::string("[Park]A friend's park: ") + error.what(), LogLevel::Warning);
        return AbortVisit();
    }
    Show(*visited);
    switching = false;
    if (callback) callback();
}

void InstanceManager::SwitchToOwn(const std::function<void()>& callback) {
    if (switching) return Refuse({});
    // Without a visit nothing is shown anew, ForgetFriend does nothing, and the callback still
    // runs.
    if (visited) Show(*own);
    ForgetFriend();
    if (callback) callback();
}

void InstanceManager::AbortVisit() {
    waitingForFriend.Stop();
    switching = false;
    ForgetFriend();
    // Comes last: Refuse hides the loading screen only when switching is false. The exchange
    // empties visitFailed before the call, so a handler that asks for another visit at once can
    // store a new one without losing it.
    Refuse(std::exchange(visitFailed, {}));
}

// Whoever asked may have shown the loading screen. During another switch it stays until that is over.
void InstanceManager::Refuse(const std::function<void()>& failed) {
    if (!switching) bus->Publish(HideLoadingScreenMessage(this));
    bus->Publish<ShowPopupMessage>(ShowErrorMessage(this, Loca::Get("visit_failed_text")));
    if (failed) failed();
}

// The entities go first: their modules may still use the rest of the park.
void InstanceManager::ForgetFriend() {
    if (visited) visited->EntityManager->RemoveEntities(visited->EntityManager->GetEntities());
    visited.reset();
}

void InstanceManager::Show(Instance& instance) {
    // Changed before the messages go out, so that listeners who ask for Current get the new park.
    current = &instance;
    bus->Publish(ParkSwitchedMessage(this, instance.IsOwn));
    bus->Publish(FocusMessage(this, Entrance));
}

}  // namespace Verantis::Pavilo
