/*
 * Keeps the player's slots and their prototypes, and notices when a slot's time is up. Both lists
 * are requested at the start, prototypes from the disk cache where possible, and a message tells
 * the others once they are ready. A loop then compares the end times with the clock and asks the
 * back end to confirm what has ended. The answers replace the stored slots and pass cards,
 * building and gains on to their managers. When answers are lost, that data is fetched anew.
 */
#include "breeding/slots/AbstractSlotsManager.h"

#include <algorithm>

#include "breeding/slots/AbstractSlotsMessages.h"
#include "cards/ICardManager.h"
#include "core/DBCache.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "park/buildings/StaticBuildingManager.h"
#include "park/buildings/StaticBuildingRecords.h"
#include "park/buildings/StaticBuildingService.h"
#include "park/model/ParkService.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {

static const Offer<AbstractSlotsManager> offerAbstractSlotsManager;

static constexpr float PauseBetweenQuestions = 5;

// --- The start

AbstractSlotsManager::AbstractSlotsManager(IMessageBus* bus, AbstractSlotsService* service, ICardManager* cards,
                                           StaticBuildingManager* buildings, ParkService* park)
    : InitializableService(bus), service(service), cards(cards), buildings(buildings), park(park) {}

void AbstractSlotsManager::InitializeSelf() {
    // The listeners are set before the requests below go out, so that no answer is missed.
    Listen(service->getPrototypes.OnComplete, [this](const GetAbstractSlotsPrototypesResponse& answer) {
        DBCache::Instance().Insert(DBCache::Table::AbstractSlotPrototypes, answer);
        ReceivePrototypes(answer);
    });
    Listen(service->getAbstractSlots.OnComplete, [this](const GetAbstractSlotsResponse& answer) {
        slots = answer.Slots;
        // ReceivePrototypes asks the same question, as the two answers may come in either order.
        if (!IsReady()) return;
        const auto isUnknown = [this](const VOAbstractSlot& slot) { return !HasPrototypeOf(slot); };
        if (std::ranges::any_of(*slots, isUnknown)) service->getPrototypes();  // Those on the disk lack one.
        bus->Publish(AbstractSlotsReadyMessage(this));
    });
    DBCache& cache = DBCache::Instance();
    // With an outdated cache nothing is fetched from it, and the empty list leads to a request.
    const auto known = cache.CheckVersion()
                           ? cache.Fetch<GetAbstractSlotsPrototypesResponse>(DBCache::Table::AbstractSlotPrototypes)
                           : std::vector<GetAbstractSlotsPrototypesResponse>();
    known.empty() ? service->getPrototypes() : ReceivePrototypes(known.front());
    service->getAbstractSlots();
    Start(WatchTheClock());
}

void AbstractSlotsManager::DeInitializeSelf() {
    prototypes.reset();
    slots.reset();
    nextQuestion.clear();
}

void AbstractSlotsManager::ReceivePrototypes(const GetAbstractSlotsPrototypesResponse& answer) {
    prototypes = answer;
    if (IsReady()) bus->Publish(AbstractSlotsReadyMessage(this));
}

// --- What there is

const std::vector<SlotPrototypePointer>& AbstractSlotsManager::GetPrototypes(AbstractSlotType type) const {
    // Static, because a reference is returned: it must stay valid after the call, even when there
    // are no prototypes yet.
    static const std::vector<SlotPrototypePointer> none;
    if (!prototypes) return none;
    if (type == AbstractSlotType::Breeding) return prototypes->Breeding.Slots;
    return type == AbstractSlotType::Fossil ? prototypes->Fossil.Slots
           : type == AbstractSlotType::Dna  ? prototypes->Dna.Slots
                                            : none;
}

const std::vector<EraSlotTemplatePointer>& AbstractSlotsManager::GetEraTemplates() const {
    static const std::vector<EraSlotTemplatePointer> none;
    return prototypes ? prototypes->Era.Slots : none;
}

bool AbstractSlotsManager::HasPrototypeOf(const VOAbstractSlot& slot) const {
    const auto hasItsId = [&slot](const auto& prototype) { return prototype->SlotId == slot.SlotId; };
    // Templates of an era are kept apart from the other prototypes, and GetPrototypes gives an
    // empty list for that type.
    return slot.Type == AbstractSlotType::Era ? std::ranges::any_of(GetEraTemplates(), hasItsId)
                                              : std::ranges::any_of(GetPrototypes(slot.Type), hasItsId);
}

std::vector<VOAbstractSlot> AbstractSlotsManager::GetSlots(AbstractSlotType type) const {
    std::vector<VOAbstractSlot> found;
    if (slots) {
        std::ranges::copy_if(*slots, std::back_inserter(found), [type](const auto& slot) { return slot.Type == type; });
    }
    return found;
}

// The result points into the stored list. It is good only until the list changes, so copy what is
// needed before UpdateSlot.
template <class Test>
static const VOAbstractSlot* Find(const std::optional<std::vector<VOAbstractSlot>>& slots, Test test) {
    if (!slots) return nullptr;
    const auto found = std::ranges::find_if(*slots, test);
    return found == slots->end() ? nullptr : &*found;
}

const VOAbstractSlot* AbstractSlotsManager::FindSlot(const VOAbstractSlotPrototype& prototype) const {
    return Find(slots, [&](const VOAbstractSlot& slot) {
        // SlotId names the prototype, while Id, used by the other overload, names the player's own
        // slot. Both only count together with the type.
        return slot.Type == prototype.Type && slot.SlotId == prototype.SlotId;
    });
}

