/*
 * Lets players dig for fossils, gather genes and shorten the laboratory's work with samples of
 * living animals. MakeExhibits turns the eras of the catalogue into exhibits; a player's place of
 * type "era" names one by "slot_id", and a "fossil" or "dna" slot at work names that place under
 * ExhibitOfSlot. A start finds or opens the place, takes the price and sets "ends"; a finish
 * follows the same links, hands out cards and experience and clears the link. GetDynamicPins
 * decides which animals offer a sample, and TakeSample accepts just those that it has stored in
 * "dna_pins".
 */
#include "devserver/calls/Museum.h"

#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Chance.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/ParkActions.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/StaticBuildings.h"
#include "devserver/calls/TimedSlots.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

constexpr int64_t SamplePause = 15 * SecondsOfMinute;  // Until a relative has grown another feather.
constexpr int64_t SampleGain = 3;                      // Minutes that the laboratory saves by it.
constexpr const char* ExhibitOfSlot = "abstract_slot_era_staticbuildings_id";  // As clients read it.

// --- The exhibits

int64_t CardId(World& world, const std::string& name, const char* type) {
    for (const Json& card : Cards(world)) {
        if (Text(card.at("name")) == name && Text(card.at("type")) == type) return Whole(card.at("id"));
    }
    throw std::runtime_error("the museum knows no card \"" + name + "\"");
}

// A tenth of the hunt, but at least a minute: two hours are followed by 12 minutes, and five
// minutes by 60 seconds instead of 30.
int64_t RestAfter(int64_t hunt) { return std::max(SecondsOfMinute, hunt / 10); }

JsonObject PriceInCoins(int64_t coins) { return {{"price", coins}, {"currency", "default"}}; }

// The laboratory takes twice the time and coins of a hunt and gives twice the experience, but
// rests no longer. A pause of 15 minutes makes 4 pins per hour, the least and the most alike.
JsonObject Exhibit(const JsonObject& era, int64_t id, int64_t number) {
    const int64_t duration = Whole(era, "minutes") * SecondsOfMinute;
    const int64_t coins = Whole(era, "coins");
    return {{"slot_id", id},
            {"nr", number},
            {"group", era.at("name")},
            {"duration_fossil", duration},
            {"duration_dna", duration * 2},
            {"xp_fossil", era.at("xp")},
            {"xp_dna", Whole(era, "xp") * 2},
            {"cooldown_fossil", RestAfter(duration)},
            {"cooldown_dna", RestAfter(duration)},
            {"dna_pin_per_hour_min", SecondsOfHour / SamplePause},
            {"dna_pin_per_hour_max", SecondsOfHour / SamplePause},
            {"dna_pin_reduction_minute", SampleGain},
            {"fossil_price", PriceInCoins(coins)},
            {"dna_price", PriceInCoins(coins * 2)}};
}

// A larger museum gets an era for nothing; who can't wait pays diamonds one level before.
void AddPrice(JsonObject& exhibit, const JsonObject& era) {
    const int64_t level = Whole(era, "museum_level");
    // At level 1 there is no smaller museum to sell from, so the exhibit stays without price and
    // conditions. An era of level 3 asks for a museum of level 3, or of level 2 for the diamonds.
    if (level < 2) return;
    const std::string condition = "staticbuildinglevel:building_museum:";
    exhibit["price"] = 0;
    exhibit["currency"] = "default";
    exhibit["conditions"] = condition + std::to_string(level);
    exhibit["alt_price"] = era.at("diamonds");
    exhibit["alt_currency"] = "premium";
    exhibit["alt_conditions"] = condition + std::to_string(level - 1);
}

// It opens by itself when the skeletons before it are on show. Who can't wait pays diamonds.
void AddPriceOfPatience(JsonObject& exhibit, int64_t diamonds) {
    exhibit["price"] = diamonds;
    exhibit["currency"] = "premium";
}

