/*
 * Offers other code a reading view of the slots and the employees for hire, and declares the
 * manager that fills it. The manager is a service and a simulation listener at once, so its state
 * depends on two clocks: the phases of the start set parkReady, the simulation sets hasCaughtUp.
 * Characters need the first to appear and the second to work.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "core/Initializer.h"
#include "park/model/GameEntity.h"
#include "park/model/ParkSimulator.h"
#include "park/staff/EmployeeRecords.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Pavilo {

class EmployeeService;
class ICardManager;
class IFactoryManager;
class IInstanceManager;
struct StaffWorkedMessage;

class IEmployeeManager {
public:
    virtual ~IEmployeeManager() = default;
    virtual const std::vector<EmployeeSlotPointer>& GetEmployeeSlots() const = 0;
    virtual const std::vector<EmployeePointer>& GetEmployees() const = 0;  // That can be hired.
};

// Knows the player's staff, and lets it walk and work in the own park.
class EmployeeManager : public InitializableService, public IEmployeeManager, public ISimulationListener {
public:
    EmployeeManager(IMessageBus* bus, EmployeeService* service, IInstanceManager* parks, IFactoryManager* factories,
                    ICardManager* cards, IBackendNotificationManager* notifications, ParkSimulator* simulator);

    InitPriority Priority() const override { return InitPriority::PostInit; }
    void InitPhase(InitPriority phase) override;
    // The live list, not a copy: an answer with another number of slots replaces its content, so
    // don't keep iterators into it.
    const std::vector<EmployeeSlotPointer>& GetEmployeeSlots() const override { return slots; }
    const std::vector<EmployeePointer>& GetEmployees() const override { return offers; }

    // The first step is enough, and the flag stays set until DeInitializeSelf.
    void AdvanceSimulation(const ParkState&) override { hasCaughtUp = true; }
    void UpdateSimulation() override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    using Workers = std::vector<GameEntityPointer>;
    Task LetNewsAwaitReport();
    void ReceiveSlots(const std::vector<EmployeeSlotPointer>& newSlots);
    // Null if no known slot has this id.
    EmployeeSlotPointer TakeOver(const VOEmployeeSlot& newer);
    void Hired(const VOEmployeeSlot& newer);
    EmployeePointer FindOffer(std::optional<int> id) const;
    void ShowWorkers(const VOEmployeeSlot& slot);
    void DismissWorkers(int slotId);
    GameEntityPointer MakeWorker(JobType trade) const;
    void TellOfWork(const StaffWorkedMessage& report);
    // Empty if each slot is locked or taken.
    std::optional<int> FindPlace(int wanted) const;
    NotificationConfig OnExpired(const VOBackendNotification& notification);

    EmployeeService* service;
    IInstanceManager* parks;
    IFactoryManager* factories;
    std::vector<EmployeePointer> offers;
    std::vector<EmployeeSlotPointer> slots;
    std::map<int, Workers> workers;  // In the park, by their slots.
    // Set in the Done phase; ShowWorkers does nothing before.
    bool parkReady = false;
    bool hasCaughtUp = false;  // What they have done meanwhile is known. Before that nobody counts what they do.
};

}  // namespace Verantis::Pavilo
