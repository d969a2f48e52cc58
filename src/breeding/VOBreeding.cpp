/*
 * Maps a breeding record to JSON, works out its breeding probability and passes the answers to
 * breeding payments on. The handlers for those answers are connected once, in the service's
 * constructor.
 */
#include "breeding/VOBreeding.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<BreedingPaymentService> offer;

BreedingPaymentService::BreedingPaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {
    breed.OnComplete.Connect(this, UpdatePlace);
    buyBreedingSlot.OnComplete.Connect(this, [](const BuyBreedingSlotResponse& response) {
        Service<AbstractSlotsManager>()->UpdateSlot(AbstractSlotType::Breeding, response.Data);
    });
}
BreedingPaymentService::~BreedingPaymentService() = default;

float VOBreeding::BreedingProb() const {
    using namespace BreedingConstants;
    const auto gain = [this](EnclosureObjectType type, float percent) {
        return HasBonus(Enclosure.Get(), type) ? percent : 0;
    };
    // Gains are added, not multiplied: with fodder and a waterhole but no lair the result is
    // BaseBreedingProp + ProbGainFodder + ProbGainWaterhole.
    return BaseBreedingProp + (Fodder ? ProbGainFodder : 0) + gain(EnclosureObjectType::Waterhole, ProbGainWaterhole) +
           gain(EnclosureObjectType::Lair, ProbGainLair);
}

void VOBreeding::Fields(JsonFields& json) {
    // breeding_prob stands for the base alone; BreedingProb() adds the gains on top.
    json("breeding_id", Id)("enclosure_instance_id", EnclosureInstanceId)("breeding_prob", BaseBreedingProp);
    json("completion_delta_time", CompletionDeltaTime, DeltaTime::Read);
    json("Fodder", Fodder)("Finished", Finished)("Card", Card)("FinishedAssumed", FinishedAssumed);
}

}  // namespace Verantis::Pavilo