Json MakeExhibits(World& world) {
    constexpr int64_t FurtherFossils = 100;  // Players have the places by their ids: these came later.
    JsonList exhibits;
    // Each era uses up two ids, and its further fossil adds 100 to the second: the first era has
    // 1, 2 and 102, the next 3, 4 and 104. New eras therefore belong at the end of the table, and
    // there is room for fifty: the next one would use 102 again.
    int64_t id = 0;
    for (const Json& row : Table(world, "eras")) {
        const JsonObject& era = row.as_object();
        const int64_t diamonds = Whole(era, "diamonds");
        JsonObject skeleton = Exhibit(era, ++id, 0);
        AddPrice(skeleton, era);
        skeleton["card_id_fossil"] = CardId(world, Text(era, "fossil"), "part");
        // Only skeletons get this field and "dna_animals". StartGathering refuses exhibits without
        // this one, which is why JobFor may look up the relatives of whatever a laboratory works
        // on.
        skeleton["card_id_dna"] = CardId(world, Text(era, "animal"), "part");
        for (const std::string& relative : Engine::Split(Text(era, "relatives"), ' ')) {
            List(skeleton, "dna_animals").push_back(CardId(world, relative, "animal"));
        }
        JsonObject surprise = Exhibit(era, ++id, 1);
        surprise["card_id"] = skeleton.at("card_id_dna");  // Clients don't show it: it costs what the laboratory does.
        surprise["duration_fossil"] = surprise.at("duration_dna");
        surprise["fossil_price"] = surprise.at("dna_price");
        // Division drops the remainder: an era of 15 diamonds makes 10 + 7 = 17 here and 5 + 3 = 8
        // for the further fossil.
        AddPriceOfPatience(surprise, 10 + diamonds / 2);
        JsonObject further = Exhibit(era, FurtherFossils + id, 2);
        AddPriceOfPatience(further, 5 + diamonds / 4);
        further["card_id_fossil"] = CardId(world, Text(era, "further_fossil"), "part");
        exhibits.insert(exhibits.end(), {skeleton, further, surprise});
    }
    return exhibits;
}

// Compares "slot_id", which is the id of the exhibit, not the "id" of the player's own place. The
// result points into the list of Exhibits.
const JsonObject& ExhibitOf(Request& request, const JsonObject& place) {
    for (const Json& exhibit : Exhibits(request.World)) {
        if (exhibit.at("slot_id") == place.at("slot_id")) return exhibit.as_object();
    }
    throw ServerException("The museum doesn't show that.");
}
// Two steps: the slot names the player's place, and the place names the exhibit. It needs
// ExhibitOfSlot, so it has to run before FinishWork erases that.
const JsonObject& ExhibitOfJob(Request& request, const JsonObject& slot) {
    return ExhibitOf(request, FindSlot(request, Whole(slot, ExhibitOfSlot), "era"));
}

// --- What can be worked on

// The whole skeleton stands in the park.
bool IsOnShow(Request& request, const JsonObject& exhibit) {
    const JsonObject* part = FindCard(request.World, Whole(exhibit, "card_id_fossil"));
    // Bones in store don't count. Their card names the finished skeleton as "redeem_card_id", and
    // one of those has to be built.
    return part && Whole(Holding(request, Whole(*part, "redeem_card_id")), "built") > 0;
}

JsonObject* FindPlace(Request& request, const std::string& era, int64_t number) {
    for (Json& slot : Slots(request)) {
        JsonObject& place = slot.as_object();
        if (Text(place, "type") == "era" && Text(place, "group") == era && Whole(place, "nr") == number) return &place;
    }
    return nullptr;
}

// Of the exhibit that the player wants. Surprises open by themselves when the skeletons before them are on show.
const JsonObject& PlaceFor(Request& request, const JsonObject& wishes) {
    const std::string era = Text(wishes, "group");
    const int64_t number = Whole(wishes, "nr");
    if (const JsonObject* place = FindPlace(request, era, number)) return *place;
    const JsonObject* found = nullptr;
    // No era begins here: the place of number 0 has to exist already. If number 0 itself is
    // wanted, the search above has just failed, so it is refused.
    bool isOpen = FindPlace(request, era, 0) != nullptr;
    for (const Json& each : Exhibits(request.World)) {
        const JsonObject& exhibit = each.as_object();
        if (Text(exhibit, "group") != era) continue;
        if (Whole(exhibit, "nr") == number) found = &exhibit;
        // A surprise has no "card_id_fossil" and is passed over. So the further fossil, number 2,
        // waits for the skeleton, number 0, but not for the surprise, number 1.
        const bool isBefore = Whole(exhibit, "nr") < number && exhibit.contains("card_id_fossil");
        if (isBefore && !IsOnShow(request, exhibit)) isOpen = false;
    }
    // The line below relies on RefusePurchase not returning, as found may be null here.
    if (!found || !isOpen) RefusePurchase("Nobody may dig there yet.");
    return AddSlot(request, "era", *found);
}

