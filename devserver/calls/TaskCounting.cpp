/*
 * Turns the text of a task, such as "breed:lion:2", into numbers that callers compare. The text is
 * split at its colons: the first part chooses what is counted, the middle ones narrow it down, and
 * the last is the target. Counts come from the player's statistics, level, coins, cards or the
 * objects in the park. StartOfTask is meant to be stored when a task is given, and the task is
 * done once the count less that start reaches the target. Nothing is stored here, so each call
 * counts afresh.
 */
#include "devserver/calls/TaskCounting.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Statistics.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// Names the statistics that are added up for a type: "removetrash" is the sum of emptied cans and
// picked trash. CountOfTask looks here before its later branches, so an entry added for one of
// their types would take precedence.
const std::map<std::string, std::vector<std::string>, std::less<>> Statistics{
    {"collect", {"collected_money"}},
    {"collect_park", {"collected_money_park"}},
    {"expand", {"zoo_extensions"}},
    {"playedinrow", {"played_in_row"}},
    {"trade", {"trades"}},
    {"accel", {"buildings_accelerated"}},
    {"expandenclosures", {"enclosure_extensions"}},
    {"feed", {"animals_fed"}},
    {"clean", {"animals_cleaned"}},
    {"entertain", {"animals_entertained"}},
    {"water", {"plants_watered"}},
    {"trash", {"trash_picked"}},
    {"emptycans", {"trashcans_emptied"}},
    {"removetrash", {"trashcans_emptied", "trash_picked"}},
    {"visitorsonce", {"visitors_at_once"}},
    {"visitorstotal", {"visitors"}},
    {"breed", {"breed"}},
    {"release", {"releases"}},
    {"friendinvite", {"friend_invites"}},
    {"friendstar", {"friend_stars"}},
};

using Parts = std::vector<std::string>;

// Something that stands in the park, with its prototype and its card.
struct Placed {
    // Both are only references, so a Placed must not outlive the record and the prototype it was
    // made from.
    const JsonObject& Record;
    const JsonObject& Prototype;
    int64_t Card() const { return Whole(Prototype, "card_id"); }
};
using Test = std::function<bool(const Placed& object)>;

// Babies are of their parents' species.
const JsonObject& SpeciesOf(Request& request, const Placed& object) {
    // Animals without a parent_id are their own species. A parent_id has to name an animal that
    // exists among the prototypes.
    const Json& parent = Member(object.Prototype, "parent_id");
    return parent.is_null() ? object.Prototype : *FindPrototype(request.World, Animals, Whole(parent));
}

// Gives one card for each object that passes the test, repeated for objects of the same kind. The
// test sees the object itself, but a baby is listed under its parent's card.
std::vector<int64_t> CardsInPark(Request& request, const ObjectKind& kind, const Test& test) {
    std::vector<int64_t> cards;
    for (const Json& record : OwnRecords(request, kind)) {
        const Placed object{record.as_object(), PrototypeOf(request.World, kind, record.as_object())};
        if (test(object)) cards.push_back(Whole(SpeciesOf(request, object), "card_id"));
    }
    return cards;
}

// Whatever isn't one of the three named types counts as a decoration.
const ObjectKind& KindOf(const std::string& cardType) {
    return cardType == "animal"      ? Animals
           : cardType == "enclosure" ? Enclosures
           : cardType == "building"  ? Buildings
                                     : Decorations;
}

// "4" names habitats or categories, "rare" a rarity.
Test Matching(Request& request, const std::string& cardType, const std::string& wanted) {
    // A number is a set of bits, and one bit in common is enough: "4" matches 6, as 6 & 4 is 4,
    // but not 3. Text that isn't a number is compared with the rarity of the card.
    const auto bits = Engine::ParseWhole(wanted);
    // The strings are captured by value because the test is used after this function has returned.
    // The request is captured by reference and has to live as long as the test.
    return [&request, cardType, wanted, bits](const Placed& object) {
        const JsonObject* card = FindCard(request.World, object.Card());
        if (!bits) return card && Text(*card, "rarity") == wanted;
        if (cardType == "decoration") return card && (Whole(*card, "category") & *bits) != 0;
        const char* types = cardType == "animal" ? "allowed_enclosure_types" : "enclosure_types";
        return (Whole(object.Prototype, types) & *bits) != 0;
    };
}

Test OfType(const std::string& name) {
    return [name](const Placed& object) {
        return Text(object.Prototype, "game_object_type") == name || Text(object.Prototype, "building_type") == name ||
               Text(object.Prototype, "decoration_type") == name;
    };
}

