/*
 * Holds the list of events and publishes a message when a new list comes and when an event begins
 * or ends. The start, the return to the game and the end of Follow() all ask the back end, and
 * Receive() replaces the list and starts Follow() anew. Pointers from the lookups lead into that
 * list, so they must not be kept beyond the next answer.
 */
#include "events/mini/MiniEventManager.h"

#include <algorithm>

#include "core/GamePausedMessage.h"
#include "core/Launch.h"
#include "core/ServiceManager.h"
#include "core/content/DownloadQueue.h"
#include "events/mini/EventService.h"
#include "events/mini/MiniEventMessages.h"
#include "park/model/ExecutionBatchManager.h"

namespace Verantis::Pavilo {

static const Offer<MiniEventManager> offerMiniEventManager;
static const OfferAlias<IMiniEventManager, MiniEventManager> offerInterface;

MiniEventManager::MiniEventManager(IMessageBus* bus, EventService* service, ExecutionBatchManager* batches)
    : InitializableService(bus), service(service), batches(batches) {}

void MiniEventManager::InitializeSelf() {
    Listen(service->getCurrentEvents.OnComplete, &MiniEventManager::Receive);
    Listen<GameResumedMessage>([this] { service->getCurrentEvents(); });
    service->getCurrentEvents();
}

void MiniEventManager::Receive(const std::vector<VOMiniEvent>& received) {
    events = received;
    TellChange();
    // The old task waits for times of the old list; only one may run, or changes would be told
    // twice.
    following.Stop();
    following = Start(Follow());
}

// What the player has done until now still goes by the rules of before, at the back end too.
void MiniEventManager::TellChange() {
    batches->SendLazyBatch();
    if (const VOMiniEvent* event = CurrentActiveEvent()) {
        Service<ImageLoader>()->Load(this, Launch::CdnUrl + PictureOf(*event));
    }
    bus->Publish(MiniEventsChangedMessage(this));
}

// --- Time

std::optional<double> MiniEventManager::NextChange() const {
    std::optional<double> next;
    for (const VOMiniEvent& event : events) {
        for (const DeltaTime& time : {event.Start, event.End}) {
            // Times that have passed don't count. With one event ending in 300 seconds and another
            // starting in 120, the result is 120; with none to come it is empty.
            if (!time.Passed()) next = std::min(time.Remaining(), next.value_or(time.Remaining()));
        }
    }
    return next;
}

// When the last event that is known has ended, the next ones are asked for, once.
Task MiniEventManager::Follow() {
    constexpr double JustAfter = 0.01;
    constexpr double PauseForNewOnes = 60;
    // A list with nothing to come ends the task without a question, so such answers don't make it
    // ask every minute.
    if (!NextChange()) co_return;
    while (const std::optional<double> next = NextChange()) {
        // The little extra makes sure that the time has passed on waking, so NextChange() goes on
        // to the next one.
        co_await RealSeconds(*next + JustAfter);
        TellChange();
    }
    co_await RealSeconds(PauseForNewOnes);
    service->getCurrentEvents();
}

// --- Answers

const VOMiniEvent* MiniEventManager::CurrentActiveEvent() const {
    const auto event = std::ranges::find_if(events, &VOMiniEvent::IsActive);
    return event == events.end() ? nullptr : &*event;
}

// Of several, the one that is running goes before those of earlier and later.
const VOMiniEvent* MiniEventManager::GetEvent(const std::string& name, float value) const {
    const VOMiniEvent* found = nullptr;
    for (const VOMiniEvent& event : events) {
        // The value matters for this one kind of event only, and must match exactly; for others it
        // is ignored.
        if (event.Name != name || (name == VOMiniEvent::EventTypeEnclosureXp && event.Value != value)) continue;
        if (event.IsActive()) return &event;
        if (!found) found = &event;
    }
    return found;
}

std::string MiniEventManager::PictureOf(const VOMiniEvent& event) {
    return "images/news/tambmobile_" + event.Group + "_event.png";
}

}  // namespace Verantis::Pavilo
