// What is bred in the station. The chance is that of the species, with all that helps: clients reckon likewise.
#include <algorithm>
#include <cmath>

#include "devserver/Catalogue.h"
#include "devserver/Chance.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/StaticBuildings.h"
#include "devserver/calls/Statistics.h"
#include "devserver/calls/TimedSlots.h"
#include "devserver/events/MiniEvents.h"

namespace DevServer {

namespace {

// Throws when either the species or its card is unknown, so callers may use the card unchecked.
// StartBreeding also leans on this when it looks up the prototype again afterwards.
const JsonObject& CardOf(Request& request, const JsonObject& slot) {
    const JsonObject* animal = FindPrototype(request.World, Animals, Whole(slot, "animal_id"));
    const JsonObject* card = animal ? FindCard(request.World, Whole(*animal, "card_id")) : nullptr;
    if (!card) throw ServerException("There is no such animal.");
    return *card;
}

// --- The beginning

bool IsGrown(Request& request, const JsonObject& animal) {
    // The prototype of a young animal names its "parent_id", the same field by which BabyOf finds
    // the young of a species.
    return !PrototypeOf(request.World, Animals, animal).contains("parent_id");
}

// The species that can be bred in an enclosure: it has grown animals of both genders.
int64_t SpeciesIn(Request& request, int64_t enclosure) {
    int64_t species = 0;
    bool hasMale = false;
    bool hasFemale = false;
    for (const Json& each : OwnRecords(request, Animals)) {
        const JsonObject& animal = each.as_object();
        if (Whole(animal, "enclosure_instance_id") != enclosure || !IsGrown(request, animal)) continue;
        species = Whole(animal, "animal_id");
        (Text(animal, "gender") == "male" ? hasMale : hasFemale) = true;
    }
    // An enclosure that is empty or unknown ends here too, since no record sets either flag.
    if (!hasMale || !hasFemale) RefusePurchase("There is no couple in this enclosure.");
    return species;
}

// The first baby always comes, and no species has bad luck twice in a row: players read that they will have more luck.
bool MustSucceed(Request& request, int64_t animal) {
    const std::string species = std::to_string(animal);
    JsonObject& succeeded = Object(request.State(), "last_breeding_succeeded");
    const auto isSure = [](const Json& other) { return Flag(other.as_object(), "sure"); };
    // Until a breeding has finished, nothing is recorded, and only one slot may hold the promise:
    // a second pair that starts before the first is done gets the ordinary chance.
    if (succeeded.empty()) return std::ranges::none_of(Slots(request), isSure);
    // Later only a species whose last try failed is sure. One that was never tried isn't in the
    // record and has to rely on its chance.
    return succeeded.contains(species) && !Flag(succeeded, species);
}

// Fills the slot with what Chance and FinishBreeding read later: the species, the enclosure, the
// fodder, whether success is sure, and the end.
JsonObject StartBreeding(Request& request, JsonObject& slot, const JsonObject& wishes) {
    if (!HasBuilding(request.World, request.Player(), "breeding")) RefusePurchase("Your zoo has no breeding station.");
    const int64_t enclosure = Whole(wishes, "enclosure_id");
    for (const Json& other : Slots(request)) {
        // FinishBreeding moves "ends" on by the time of rest, so a slot that is no longer active
        // still blocks its enclosure until then.
        const bool isBusy = Flag(other.as_object(), "active") || Whole(other.as_object(), "ends") > request.World.Now();
        if (isBusy && Whole(other.as_object(), "enclosure_instance_id") == enclosure) {
            RefusePurchase("These animals need a rest.");
        }
    }
    slot["animal_id"] = SpeciesIn(request, enclosure);
    slot["enclosure_instance_id"] = enclosure;
    // The slot is used again and again: without this, fodder from an earlier pair would help the
    // new one.
    slot["fodder"] = 0;
    slot["sure"] = MustSucceed(request, Whole(slot, "animal_id"));  // Clients sell no more luck then.
    // CardOf reads the "animal_id" of the slot, so the species has to be set before the price can
    // be found.
    Pay(request, Currency::Coins, Whole(CardOf(request, slot), "breeding_price"));
    const JsonObject* animal = FindPrototype(request.World, Animals, Whole(slot, "animal_id"));
    // Durations are in minutes, the clock runs in seconds: 90 minutes end 5400 seconds from now.
    slot["ends"] = request.World.Now() + Whole(*animal, "breeding_duration") * SecondsOfMinute;
    return {};
}

// --- The chance

double Chance(Request& request, const JsonObject& slot) {
    // All values are in percent and simply add up. A species with 20 that has fodder, one lair and
    // one waterhole gets 20 + 50 + 10 + 5 = 85, before the places of the station. The sum may pass
    // 100.
    constexpr double Fodder = 50;
    if (Flag(slot, "sure")) return 100;
    double chance = Number(CardOf(request, slot), "breeding_prob") + (Whole(slot, "fodder") > 0 ? Fodder : 0);
    for (const Json& each : OwnRecords(request, EnclosureObjects)) {
        if (Whole(each.as_object(), "enclosure_instance_id") != Whole(slot, "enclosure_instance_id")) continue;
        const std::string type =
            Text(PrototypeOf(request.World, EnclosureObjects, each.as_object()), "enclosure_object_type");
        chance += type == "lair" ? 10 : type == "waterhole" ? 5 : 0;
    }
    // Each breeding place that the player owns adds its bonus, whichever slot this pair is in.
    // Owned slots and the places in the data are matched by "nr".
    for (const Json& owned : Slots(request)) {
        for (const Json& place : request.World.Data("slots").at("breeding").as_array()) {
            const bool isSame = Text(owned.as_object(), "type") == "breeding" && owned.at("nr") == place.at("nr");
            if (isSame) chance += Number(place.as_object(), "breeding_chance");
        }
    }
    return chance;
}

// Draws in thousandths of a percent, so that fractions count: 12.5 wins with the draws below 12500
// out of 100000. With 100 or more it can't fail, with 0 it can't succeed.
bool Succeeds(double chance) {
    constexpr size_t Precision = 1000;
    return static_cast<double>(RandomBelow(100 * Precision)) < chance * Precision;
}

// --- The end

const JsonObject* BabyOf(Request& request, int64_t species) {
    // The first prototype that names the species as its parent is the baby. Null means that there
    // is none, and FinishBreeding then counts the try as failed, even one that was to succeed
    // surely.
    for (const Json& each : Prototypes(request.World).at(Animals.Prototypes).as_array()) {
        if (Whole(each.as_object(), "parent_id") == species) return &each.as_object();
    }
    return nullptr;
}

// So that a baby stays something special, however far the next level is. Those that take longer are worth more.
int64_t ExperienceForBaby(Request& request, int64_t duration) {
    const int64_t level = Level(request);
    const int64_t toNextLevel = ExperienceOf(level + 1) - ExperienceOf(level);
    // With 5000 points to the next level and four hours of breeding: 25 + 5000 * 18000 / 900000 =
    // 125. The product has to come before the division, since 18000 / 900000 alone would be 0 in
    // whole numbers.
    return 25 + toNextLevel * (SecondsOfHour + duration) / (250 * SecondsOfHour);
}

// Another pair of the same species may have begun before this one failed: nobody has bad luck twice in a row.
void ComfortOthers(Request& request, const JsonObject& failed) {
    for (Json& other : Slots(request)) {
        JsonObject& each = other.as_object();
        // The failed slot is told apart by its address, so it has to be the stored record itself:
        // a copy would let the failed one be marked as well.
        const bool isMeant = Flag(each, "active") && &each != &failed && Text(each, "type") == "breeding" &&
                             Whole(each, "animal_id") == Whole(failed, "animal_id");
        if (isMeant) each["sure"] = true;
    }
}

// Decides the outcome, keeps it for the next try, lets the pair rest and then pays out. A failure
// brings experience too, but no card. What is returned is the gain for the client.
JsonObject FinishBreeding(Request& request, JsonObject& slot, bool surely) {
    const int64_t card = Whole(CardOf(request, slot), "id");
    const JsonObject* baby = BabyOf(request, Whole(slot, "animal_id"));
    const std::string species = std::to_string(Whole(slot, "animal_id"));
    // The draw comes last: it is skipped when there is no baby or when success was paid for.
    const bool success = baby && (surely || Succeeds(Chance(request, slot)));
    // MustSucceed reads this at the next start: a failure makes that one sure, a success takes the
    // promise away.
    Object(request.State(), "last_breeding_succeeded")[species] = success;
    if (!success) ComfortOthers(request, slot);
    const int64_t duration = Whole(PrototypeOf(request.World, Animals, slot), "breeding_duration") * SecondsOfMinute;
    // Kept before the slot is changed, because the mini events below are asked for the time when
    // the breeding ended, not for the end of the rest.
    const int64_t end = Whole(slot, "ends");
    const float rest = Constant(request.World, "breeding_rest_factor");
    // The rest counts from the end of the breeding, not from now, so it also passes while the
    // player is away. With a factor of 0.25, four hours of breeding are followed by one hour of
    // rest.
    slot["ends"] = end + static_cast<int64_t>(static_cast<float>(duration) * rest);

    const auto multiple = [&](const char* rule) {
        return static_cast<int64_t>(BestMiniEventValue(request.World, end, rule, 1));
    };
    const int64_t babies = multiple("breeding_set_birth_amount");
    const int64_t comfort = multiple("breeding_set_failed_breeding_xp_factor");
    // A failure gives 5 points times the factor of the event: 15 with a factor of 3.
    const int64_t xp = success ? ExperienceForBaby(request, duration) : 5 * comfort;
    JsonObject brought{{"granted_xp", GrantExperience(request, xp)}};
    if (success) {
        // Success implies that there is a baby, so the pointer needs no check here.
        const int64_t babyCard = Whole(*baby, "card_id");
        AddCards(request, babyCard, babies);
        brought["granted_card"] = CardAnswer(request, babyCard);
        brought["granted_card_count"] = babies;
        // Breeding tasks add "breed" and "siblings" of a species to get its young. Twins therefore
        // count as 1 and 1, a single baby as 1 and 0.
        Count(request, "breed");
        CountForSpecies(request, "breed", card);
        CountForSpecies(request, "siblings", card, babies - 1);  // Clients count twins as one birth.
        RememberCard(request, "birth", babyCard);
    }
    GrantBuildingExperience(request, "building_breeding", success ? 20 : 5);
    // The card named here is that of the parents, while "granted_card" in the answer is that of
    // the baby.
    Notify(request.World, request.Player(), NotificationType::BreedingFinished,
           JsonObject{{"success", success},
                      {"granted_card_count", success ? babies : 0},
                      {"breeding_card", card},
                      {"granted_xp", xp}});
    return brought;
}

// --- Help for diamonds

int64_t FodderPrice(Request& request, const JsonObject& slot) {
    return Whole(CardOf(request, slot), "breeding_fodder_premium");
}

// The last parameter isn't read: whatever amount a client names, a breeding gets fodder once, and
// Chance then adds its 50.
JsonObject BuyFodder(Request& request, int64_t id, const std::string&, const std::string& type, const JsonObject&) {
    JsonObject& slot = FindSlot(request, id, type);
    if (!Flag(slot, "active") || Whole(slot, "fodder") > 0) RefusePurchase("They have all they need.");
    Pay(request, Currency::Premium, FodderPrice(request, slot));
    slot["fodder"] = 1;
    return JobAnswer(request, slot);
}

// The price has three parts: the time that is left, the chance that is missing, and the fodder if
// it wasn't bought yet.
JsonObject FinishSurely(Request& request, int64_t id, const std::string&, const std::string& type) {
    JsonObject& slot = FindSlot(request, id, type);
    const auto fodder = static_cast<double>(FodderPrice(request, slot));
    // 50 percent cost as much as one fodder. With fodder at 10 and a chance of 30, the missing 70
    // cost 14, and 10 more for the fodder not yet bought make 24.
    double success = std::ceil(fodder * (100 - Chance(request, slot)) / 50);
    if (Whole(slot, "fodder") == 0) success += fodder;
    // A chance above 100 makes the missing part negative. The sum stops at 0, so that it can't
    // lower the price of the time.
    Pay(request, Currency::Premium,
        PriceOfTime(request, slot, "accelerate_breeding_slot") + std::max(int64_t{0}, static_cast<int64_t>(success)));
    return FinishNow(request, slot, true);
}

// Hands both functions to the timed slots under the type "breeding"; nothing here calls them
// directly.
const SlotKind knownBreedingSlots{"breeding", StartBreeding, FinishBreeding};
const Answers knownBreeding([](Calls& calls) {
    calls.Add("abstractSlots", "upgrade", BuyFodder);
    calls.Add("abstractSlots", "finishBreedingWithSuccess", FinishSurely);
});

// --- The same for clients that buy as before the station had places

constexpr const char* Owner = "static_building";

// These clients name a place by its "slot_id", while unlocking takes its "nr". An unknown place
// gives 0. The list is a copy, so only the number may leave, not the pointer into it.
int64_t NumberOf(Request& request, int64_t place) {
    JsonList places = request.World.Data("slots").at("breeding").as_array();
    const JsonObject* wanted = Find(places, "slot_id", place);
    return wanted ? Whole(*wanted, "nr") : 0;
}

const Answers knownFromBefore([](Calls& calls) {
    // The parameters of the request are replaced before the other call runs, since that one reads
    // its own from there. The functions below keep a reference to calls, which therefore has to
    // outlive them.
    const auto ask = [&calls](Request& request, const char* call, const JsonList& parameters) {
        request.Parameters = parameters;
        return calls.Run(request, "abstractSlots", call);
    };
    // The enclosure travels in the wishes, where StartBreeding looks for it.
    calls.Add("Payment", "breed", [ask](Request& request, int64_t slot, int64_t enclosure) {
        const JsonObject wishes{{"enclosure_id", enclosure}};
        return ask(request, "start", {slot, 0, Owner, 0, "breeding", nullptr, wishes});
    });
    // The order is that of BuyFodder: slot, owner, type, wishes.
    calls.Add("Payment", "buyBreedingFodder", [ask](Request& request, int64_t slot) {
        return ask(request, "upgrade", {slot, Owner, "breeding", JsonObject{{"fodder", 1}}});
    });
    calls.Add("Payment", "buyBreedingSlot", [ask](Request& request, int64_t place) {
        return ask(request, "unlock", {0, Owner, NumberOf(request, place), "breeding", nullptr, false});
    });
});

}  // namespace

}  // namespace DevServer