// Finds the largest group of a species in one enclosure, babies included: three lions in one and
// two in another give 3. The test does the counting itself and returns false, so the list of cards
// stays empty and is ignored.
double Together(Request& request, const std::string& species) {
    std::map<int64_t, int> homes;
    CardsInPark(request, Animals, [&](const Placed& animal) {
        if (Text(SpeciesOf(request, animal), "game_object_type") == species) {
            ++homes[Whole(animal.Record, "enclosure_instance_id")];
        }
        return false;
    });
    int most = 0;
    for (const auto& [home, count] : homes) most = std::max(most, count);
    return most;
}

// Out of the cards of a species and of its babies.
double PlacedEver(Request& request, const std::string& species) {
    int64_t placed = 0;
    // For "lion" this adds up "lion" and "lion_baby". A name without a prototype is skipped.
    for (const std::string& name : {species, species + "_baby"}) {
        const JsonObject* animal = FindPrototype(request.World, Animals, name);
        if (animal) placed += Whole(Holding(request, Whole(*animal, "card_id")), "built");
    }
    return static_cast<double>(placed);
}

// Clients count each placing as a step, which stays done when the thing is removed again.
double StepsOf(Request& request, const ObjectKind& kind, const Test& test) {
    JsonList& library = List(Object(request.State(), "cards"), "library");
    double steps = 0;
    for (const Json& each : Prototypes(request.World).at(kind.Prototypes).as_array()) {
        // There is no placed object here, so the prototype stands in for the record as well. Tests
        // passed to StepsOf may look only at the prototype and the card.
        const Placed object{each.as_object(), each.as_object()};
        const JsonObject* holding = test(object) ? Find(library, "id", object.Card()) : nullptr;
        if (holding) steps += Number(*holding, "placed");
    }
    return steps;
}

// Expects the parts type, kind of card, what is wanted and target, as in
// "buildtype:building:toilet:1".
double CountInPark(Request& request, const Parts& parts) {
    const bool byType = parts.front().ends_with("type");
    const Test test = byType ? OfType(parts.at(2)) : Matching(request, parts.at(1), parts.at(2));
    const ObjectKind& kind = KindOf(parts.at(1));
    const bool onlyNew = parts.front().starts_with("buildnew");
    // Types and decorations count every placing, even of things since removed. Animals, enclosures
    // and buildings that are matched by bits or rarity count only while they stand in the park, as
    // do all the "buildnew" tasks.
    if (!onlyNew && (byType || &kind == &Decorations)) return StepsOf(request, kind, test);
    const std::vector<int64_t> cards = CardsInPark(request, kind, test);
    // Three lions and a zebra are 4 cards, but only 2 different ones for a "buildnew" task.
    return static_cast<double>(onlyNew ? std::set(cards.begin(), cards.end()).size() : cards.size());
}

}  // namespace

double TargetOfTask(const std::string& task) {
    // If the last part isn't a number, the target is 1.
    return Engine::ParseNumber(Engine::Split(task, ':').back()).value_or(1);
}

double StartOfTask(Request& request, const std::string& task) {
    // These may be fulfilled by what the player already has, so they start at 0. For all others,
    // the present count is the start.
    static const std::set<std::string> reachedOnce{"level",        "money",     "visitorsonce",      "buildnew",
                                                   "buildnewtype", "buildcard", "animalsinenclosure"};
    const std::string type = Engine::Split(task, ':').front();
    return reachedOnce.contains(type) ? 0 : CountOfTask(request, task);  // The others count what is new.
}

double CountOfTask(Request& request, const std::string& task) {
    const Parts parts = Engine::Split(task, ':');
    const std::string& type = parts.front();
    // Has to come before the statistics, where "breed" is listed too: "breed:lion:2" counts lions
    // only, while "breed:2" counts all births.
    if (parts.size() == 3 && type == "breed") return static_cast<double>(CountOfSpecies(request, type, parts[1]));
    if (parts.size() == 3 && type == "release") {
        return static_cast<double>(CountOfSpecies(request, "released", parts[1]));
    }
    if (type == "buildanimal") return PlacedEver(request, parts.at(1));
    if (const auto statistics = Statistics.find(type); statistics != Statistics.end()) {
        double sum = 0;
        for (const std::string& name : statistics->second) sum += Number(Object(request.State(), "statistics"), name);
        return sum;
    }
    // A second part that is missing or isn't a number gives 0.
    const auto limit = Engine::ParseWhole(parts.size() > 1 ? parts[1] : "").value_or(0);
    // Level and money give only 1 or 0: "level:12" counts as 1 from level 12 on.
    if (type == "level") return Level(request) >= limit ? 1 : 0;
    if (type == "money") return Money(request, Currency::Coins) >= limit ? 1 : 0;
    if (type == "animalsinenclosure") return Together(request, parts.at(1));
    if (type == "buildcard") return static_cast<double>(Whole(Holding(request, limit), "built"));
    // An unknown type with fewer than four parts counts as 0 and doesn't fail.
    return parts.size() > 3 ? CountInPark(request, parts) : 0;
}

}  // namespace DevServer