// The last parameter is the name of the exhibit's field that holds the seconds, so hunts and
// laboratory work share this.
JsonObject BeginWork(Request& request, JsonObject& slot, const JsonObject& place, const char* duration) {
    slot[ExhibitOfSlot] = place.at("id");
    slot["ends"] = request.World.Now() + Whole(ExhibitOf(request, place), duration);
    return {{"foreign_slot", SlotAnswer(request, place)}};
}

JsonObject StartHunt(Request& request, JsonObject& slot, const JsonObject& wishes) {
    const JsonObject place = PlaceFor(request, wishes);
    // The price is read from the exhibit, not from the client's wishes.
    Pay(request, Currency::Coins, Whole(ExhibitOf(request, place).at("fossil_price").at("price")));
    return BeginWork(request, slot, place, "duration_fossil");
}

// Some bone has to be ground for it.
JsonObject StartGathering(Request& request, JsonObject& slot, const JsonObject& wishes) {
    const JsonObject place = PlaceFor(request, wishes);
    const JsonObject& exhibit = ExhibitOf(request, place);
    const int64_t bone = Whole(exhibit, "card_id_fossil");
    // Both refusals come before Pay and AddCards, so a refused start costs neither coins nor a
    // bone. Surprises and further fossils have no genes and end here, too.
    if (!exhibit.contains("card_id_dna") || !IsOnShow(request, exhibit)) RefusePurchase("There are no genes yet.");
    if (Whole(Holding(request, bone), "count") < 1) RefusePurchase("The laboratory needs a bone.");
    Pay(request, Currency::Coins, Whole(exhibit.at("dna_price").at("price")));
    AddCards(request, bone, -1);
    JsonObject changed = BeginWork(request, slot, place, "duration_dna");
    changed["card"] = CardAnswer(request, bone);
    return changed;
}

// --- What comes of it

// Whoever fetches them the next day has given them time to go on.
int64_t PartsFoundIn(int64_t secondsOverTime) {
    constexpr size_t MostParts = 2;
    constexpr int64_t FurtherParts = 2;
    const bool wentOn = secondsOverTime >= 7 * SecondsOfHour;
    // One or two parts, and two more from seven hours after the end on: who comes eight hours late
    // gets three or four.
    return 1 + static_cast<int64_t>(RandomBelow(MostParts)) + (wentOn ? FurtherParts : 0);
}

JsonObject FinishWork(Request& request, JsonObject& slot, const char* card, const char* xp) {
    const JsonObject& exhibit = ExhibitOfJob(request, slot);
    // A surprise has no "card_id_fossil", so a hunt there brings its "card_id", the same card that
    // the laboratory gives for that era.
    const int64_t found = Whole(exhibit, exhibit.contains(card) ? card : "card_id");
    // This needs "ends" as the end of the work, so it has to stand before the rest is added below.
    AddCards(request, found, PartsFoundIn(request.World.Now() - Whole(slot, "ends")));
    RememberCard(request, "find", found);
    GrantBuildingExperience(request, "building_museum", Whole(exhibit, xp));
    // The rest counts from the end of the work, not from the fetching: after a hunt of two hours
    // that ended at 10:00 it lasts until 10:12, and who comes at 11:00 waits no more. Both
    // cooldowns of an exhibit are equal, so this one serves the laboratory as well.
    slot["ends"] = Whole(slot, "ends") + Whole(exhibit, "cooldown_fossil");
    slot.erase(ExhibitOfSlot);
    return {{"card", CardAnswer(request, found)}};
}

JsonObject FinishHunt(Request& request, JsonObject& slot, bool) {
    return FinishWork(request, slot, "card_id_fossil", "xp_fossil");
}
JsonObject FinishGathering(Request& request, JsonObject& slot, bool) {
    return FinishWork(request, slot, "card_id_dna", "xp_dna");
}

const SlotKind knownFossils{"fossil", StartHunt, FinishHunt};
const SlotKind knownGenes{"dna", StartGathering, FinishGathering};
// Places on show are slots, too, but they never work: a start is refused, and a finish changes
// nothing.
const SlotKind knownExhibits{
    "era", [](Request&, JsonObject&, const JsonObject&) -> JsonObject { RefusePurchase("Exhibits stand still."); },
    [](Request&, JsonObject&, bool) { return JsonObject(); }};

