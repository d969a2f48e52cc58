/*
 * Turns the back end's JSON about places into records: prototypes, exhibits, and the places that
 * the player has. Prices take two steps: Fields fills the raw price texts, and AfterRead makes
 * prices and conditions from them, so it has to run second. The seconds left are turned into a
 * point in time on reading, so that TimeDelta can count down without a new answer.
 */
#include "breeding/slots/AbstractSlotsRecords.h"

#include "core/StringUtils.h"

namespace Verantis::Pavilo {

// --- Places

std::optional<VOPrice> VOAbstractSlotPrototype::PriceText::Read() const {
    // A missing amount means no price, but an amount of 0 with a currency is still a price, of 0.
    if (!Amount || Currency.empty()) return {};
    // Amount 50 with currency "premium" and nothing else gives Price 50, SellPrice 0, MinLevel 0
    // and the premium kind. Any other currency text counts as the default one.
    return VOPrice{.Id = Id.value_or(0),
                   .Price = *Amount,
                   .SellPrice = Normalized.value_or(0),
                   .MinLevel = MinLevel.value_or(0),
                   .Kind = Currency == "premium" ? Core::Currency::Premium : Core::Currency::Default};
}

std::vector<PriceCondition> VOAbstractSlotPrototype::PriceText::ReadConditions() const {
    if (Conditions.empty()) return {};
    return StringUtils::StringToJson(Conditions).As<std::vector<PriceCondition>>();
}

void VOAbstractSlotPrototype::Fields(JsonFields& json) {
    json("slot_id", SlotId)("nr", Number)("group", Group);
    json("breeding_chance", BreedingChance)("location_id", LocationId);
    json("price_id", price.Id)("price", price.Amount)("min_level", price.MinLevel)("normalized", price.Normalized);
    json("currency", price.Currency)("conditions", price.Conditions);
    json("alt_price_id", alternate.Id)("alt_price", alternate.Amount)("alt_min_level", alternate.MinLevel);
    json("alt_normalized", alternate.Normalized)("alt_currency", alternate.Currency);
    json("alt_conditions", alternate.Conditions);
}

void VOAbstractSlotPrototype::AfterRead() {
    Price = price.Read();
    AlternatePrice = alternate.Read();
    Conditions = price.ReadConditions();
    AlternateConditions = alternate.ReadConditions();
}

void VOExhibit::Fields(JsonFields& json) {
    json("card_id", CardId)("card_id_fossil", CardIdFossil)("card_id_dna", CardIdDna);
    json("duration_fossil", DurationFossil)("duration_dna", DurationDna);
    json("cooldown_fossil", CooldownFossil)("cooldown_dna", CooldownDna)("xp_fossil", XpFossil)("xp_dna", XpDna);
    json("price_fossil_id", PriceFossilId)("price_dna_id", PriceDnaId);
    json("fossil_price", PriceFossil)("dna_price", PriceDna)("dna_animals", DnaAnimalIds);
    json("dna_pin_per_hour_min", DnaPinPerHourMin)("dna_pin_per_hour_max", DnaPinPerHourMax);
    json("dna_pin_livetime_minute", DnaPinLivetimeMinute)("dna_pin_reduction_minute", DnaPinReductionMinute);
}

void VOAbstractEraSlotTemplate::Fields(JsonFields& json) {
    // Both bases read their keys from the same flat object.
    VOAbstractSlotPrototype::Fields(json);
    VOExhibit::Fields(json);
}

// --- What the player has

static std::optional<DeltaTime> ReadEnd(const Json& secondsLeft) {  // Parts of seconds count.
    // Null leaves the place without an end, which IsOnCooldown takes as 0 seconds left, so as no
    // rest.
    return secondsLeft.IsNull() ? std::nullopt : std::optional(DeltaTime::FromNow(secondsLeft));
}

std::optional<float> VOAbstractSlot::TimeDelta() const {
    return End ? std::optional(static_cast<float>(End->Remaining())) : std::nullopt;
}

void VOAbstractSlot::Fields(JsonFields& json) {
    json("id", Id)("owner_id", OwnerId)("slot_id", SlotId)("active", Active)("unlocked", Unlocked);
    json("nr", Number)("time_delta", End, ReadEnd)("time", TimeString);
    json("enclosure_instance_id", EnclosureInstanceId)("animal_id", AnimalId)("fodder", Fodder)("sure", IsSure);
    json("abstract_slot_era_staticbuildings_id", EraSlotId);
    json("last_pin_created", LastPinCreated)("last_pin_created_delta", LastPinDelta);
    // The exhibit's keys lie beside those of the place, not in an object of their own.
    Exhibit.Fields(json);
}

}  // namespace Verantis::Pavilo
