/*
 * Keeps the offers and slots of the player's staff and puts characters for those hired into the
 * own park. At the start the offers come first and the slots after them, because a slot finds its
 * employee by id among the offers. Every change of a slot goes through TakeOver, which publishes
 * it. ShowWorkers and DismissWorkers keep the characters under the slot's id, and simulation
 * updates repeat ShowWorkers for whoever couldn't appear yet. Reports of work and expired
 * contracts become popups, from which the player can hire again.
 */
#include "park/staff/EmployeeManager.h"

#include <algorithm>

#include "cards/ICardManager.h"
#include "core/EnumerableExtensions.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"
#include "park/definitions/IFactoryManager.h"
#include "park/life/Agent.h"
#include "park/life/PathNetwork.h"
#include "park/model/EffectMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/staff/EmployeeCardInfo.h"
#include "park/staff/EmployeeMessages.h"
#include "park/staff/EmployeePayments.h"
#include "park/staff/EmployeePopups.h"
#include "park/staff/EmployeeRecords.h"
#include "park/staff/EmployeeService.h"
#include "store/IPaymentManager.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Offer<IEmployeeManager, EmployeeManager> offerEmployeeManager;

class EmployeeWindow;

namespace {

// An empty name means that the trade has no character; ShowWorkers checks for it before anything
// is created.
std::string CharacterOf(JobType trade) {
    switch (trade) {
        case JobType::TrashCollecting:
            return "worker.dustman";
        case JobType::Gardening:
            return "worker.gardener";
        case JobType::AnimalKeeping:
            return "worker.keeper";
        case JobType::Cashier:
            return "worker.cashier";
        case JobType::Dna:
            return "worker.lab_assistant";
        default:
            return "";
    }
}

}  // namespace

static int SlotIn(const Json& farewell) { return static_cast<int>(farewell["employee_slot"].Whole()); }

// --- Cards

static std::shared_ptr<ICardInfo> ReadCardInfo(const Json& record) {
    // A missing id, 0 or a negative one gives null, so a card info made here has a positive
    // EmployeeId.
    const Json id = record["employee_id"];
    return id && id.Whole() > 0 ? std::make_shared<EmployeeCardInfo>(static_cast<int>(id.Whole())) : nullptr;
}

// --- The start

EmployeeManager::EmployeeManager(IMessageBus* bus, EmployeeService* service, IInstanceManager* parks,
                                 IFactoryManager* factories, ICardManager* cards,
                                 IBackendNotificationManager* notifications, ParkSimulator* simulator)
    : InitializableService(bus), service(service), parks(parks), factories(factories) {
    cards->RegisterCardInfoHandler(ReadCardInfo);
    notifications->AddNotificationHandler(NotificationType::EmployeeExpired, this, &EmployeeManager::OnExpired);
    simulator->RegisterSimulationListener(this);
}

void EmployeeManager::InitializeSelf() {
    Listen(service->getEmployees.OnComplete, [this](const std::vector<EmployeePointer>& answer) {
        offers = answer;
        // Only while there are none: offers that are loaded again later don't ask for the slots a
        // second time.
        if (slots.empty()) service->getEmployeeSlots();
    });
    Listen(service->getEmployeeSlots.OnComplete, &EmployeeManager::ReceiveSlots);
    StartedWith(service->getEmployeeSlots);
    Listen<PaymentSuccessMessage<BuyEmployeeResponse>>([this](const auto& message) { Hired(message.Response.Data); });
    Listen<PaymentSuccessMessage<BuyEmployeeSlotResponse>>([this](const auto& message) {
        // The purchase has made the last answer stale. If the bought slot isn't among the known
        // ones, TakeOver returns null and the whole list is fetched.
        service->getEmployeeSlots.Outdate();
        if (!TakeOver(message.Response.Data)) service->getEmployeeSlots();
    });
    Listen<StaffWorkedMessage>(&EmployeeManager::TellOfWork);
    service->getEmployees();
}

void EmployeeManager::DeInitializeSelf() {
    offers.clear();
    slots.clear();
    workers.clear();
    // Both flags go back with the lists: after a new start nobody appears before the Done phase,
    // and nobody may work before the simulation has advanced.
    parkReady = hasCaughtUp = false;
}

void EmployeeManager::InitPhase(InitPriority phase) {
    if (phase != InitPriority::Done) return;
    parkReady = true;
    // Slots that arrived earlier have no characters yet, as ShowWorkers refuses until parkReady is
    // set.
    UpdateSimulation();
    const bool hasStaff = std::ranges::any_of(slots, [](const auto& slot) { return slot->Employee != nullptr; });
    if (hasStaff) Start(LetNewsAwaitReport());
}