// --- Samples of living relatives, which the player takes in the park

// The work that a sample of this card helps; null: none.
JsonObject* JobFor(Request& request, int64_t card) {
    for (Json& each : Slots(request)) {
        JsonObject& slot = each.as_object();
        if (Text(slot, "type") != "dna" || !Flag(slot, "active") || Whole(slot, "ends") <= request.World.Now())
            continue;
        const JsonList& relatives = ExhibitOfJob(request, slot).at("dna_animals").as_array();
        // If several laboratories could use the same relative, the first in the list gets the
        // sample.
        if (Engine::Contains(relatives, Json(card))) return &slot;
    }
    return nullptr;
}

int64_t CardOfAnimal(Request& request, const JsonObject& animal) {
    return Whole(PrototypeOf(request.World, Animals, animal), "card_id");
}

JsonObject GetDynamicPins(Request& request, bool) {
    Slots(request);
    // These three are copies. List and Object may add a member to the state, which can move the
    // others in memory, and "dna_pins" is replaced at the end.
    const JsonList animals = OwnRecords(request, Animals);
    const JsonObject samples = Object(request.State(), "dna_samples");
    const JsonList before = List(request.State(), "dna_pins");
    JsonList known, added, removed;
    for (const Json& each : animals) {
        const JsonObject& animal = each.as_object();
        const Json& id = animal.at("id");
        const bool isRested = Whole(samples, std::to_string(Whole(id))) + SamplePause <= request.World.Now();
        const bool isShown = Engine::Contains(before, id);
        JsonObject* job = isRested ? JobFor(request, CardOfAnimal(request, animal)) : nullptr;
        // A pin that still helps is known if the client had it and new if not. One that helps no
        // longer, or whose animal rests, is reported as deleted.
        if (job) (isShown ? known : added).push_back(id);
        if (job && !isShown) (*job)["last_pin_created"] = request.World.Now();
        if (!job && (isShown || !isRested)) removed.push_back(id);  // An old answer may have shown it again.
    }
    JsonList now = known;
    now.insert(now.end(), added.begin(), added.end());
    // TakeSample checks against this list, so it has to hold just what this answer shows.
    request.State()["dna_pins"] = now;
    return {{"dna", JsonObject{{"animal", JsonObject{{"synced", known}, {"new", added}, {"deleted", removed}}}}}};
}

void TakeSample(const Step& step) {
    const JsonList& instances = ReadList(step.Action, "instances");
    Require(instances.size() == 1 && instances[0].is_object(), "One sample at a time.");
    const Json id = Whole(instances[0].as_object(), "id");
    const int64_t card = CardOfAnimal(step.Client, step.Record(Animals, Whole(id)));
    JsonList pins = List(step.Client.State(), "dna_pins");
    const auto pin = std::ranges::find(pins, id);
    Require(pin != pins.end(), "There is no sample to take.");
    // Asked again, because the work may have ended since the pins were listed.
    JsonObject* job = JobFor(step.Client, card);
    Require(job, "The laboratory is done.");
    // The state changes only after all demands are met. Three minutes come off the work, but it
    // can't end before now: ten minutes left become seven, and two become none. An end in the past
    // would count towards the further parts in PartsFoundIn.
    pins.erase(pin);
    step.Client.State()["dna_pins"] = pins;
    (*job)["ends"] = std::max(step.World().Now(), Whole(*job, "ends") - SampleGain * SecondsOfMinute);
    // GetDynamicPins looks here under the same key and offers the animal again after 15 minutes.
    Object(step.Client.State(), "dna_samples")[std::to_string(Whole(id))] = step.World().Now();
    const JsonObject info{
        {"id", id}, {"game_object_type", "animal"}, {"card_id", card}, {"reduction_minute", SampleGain}};
    step.Result["data"] = JsonObject{
        {"dna", JsonObject{{"pin_info", JsonList{info}}, {"slots", JsonList{SlotAnswer(step.Client, *job)}}}}};
}

const ParkActions knownActions{{"dynamicPinClicked", TakeSample}};
const Answers knownMuseum([](Calls& calls) { calls.Add("park", "getDynamicPins", GetDynamicPins); });

}  // namespace

// Callers keep references into this list, so it has to stay with the World and can't be built anew
// for each call.
const JsonList& Exhibits(World& world) { return world.Data("exhibits of the museum", MakeExhibits).as_array(); }

}  // namespace DevServer
