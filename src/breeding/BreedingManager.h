#pragma once

#include <vector>

#include "breeding/BreedingPayments.h"
#include "breeding/BreedingSlotModel.h"
#include "core/Initializer.h"
#include "tasks/Task.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Pavilo {

class ICardManager;
class IStatistics;
struct AbstractSlotFinishedMessage;

std::vector<std::shared_ptr<GameEntity>> GetEnclosuresForBreeding();  // Of the own park, vivariums included.

struct BreedingStartedMessage : MessageBase {
    BreedingSlotModel Slot;
};

class IBreedingManager {
public:
    virtual ~IBreedingManager() = default;
    virtual void CheckBreedings() = 0;  // Lets the enclosures show where something is bred.
    virtual std::vector<BreedingSlotModel> GetAllBreedingsInProcess() const = 0;
    virtual const std::vector<BreedingSlotModel>& SlotModels() const = 0;  // By number; empty until they are known.
    virtual int BreedingBonusFromUpgrades() const = 0;  // What the player's places add to every chance, in percent.
    virtual bool MayUpgradeBreeding() const = 0;        // There are places left to buy.
};

// Owns the breeding station: tells how breedings went, and knows the tasks about them.
class BreedingManager : public InitializableService, public IBreedingManager {
public:
    BreedingManager(IMessageBus* bus, ICardManager* cards, IUserLevelProvider* levels, IStatistics* statistics,
                    IBackendNotificationManager* notifications);

    void CheckBreedings() override;
    std::vector<BreedingSlotModel> GetAllBreedingsInProcess() const override;
    const std::vector<BreedingSlotModel>& SlotModels() const override { return models; }
    int BreedingBonusFromUpgrades() const override;
    bool MayUpgradeBreeding() const override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { models.clear(); }

private:
    void BuildModels();
    void HandleBreedingResponse(const PaymentSuccessMessage<BreedingSlotPaymentResponse>& message);
    void Celebrate(const StartBreedingRequest& request);
    void ReceiveResult(const AbstractSlotFinishedMessage& message);
    void Grant(const GrantedData& granted);
    NotificationConfig OnBreedingDone(const VOBackendNotification& news);

    ICardManager* cards;
    IUserLevelProvider* levels;
    IStatistics* statistics;
    IBackendNotificationManager* notifications;
    std::vector<BreedingSlotModel> models;
};

}  // namespace Verantis::Pavilo
