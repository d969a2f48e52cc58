/*
 * Ties the fields of each template to their names in the back end's JSON. An override first calls
 * Fields of its base, so that the id, the card and the object type are covered as well. Words for
 * kinds pass through ReadKind and become enum values.
 */
#include "park/definitions/ParkTemplates.h"

#include <cmath>

#include "core/Logger.h"

namespace Verantis::Pavilo {

namespace {

// A kind that this client doesn't know costs the objects what is special about it, and not the player the objects.
template <class Kind>
Kind ReadKind(const Json& json) {
    // Case doesn't matter: "Shop" and "shop" are the same. An empty word becomes None silently, an
    // unknown one with a warning.
    const std::optional<Kind> kind = ParseEnum<Kind>(json.Text(), IgnoreCase);
    if (!kind && !json.Text().empty()) Logger::Log("[Park]There is no kind " + json.Text(), LogLevel::Warning);
    return kind.value_or(Kind::None);
}

}  // namespace

void VOParkObjectTemplate::Fields(JsonFields& json) {
    json("id", Id)("card_id", CardId)("game_object_type", GameObjectType);
}

void VOAnimalsTemplate::Fields(JsonFields& json) {
    VOParkObjectTemplate::Fields(json);
    json("animal_id", AnimalId)("parent_id", ParentId);
    json("need_food", NeedFood)("need_fun", NeedFun)("need_care", NeedCare)("need_xp", NeedXp);
    json("allowed_enclosure_types", AllowedEnclosureTypes)("required_space", RequiredSpace);
    json("max_roommates", MaxRoommates)("breeding_prob", BreedingProb)("breeding_duration", BreedingDuration);
    json("popularity", Popularity);
}

void VOBuildingTemplate::Fields(JsonFields& json) {
    VOParkObjectTemplate::Fields(json);
    json("building_type", Type, ReadKind<BuildingType>)("build_duration", BuildDuration);
    json("income", Income)("max_income", MaxIncome);
}

// A hundred times the income.
float VOBuildingTemplate::FullTill() const { return std::nearbyint(Income * 1000) / 10; }

void VODecorationTemplate::Fields(JsonFields& json) {
    VOParkObjectTemplate::Fields(json);
    json("decoration_type", Type, ReadKind<DecorationType>)("popularity", Popularity)("need_xp", NeedXp);
}

// Builds on the decoration's fields, so its kind, popularity and experience are covered too.
void VOEnclosureDecorationTemplate::Fields(JsonFields& json) {
    VODecorationTemplate::Fields(json);
    json("allowed_enclosure_types", AllowedEnclosureType)("bonus_xp", BonusXp)("bonus_type", BonusType);
}

// Has no base template, so it names its id and card itself.
void VOAttachmentTemplate::Fields(JsonFields& json) {
    json("id", Id)("card_id", CardId)("type_flags", TypeFlags);
    json("ground_type", GroundType)("attachment_type", AttachmentType);
}

// AttachmentTemplate has no field here. UpdateOrExtendTemplates copies whole records, so an update
// also replaces that link with the newer template's, which is null unless somebody has set it.
void VOEnclosureTemplate::Fields(JsonFields& json) {
    VOParkObjectTemplate::Fields(json);
    json("enclosure_types", EnclosureTypes)("xp_factor", XpFactor);
}

// An object of an unknown kind gets None, but its bonuses and enclosure types are still read.
void VOEnclosureObjectTemplate::Fields(JsonFields& json) {
    VOParkObjectTemplate::Fields(json);
    json("enclosure_object_type", Type, ReadKind<EnclosureObjectType>)("bonus_food", BonusFood)("bonus_fun", BonusFun)(
        "bonus_care", BonusCare);
    json("allowed_enclosure_types", AllowedEnclosureTypes);
}

void VOLandmarkTemplate::Fields(JsonFields& json) {
    VOParkObjectTemplate::Fields(json);
    json("chargeable", Chargeable)("charge_price", ChargePrice)("charge_currency", ChargeCurrency);
    json("charges", Charges)("rewards_active", RewardsActive)("reward_duration", RewardDuration);
}

}  // namespace Verantis::Pavilo
