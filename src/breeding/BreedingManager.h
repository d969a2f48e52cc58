#pragma once

#include <map>
#include <vector>

#include "breeding/BreedingPayments.h"
#include "breeding/BreedingSlotModel.h"
#include "core/Initializer.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Pavilo {

class BreedingFinishedNotificationData;
class BreedingService;
class ICardManager;
class IStatistics;

std::vector<std::shared_ptr<GameEntity>> GetEnclosuresForBreeding();  // Of the own park, vivariums included.
// Of a pair of this species, if possible one that has time; null: there is none.
GameEntity* HomeOfPair(const VOCard& species);

class IBreedingManager {
public:
    virtual ~IBreedingManager() = default;
    virtual void CheckBreedings() = 0;  // Lets the enclosures show where something is bred.
    virtual std::vector<BreedingSlotModel> GetAllBreedingsInProcess() const = 0;
    virtual const std::vector<BreedingSlotModel>& SlotModels() const = 0;  // By number; empty until they are known.
    virtual int BreedingBonusFromUpgrades() const = 0;  // What the player's places add to every chance, in percent.
    virtual const BreedingSlotModel* FreePlace() const = 0;    // Null: none.
    virtual const BreedingSlotModel* NextUpgrade() const = 0;  // The next place to buy; null: the player has all.
};

// Owns the breeding station, and tells how breedings went.
class BreedingManager : public InitializableService, public IBreedingManager {
public:
    BreedingManager(IMessageBus* bus, BreedingService* tasks, ICardManager* cards, IUserLevelProvider* levels,
                    IStatistics* statistics, IBackendNotificationManager* notifications);

    void CheckBreedings() override;
    std::vector<BreedingSlotModel> GetAllBreedingsInProcess() const override;
    const std::vector<BreedingSlotModel>& SlotModels() const override { return models; }
    int BreedingBonusFromUpgrades() const override;
    const BreedingSlotModel* FreePlace() const override;
    const BreedingSlotModel* NextUpgrade() const override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override {
        models.clear();
        births.clear();
        isAwaited = false;
    }

private:
    void BuildModels();
    void HandleBreedingResponse(const PaymentSuccessMessage<BreedingSlotPaymentResponse>& message);
    void GrantCard(const GrantedData& granted);
    void ReceiveYoung(const GrantedData& granted);
    void ShowFamily(const VOCard& parent);
    void NoteHome(const VOCard& young);
    bool IsFirst(const VOCard& baby, const VOCard& parent) const;
    NotificationConfig OnBreedingDone(const VOBackendNotification& news);
    void TellBirth(BreedingFinishedNotificationData& data, const CardPointer& parent, int64_t born);

    BreedingService* tasks;  // The current one may ask for what is bred.
    ICardManager* cards;
    IUserLevelProvider* levels;
    IStatistics* statistics;
    IBackendNotificationManager* notifications;
    std::vector<BreedingSlotModel> models;
    std::multimap<int, int> births;  // News of them that wait, by the card of the baby.
    bool isAwaited = false;          // The player has paid for the end of a breeding, and waits for the news of it.
};

}  // namespace Verantis::Pavilo
