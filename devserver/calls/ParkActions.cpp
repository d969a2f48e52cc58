/*
 * Turns a batch of action objects from the client into changes of the player's saved park, with
 * one answer for each item. ExecuteActions wraps an item in a Step and hands it to Run, which
 * finds a handler by its registered name or by verb and object kind. Handlers that place or move
 * things work on a copy of the record, check it with CheckPlace and write it back only afterwards,
 * so a refusal leaves the save as it was. Refusals travel as the exception Refused and end only
 * their own action. Two sets of ids, Staying and Emptied, live as long as the batch and let one
 * action influence those after it.
 */
#include "devserver/calls/ParkActions.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <stdexcept>

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Buffs.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Statistics.h"
#include "devserver/events/MiniEvents.h"
#include "engine/base/Contains.h"

namespace DevServer {

// The reference points into the saved list itself, so adding to or removing from that list may
// leave it dangling. Copy the record first where the list is about to change.
JsonObject& Step::Record(const ObjectKind& kind, int64_t id) const {
    JsonObject* record = Find(Records(kind), "id", id);
    Require(record, "There is no such object.");
    return *record;
}
// The answer is written before the caller has checked or changed anything. A caller that changes
// the record must therefore call Answer again, or the client hears the old state.
JsonObject& Step::Record(const ObjectKind& kind) const {
    JsonObject& record = Record(kind, Whole(Action, "id"));
    Answer(record);
    return record;
}

// Appends to what is there, so one action can answer in several rounds: Refill reports the
// animals, then UseCharges adds the feeding places and toys one by one.
void Step::Answer(const ObjectKind& kind, const JsonList& records) const {
    JsonList& answers = List(Object(Result, "objects"), kind.Prototypes);
    for (const Json& record : records) answers.push_back(RecordAnswer(World(), record.as_object()));
}

// PlayCard reports a missing card with null, so this can still refuse. Handlers call it after
// their own checks but before they write any record.
void Step::TakeCard(int64_t card) const {
    const Json left = PlayCard(Client, card);
    Require(!left.is_null(), "The player has no such card.");
    Result["card"] = left;
}
// A list, unlike the single card of TakeCard, because one removal may give back many cards.
void Step::ReturnCard(int64_t card, int64_t amount) const {
    List(Result, "cards").push_back(TakeBackCard(Client, card, amount));
}

// Only these keys survive a stay in the store; whatever else the record held is made anew when it
// is placed again.
static constexpr const char* WhatWearsOff[] = {"reward_time", "charges_left", "cooldown_expires", "charges"};

// What is in store is kept with the card, not with the object: the way leads from the record to
// its prototype, and from there to the holding of its card.
static JsonObject& HoldingOfRecord(const Step& step, const ObjectKind& kind, const JsonObject& record) {
    return Holding(step.Client, Whole(PrototypeOf(step.World(), kind, record), "card_id"));
}

void Step::Store(const ObjectKind& kind, const JsonObject& record) const {
    JsonObject worn;
    for (const char* key : WhatWearsOff) {
        if (record.contains(key)) worn[key] = record.at(key);
    }
    // A record with none of these keys leaves no entry, so it can't put an empty one before those
    // that matter.
    if (!worn.empty()) List(HoldingOfRecord(*this, kind, record), "worn").push_back(worn);
}
// First in, first out: if two toys were stored with 2 and then 5 charges, the next one placed gets
// 2 and the one after it 5.
void Step::TakeFromStore(const ObjectKind& kind, JsonObject& record) const {
    Json* worn = HoldingOfRecord(*this, kind, record).if_contains("worn");
    if (!worn || worn->as_array().empty()) return;
    // The values are copied before the entry is erased, because the erasure destroys what the loop
    // reads from.
    for (const auto& [key, value] : worn->as_array().front().as_object()) record[key] = value;
    worn->as_array().erase(worn->as_array().begin());
}

// Rounds up, so 4.2 becomes 5, while 0 stays 0 and still puts granted_xp into the answer.
void Step::Grant(double experience) const {
    Result["granted_xp"] = GrantExperience(Client, static_cast<int64_t>(std::ceil(experience)));
}
// Cuts off the fraction: 12.9 coins add 12, and the answer names the same 12 that went into the
// balance.
void Step::Earn(double coins) const {
    const auto amount = static_cast<int64_t>(coins);
    Money(Client, Currency::Coins) += amount;
    Result["balance"] = JsonObject{{"balance_change", amount}, {"balance_premium_change", 0}};
}

// Must follow TakeCard, since it judges by what playing the card has left behind in the holding.
bool Step::GrantForPlacing(int64_t card) const {
    const bool isNew = !PlaysReturnedCard(Client, card);
    const JsonObject& placed = *FindCard(World(), card);
    const bool isFirst = Text(placed, "type") == "animal" && Whole(Holding(Client, card), "placed") == 1;
    constexpr double ForNewSpecies = 5;
    // A normalized value of 400 gives 20, and 150 gives 12. An animal that is the first of its
    // card in the park gets five times that, so 100 instead of 20. A card that had been returned
    // before gives 0.
    const double experience = std::round(std::sqrt(Number(placed, "normalized")));
    Grant(isNew ? experience * (isFirst ? ForNewSpecies : 1) : 0);
    return isNew;
}

// A name that the constants lack throws something other than Refused, which ends the whole batch
// instead of one action.
double Step::Constant(std::string_view name) const { return Number(World().Data("constants").at(name)); }

namespace {

// --- Placing

// Cells are numbered by 16 bits, as in shapes: what is checked is what is kept.
int16_t Coordinate(const Step& step, const char* key) { return static_cast<int16_t>(Whole(step.Action, key)); }

// Where the action wants it.
JsonObject Moved(const Step& step, const ObjectKind& kind, JsonObject record) {
    // The record came by value, so the saved one stays untouched until the caller has checked the
    // result.
    for (const char* key : {"cell_x", "cell_y"}) record[key] = Coordinate(step, key);
    record["flipped"] = Flag(step.Action, "flipped");
    if (const std::string shape = Text(step.Action, "game_object_data"); &kind == &Enclosures && !shape.empty()) {
        // The size is compared with the footprint the record has so far, so a new shape may be
        // arranged differently but must cover just as many cells.
        const bool sameSize = ReadShape(shape).size() == Footprint(step.World(), kind, record).size();
        Require(sameSize, "Enclosures grow by extensions only.");
        record["game_object_data"] = shape;
    }
    // An action that names no enclosure leaves the object in the home it had.
    if (!Member(step.Action, "enclosure_id").is_null()) {
        record["enclosure_instance_id"] = Whole(step.Action, "enclosure_id");
    }
    return record;
}

// The cells within the fence, as clients count them: those that have all their neighbours.
int64_t RoomIn(const Places& enclosure) {
    // A fence of 5 by 4 cells has 3 by 2 inner ones, so room for 6. A strip two cells wide has no
    // room at all. The set drops cells that are listed twice, which would otherwise count twice.
    const std::set<Place> cells(enclosure.begin(), enclosure.end());
    return std::ranges::count_if(cells, [&](const Place& cell) {
        const Places around = Rectangle(cell.X - 1, cell.Y - 1, 3, 3);
        return std::ranges::all_of(around, [&](const Place& other) { return cells.contains(other); });
    });
}

// Young animals may outgrow their home, and stay. But nobody comes to where there is no room.
void CheckRoom(const Step& step, const JsonObject& animal) {
    const Json& home = animal.at("enclosure_instance_id");
    int64_t needed = Whole(PrototypeOf(step.World(), Animals, animal), "required_space");
    for (const Json& each : step.Records(Animals)) {
        if (each.at("enclosure_instance_id") != home) continue;
        // The saved record already has this home, so the animal only moves about inside it and
        // needs no check. A newcomer, or one from another enclosure, never meets itself here.
        if (each.at("id") == animal.at("id")) return;
        needed += Whole(PrototypeOf(step.World(), Animals, each.as_object()), "required_space");
    }
    // By now the sum holds the space of the newcomer and of those who live there already. Tanks
    // pass whatever the sum is.
    const JsonObject& enclosure = step.Record(Enclosures, Whole(home));
    const bool fits = needed <= RoomIn(Footprint(step.World(), Enclosures, enclosure));
    Require(fits || IsTank(enclosure), "The enclosure is too small.");
}

// An enclosure is home to some animals of one species, with one thing of each kind.
void CheckRoommates(const Step& step, const ObjectKind& kind, const JsonObject& record) {
    const char* key = &kind == &Animals ? "species" : "enclosure_object_type";
    const JsonObject& prototype = PrototypeOf(step.World(), kind, record);
    int64_t others = 0;
    for (const Json& each : step.Records(kind)) {
        const bool isOther =
            each.at("id") != record.at("id") && each.at("enclosure_instance_id") == record.at("enclosure_instance_id");
        if (!isOther) continue;
        const bool isAlike = Text(PrototypeOf(step.World(), kind, each.as_object()), key) == Text(prototype, key);
        // One comparison serves two opposite rules: animals must be alike in species, other things
        // must differ in type. Two feeding places in one enclosure are refused just as two species
        // are.
        Require(isAlike == (&kind == &Animals), "It does not get along with what is there.");
        ++others;
    }
    // The animal itself isn't among the others, so with max_roommates 3 it may join two, but not
    // three.
    Require(&kind != &Animals || others < Whole(prototype, "max_roommates"), "The enclosure is full.");
}

// Checks a record as it would be, and writes nothing. What stands in the open only needs free
// ground. What belongs in an enclosure must have a home that didn't fail to move, lie within it,
// suit its type and get along with what is there.
void CheckPlace(const Step& step, const ObjectKind& kind, const JsonObject& record) {
    if (!kind.InEnclosure) {
        const Ground ground(step.World(), step.Park(), Whole(record, "id"));
        return Require(ground.IsFree(Footprint(step.World(), kind, record)), "Something is in the way.");
    }
    const JsonObject& enclosure = step.Record(Enclosures, Whole(record, "enclosure_instance_id"));
    // If the move of an enclosure or its house was refused earlier in this batch, the places sent
    // for its contents were meant for the new spot. They are refused as well, even where they
    // happen to fit the old fence.
    for (const char* home : {"id", HouseOfTank}) {
        Require(!step.Staying.contains(Whole(enclosure, home)), "Its enclosure stays where it is.");
    }
    const Places inside = Footprint(step.World(), Enclosures, enclosure);
    for (const Place& place : Footprint(step.World(), kind, record)) {
        Require(Engine::Contains(inside, place), "It is not in its enclosure.");
    }
    const int64_t types = Whole(PrototypeOf(step.World(), Enclosures, enclosure), "enclosure_types");
    const int64_t allowed = Whole(PrototypeOf(step.World(), kind, record), "allowed_enclosure_types");
    // Both are sets of bits, and one in common is enough: type 4 suits an allowed 6, but not an
    // allowed 3.
    Require((types & allowed) != 0, "It does not belong into this enclosure.");
    // Decorations may stand in an enclosure in any number and of any kind, so they skip this
    // check.
    if (&kind != &EnclosureDecorations) CheckRoommates(step, kind, record);
    if (&kind == &Animals) CheckRoom(step, record);
}

// Tanks are records among the enclosures that name their house. They hold a position of their own,
// which has to follow the house, or the two would drift apart.
void MoveTanks(const Step& step, const JsonObject& house) {
    for (Json& enclosure : step.Records(Enclosures)) {
        JsonObject& tank = enclosure.as_object();
        if (Whole(tank, HouseOfTank) != Whole(house, "id")) continue;
        for (const char* key : {"cell_x", "cell_y", "flipped"}) tank[key] = house.at(key);
    }
}

// Builds the record, checks its place, pays with the card and only then adds it to the park. The
// record is completed before it is added, because the list takes a copy and later changes would
// miss the save.
void Create(const Step& step, const ObjectKind& kind) {
    const JsonObject* prototype = FindPrototype(step.World(), kind, Whole(step.Action, "prototype_id"));
    Require(prototype, "There is no such prototype.");
    JsonObject record = Moved(step, kind, NewRecord(step.World(), kind, *prototype, {}));
    if (&kind == &Landmarks) record["park_id"] = step.Client.Player();
    if (&kind == &Animals) record["gender"] = Text(step.Action, "gender") == "female" ? "female" : "male";
    if (const int64_t duration = Whole(*prototype, "build_duration"); duration > 0) {
        record["completion_time"] = step.World().Now() + duration;
        // The workers can be hurried from the first moment on; Accelerate moves this time ahead
        // with each use.
        record["acceleration_time"] = step.World().Now();
    }
    CheckPlace(step, kind, record);
    step.TakeCard(Whole(*prototype, "card_id"));
    const bool isNew = step.GrantForPlacing(Whole(*prototype, "card_id"));
    // Only animals are sure to name an enclosure at this point, so the kind is tested before the
    // home is looked up.
    const bool isInTank = &kind == &Animals && IsTank(step.Record(Enclosures, Whole(record, "enclosure_instance_id")));
    if (&kind == &Animals && isNew && !isInTank) {  // It has had a long way.
        for (const char* need : {"current_food", "current_care", "current_fun"}) record[need] = 0.0;
    }
    // A returned card brings back the charges and waiting times its object had, so storing and
    // placing again neither refills nor rests it.
    if (!isNew) step.TakeFromStore(kind, record);
    step.Records(kind).push_back(record);
    step.Answer(record);
    if (&kind == &EnclosureBuildings) {
        const JsonList tanks = NewTanks(step.World(), record);
        for (const Json& tank : tanks) step.Records(Enclosures).push_back(tank);
        // Answer has replaced all of data, so the tanks can be added only after it.
        Object(step.Result, "data")["enclosures"] = tanks;
    }
}

void Update(const Step& step, const ObjectKind& kind) {
    const JsonObject moved = Moved(step, kind, step.Record(kind));
    CheckPlace(step, kind, moved);
    // This lookup answers with the old state once more; the Answer below puts the new one in its
    // place.
    step.Record(kind) = moved;
    if (&kind == &EnclosureBuildings) MoveTanks(step, moved);
    step.Answer(moved);
}

// Compares the flags as a whole and not bit by bit, and gives null where no attachment matches.
// Callers must test for that.
const JsonObject* ExtensionOf(const Step& step, const JsonObject& enclosure) {
    const Json& types = PrototypeOf(step.World(), Enclosures, enclosure).at("enclosure_types");
    for (const Json& attachment : Prototypes(step.World()).at("attachments").as_array()) {
        if (Member(attachment.as_object(), "type_flags") == types) return &attachment.get_object();
    }
    return nullptr;
}

// Expects a copy of the record, not the one in the list: its id is still needed while the entry is
// being removed.
void GiveBack(const Step& step, const ObjectKind& kind, const JsonObject& record) {
    step.ReturnCard(Whole(PrototypeOf(step.World(), kind, record), "card_id"));
    step.Store(kind, record);
    Remove(step.Records(kind), "id", record.at("id"));
}

// Feeding places and toys go with their enclosure, animals only with their tank.
void ClearEnclosure(const Step& step, const JsonObject& enclosure) {
    // The order matters. In an ordinary enclosure animals and decorations lead to a refusal, and
    // they come first, so nothing has been given back by then. What stands last can always go.
    for (const ObjectKind* inside : {&Animals, &EnclosureDecorations, &EnclosureObjects}) {
        // Searches anew after each removal, since the pointer is of no use once the list has
        // changed.
        while (const JsonObject* left = Find(step.Records(*inside), "enclosure_instance_id", enclosure.at("id"))) {
            Require(inside == &EnclosureObjects || IsTank(enclosure), "It is not empty.");
            GiveBack(step, *inside, JsonObject(*left));
        }
    }
}

// A tank's contents go back as cards, but the tank itself is just removed: it came with the house,
// and the house's card covers it.
void RemoveHouse(const Step& step, const JsonObject& house) {
    while (const JsonObject* tank = Find(step.Records(Enclosures), HouseOfTank, house.at("id"))) {
        const JsonObject record = *tank;
        ClearEnclosure(step, record);
        Remove(step.Records(Enclosures), "id", record.at("id"));
    }
}

void RemoveObject(const Step& step, const ObjectKind& kind) {
    const JsonObject record = step.Record(kind);
    if (&kind == &Enclosures) {
        Require(!IsTank(record), "It goes with its house.");
        ClearEnclosure(step, record);
        const JsonObject* extension = ExtensionOf(step, record);
        const int64_t extensions = Whole(record, "attachement_count");
        // An enclosure extended three times gives back three extension cards here, and its own
        // card through GiveBack below.
        if (extension && extensions > 0) step.ReturnCard(Whole(*extension, "card_id"), extensions);
    }
    if (&kind == &EnclosureBuildings) RemoveHouse(step, record);
    GiveBack(step, kind, record);
}

void Extend(const Step& step) {
    const JsonObject& enclosure = step.Record(Enclosures, Whole(step.Action, "enclosure_id"));
    const JsonObject* extension = ExtensionOf(step, enclosure);
    const bool fits = extension && Whole(*extension, "id") == Whole(step.Action, "prototype_id");
    const std::string shape = Text(step.Action, "game_object_data");
    // The subtraction is unsigned: a shape smaller than the present one wraps round to a huge
    // number, which the upper limit below refuses. An equal shape gives 0 and is refused too.
    const size_t added = ReadShape(shape).size() - Footprint(step.World(), Enclosures, enclosure).size();
    Require(fits && added > 0 && added <= ExtensionSize, "This can't extend the enclosure.");
    JsonObject larger = enclosure;
    larger["game_object_data"] = shape;
    larger["attachement_count"] = Whole(larger, "attachement_count") + 1;
    CheckPlace(step, Enclosures, larger);
    // The last step that can refuse, so it stands before the larger record is written.
    step.TakeCard(Whole(*extension, "card_id"));
    step.Record(Enclosures, Whole(larger, "id")) = larger;
    step.Answer(larger);
    Count(step.Client, "enclosure_extensions");
}

void SetPath(const Step& step) {
    const int x = Coordinate(step, "cell_x");
    const int y = Coordinate(step, "cell_y");
    const int64_t prototype = Whole(step.Action, "prototype_id");
    const JsonObject* path = FindAttachment(step.World(), prototype);
    Require(path && Text(*path, "attachment_type") == "path", "There is no such path.");

    const std::string row = std::to_string(y);
    JsonObject& column = Object(Object(Object(step.Park(), "path"), "Park"), std::to_string(x));
    // A cell without an entry has no path, and NoPath stands for that on both sides: as what was
    // there, and as what the action asks for when it removes one.
    const int64_t old = column.contains(row) ? Whole(column.at(row).at("prototype_id")) : NoPath;
    // Laying the same path again succeeds, but costs no card.
    if (old == prototype) return;
    if (old == NoPath) {
        // A path cell covers two by two ground cells: path cell 3, 4 takes the columns 6 and 7 and
        // the rows 8 and 9. Replacing one path by another needs no check, as the ground is its own
        // already.
        Require(Ground(step.World(), step.Park()).IsFree(Rectangle(2 * x, 2 * y, 2, 2)), "Something is in the way.");
    }
    // The new card is taken before the old one is given back, because only the taking can be
    // refused.
    if (prototype != NoPath) step.TakeCard(Whole(*path, "card_id"));
    if (old != NoPath) step.ReturnCard(Whole(*FindAttachment(step.World(), old), "card_id"));
    column.erase(row);
    if (prototype != NoPath) column[row] = JsonObject{{"prototype_id", prototype}};
}

// --- Looking after the park

void GrowUp(const Step& step) {
    JsonObject& baby = step.Record(Animals);
    const Json parent = Member(PrototypeOf(step.World(), Animals, baby), "parent_id");
    Require(!parent.is_null() && Whole(baby, "adult_time") <= step.World().Now(), "It is no grown baby.");
    // The baby turns into its parent's kind within the same record, so its id, home and place stay
    // as they were.
    baby["animal_id"] = parent;
    baby.erase("adult_time");
    step.Answer(baby);
}

// What serves the need in the animals' homes has helped, and runs empty bit by bit. Not in tanks: nobody can refill it
// there.
void UseCharges(const Step& step, const std::string& need, const std::set<int64_t>& homes) {
    // A need that is missing here throws from at() below, and not as a refusal. Whoever adds a
    // need to LookAfter must add its servant too.
    static const std::map<std::string, std::string> servants{{"food", "feeding"}, {"care", "drinking"}, {"fun", "toy"}};
    for (Json& each : step.Records(EnclosureObjects)) {
        JsonObject& object = each.as_object();
        const int64_t home = Whole(object, "enclosure_instance_id");
        if (!homes.contains(home) || Whole(object, "charges") < 1 || IsTank(step.Record(Enclosures, home))) continue;
        const std::string type = Text(PrototypeOf(step.World(), EnclosureObjects, object), "enclosure_object_type");
        if (type != servants.at(need)) continue;
        object["charges"] = Whole(object, "charges") - 1;
        // With its last charge gone the object would no longer double the experience, but later
        // actions of this batch may still count on it. ExperienceForCare looks it up in this set.
        if (Whole(object, "charges") < 1) step.Emptied.insert(Whole(object, "id"));
        step.Answer(EnclosureObjects, {object});
    }
}

// Clients let each gain fly by itself: as a whole number, counted in floats.
double Gain(double experience) { return std::ceil(static_cast<float>(experience)); }

// The best decorations count, so many bought with coins and so many with diamonds.
double DecorationBonus(const Step& step, const std::string& need, const Json& enclosure, double base) {
    std::vector<const JsonObject*> helpful;
    for (const Json& each : step.Records(EnclosureDecorations)) {
        const JsonObject& prototype = PrototypeOf(step.World(), EnclosureDecorations, each.as_object());
        const bool isThere = each.at("enclosure_instance_id") == enclosure;
        if (isThere && Text(prototype, "bonus_type") == need) helpful.push_back(&prototype);
    }
    const auto bonus = [](const JsonObject* prototype) { return Number(*prototype, "bonus_xp"); };
    // Sorted by bonus, highest first, so that the limits below are used up by the best ones.
    std::ranges::stable_sort(helpful, std::greater(), bonus);
    std::map<std::string, double> left;
    for (const char* currency : {"default", "premium"}) {
        left[currency] = step.Constant(std::string("enclosure_decoration_limit_") + currency);
    }
    double sum = 0;
    for (const JsonObject* prototype : helpful) {
        const JsonObject* card = FindCard(step.World(), Whole(*prototype, "card_id"));
        // A limit of 2 lets two through, and the third finds 0. Any other currency starts at 0 and
        // adds nothing. Each share is rounded up by itself: three of 1.2 give 6, not 4.
        if (card && left[Text(*card, "currency")]-- > 0) sum += Gain(base * bonus(prototype) / 100);
    }
    return sum;
}

// What serves the need in the enclosure adds to the experience, and doubles it while it has charges.
double ExperienceForCare(const Step& step, const std::string& need, const JsonObject& animal, double restored) {
    const JsonObject& enclosure = step.Record(Enclosures, Whole(animal, "enclosure_instance_id"));
    const double base = restored * step.Constant("xp_animal_need_faktor");
    const JsonObject& kind = PrototypeOf(step.World(), Enclosures, enclosure);
    // Factors from the constants and the enclosure's prototype count only where they raise the
    // gain; below 1 they are taken as 1. Decorations work on the plain base, without any of these.
    const double gain = base * std::max(1.0, step.Constant("xp_animal_need_" + need + "_factor")) *
                        std::max(1.0, Number(kind, "xp_factor")) * BuffFactor(step.Client, "animal_xp") *
                        EnclosureXpFactor(step.World(), kind.at("enclosure_types"));
    double sum = DecorationBonus(step, need, enclosure.at("id"), base);
    double charge = 1;
    for (const Json& each : step.Records(EnclosureObjects)) {
        const JsonObject& object = each.as_object();
        const double bonus = Number(PrototypeOf(step.World(), EnclosureObjects, object), "bonus_" + need);
        if (object.at("enclosure_instance_id") != enclosure.at("id") || bonus < 1) continue;
        // Set to 2, not multiplied, so two charged objects don't make it 4. With a gain of 10 and
        // one charged toy of bonus 20, the toy adds 4 and the care itself 20, which makes 24.
        if (Whole(object, "charges") > 0 || step.Emptied.contains(Whole(object, "id"))) charge = 2;
        sum += Gain(gain * charge * bonus / 100);
    }
    return sum + Gain(gain * charge);
}

using Worth = std::function<double(const JsonObject& record, double restored)>;
// Brings a level of all that the action names back to 100, where it isn't higher than `most`. Pays for what was
// missing. Returns how many needed it.
double Refill(const Step& step, const ObjectKind& kind, const char* level, double most, const Worth& worth) {
    constexpr double Ahead = 10;  // Clients count on by themselves: theirs may be so much lower.
    JsonList refilled;
    double needy = 0;
    double experience = 0;
    const Json& instances = Member(step.Action, "instances");
    Require(instances.is_array(), "It names no objects.");
    for (const Json& instance : instances.get_array()) {
        JsonObject* record =
            Find(step.Records(kind), "id", instance.is_object() ? Member(instance.get_object(), "id") : Json());
        if (!record) continue;
        // For plants `most` is 0, so a level of 10 is still refilled and paid for, and one of 11
        // is not. An object named twice is paid for once, as its level is 100 the second time, as
        // long as `most` is below 90.
        if (const double now = Number(*record, level); now <= most + Ahead) {
            ++needy;
            // A level of 40 and a need_xp of 0.5 hand 30 to `worth`.
            experience += worth(*record, (100 - now) * Number(PrototypeOf(step.World(), kind, *record), "need_xp"));
            (*record)[level] = 100.0;
        }
        // Objects that needed nothing are answered as well, so the client can correct its own
        // count.
        refilled.push_back(*record);
    }
    // Levels change only for objects that were found, so nothing has changed when this refuses.
    Require(!refilled.empty(), "There is no such object.");
    step.Answer(kind, refilled);
    step.Grant(experience);
    return needy;
}

void LookAfter(const Step& step, const std::string& need, const char* statistic) {
    std::set<int64_t> homes;
    const auto worth = [&](const JsonObject& animal, double restored) {
        // Refill calls this only for animals that were in need, so homes where all were content
        // lose no charge.
        homes.insert(Whole(animal, "enclosure_instance_id"));
        return ExperienceForCare(step, need, animal, restored);
    };
    const double content = step.Constant("animal_need_threshold");
    Count(step.Client, statistic, Refill(step, Animals, ("current_" + need).c_str(), content, worth));
    // Has to follow Refill, whose experience depends on the charges still there. As homes is a
    // set, five hungry animals in one enclosure cost each feeding place one charge, not five.
    UseCharges(step, need, homes);
}
void Water(const Step& step, const ObjectKind& kind) {
    // A plant that was quite dry, with a need_xp of 1 and no higher factor, comes to 0.5, which
    // Gain rounds up to 1.
    constexpr double ForAllOfIt = 0.5 / 100;
    const double factor = ForAllOfIt * std::max(1.0, step.Constant("xp_water_plants_factor"));
    const auto worth = [factor](const JsonObject&, double restored) { return Gain(restored * factor); };
    const double watered = Refill(step, kind, "current_water", 0, worth);
    if (&kind == &Decorations) Count(step.Client, "plants_watered", watered);
}

void CollectBuilding(const Step& step) {
    JsonObject& shop = step.Record(Buildings);
    // Reads and empties the till in one step, so collecting again in the same batch finds 0. A
    // fraction of a coin goes with it, as Earn pays whole coins.
    const double money = std::exchange(shop["money"], 0.0).to_number<double>();
    step.Answer(shop);
    Count(step.Client, "collected_money", money >= 1 ? 1 : 0);  // Who empties an empty till solves no tasks.
    step.Earn(money);
}

void EmptyBin(const Step& step) {
    JsonObject& bin = step.Record(Buildings);
    const double waste = std::exchange(bin["fillage"], 0.0).to_number<double>();
    step.Answer(bin);
    Count(step.Client, "trashcans_emptied", waste > 0 ? 1 : 0);
    step.Grant(waste * step.Constant("xp_per_trash_unit"));
}

void Accelerate(const Step& step) {
    constexpr int64_t Bonus = 600;
    constexpr int64_t Interval = 600;
    constexpr int64_t OnTheWay = 15;  // Clients send small things together: the hammer fell before it was finished.
    JsonObject& building = step.Record(Buildings);
    const int64_t now = step.World().Now();
    // With the time at 1000, a building due at 986 can still be hurried, and one due at 985 can't.
    Require(Whole(building, "completion_time") > now - OnTheWay, "It is finished already.");
    Require(Whole(building, "acceleration_time") <= now, "The workers need a rest.");
    building["completion_time"] = Whole(building, "completion_time") - Bonus;
    building["acceleration_time"] = now + Interval;
    step.Answer(building);
    Count(step.Client, "buildings_accelerated", 1);
}

// Changes nothing in the save: a building is finished by time alone, and this only confirms it to
// the client.
void FinishUnique(const Step& step) {
    const JsonObject& building = step.Record(Buildings);
    Require(Whole(building, "completion_time") <= step.World().Now(), "It is not finished yet.");
    step.Answer(building);
}

void CollectPark(const Step& step) {
    const double money = std::exchange(Object(step.Park(), "park")["money"], 0).to_number<double>();
    Count(step.Client, "collected_money_park", money >= 1 ? 1 : 0);
    step.Earn(money);
}

// --- The actions by their names

const ParkActions knownParkActions{
    {"createEnclosureAttachement", Extend},
    {"setPath", SetPath},
    {"babyGrown", GrowUp},
    {"handleManyAnimalFood", [](const Step& step) { LookAfter(step, "food", "animals_fed"); }},
    {"handleManyAnimalCare", [](const Step& step) { LookAfter(step, "care", "animals_cleaned"); }},
    {"handleManyAnimalFun", [](const Step& step) { LookAfter(step, "fun", "animals_entertained"); }},
    {"handleDecorations", [](const Step& step) { Water(step, Decorations); }},
    {"handleEnclosureDecorations", [](const Step& step) { Water(step, EnclosureDecorations); }},
    {"collectBuilding", CollectBuilding},
    {"emptyDustbin", EmptyBin},
    {"accelerateBuilding", Accelerate},
    {"uniqueBuildingFinished", FinishUnique},
    {"collectPark", CollectPark},
};

void Run(const Step& step, std::string_view name) {
    // Registered names come first, so one that looks like a verb and a kind would still go to its
    // own handler.
    if (const auto action = ParkActions::All().find(name); action != ParkActions::All().end())
        return action->second(step);
    constexpr size_t Verb = 6;  // "create", "update", "remove"
    for (const ObjectKind* kind : ObjectKinds) {
        // All three verbs have six letters, so one cut serves them all. The length is tested first
        // because substr throws when it starts beyond the end.
        if (name.size() < Verb || name.substr(Verb) != kind->Name) continue;
        if (name.starts_with("create")) return Create(step, *kind);
        if (name.starts_with("update")) return Update(step, *kind);
        if (name.starts_with("remove")) return RemoveObject(step, *kind);
    }
    throw Refused("There is no such action.");
}

}  // namespace

JsonList ExecuteActions(Request& request, const JsonList& actions) {
    JsonList results;
    std::set<int64_t> staying;
    std::set<int64_t> emptied;
    for (const Json& item : actions) {
        // An item that is no object becomes an empty action, so the answers stay in step with the
        // items.
        const JsonObject action = item.is_object() ? item.get_object() : JsonObject();
        const std::string name = Text(action, "action");
        JsonObject result{{"action", name}, {"success", true}};
        try {
            Require(name != request.RefusedAction, "The server misbehaves on command.");
            Run({request, action, result, staying, emptied}, name);
        } catch (const Refused& refused) {
            // What the action had put into its result stays there, such as the unchanged record
            // from Step::Record, which lets the client put things back. Exceptions of other types
            // aren't caught here and end the batch.
            result["success"] = false;
            result["reason"] = refused.what();  // For people who look at the answers.
            // Remembered for CheckPlace: if enclosure 7 couldn't move, an animal placed in 7 later
            // in this batch is refused too.
            if (name.starts_with("updateEnclosure")) staying.insert(Whole(action, "id"));
        }
        results.push_back(result);
    }
    return results;
}

}  // namespace DevServer
