/*
 * Connects the answers of the payment calls to the slots manager, so a completed call updates the
 * place whoever made it.
 */
#include "breeding/BreedingPaymentService.h"

#include "breeding/slots/AbstractSlotsManager.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<BreedingPaymentService> offerBreedingPaymentService;

BreedingPaymentService::BreedingPaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {
    // The same function serves BreedingSlotRequest, so both ways refresh the notifications too.
    breed.OnComplete.Connect(this, UpdatePlace);
    buyBreedingSlot.OnComplete.Connect(this, [](const BuyBreedingSlotResponse& response) {
        Service<AbstractSlotsManager>()->UpdateSlot(AbstractSlotType::Breeding, response.Data);
    });
}
BreedingPaymentService::~BreedingPaymentService() = default;

}  // namespace Verantis::Pavilo
