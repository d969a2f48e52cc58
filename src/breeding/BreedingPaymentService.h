/*
 * Declares the remote calls that pay for breeding, with the type of answer each one gets.
 */
#pragma once

#include "backend/JsonCall.h"
#include "breeding/BreedingPayments.h"

namespace Verantis::Pavilo {

// Its data is the slot itself, which the service's constructor passes on to the slots manager.
struct BuyBreedingSlotResponse : PaymentAnswer<VOAbstractSlot> {};

struct BuyBreedingFodderResponse : PaymentAnswer<Json> {};

class BreedingPaymentService : public BaseService {
public:
    explicit BreedingPaymentService(IRemoteServices* remoting);
    ~BreedingPaymentService() override;
    TsJsonCall<BreedingSlotPaymentResponse(int slotId, int enclosureId)> breed{*this, "breed"};
    TsJsonCall<BuyBreedingFodderResponse(int breedingId)> buyBreedingFodder{*this, "buyBreedingFodder"};
    TsJsonCall<BuyBreedingSlotResponse(int slotId)> buyBreedingSlot{*this, "buyBreedingSlot"};
};

}  // namespace Verantis::Pavilo
