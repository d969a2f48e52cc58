#pragma once

#include "breeding/BreedingPayments.h"
#include "core/DeltaTime.h"

// Breedings as the back end knew them before the station had places. Nobody asks for them in this way any more.
namespace Verantis::Pavilo {

struct VOBreeding {
    int Id = 0;
    std::optional<int> EnclosureInstanceId;
    float BaseBreedingProp = 0;  // In percent.
    std::optional<DeltaTime> CompletionDeltaTime;
    bool Fodder = false;
    bool Finished = false;
    bool FinishedAssumed = false;
    CardPointer Card;
    Ref<GameEntity> Enclosure;

    float BreedingProb() const;  // With all that helps.
    void Fields(JsonFields& json);
};

struct AssumeBreedingFinishedResponse {
    std::string Error;
    bool Success = false;
    CardPointer GrantedCard;
    std::shared_ptr<ReceivedXp> GrantedXp;
    int CardCount = 0;
    int SlotId = 0;
    int BreedingId = 0;
    Json Slot;
    void Fields(JsonFields& json) {
        json("error", Error)("success", Success)("granted_card", GrantedCard)("granted_xp", GrantedXp);
        json("granted_card_count", CardCount)("slot_id", SlotId)("breeding_id", BreedingId)("slot", Slot);
    }
};

}  // namespace Verantis::Pavilo
