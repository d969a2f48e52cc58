/*
 * Prices and sends what the player pays for in the museum: starting, finishing and reactivating
 * staff work, and unlocking staff or exhibits. A staff request notes its price and the slot's
 * state when it is created, asks for confirmation once the price is validated, and sends its call
 * from PerformPurchase. Confirming compares that state with the present one, so a slot that went
 * from Occupied to Paused meanwhile cancels the purchase. On success the slots in the answer go to
 * the slots manager, where the models look them up.
 */
#include "breeding/museum/MuseumPayments.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "breeding/BreedingPayments.h"
#include "breeding/museum/MuseumManager.h"
#include "breeding/slots/AbstractSlotsManager.h"
#include "breeding/slots/AbstractSlotsMessages.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/model/ParkService.h"
#include "store/IPaymentManager.h"
#include "store/PriceOfTime.h"

namespace Verantis::Pavilo {

static constexpr const char* OwnerType = AbstractSlotsService::OwnerType;
static std::string TypeOf(const MuseumSlotModel& slot) { return EnumName(slot.Prototype().Type); }

const char* PortraitOf(const MuseumSlotModel& slot) {
    return slot.IsExplorer() ? "Forscher_icn_Profil" : "Laborantin_icn_Profil";
}

// --- Prices

static VOPrice PriceOf(const MuseumSlotModel& slot, const char* option, const std::string& constants) {
    const VOPrice& base = Service<IPaymentManager>()->GetBuyOption(option);
    // The option's price is multiplied into the factor: a price of 2 and a "_1" constant of 3 give
    // 6. Both constants default to 1, which leaves the option's price itself as the factor.
    const float factor = Const::GetNumberOr(constants + "_1", 1) * static_cast<float>(base.Price);
    const float power = Const::GetNumberOr(constants + "_2", 1);
    // Rests on the seconds left at this moment, so a price shown earlier may differ from one
    // worked out now.
    return {.Price = PriceOfTime<double>(slot.SecondsLeft(), factor, power), .Kind = base.Kind};
}

VOPrice FinishPrice(const MuseumSlotModel& slot) {
    // Both kinds of staff share the buy option, but the assistants' time is priced with constants
    // of their own.
    return PriceOf(slot, "accelerate_museum_slot",
                   slot.IsExplorer() ? "accelerate_museum_slot" : "accelerate_museum_slot_dna");
}
VOPrice ReactivatePrice(const MuseumSlotModel& slot) {
    // Here the same constants serve explorers and assistants.
    return PriceOf(slot, "reactivate_museum_slot", "reactivate_museum_slot");
}

// --- Work

// The last seconds may have passed while the question was open.
void MuseumSlotRequest::OnPopupConfirmation() { slot.State() == before ? PerformPurchase() : OnPopupCancel(); }

void MuseumSlotRequest::OnPerformPurchaseSuccess(const MuseumSlotPaymentResponse& response) {
    const Service<AbstractSlotsManager> slots;
    // The exhibit's slot is optional in the answer; without it, just the staff's own slot is
    // updated.
    if (response.Data.EraSlot) slots->UpdateSlot(AbstractSlotType::Era, response.Data.EraSlot);
    slots->UpdateSlot(slot.Prototype().Type, response.Data.Slot);
}

// The price comes from the exhibit, not from the staff slot. It is read before the parameter is
// moved from, because a base is initialised ahead of the members.
StartMuseumSlotRequest::StartMuseumSlotRequest(const MuseumSlotModel& slot, EraSlotModel exhibit)
    : MuseumSlotRequest(slot, slot.IsExplorer() ? exhibit.Prototype().PriceFossil : exhibit.Prototype().PriceDna),
      exhibit(std::move(exhibit)) {}

void StartMuseumSlotRequest::OnValidatePriceSuccess() {
    const bool isHunt = slot.IsExplorer();
    // May be null, as CardDna gives null for an exhibit without such a card; the text then gets an
    // empty name.
    const CardPointer card = isHunt ? exhibit.CardFossil() : exhibit.CardDna();
    ShowConfirmationPopup({.Title = Loca::Get(isHunt ? "start_fossil_slot_title" : "museum_dna_gatherer_start"),
                           .Content = Loca::Get(isHunt ? "start_fossil_slot_content" : "start_dna_slot_content",
                                                {{"card", card ? card->Translation() : ""}}),
                           .Card = card});
}

void StartMuseumSlotRequest::PerformPurchase() {
    const VOStaticBuilding* museum = Service<MuseumManager>()->GetMuseumVo();
    // The call needs the museum's id, so without a museum the request fails before anything is
    // sent.
    if (!museum) return OnFail(PaymentFailure::Invalid);
    const VOAbstractEraSlotTemplate& wanted = exhibit.Prototype();
    // The plain arguments describe the staff slot and the museum. The exhibit travels as a JSON
    // object of strings: its era, its number and its id.
    Send(Service<AbstractSlotsService>()->Museum.Start, slot.Id(), museum->Id, OwnerType, slot.Prototype().Number,
         TypeOf(slot), std::nullopt,
         Json::Object(
             {{"group", wanted.Group}, {"nr", std::to_string(wanted.Number)}, {"id", std::to_string(exhibit.Id())}}));
}

void StartMuseumSlotRequest::OnPerformPurchaseSuccess(const MuseumSlotPaymentResponse& response) {
    // The base goes first, so that the slots have been handed over before the started message
    // below is published.
    MuseumSlotRequest::OnPerformPurchaseSuccess(response);
    const Service<ICardManager> cards;
    // A card in the answer spares reloading them all. Without one, a hunt leaves the player's
    // cards as they are.
    if (response.Data.Card) {
        cards->UpdateUserCard(*response.Data.Card);
    } else if (!slot.IsExplorer()) {
        cards->RefreshCards();  // The laboratory has taken a bone.
    }
    if (!slot.IsExplorer()) Service<ParkService>()->getDynamicPins(true);  // Relatives have samples for it.
    Bus->Publish(AbstractSlotStartedMessage(this, slot.Prototype().Type, slot.Prototype().SlotId));
}

// The price is worked out here, from the seconds left when the request is created.
FinishMuseumSlotRequest::FinishMuseumSlotRequest(const MuseumSlotModel& slot)
    : MuseumSlotRequest(slot, FinishPrice(slot)) {}

void FinishMuseumSlotRequest::OnValidatePriceSuccess() {
    // The stem of the text keys: accelerate_dna_slot becomes accelerate_dna_slot_title_active and
    // accelerate_dna_slot_content_active.
    const std::string question = slot.IsExplorer() ? "accelerate_fossil_slot" : "accelerate_dna_slot";
    ShowConfirmationPopup({.Title = Loca::Get(question + "_title_active"),
                           .Content = Loca::Get(question + "_content_active"),
                           .Card = slot.Card()});
}

void FinishMuseumSlotRequest::PerformPurchase() {
    Send(Service<AbstractSlotsService>()->Museum.Accelerate, slot.Id(), OwnerType, TypeOf(slot));
}

ReactivateMuseumSlotRequest::ReactivateMuseumSlotRequest(const MuseumSlotModel& slot)
    : MuseumSlotRequest(slot, ReactivatePrice(slot)) {}

void ReactivateMuseumSlotRequest::OnValidatePriceSuccess() {
    // The title is common to both kinds of staff; the content and the portrait tell them apart.
    ShowConfirmationPopup({.Title = Loca::Get("accelerate_fossil_slot_title_inactive"),
                           .Content = Loca::Get(slot.IsExplorer() ? "accelerate_fossil_slot_content_inactive"
                                                                  : "accelerate_dna_slot_content_inactive"),
                           .Icon = PortraitOf(slot),
                           .ConfirmOnly = true});
}

void ReactivateMuseumSlotRequest::PerformPurchase() {
    Send(Service<AbstractSlotsService>()->Museum.Reactivate, slot.Id(), OwnerType, TypeOf(slot));
}

// --- More staff, more exhibits

std::shared_ptr<IPaymentRequest> UnlockStaffRequest(const MuseumSlotModel& slot) {
    const std::string question = slot.IsExplorer() ? "unlock_fossil_slot" : "unlock_dna_slot";
    PaymentConfirmation confirmation{.Title = Loca::Get(question + "_title"),
                                     .Content = Loca::Get(question + "_content"),
                                     .Icon = PortraitOf(slot),
                                     .ConfirmOnly = true};
    // A template without a price is passed on with a default VOPrice. The confirmation is moved
    // from here and must not be used afterwards.
    return std::make_shared<UnlockMuseumSlotRequest>(
        slot.PrototypePointer(), slot.Prototype().Price.value_or(VOPrice()), false, std::move(confirmation));
}

std::shared_ptr<IPaymentRequest> UnlockEraSlotRequest(const EraSlotModel& exhibit) {
    // For an unknown fossil this is the placeholder card, whose name is made from the era.
    const CardPointer card = exhibit.CardFossil();
    PaymentConfirmation confirmation{
        .Title = Loca::Get("fossil_slot_animal_unlock_title"),
        .Content = Loca::Get("fossil_slot_animal_unlock_content", {{"animal", card ? card->Translation() : ""}}),
        .Card = card};
    return std::make_shared<UnlockMuseumSlotRequest>(
        exhibit.PrototypePointer(), exhibit.Prototype().Price.value_or(VOPrice()), false, std::move(confirmation));
}

}  // namespace Verantis::Pavilo
