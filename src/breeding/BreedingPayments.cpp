/*
 * Carries out the purchases for breeding places: starting, finishing early, fodder, skipping the
 * cooldown and unlocking. Once the price is validated, OnValidatePriceSuccess puts a question to
 * the player; PerformPurchase then sends a call of AbstractSlotsService, and the answer updates
 * the slot. Requests about what happens in a place check its state again between question and
 * purchase, because time runs on while the popup is open. An unlock can go without the question.
 */
#include "breeding/BreedingPayments.h"

#include "breeding/slots/AbstractSlotsManager.h"
#include "breeding/slots/AbstractSlotsMessages.h"
#include "breeding/slots/AbstractSlotsService.h"
#include "cards/BreedingCardInfo.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/buildings/StaticBuildingManager.h"
#include "park/buildings/StaticBuildingRecords.h"
#include "park/objects/EnclosureDataProvider.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

static constexpr const char* OwnerType = AbstractSlotsService::OwnerType;
static const std::string Breeding = EnumName(AbstractSlotType::Breeding);

// --- Breedings

void UpdatePlace(const BreedingSlotPaymentResponse& response) {
    Service<AbstractSlotsManager>()->UpdateSlot(AbstractSlotType::Breeding, response.Data.Slot);
    Service<IBackendNotificationManager>()->RefreshNotifications();
}

// Its last seconds may have passed while the question was open.
void BreedingSlotRequest::OnPopupConfirmation() {
    // Slot looks up the present state, while wasActive and wasBusy are from the creation of the
    // request. If the breeding has ended since, IsActive has gone from true to false, and the
    // purchase is dropped like a cancelled one instead of paying for time that is over.
    const bool isAsBefore = Slot.IsActive() == wasActive && Slot.IsBusy() == wasBusy;
    isAsBefore ? PerformPurchase() : OnPopupCancel();
}

void BreedingSlotRequest::OnPerformPurchaseSuccess(const BreedingSlotPaymentResponse& response) {
    UpdatePlace(response);
}

// The question is the start of the localization keys: "purchase_breed" leads to
// "purchase_breed_title" and "purchase_breed_content". Both texts must exist for each question
// passed in.
void BreedingSlotRequest::AskAboutAnimal(const std::string& question, const CardPointer& card, float chance,
                                         const std::string& consequence) {
    ShowConfirmationPopup({
        .Title = Loca::Get(question + "_title"),
        .Content = Loca::Get(question + "_content", {{"animal", card ? card->Translation() : ""}}) + consequence,
        .Card = card,
        .AdditionalData = {{PopupDisplayData::ValueTypes::BreedingChance, ChanceText(chance),
                            Loca::Get("breeding_slot_view_model_breeding_chance")}},
    });
}

static std::shared_ptr<BreedingCardInfo> InfoOf(const CardPointer& card) {
    return Need(card.get()).GetCardInfo<BreedingCardInfo>();
}

// The base is initialized first, so the price is read from the animal before AnimalCard moves it
// away.
StartBreedingRequest::StartBreedingRequest(BreedingSlotModel slot, CardPointer animal, GameEntity& enclosure)
    : BreedingSlotRequest(std::move(slot), InfoOf(animal)->BreedingPrice),
      AnimalCard(std::move(animal)),
      Enclosure(&enclosure),
      enclosureId(Need(enclosure.GetModule<EnclosureDataProvider>()).Id()) {}

void StartBreedingRequest::OnValidatePriceSuccess() {
    // The chance of the species with the enclosure's objects and the upgrades. Fodder is not in
    // it, unlike in BreedingSlotModel::BreedingProb.
    AskAboutAnimal("purchase_breed", AnimalCard, ChanceIn(Enclosure.Get(), InfoOf(AnimalCard)->BreedingProb));
}

// None until the back end has told.
static std::optional<int> BuildingOf(AbstractSlotType type) {
    // Any type other than Breeding is taken for the museum, so a further type would need its own
    // case here.
    const bool isStation = type == AbstractSlotType::Breeding;
    const auto* building = Service<StaticBuildingManager>()->GetStaticBuildingByType(
        isStation ? StaticBuildingType::BreedingStation : StaticBuildingType::Museum);
    return building ? std::optional(building->Id) : std::nullopt;
}

void StartBreedingRequest::PerformPurchase() {
    const std::optional<int> station = BuildingOf(AbstractSlotType::Breeding);
    // Without the id of the station the call can't be made, so the request fails before anything
    // is sent.
    if (!station) return OnFail(PaymentFailure::Invalid);
    Send(Service<AbstractSlotsService>()->Breeding.Start, Slot.Id(), *station, OwnerType, Slot.Prototype().Number,
         Breeding, std::nullopt, Json::Object({{"enclosure_id", enclosureId}}));
}

