/*
 * Adds up the chance of a breeding record and maps its fields to JSON.
 */
#include "breeding/BreedingRecords.h"

namespace Verantis::Pavilo {

float VOBreeding::BreedingProb() const {
    using namespace BreedingConstants;
    // Each type of object counts once, however many the enclosure holds.
    const auto gain = [this](EnclosureObjectType type, float percent) {
        return HasBonus(Enclosure.Get(), type) ? percent : 0;
    };
    return BaseBreedingProp + (Fodder ? ProbGainFodder : 0) + gain(EnclosureObjectType::Waterhole, ProbGainWaterhole) +
           gain(EnclosureObjectType::Lair, ProbGainLair);
}

// Enclosure isn't among the fields; it has to be set separately for its objects to count.
void VOBreeding::Fields(JsonFields& json) {
    json("breeding_id", Id)("enclosure_instance_id", EnclosureInstanceId)("breeding_prob", BaseBreedingProp);
    json("completion_delta_time", CompletionDeltaTime, DeltaTime::Read);
    json("Fodder", Fodder)("Finished", Finished)("Card", Card)("FinishedAssumed", FinishedAssumed);
}

}  // namespace Verantis::Pavilo
