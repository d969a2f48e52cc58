/*
 * Runs jobs that take time in the player's places, and sells further places. Each SlotKind enters
 * itself in a shared map under its type, and the calls look up there how a job starts and
 * finishes. While a job runs the slot is "active" until its "ends"; FinishSlot clears the flag and
 * hands over what was brought, and from then on "ends" tells when the rest is over. The slots lie
 * in the player's state, so a reference to one holds only until that list grows.
 */
#include "devserver/calls/TimedSlots.h"

#include <algorithm>
#include <map>

#include "devserver/Catalogue.h"
#include "devserver/calls/Museum.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/StaticBuildings.h"
#include "src/store/PriceOfTime.h"

namespace DevServer {

namespace {

// Static within the function, so that the map exists as soon as the first SlotKind enters itself,
// in whatever order the files' statics are set up.
std::map<std::string, const SlotKind*>& Kinds() {
    static std::map<std::string, const SlotKind*> kinds;
    return kinds;
}

// RefusePurchase must not return here, or the end of the map would be read.
const SlotKind& SlotKindOf(const std::string& type) {
    const auto found = Kinds().find(type);
    if (found == Kinds().end()) RefusePurchase("There are no such places.");
    return *found->second;
}

// Whatever isn't breeding belongs to the museum, a newly added type too.
const char* BuildingOf(const std::string& type) { return type == "breeding" ? "building_breeding" : "building_museum"; }

// --- The list

const JsonList& PlacesOf(Request& request, const std::string& type) {
    // Exhibits have a list of their own; the other types are looked up by name in the slots data.
    if (type == "era") return Exhibits(request.World);
    const Json& places = Member(request.World.Data("slots").as_object(), type);
    if (!places.is_array()) throw ServerException("There are no such places.");
    return places.get_array();
}

// Slots gives these places out unasked; those with a price go through Unlock.
bool IsFree(const Json& place) { return !place.as_object().contains("price"); }

// There is no "ends" yet: the first job sets it. The group is copied where there is one, since
// Unlock and GetSlots tell exhibits apart by it.
JsonObject NewSlot(Request& request, const std::string& type, const JsonObject& place) {
    JsonObject slot{{"id", request.World.NewId()},
                    {"type", type},
                    {"slot_id", place.at("slot_id")},
                    {"nr", place.at("nr")},
                    {"active", 0},
                    {"unlocked", 1},
                    {"owner_id", StaticBuilding(request, BuildingOf(type)).at("id")}};
    if (place.contains("group")) slot["group"] = place.at("group");
    return slot;
}

JsonObject ByEra(const JsonList& exhibits) {
    JsonObject eras;
    for (const Json& exhibit : exhibits) {
        JsonObject& era = Object(eras, Text(exhibit.as_object(), "group"));
        // The era is already in the object when its size is read, so the first gets 1. For further
        // exhibits of the same era emplace changes nothing: groups a, a, b give a 1 and b 2.
        era.emplace("order", eras.size());
        List(era, "slots").push_back(exhibit);
    }
    return eras;
}

JsonObject GetPrototypes(Request& request) {
    JsonObject answer;
    for (const std::string type : {"breeding", "era", "dna", "fossil"}) {  // As clients number them.
        const JsonList& places = PlacesOf(request, type);
        // Taken before the entry is added: "breeding" gets type 0 and slot_type_id 1, "fossil" 3
        // and 4. Another order of the names would renumber them.
        const size_t number = answer.size();
        answer[type] = JsonObject{{"name", type},           {"type", number},  {"slot_type_id", number + 1},
                                  {"total", places.size()}, {"slots", places}, {"is_grouped", type == "era"}};
        if (type == "era") answer[type].as_object()["groups"] = ByEra(places);
    }
    return answer;
}

// Goes through the registered kinds, so a type without slots still gets an empty entry. Exhibits
// are an object with a list for each era, the others a plain list.
JsonObject GetSlots(Request& request) {
    JsonObject answer;
    for (const auto& [type, kind] : Kinds()) {
        JsonList slots;
        JsonObject eras;  // Those of the museum's exhibits go by them.
        for (const Json& slot : Slots(request)) {
            if (Text(slot.as_object(), "type") != type) continue;
            JsonList& list = type == "era" ? List(eras, Text(slot.as_object(), "group")) : slots;
            list.push_back(SlotAnswer(request, slot.as_object()));
        }
        answer[type] = JsonObject{{"static_building", type == "era" ? Json(eras) : Json(slots)}};
    }
    return answer;
}

// --- Jobs

int64_t SecondsLeft(Request& request, const JsonObject& slot) {
    // Counts for a job and for a rest alike. With "ends" at 1000 it gives 60 at 940, and 0 at
    // 1010.
    return std::max(int64_t{0}, Whole(slot, "ends") - request.World.Now());
}

// The end has to be settled before Finish, which adds the rest to it. A job that ended at 1000 and
// is looked at by 1300 keeps 1000, so a rest of 600 has 300 left; one cut short at 700 rests from
// 700.
JsonObject FinishSlot(Request& request, JsonObject& slot, bool surely) {
    slot["ends"] = std::min(Whole(slot, "ends"), request.World.Now());  // The rest begins then, whoever looks or not.
    JsonObject brought = SlotKindOf(Text(slot, "type")).Finish(request, slot, surely);
    slot["active"] = 0;
    brought["static_building"] = StaticBuildingAnswer(StaticBuilding(request, BuildingOf(Text(slot, "type"))));
    return brought;
}

// Asking too early is no error: the answer says so and brings the slot as it stands. "active" has
// to be checked as well, or a place whose rest is over would bring its find again.
JsonObject AssumeFinished(Request& request, int64_t id, const std::string& type, const std::string&) {
    JsonObject& slot = FindSlot(request, id, type);
    const bool isDone = Flag(slot, "active") && SecondsLeft(request, slot) == 0;
    JsonObject answer{{"success", isDone}};
    if (isDone) answer["data"] = FinishSlot(request, slot, false);
    answer["slot"] = SlotAnswer(request, slot);
    return answer;
}

// Works on a copy and looks the slot up again to store it, because Start may make the list grow
// and move its entries. If Start throws, the stored slot stays as it was. A job that has ended but
// wasn't collected still takes the place.
JsonObject StartSlot(Request& request, int64_t id, int64_t, const std::string&, int64_t, const std::string& type,
                     const std::optional<std::string>&, const JsonObject& wishes) {
    JsonObject slot = FindSlot(request, id, type);  // What begins may bring further places.
    if (Flag(slot, "active") || SecondsLeft(request, slot) > 0) RefusePurchase("This place is taken.");
    const JsonObject brought = SlotKindOf(type).Start(request, slot, wishes);
    slot["active"] = 1;
    FindSlot(request, id, type) = slot;
    return JobAnswer(request, slot, brought);
}

// "what" is "accelerate" or "reactivate" and becomes part of the names of the constants. Museum
// prices also have a factor from the buy options. Only accelerating "dna" uses constants of its
// own, "accelerate_museum_slot_dna", while its factor is still that of "accelerate_museum_slot".
int64_t PriceOfSkipping(Request& request, const JsonObject& slot, const std::string& what) {
    const std::string type = Text(slot, "type");
    if (type == "breeding") return PriceOfTime(request, slot, what + "_breeding_slot");
    const std::string option = what + "_museum_slot";
    const auto factor = static_cast<float>(Number(request.World.Data("buy-options").at(option).at("price")));
    const bool isLaboratory = type == "dna" && what == "accelerate";
    return PriceOfTime(request, slot, option + (isLaboratory ? "_dna" : ""), factor);
}

// The price depends on the time left, so it has to be paid before "ends" changes. Breeding hands
// over its result in this answer.
JsonObject AccelerateSlot(Request& request, int64_t id, const std::string&, const std::string& type) {
    JsonObject& slot = FindSlot(request, id, type);
    if (!Flag(slot, "active")) RefusePurchase("Nothing is going on here.");
    Pay(request, Currency::Premium, PriceOfSkipping(request, slot, "accelerate"));
    if (type == "breeding") return FinishNow(request, slot, false);
    // The slot stays active with nothing left, which is what AssumeFinished needs to finish it.
    slot["ends"] = request.World.Now();  // The client asks at once what was found.
    return JobAnswer(request, slot);
}

// Skips the rest only; a running job is refused. Without "ends" the slot is again as NewSlot makes
// it.
JsonObject Reactivate(Request& request, int64_t id, const std::string&, const std::string& type) {
    JsonObject& slot = FindSlot(request, id, type);
    if (Flag(slot, "active")) RefusePurchase("It isn't resting.");
    Pay(request, Currency::Premium, PriceOfSkipping(request, slot, "reactivate"));
    slot.erase("ends");
    return JobAnswer(request, slot);
}

// --- Further places

// "staticbuildinglevel:building_museum:3"
void RequireLevel(Request& request, const std::string& condition) {
    // Only the number after the last colon counts, 3 in the example, and it is compared with the
    // museum's level whatever building is named. A text without a colon sets no condition.
    const size_t end = condition.rfind(':');
    if (end == std::string::npos) return;
    const int64_t level = Whole(StaticBuilding(request, "building_museum"), "level");
    if (level < Whole(Json(condition.substr(end + 1)))) RefusePurchase("The museum is too small for that.");
}

// Finds the place by type, number and group; a missing group counts as an empty one. All the
// checks come before Pay, and the place is added only after it.
JsonObject Unlock(Request& request, int64_t, const std::string&, int64_t number, const std::string& type,
                  const std::optional<std::string>& group, bool otherPrice) {
    const auto is = [&](const Json& each, int64_t wanted) {
        return Whole(each.at("nr")) == wanted && Text(each.as_object(), "group") == group.value_or("");
    };
    const auto isOwned = [&](int64_t wanted) {
        return std::ranges::any_of(Slots(request), [&](const Json& slot) {
            return Text(slot.as_object(), "type") == type && is(slot, wanted);
        });
    };
    const JsonList& places = PlacesOf(request, type);
    const auto place = std::ranges::find_if(places, [&](const Json& each) { return is(each, number); });
    // The exhibit with number 0 opens its era: number 2 is refused until the player owns number 0
    // of the same group.
    const bool isHidden = group && number > 0 && !isOwned(0);  // Its era is still to come.
    if (place == places.end() || isOwned(number) || isHidden) RefusePurchase("This place is not for sale.");
    const JsonObject& wanted = place->as_object();
    // A place may have a second offer, with its own "alt_price", "alt_currency", "alt_conditions"
    // and "alt_min_level". The prefix has to go before each of them, or the two offers would mix.
    const std::string price = otherPrice ? "alt_" : "";
    if (!wanted.contains(price + "price")) RefusePurchase("This place is not for sale.");
    RequireLevel(request, Text(wanted, price + "conditions"));
    Pay(request, CurrencyNamed(Text(wanted, price + "currency")), Whole(wanted, price + "price"),
        Whole(wanted, price + "min_level"));
    return Bought(request, SlotAnswer(request, AddSlot(request, type, wanted)));
}

}  // namespace

// The map keeps the address, so the object has to live as long as calls are answered. A second one
// of the same type would take the first one's place.
SlotKind::SlotKind(std::string type, StartJob start, FinishJob finish)
    : Type(std::move(type)), Start(start), Finish(finish) {
    // Type, not the parameter, which has been moved from.
    Kinds()[Type] = this;
}

// Adds the free places that the player lacks each time it is asked, so places that join the data
// later reach old players too. They are matched by type and "slot_id".
JsonList& Slots(Request& request) {
    // NewSlot asks for the building while the list below is held by reference, so the buildings
    // have to be there first.
    for (const auto& [type, kind] : Kinds()) StaticBuilding(request, BuildingOf(type));  // What is new moves the rest.
    JsonList& known = List(request.State(), "slots");
    for (const auto& [type, kind] : Kinds()) {
        for (const Json& place : PlacesOf(request, type)) {
            if (!IsFree(place)) continue;
            const bool isOwned = std::ranges::any_of(known, [&](const Json& slot) {
                return Text(slot.as_object(), "type") == type && slot.at("slot_id") == place.at("slot_id");
            });
            if (!isOwned) known.push_back(NewSlot(request, type, place.as_object()));
        }
    }
    return known;
}

// Checks neither price nor ownership; Unlock does that beforehand. The reference lasts until the
// list grows.
JsonObject& AddSlot(Request& request, const std::string& type, const JsonObject& place) {
    return Slots(request).emplace_back(NewSlot(request, type, place)).as_object();
}

// The type has to fit the id as well, because callers choose prices and jobs by the type they were
// given.
JsonObject& FindSlot(Request& request, int64_t id, const std::string& type) {
    JsonObject* slot = Find(Slots(request), "id", id);
    if (!slot || Text(*slot, "type") != type) RefusePurchase("There is no such place.");
    return *slot;
}

// What was brought appears twice, beside "success" and "slot" and once more whole under "data". If
// it has entries of those two names, they are replaced only in the outer one.
JsonObject JobAnswer(Request& request, const JsonObject& slot, const JsonObject& brought) {
    JsonObject data = brought;
    data["success"] = true;
    data["slot"] = SlotAnswer(request, slot);
    if (!brought.empty()) data["data"] = brought;
    return Bought(request, data);
}

// Takes no payment: the caller has to do that first, while the time left still shows the price.
JsonObject FinishNow(Request& request, JsonObject& slot, bool surely) {
    if (!Flag(slot, "active")) RefusePurchase("Nothing is going on here.");
    const JsonObject brought = FinishSlot(request, slot, surely);
    return JobAnswer(request, slot, brought);
}

// Replaces the stored "ends" by the seconds left and the end as text. An active slot has them even
// at 0, so that clients see a job to collect; a rested one has neither.
JsonObject SlotAnswer(Request& request, const JsonObject& slot) {
    JsonObject answer = slot;
    answer.erase("ends");
    const int64_t left = SecondsLeft(request, slot);
    if (left > 0 || Flag(slot, "active")) {
        answer["time_delta"] = left;
        answer["time"] = std::to_string(Whole(slot, "ends"));
    }
    if (Text(slot, "type") == "dna") {  // Clients know these places by it.
        const int64_t sample = Whole(slot, "last_pin_created");
        answer["last_pin_created_delta"] = sample > 0 ? Json(request.World.Now() - sample) : Json();
    }
    return answer;
}

// Reads two constants, the name with "_1" and with "_2"; the factor changes only the first.
int64_t PriceOfTime(Request& request, const JsonObject& slot, const std::string& constants, float factor) {
    const auto seconds = static_cast<float>(SecondsLeft(request, slot));
    const float perMinute = factor * Constant(request.World, constants + "_1");
    const float power = Constant(request.World, constants + "_2");
    // The museum's prices are worked out in double. Changing the number type can shift the
    // rounding and so the price.
    return constants.ends_with("breeding_slot") ? Verantis::Pavilo::PriceOfTime(seconds, perMinute, power)
                                                : Verantis::Pavilo::PriceOfTime<double>(seconds, perMinute, power);
}

// The kinds are looked up only when a call comes, so it doesn't matter whether they or these calls
// are registered first.
static const Answers knownTimedSlots([](Calls& calls) {
    calls.Add("abstractSlots", "getPrototypes", GetPrototypes);
    calls.Add("abstractSlots", "getAbstractSlots", GetSlots);
    calls.Add("abstractSlots", "assumeFinished", AssumeFinished);
    calls.Add("abstractSlots", "start", StartSlot);
    calls.Add("abstractSlots", "accelerate", AccelerateSlot);
    calls.Add("abstractSlots", "reactivate", Reactivate);
    calls.Add("abstractSlots", "unlock", Unlock);
});

}  // namespace DevServer
