#pragma once

#include <map>
#include <vector>

#include "breeding/slots/AbstractSlotsService.h"
#include "core/Initializer.h"

namespace Verantis::Pavilo {

class ICardManager;
class ParkService;
class StaticBuildingManager;

// Knows all places and what goes on in them. When the time of a job is up, it asks the back end how it ended.
class AbstractSlotsManager : public InitializableService {
public:
    AbstractSlotsManager(IMessageBus* bus, AbstractSlotsService* service, ICardManager* cards,
                         StaticBuildingManager* buildings, ParkService* park);
    InitPriority Priority() const override { return InitPriority::Done; }

    bool IsReady() const { return prototypes && slots; }
    const std::vector<SlotPrototypePointer>& GetPrototypes(AbstractSlotType type) const;  // Not those of eras.
    const std::vector<EraSlotTemplatePointer>& GetEraTemplates() const;
    const VOAbstractSlot* FindSlot(const VOAbstractSlotPrototype& prototype) const;  // Null: the player lacks it.
    const VOAbstractSlot* FindSlot(AbstractSlotType type, int id) const;
    std::vector<VOAbstractSlot> GetSlots(AbstractSlotType type) const;

    // As it came with any answer. When that lacks it, all are asked for.
    void UpdateSlot(AbstractSlotType type, std::optional<VOAbstractSlot> slot);
    // What a job has brought is told only once: when that was lost, all that it may have changed is asked for.
    void TakeOverAll();

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void ReceivePrototypes(const GetAbstractSlotsPrototypesResponse& answer);
    bool HasPrototypeOf(const VOAbstractSlot& slot) const;
    Task WatchTheClock();
    void LookAtAll();
    void AssumeFinished(std::vector<VOAbstractSlot> ended);
    void AssumeFinished(const VOAbstractSlot& slot);
    void ReceiveEnd(AbstractSlotType type, const AssumeFinishedResponse& answer);

    AbstractSlotsService* service;
    ICardManager* cards;
    StaticBuildingManager* buildings;
    ParkService* park;
    std::optional<GetAbstractSlotsPrototypesResponse> prototypes;
    std::optional<std::vector<VOAbstractSlot>> slots;
    std::map<std::pair<AbstractSlotType, int>, double> nextQuestion;  // By slot: nobody asks again at once.
    double lastLook = 0;
    TaskHandle takingOver;
};

}  // namespace Verantis::Pavilo