const VOAbstractSlot* AbstractSlotsManager::FindSlot(AbstractSlotType type, int id) const {
    return Find(slots, [&](const VOAbstractSlot& slot) { return slot.Type == type && slot.Id == id; });
}

void AbstractSlotsManager::UpdateSlot(AbstractSlotType type, std::optional<VOAbstractSlot> slot) {
    // An answer without a usable slot says nothing about what has changed, so the whole list is
    // fetched again.
    if (!slot || slot->Id <= 0) return service->getAbstractSlots();
    if (!slots) return;
    // Set before storing, since every search here compares the type first.
    slot->Type = type;
    const auto old =
        std::ranges::find_if(*slots, [&](const auto& each) { return each.Type == type && each.Id == slot->Id; });
    old == slots->end() ? slots->push_back(*slot) : void(*old = *slot);
    bus->Publish(UpdateAbstractSlotMessage(this, slot));
}

// --- Time

Task AbstractSlotsManager::WatchTheClock() {
    constexpr double Pause = 0.5;
    // The pause stands in the loop's step, so the first look happens at once.
    for (;; co_await RealSeconds(Pause)) LookAtAll();
}

void AbstractSlotsManager::LookAtAll() {
    // A copy, because listeners of the message below may change the slots while this loop runs.
    const std::vector<VOAbstractSlot> watched = slots.value_or(std::vector<VOAbstractSlot>());
    std::vector<VOAbstractSlot> ended;
    for (const VOAbstractSlot& slot : watched) {
        if (!slot.End || !slot.End->Passed()) continue;
        // True for one look only. If a rest ended 0.3 seconds ago and the last look was 0.5
        // seconds ago, it is news; at the next look it is 0.8 against 0.5 and stays silent.
        const bool hasJustRested = !slot.IsActive() && -slot.End->Remaining() < RealTime() - lastLook;
        if (slot.IsActive()) ended.push_back(slot);
        if (hasJustRested) bus->Publish(UpdateAbstractSlotMessage(this, slot));
    }
    lastLook = RealTime();
    AssumeFinished(ended);
}

// In one request, which is answered in the same order: each answer tells how many cards there are, and how large the
// building is. The clocks may differ a little: when the back end isn't ready yet, there is another question a few
// seconds later.
void AbstractSlotsManager::AssumeFinished(std::vector<VOAbstractSlot> ended) {
    // A slot not asked about before gets the default 0 from the map and is let through at once.
    std::erase_if(ended, [this](const auto& slot) { return RealTime() < nextQuestion[{slot.Type, slot.Id}]; });
    if (ended.empty()) return;
    constexpr double ToHearOfIt = 2;
    if (auto* popups = PopupManager::Instance()) popups->LetWatch(ToHearOfIt);  // All that has ended makes one list.
    // Nothing is lost by leaving: these slots are still active and turn up again at the next look.
    if (service->assumeFinished.IsUnderWay()) return;
    service->RemoteServices->SendTogether([&] {
        for (const VOAbstractSlot& slot : ended) AssumeFinished(slot);
    });
}

void AbstractSlotsManager::AssumeFinished(const VOAbstractSlot& slot) {
    // Type and id are captured by value, as the slot is gone when the answer comes. After an
    // answer at second 100, the next question waits until 105.
    const auto askLater = [this, type = slot.Type, id = slot.Id] {
        nextQuestion[{type, id}] = RealTime() + PauseBetweenQuestions;
    };
    service->assumeFinished.Call(
        this,
        [this, askLater, type = slot.Type](const AssumeFinishedResponse& answer) {
            askLater();
            ReceiveEnd(type, answer);
        },
        [this, askLater](const WebError&) {
            askLater();
            TakeOverAll();
        },
        slot.Id, EnumName(slot.Type), AbstractSlotsService::OwnerType);
}

// Once for all whose answers got lost together.
void AbstractSlotsManager::TakeOverAll() {
    // Several failures in one frame lead to a single reload, which waits for the end of that
    // frame.
    if (takingOver.Running()) return;
    takingOver = Start(RunAfter(EndOfFrame(), [this] {
        cards->RefreshCards();
        Service<IUserLevelProvider>()->RefreshLevel();
        Service<StaticBuildingService>()->getStaticBuildings();
    }));
}

void AbstractSlotsManager::ReceiveEnd(AbstractSlotType type, const AssumeFinishedResponse& answer) {
    VOAbstractSlot slot = answer.Slot;
    slot.Type = type;
    const VOAbstractSlot* known = FindSlot(type, slot.Id);
    // Copied before UpdateSlot overwrites the place that known points to. The message below needs
    // the slot as it was while at work.
    const VOAbstractSlot before = known ? *known : slot;
    const bool endedUnheard = before.IsActive() && !slot.IsActive();  // An earlier answer got lost.
    UpdateSlot(type, slot);
    const auto card = answer.Data["card"].As<CardPointer>();
    // If our slot was active and the answer shows it at rest, the work is over even without
    // Success, and the listeners still have to hear of it. For an unknown slot, before equals the
    // answer, so this case can't arise.
    if (answer.Success || endedUnheard) {
        const GrantedData granted = answer.Data ? answer.Data.As<GrantedData>() : GrantedData();
        bus->Publish(AbstractSlotFinishedMessage(this, before, granted, card));
        if (!answer.Data) TakeOverAll();  // It doesn't say what the player has got.
    }
    if (card) cards->UpdateUserCard(*card);  // After what was added: it tells how many there are.
    const Json building = answer.Data["static_building"];
    if (building) buildings->UpdateStaticBuilding(building.As<VOStaticBuilding>());
    if (answer.Success) park->getDynamicPins(true);
}

}  // namespace Verantis::Pavilo