// What they have done while the player was away stands in one list with the other news.
Task EmployeeManager::LetNewsAwaitReport() {
    constexpr double ToHearOfIt = 1;
    constexpr double LongestWait = 20;
    const double latest = RealTime() + LongestWait;
    // Asks for one more second in each frame, so the waiting ends soon after the report. The limit
    // of 20 seconds keeps the news from being held up if the simulation doesn't advance.
    while (!hasCaughtUp && RealTime() < latest) {
        if (auto* popups = PopupManager::Instance()) popups->LetWatch(ToHearOfIt);
        co_await NextFrame();
    }
}

// --- Slots

EmployeePointer EmployeeManager::FindOffer(std::optional<int> id) const { return id ? FindById(offers, *id) : nullptr; }

void EmployeeManager::ReceiveSlots(const std::vector<EmployeeSlotPointer>& newSlots) {
    // With an equal count the known slot objects stay and are updated in place, so pointers that
    // others hold still show the current state. Only another count replaces the list.
    if (slots.size() != newSlots.size()) slots = newSlots;
    for (const EmployeeSlotPointer& newer : newSlots) {
        // Needed even for slots just copied from the answer, because Employee is filled in here.
        const EmployeeSlotPointer slot = TakeOver(*newer);
        // Only removes. Somebody new in a slot gets characters with the next UpdateSimulation.
        if (slot && !slot->Employee) DismissWorkers(slot->Id);
    }
}

// Returns null for an unknown id and changes nothing then; the callers take that as a sign to
// fetch the slots. An employee id that is empty or not among the offers leaves the slot without an
// employee.
EmployeeSlotPointer EmployeeManager::TakeOver(const VOEmployeeSlot& newer) {
    const auto slot = std::ranges::find(slots, newer.Id, [](const auto& known) { return known->Id; });
    if (slot == slots.end()) return nullptr;
    (*slot)->Update(newer);
    (*slot)->Employee = FindOffer(newer.EmployeeId);
    // Comes last, so listeners see the slot with its new employee.
    bus->Publish(EmployeeSlotChanged(this, *slot));
    return *slot;
}

void EmployeeManager::Hired(const VOEmployeeSlot& newer) {
    service->getEmployeeSlots.Outdate();
    // Has to come before ShowWorkers, which skips a slot that still has characters.
    DismissWorkers(newer.Id);  // Of somebody who was there before.
    const EmployeeSlotPointer slot = TakeOver(newer);
    if (!slot) return service->getEmployeeSlots();  // Somebody has come, but the answer doesn't say where.
    // Notices about somebody leaving this very slot are settled by the new hire; those for other
    // slots remain.
    Service<IBackendNotificationManager>()->SetAllFetched(
        NotificationType::EmployeeExpired, [&slot](const Json& news) { return SlotIn(news) == slot->Id; });
    ShowWorkers(*slot);
    const auto shown = workers.find(slot->Id);
    // Nobody is there if the park isn't ready or has no path cell. They come later without the
    // effect.
    if (shown == workers.end()) return;
    // One effect for the whole group, at the one who came last.
    bus->Publish(ShowEffectMessage(this, EffectType::SpawnEmployeeEffect, {}, {}, shown->second.back()));
}

// --- In the park

// Those who found no path to stand on try again.
void EmployeeManager::UpdateSimulation() {
    for (const EmployeeSlotPointer& slot : slots) ShowWorkers(*slot);
}

GameEntityPointer EmployeeManager::MakeWorker(JobType trade) const {
    PathNetwork& paths = *parks->Own().PathNetwork;
    // The behaviour keeps this function, so it holds a Ref and checks it before reading the flag.
    // Until AdvanceSimulation has run the answer is no.
    const auto mayWork = [self = Ref(this)] { return self && self->hasCaughtUp; };
    GameEntityPointer worker = factories->CreateCharacter(CharacterOf(trade));
    worker->AddModule<AgentModule>(std::vector<std::shared_ptr<IAgentBehaviour>>{
        std::make_shared<ParkWorkerBehaviour>(trade, mayWork), std::make_shared<MoveToJobBehaviour>(paths, trade),
        std::make_shared<StrollBehaviour>(paths)});
    return worker;
}

void EmployeeManager::ShowWorkers(const VOEmployeeSlot& slot) {
    constexpr int ExpertAndColleagues = 3;
    if (!parkReady || !slot.Employee || workers.contains(slot.Id)) return;
    // Must stand before workers[slot.Id] below: that creates the entry, and an entry without
    // characters would count as shown and stop later attempts. Hired also relies on each entry
    // having at least one.
    if (CharacterOf(slot.Employee->Type).empty() || !parks->Own().PathNetwork->GetRandomCell()) return;
    const int count = slot.Employee->Quality == EmployeeQuality::Expert ? ExpertAndColleagues : 1;
    Workers& staff = workers[slot.Id];
    for (int number = 0; number < count; ++number) {
        staff.push_back(MakeWorker(slot.Employee->Type));
        // Each draws a cell of its own, so a group of three is spread over the paths.
        EnterPark(*parks->Own().EntityManager, staff.back(), *parks->Own().PathNetwork->GetRandomCell());
    }
}