// The price is worked out once, here, and doesn't fall with the time left while the popup is open.
InstantFinishBreedingRequest::InstantFinishBreedingRequest(const BreedingSlotModel& slot, bool successful)
    : BreedingSlotRequest(slot, successful ? slot.InstantSuccessFinishPrice() : slot.InstantFinishPrice()),
      successful(successful) {}

void InstantFinishBreedingRequest::OnValidatePriceSuccess() {
    const std::string question = "purchase_breed_instant_finish";
    // Even the ordinary finish is sure from 100 percent on: a chance of 105 asks the "_successful"
    // question and shows 100, while 70 asks the plain one and shows 70.
    const bool isSure = successful || Slot.BreedingProb() >= 100;
    // The sentence about the rest appears only if there is one; at 0 seconds nothing is appended.
    const float rest = Slot.SecondsOfRest();
    AskAboutAnimal(isSure ? question + "_successful" : question, Slot.BreedingCard(),
                   isSure ? 100 : Slot.BreedingProb(),
                   rest > 0 ? "\n" + Loca::Get(question + "_rest", {{"time", DateUtils::DurationString(rest)}}) : "");
}

void InstantFinishBreedingRequest::PerformPurchase() {
    const Service<AbstractSlotsService> service;
    // The same flag has chosen the price in the constructor, so the call always fits what is paid.
    Send(successful ? service->finishBreedingWithSuccess : service->Breeding.Accelerate, Slot.Id(), OwnerType,
         Breeding);
}

void BuyBreedingFodderRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({.Title = Loca::Get("purchase_breeding_fodder_title"),
                           .Content = Loca::Get("purchase_breeding_fodder_content"),
                           .Icon = NotificationIcons::Breeding});
}

void BuyBreedingFodderRequest::PerformPurchase() {
    // Fodder is an upgrade of the slot and not a call of its own; the JSON says which upgrade is
    // meant.
    Send(Service<AbstractSlotsService>()->upgrade, Slot.Id(), OwnerType, Breeding, Json::Object({{"fodder", 1}}));
}

void AbstractSlotSkipCooldownRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({.Title = Loca::Get("purchase_breed_skip_cooldown_title"),
                           .Content = Loca::Get("purchase_breed_skip_cooldown_content"),
                           .Card = Slot.BreedingCard()});
}

void AbstractSlotSkipCooldownRequest::PerformPurchase() {
    Send(Service<AbstractSlotsService>()->Breeding.Reactivate, Slot.Id(), OwnerType, Breeding);
}

// --- Places

UnlockMuseumSlotRequest::UnlockMuseumSlotRequest(SlotPrototypePointer prototype, const VOPrice& price,
                                                 bool isAlternatePrice, std::optional<PaymentConfirmation> question)
    : BasePaymentRequest({price}),
      prototype(std::move(prototype)),
      isAlternatePrice(isAlternatePrice),
      question(std::move(question)) {}

void UnlockMuseumSlotRequest::OnValidatePriceSuccess() {
    // Without a question the purchase follows at once.
    question ? ShowConfirmationPopup(*question) : PerformPurchase();
}

void UnlockMuseumSlotRequest::PerformPurchase() {
    const std::optional<int> building = BuildingOf(prototype->Type);
    // The building depends on the type of the prototype, as this request serves the station and
    // the museum alike.
    if (!building) return OnFail(PaymentFailure::Invalid);
    const std::string& group = prototype->Group;
    // An empty group is sent as no group at all.
    Send(Service<AbstractSlotsService>()->unlock, *building, OwnerType, prototype->Number, EnumName(prototype->Type),
         group.empty() ? std::nullopt : std::optional(group), isAlternatePrice);
}

void UnlockMuseumSlotRequest::OnPerformPurchaseSuccess(const UnlockAbstractSlotPaymentResponse& response) {
    // The slot is updated before the message goes out, so listeners already find the place
    // unlocked.
    Service<AbstractSlotsManager>()->UpdateSlot(prototype->Type, response.Data);
    Bus->Publish(AbstractSlotUnlockedMessage(this));
}

std::shared_ptr<IPaymentRequest> BuyBreedingSlotRequest(const BreedingSlotModel& slot) {
    // The same price goes into the question and the request, so the player pays what was shown. A
    // prototype without a price gives a default VOPrice.
    const VOPrice price = slot.Prototype().Price.value_or(VOPrice());
    PaymentConfirmation question{
        .Title = Loca::Get("purchase_breeding_slot_title"),
        .Content = Loca::Get("purchase_breeding_slot_content",
                             {{"price", price.Price}, {"currency", Loca::Get(price.GetCurrencyLocaKey())}}),
        .Icon = "icon_diamond"};
    return std::make_shared<UnlockMuseumSlotRequest>(slot.PrototypePointer(), price, false, std::move(question));
}

}  // namespace Verantis::Pavilo
