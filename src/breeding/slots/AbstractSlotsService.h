#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "breeding/slots/AbstractSlotsRecords.h"

namespace Verantis::Pavilo {

struct BreedingSlotPaymentResponse;
struct MuseumSlotPaymentResponse;
struct UnlockAbstractSlotPaymentResponse;

// All places of a kind, and what the back end tells about the kind.
template <class Prototype>
struct VOAbstractSlotsPrototypesResponse {
    std::string Name;
    int Type = 0;
    int SlotTypeId = 0;
    int TotalSlots = 0;
    bool IsGrouped = false;                 // By era.
    std::vector<std::string> GameEntities;  // That they are for.
    std::map<std::string, int> Order;       // Of the eras.
    std::vector<std::shared_ptr<const Prototype>> Slots;
    void Fields(JsonFields& json) {  // Of the kind itself.
        json("name", Name)("type", Type)("slot_type_id", SlotTypeId)("total", TotalSlots);
        json("is_grouped", IsGrouped)("game_objects", GameEntities);
    }
};

struct GetAbstractSlotsPrototypesResponse {
    VOAbstractSlotsPrototypesResponse<VOAbstractSlotPrototype> Breeding, Fossil, Dna;
    VOAbstractSlotsPrototypesResponse<VOAbstractEraSlotTemplate> Era;  // By era, the latest first.
    Json Record;                                                       // For the cache.
    void FromJson(const Json& json);  // Throws when a kind has none: what is kept on the disk would lack it for good.
    Json ToJson() const { return Record; }
};

struct GetAbstractSlotsResponse {
    std::vector<VOAbstractSlot> Slots;  // Of all kinds.
    void FromJson(const Json& json);
};

struct AssumeFinishedResponse {
    bool Success = false;
    VOAbstractSlot Slot;
    Json Data;
    void Fields(JsonFields& json) { json("success", Success)("slot", Slot)("data", Data); }
};

// What can be bought for any job. The station and the museum are answered differently.
template <class Answer>
struct SlotPurchases {
    explicit SlotPurchases(BaseService& service)
        : Start(service, "start"), Accelerate(service, "accelerate"), Reactivate(service, "reactivate") {}

    TsJsonCall<Answer(int slotId, int buildingId, std::string ownerType, int number, std::string slotType,
                      std::optional<std::string> group, Json payload)>
        Start;
    TsJsonCall<Answer(int slotId, std::string ownerType, std::string slotType)> Accelerate, Reactivate;
};

// All calls about places. The question whether a job is done names the kind of the place first, purchases its owner.
class AbstractSlotsService : public BaseService {
public:
    static constexpr const char* OwnerType = "static_building";  // All of them lie in the station or the museum.
    explicit AbstractSlotsService(IRemoteServices* remoting);
    ~AbstractSlotsService() override;

    TsJsonCall<GetAbstractSlotsPrototypesResponse()> getPrototypes{*this, "getPrototypes"};
    TsJsonCall<GetAbstractSlotsResponse()> getAbstractSlots{*this, "getAbstractSlots"};
    TsJsonCall<AssumeFinishedResponse(int slotId, std::string slotType, std::string ownerType)> assumeFinished{
        *this, "assumeFinished"};

    SlotPurchases<BreedingSlotPaymentResponse> Breeding{*this};
    SlotPurchases<MuseumSlotPaymentResponse> Museum{*this};
    TsJsonCall<BreedingSlotPaymentResponse(int slotId, std::string ownerType, std::string slotType)>
        finishBreedingWithSuccess{*this, "finishBreedingWithSuccess"};
    TsJsonCall<BreedingSlotPaymentResponse(int slotId, std::string ownerType, std::string slotType, Json payload)>
        upgrade{*this, "upgrade"};
    TsJsonCall<UnlockAbstractSlotPaymentResponse(int buildingId, std::string ownerType, int number,
                                                 std::string slotType, std::optional<std::string> group,
                                                 bool useAlternatePrice)>
        unlock{*this, "unlock"};
};

}  // namespace Verantis::Pavilo