void EmployeeManager::DismissWorkers(int slotId) {
    const auto staff = workers.find(slotId);
    // Quite usual: ReceiveSlots calls this for each empty slot, whether somebody was there or not.
    if (staff == workers.end()) return;
    parks->Own().EntityManager->RemoveEntities(staff->second);
    workers.erase(staff);
}

// --- What they have done while the player was away

// Alone it is no more than a banner.
void EmployeeManager::TellOfWork(const StaffWorkedMessage& report) {
    std::vector<std::string> jobs;
    for (const auto& [job, count] : report.Jobs) {
        jobs.push_back(Loca::Get("staff_worked_" + std::string(EnumName(job)), {{"count", count}}));
    }
    std::vector<std::string> gains;
    if (report.Experience > 0) gains.push_back(Loca::Get("staff_worked_xp", {{"amount", report.Experience}}));
    if (report.Coins > 0) gains.push_back(Loca::Get("staff_worked_coins", {{"amount", report.Coins}}));
    // Reads like "job, job: experience, coins"; without gains the colon is left out too.
    ShowPopupMessage news =
        ClientNews(this, {.Title = Loca::Get("staff_worked_title"),
                          .Content = Join(jobs, ", ") + (gains.empty() ? "" : ": ") + Join(gains, ", "),
                          .Icon = "workers_group_n",
                          .Priority = PopupPriority::PriorityEmployees,
                          .ClosesAfter = 6});
    news.Config.Type = TypeId::Of<BannerNotification>();
    bus->Publish(news);
}

// --- Their time is over

// Their own, if nobody else has taken it since.
std::optional<int> EmployeeManager::FindPlace(int wanted) const {
    std::optional<int> place;
    for (const EmployeeSlotPointer& slot : slots) {
        // Somebody whose time has passed no longer holds the slot, even before the new slots have
        // arrived. Without an end date the slot stays taken.
        const bool isTaken = slot->Employee && !(slot->Expires && slot->Expires->Passed());
        // The first free slot is kept as a fallback, and the wanted one replaces it. With 2, 5 and
        // 7 free and 5 wanted, place becomes 2, then 5, and 7 changes nothing.
        if (!slot->Locked && !isTaken && (!place || slot->Id == wanted)) place = slot->Id;
    }
    return place;
}

NotificationConfig EmployeeManager::OnExpired(const VOBackendNotification& notification) {
    service->getEmployeeSlots();  // They leave the park.
    const Json& news = notification.Params;
    auto employee = std::make_shared<VOEmployee>(news.As<VOEmployee>());
    // In the news the price and the id have names of their own, so they are filled in after the
    // general reading.
    FillFromJson(employee->Price, news["employee_price"]);
    employee->Id = static_cast<int>(news["employee_id"].Whole());

    auto data = std::make_shared<EmployeeExpiredData>();
    data->Id = notification.Id;
    data->Delay = notification.Delay;
    data->Priority = PopupPriority::PriorityEmployees;
    data->Title = Loca::Get("notification_employee_expired_title");
    data->Content = Loca::Get("notification_employee_expired_text", {{"employee", employee->Translation()}});
    data->Employee = employee;
    data->InShort = Loca::Get("notification_employee_expired_in_short", {{"employee", employee->Translation()}});
    data->Icon = employee->SpriteName();
    const int slotId = SlotIn(news);
    const auto hire = [this, slotId](INotification& popup, const VOPrice&) {
        const EmployeePointer chosen = dynamic_cast<EmployeeExpiredNotification&>(popup).SelectedEmployee();
        // Looked up at the click and not when the popup is made, as slots may have been filled in
        // between. Without a free one the player gets the window instead.
        const std::optional<int> place = FindPlace(slotId);
        if (!place) return bus->Publish(OpenWindow<EmployeeWindow>(this));
        if (chosen) Service<IPaymentManager>()->ExecuteRequest(std::make_shared<BuyEmployeeRequest>(*place, chosen));
    };
    // The price button has to stay first: ShowPriceOf refreshes the front button when another
    // offer is chosen.
    return {TypeId::Of<EmployeeExpiredNotification>(),
            {{std::make_shared<PriceNotificationButton>(employee->Price, "alert_button_buy_employee", hire),
              TextButton("alert_button_goto_employees",
                         [this](auto&) { bus->Publish(OpenWindow<EmployeeWindow>(this)); })}},
            data};
}

}  // namespace Verantis::Pavilo
