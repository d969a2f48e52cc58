/*
 * Declares the payment requests for breeding places and the answers they get. BreedingSlotRequest
 * is the base for what happens in a place: it remembers the state at creation, compares it on
 * confirmation and applies the answer, while the derived classes bring the price, the question and
 * the call. Unlocking has a base of its own, because its answer is a bare slot.
 */
#pragma once

#include "breeding/BreedingSlotModel.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// Shared by starting, finishing, fodder and cooldown. Slot and Data can each be missing, so check
// them before use.
struct BreedingSlotData {
    bool Success = false;
    std::optional<VOAbstractSlot> Slot;
    std::shared_ptr<GrantedData> Data;  // Null: nothing.
    void Fields(JsonFields& json) { json("success", Success)("slot", Slot)("data", Data); }
};
struct BreedingSlotPaymentResponse : PaymentAnswer<BreedingSlotData> {};

// Takes over what has changed in the station.
void UpdatePlace(const BreedingSlotPaymentResponse& response);

// Of any place in the station or the museum.
struct UnlockAbstractSlotPaymentResponse : PaymentAnswer<VOAbstractSlot> {};

// What happens in a place of the station changes with the answer.
class BreedingSlotRequest : public BasePaymentRequest<BreedingSlotPaymentResponse> {
public:
    const BreedingSlotModel Slot;

protected:
    // Slot must stay declared before wasActive and wasBusy: members are initialized in the order
    // of declaration, and both are read from it.
    BreedingSlotRequest(BreedingSlotModel slot, const VOPrice& price)
        : BasePaymentRequest({price}), Slot(std::move(slot)), wasActive(Slot.IsActive()), wasBusy(Slot.IsBusy()) {}
    void OnPopupConfirmation() override;
    void OnPerformPurchaseSuccess(const BreedingSlotPaymentResponse& response) override;
    void AskAboutAnimal(const std::string& question, const CardPointer& card, float chance,
                        const std::string& consequence = "");

private:
    const bool wasActive, wasBusy;
};

class StartBreedingRequest : public BreedingSlotRequest {
public:
    StartBreedingRequest(BreedingSlotModel slot, CardPointer animal, GameEntity& enclosure);
    const CardPointer AnimalCard;
    const Ref<GameEntity> Enclosure;

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;

private:
    // Read at creation, so sending the purchase doesn't depend on the enclosure still being there.
    const int enclosureId;
};

// With the chance that it has, or with a sure success for more.
class InstantFinishBreedingRequest : public BreedingSlotRequest {
public:
    InstantFinishBreedingRequest(const BreedingSlotModel& slot, bool successful);

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;

private:
    // Decides the price, the question and the call together.
    const bool successful;
};

class BuyBreedingFodderRequest : public BreedingSlotRequest {
public:
    explicit BuyBreedingFodderRequest(const BreedingSlotModel& slot) : BreedingSlotRequest(slot, slot.FodderPrice()) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
};

class AbstractSlotSkipCooldownRequest : public BreedingSlotRequest {
public:
    explicit AbstractSlotSkipCooldownRequest(const BreedingSlotModel& slot)
        : BreedingSlotRequest(slot, slot.SkipCooldownPrice()) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
};

// Buys a place. Whoever has asked already needs no question.
class UnlockMuseumSlotRequest : public BasePaymentRequest<UnlockAbstractSlotPaymentResponse> {
public:
    UnlockMuseumSlotRequest(SlotPrototypePointer prototype, const VOPrice& price, bool isAlternatePrice,
                            std::optional<PaymentConfirmation> question = {});

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const UnlockAbstractSlotPaymentResponse& response) override;

private:
    const SlotPrototypePointer prototype;
    const bool isAlternatePrice;
    // None: the purchase is made as soon as the price is validated.
    const std::optional<PaymentConfirmation> question;
};

// A function in spite of its name: it returns an UnlockMuseumSlotRequest with a question, at the
// regular price.
std::shared_ptr<IPaymentRequest> BuyBreedingSlotRequest(const BreedingSlotModel& slot);

}  // namespace Verantis::Pavilo
