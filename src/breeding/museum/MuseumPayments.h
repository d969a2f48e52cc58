#pragma once

#include "breeding/museum/MuseumSlots.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

struct MuseumSlotData {
    std::optional<VOAbstractSlot> Slot, EraSlot;
    CardPointer Card;  // Of which the player has less now; null: none.
    void Fields(JsonFields& json) { json("slot", Slot)("foreign_slot", EraSlot)("card", Card); }
};
struct MuseumSlotPaymentResponse : PaymentAnswer<MuseumSlotData> {};

// What the museum's staff is paid for. Their places change with the answer.
class MuseumSlotRequest : public BasePaymentRequest<MuseumSlotPaymentResponse> {
protected:
    MuseumSlotRequest(MuseumSlotModel slot, const VOPrice& price)
        : BasePaymentRequest({price}), slot(std::move(slot)), before(this->slot.State()) {}
    void OnPopupConfirmation() override;
    void OnPerformPurchaseSuccess(const MuseumSlotPaymentResponse& response) override;
    const MuseumSlotModel slot;

private:
    const MuseumSlotState before;
};

// Sends an explorer to an exhibit's fossil, or lets an assistant gather its genes.
class StartMuseumSlotRequest : public MuseumSlotRequest {
public:
    StartMuseumSlotRequest(const MuseumSlotModel& slot, EraSlotModel exhibit);

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const MuseumSlotPaymentResponse& response) override;

private:
    const EraSlotModel exhibit;
};

class FinishMuseumSlotRequest : public MuseumSlotRequest {
public:
    explicit FinishMuseumSlotRequest(const MuseumSlotModel& slot);

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
};

// Ends a pause.
class ReactivateMuseumSlotRequest : public MuseumSlotRequest {
public:
    explicit ReactivateMuseumSlotRequest(const MuseumSlotModel& slot);

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
};

std::shared_ptr<IPaymentRequest> UnlockStaffRequest(const MuseumSlotModel& slot);
std::shared_ptr<IPaymentRequest> UnlockEraSlotRequest(const EraSlotModel& exhibit);

VOPrice FinishPrice(const MuseumSlotModel& slot);
VOPrice ReactivatePrice(const MuseumSlotModel& slot);
const char* PortraitOf(const MuseumSlotModel& slot);

}  // namespace Verantis::Pavilo
