/*
 * Works out how a park is doing from what stands in it, and moves its state on by the time that
 * has passed. Inspect sums up the contents, ParkSimulation turns the sums into paces a minute, and
 * CatchUp lets SlowDown stretch these over an absence before Live applies them and simulated_at is
 * set to now. ParkOf lays a park out at the first look, so the other functions get at parks
 * through it. PassTime changes the player's stored park, ForeignPark only a copy.
 */
#include "devserver/calls/ParkSimulation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>

#include "devserver/Catalogue.h"
#include "devserver/NeighbourPark.h"
#include "devserver/NewPark.h"
#include "devserver/ParkObjects.h"
#include "devserver/Players.h"
#include "devserver/calls/Staff.h"

namespace DevServer {

namespace {

constexpr double MostMinutes = 600;  // After a longer absence nothing can get worse.
constexpr double MinutesOfDay = 1440;
// Up to here the paces count in full. SlowDown also counts the first ten minutes in full, so there
// is no jump when an absence grows past this limit.
constexpr double Absence = 10;  // Clients ask each minute.

// What the things in a park are worth to its visitors.
struct Attractions {
    std::map<std::string, double> Buildings;  // How many visitors the finished ones serve, by their type.
    double Animals = 0;
    double Decorations = 0;
    double Care = 1;  // How well the animals feel, from 0 to 1.
    double AnimalCount = 0;
    std::set<std::string> Species;
    double DecorationCount = 0;

    // Animals with a popularity of 600 and decorations with 600 bring 10 + 50 + 10 = 70 visitors.
    // As long as popularity isn't negative there are at least 10, which keeps the divisions by
    // this number away from zero.
    double Visitors() const { return std::min(1000.0, std::round(10 + Animals / 12 + Decorations / 60)); }
    // A few animals or plants ask for more than each of many does: there is always something to do, and never too much.
    double NeedModifier() const { return std::clamp(120 / std::max(1.0, AnimalCount), 1.0, 10.0); }
    // Up to 25 decorations dry at the full 3, 50 of them at 1.5, and from 150 on it stays at 0.5.
    double PlantDecay() const { return std::clamp(75 / std::max(1.0, DecorationCount), 0.5, 3.0); }
    // In coins a minute. A ticket is worth more where there is more to see.
    double EntranceFees(double satisfaction) const {
        // Half satisfied, 60 visitors and 6 species bring 0.5 * 1.0 * 60 = 30 coins a minute. With
        // 240 visitors crowding is 0.25 and its power about 0.35, which makes some 42: four times
        // the visitors, but not four times the coins.
        return satisfaction * (0.4 + 0.1 * static_cast<double>(Species.size())) * Visitors() *
               std::pow(Crowding(), 0.75);
    }
    // Tills of a small park fill while one plays, those of a large one take until the next visit: it has many more.
    double Crowding() const { return std::min(1.0, 60 / Visitors()); }
    // 1 means enough for everybody, and more is possible: two buildings for 50 visitors each give
    // 1.25 in a park with 80. Callers that must not count a surplus cut it off themselves.
    double Coverage(const std::string& type) const {
        const auto served = Buildings.find(type);
        return served == Buildings.end() ? 0 : served->second / Visitors();
    }
    // Pieces a minute. Somebody always misses the bin, and where bins are missing, one in sixty visitors drops
    // something.
    double Litter() const {
        // With 120 visitors and bins for half of them this is 1 + 120 * 0.5 / 60 = 2 pieces.
        return std::min(1.0, Visitors() / 100) + Visitors() * std::max(0.0, 1 - Coverage("trash")) / 60;
    }
};

bool Finished(const World& world, const JsonObject& building) {
    return Whole(building, "completion_time") <= world.Now();
}

// From 0 to 1 for three levels of up to 100 each: 90, 60 and 30 give 0.6.
double AnimalMood(const JsonObject& animal) {
    return (Number(animal, "current_food") + Number(animal, "current_care") + Number(animal, "current_fun")) / 300;
}

Attractions Inspect(World& world, const JsonObject& park) {
    const JsonObject& constants = world.Data("constants").as_object();
    Attractions offer;
    double mood = 0;
    for (const Json& building : park.at("buildings").as_array()) {
        const JsonObject& record = building.as_object();
        if (!Finished(world, record)) continue;
        const std::string type = Text(PrototypeOf(world, Buildings, record), "building_type");
        // The name of the constant is put together from the type, as in visitors_per_toilet. The
        // entry is there even if its sum is 0, and ParkSimulation goes by its mere presence for
        // administration, transport and breeding.
        offer.Buildings[type] += Number(constants, "visitors_per_" + type);
    }
    for (const Json& animal : park.at("animals").as_array()) {
        const JsonObject& record = animal.as_object();
        const JsonObject& prototype = PrototypeOf(world, Animals, record);
        offer.Animals += Number(prototype, "popularity");
        offer.Species.insert(Text(prototype, "species"));
        mood += AnimalMood(record);
    }
    for (const Json& decoration : park.at("decorations").as_array()) {
        offer.Decorations += Number(PrototypeOf(world, Decorations, decoration.as_object()), "popularity");
    }
    offer.AnimalCount = static_cast<double>(park.at("animals").as_array().size());
    offer.DecorationCount = static_cast<double>(park.at("decorations").as_array().size());
    // Without animals Care stays at 1, which avoids dividing by zero and changes nothing, because
    // it is multiplied by their popularity of 0.
    if (offer.AnimalCount > 0) offer.Care = mood / offer.AnimalCount;
    return offer;
}

// Five groups from angry to very happy; the satisfaction from 0 to 1 says which is the largest.
std::array<int64_t, 5> Moods(double visitors, double satisfaction) {
    std::array<double, 5> shares{};
    double sum = 0;
    for (size_t i = 0; i < shares.size(); ++i) {
        // The shares fall off on both sides of satisfaction * 4. At 0.5 they are 0, 0.8, 1.8, 0.8
        // and 0. Some group is always within half a step of the peak, so the sum can't be zero.
        sum += shares[i] = std::max(0.0, 1.8 - std::abs(static_cast<double>(i) - satisfaction * 4));
    }
    std::array<int64_t, 5> moods{};
    double counted = 0;
    for (size_t i = 0; i < moods.size(); ++i) {  // Together they are all visitors.
        // Running totals are rounded, not the shares. Ten visitors at 0.5 have totals of 0, 2.35,
        // 7.65, 10 and 10, which gives groups of 0, 2, 6, 2 and 0. Rounding each share would give
        // 2, 5 and 2, and one visitor would be lost. This line must read counted before the next
        // one raises it.
        const int64_t before = std::lround(visitors * counted / sum);
        moods[i] = std::lround(visitors * (counted += shares[i]) / sum) - before;
    }
    return moods;
}

// The name is also the end of the keys coverage_… and unhappy_visitors_… that ParkSimulation
// answers and RunShop reads.
struct Need {
    const char* Name;
    double Coverage;
};
// Each visitor wants 12 points of popularity from decorations and 8 from animals, so 50 of them
// ask for 600 and 400. Animals that feel only half well count half, and then 800 are needed.
std::array<Need, 6> Needs(const Attractions& offer) {
    const double visitors = offer.Visitors();
    return {{{"food", offer.Coverage("food")},
             {"toilet", offer.Coverage("toilet")},
             {"souvenir", offer.Coverage("souvenir")},
             {"trash", offer.Coverage("trash")},
             {"decoration", offer.Decorations / visitors / 12},
             {"animal", offer.Care * offer.Animals / visitors / 8}}};
}

double Satisfaction(const Attractions& offer) {
    double sum = 0;
    // What is above 1 is cut off, so plenty of toilets can't make up for missing food. Five needs
    // met and one not at all give 5/6. The divisor below must follow the number of needs.
    for (const Need& need : Needs(offer)) sum += std::min(1.0, need.Coverage);
    return sum / 6;
}

// --- Time

void Lower(JsonObject& record, const char* level, double amount) {
    record[level] = std::max(0.0, Number(record, level) - amount);
}

void RunShop(const JsonObject& simulation, const JsonObject& prototype, JsonObject& building, double minutes) {
    const std::string type = Text(prototype, "building_type");
    const double income = Number(prototype, "income");
    // The simulation has no coverage_shop, so a shop goes by the coverage of food.
    const double coverage = Number(simulation, "coverage_" + (type == "shop" ? "food" : type));
    if (type == "trash") {
        const double most = Number(prototype, "max_income");
        // For a bin max_income is what it can hold. At the usual modifier of 0.01 it is full after
        // 100 minutes.
        const double filled = Number(building, "fillage") + minutes * Number(simulation, "trash_fill_modifier") * most;
        building["fillage"] = std::min(most, filled);
    } else if (income > 0 && coverage > 0) {
        // Too many shops share the same customers: at a coverage of 2 each earns half. The
        // condition above keeps 1 / coverage from dividing by zero.
        const double earned = minutes * income * std::min(1.0, 1 / coverage) * Number(simulation, "income_modifier");
        building["money"] = std::min(income * 100, Number(building, "money") + earned);
    }
}

// Each expansion adds the constant once more: after two of them the till holds three times as
// much.
double MostInTill(World& world, const JsonObject& area) {
    return Constant(world, "park_money_cap") * (Number(area, "expansions") + 1);
}

// The paces were worked out before anything here changes and hold for the whole span, so an animal
// that gets hungry on the way doesn't lower the income of the same span.
void Live(World& world, JsonObject& park, const JsonObject& simulation, double minutes) {
    const double hunger = minutes * Number(simulation, "animal_need_modifier");
    for (Json& animal : List(park, "animals")) {
        const JsonObject& prototype = PrototypeOf(world, Animals, animal.as_object());
        Lower(animal.as_object(), "current_food", hunger * Number(prototype, "need_food"));
        Lower(animal.as_object(), "current_care", hunger * Number(prototype, "need_care"));
        Lower(animal.as_object(), "current_fun", hunger * Number(prototype, "need_fun"));
    }
    for (const char* list : {"decorations", "enclosure_decoration"}) {
        for (Json& plant : List(park, list)) {
            Lower(plant.as_object(), "current_water", minutes * Number(simulation, "plant_decay"));
        }
    }
    for (Json& building : List(park, "buildings")) {
        JsonObject& record = building.as_object();
        if (Finished(world, record)) RunShop(simulation, PrototypeOf(world, Buildings, record), record, minutes);
    }
    JsonObject& area = Object(park, "park");
    const double money = Number(area, "money") + minutes * Number(simulation, "park_income");
    // Money above the limit is not taken away, it only stops growing. With a limit of 500, 480 and
    // 50 more make 500, but 700 stay 700.
    area["money"] = static_cast<int64_t>(std::min(std::max(MostInTill(world, area), Number(area, "money")), money));
    // These are the visitors so far. ParkSimulation adds those present to get the total.
    area["visitors"] = Number(area, "visitors") + minutes * Number(simulation, "new_visitors");
    const double mostLitter = 10 + Number(simulation, "visitors") / 10;  // Clients drop no more.
    area["waste"] = std::min(mostLitter, Number(area, "waste") + minutes * Number(simulation, "trash_in_park"));
}

// While nobody looks after them, animals sleep a lot, and dew waters the plants: who comes back in the morning finds
// work, but not all of it at once. After two days nearly everybody needs something. The paces are those of the whole
// absence, by which the client reckons as well.
void SlowDown(JsonObject& simulation, double minutes) {
    constexpr double Asleep = 0.1;
    const double counted = std::min(minutes, MostMinutes);
    // Animals go on getting hungry for two days, while plants stop drying after MostMinutes.
    const double asleep = std::min(minutes, 2 * MinutesOfDay);
    for (const auto& [pace, most] : {std::pair("animal_need_modifier", asleep), std::pair("plant_decay", counted)}) {
        const double awake = Absence * Number(simulation, pace);
        // The slow part runs at 0.1 whatever the park's own pace is. An animal pace of 2 over 610
        // minutes gives 20 + 60 = 80 instead of 1220. It is divided by all minutes because Live
        // multiplies by them again.
        simulation[pace] = (awake + Asleep * (most - Absence)) / minutes;
    }
    for (const char* pace : {"new_visitors", "trash_in_park", "trash_fill_modifier"}) {
        // These keep their full pace for the first 600 minutes and then stop: after 1200 minutes
        // the mean pace is half.
        simulation[pace] = Number(simulation, pace) * counted / minutes;
    }
    // Whoever comes once a day earns as much as others do in several visits.
    constexpr double Quiet = 0.09;
    const double open = std::min(minutes, MinutesOfDay);
    for (const char* pace : {"income_modifier", "park_income"}) {
        // A whole day counts as 10 + 0.09 * 1430 = 138.7 minutes of full income, and a longer
        // absence adds nothing to that.
        simulation[pace] = Number(simulation, pace) * (Absence + Quiet * (open - Absence)) / minutes;
    }
}

// Returns the simulation by which the time has passed.
JsonObject CatchUp(World& world, JsonObject& park) {
    const int64_t now = world.Now();
    const auto seconds = static_cast<double>(now - Whole(park, "simulated_at"));
    // If the clock stands before simulated_at, no time passes and nothing runs backwards.
    const double minutes = std::max(0.0, seconds / 60);
    JsonObject simulation = ParkSimulation(world, park);
    // This must come before Live, and the slowed paces are also what is returned, so that the
    // client reckons with the same ones.
    if (minutes > Absence) SlowDown(simulation, minutes);
    if (minutes > 0) Live(world, park, simulation, minutes);
    park["simulated_at"] = now;
    return simulation;
}

// New players are shown how to care and how to earn: near the entrance somebody is hungry, and a shop has sold a lot.
void LeaveSomethingToDo(World& world, JsonObject& park) {
    const auto isA = [&world](const char* type, const ObjectKind& kind, const Json& record) {
        return Text(PrototypeOf(world, kind, record.as_object()), "game_object_type") == type;
    };
    for (Json& animal : List(park, "animals")) {
        if (isA("penguin", Animals, animal)) animal.as_object()["current_food"] = 0.0;
    }
    for (Json& building : List(park, "buildings")) {
        if (isA("food_stall", Buildings, building)) building.as_object()["money"] = 150.0;
    }
}

// It is kept apart from what else the server knows of neighbours, because it is much more.
const JsonObject& ParkOfNeighbour(World& world, const JsonObject& neighbour) {
    const int64_t id = Whole(neighbour, "id");
    const int64_t level = ReadProfile(world, id).Level;
    Document& kept = world.GetShared("park of neighbour " + std::to_string(id));
    // A kept park serves as long as the neighbour's level is the one it was made for. At another
    // level it is laid out anew and replaces the old one. Only parks without a plan depend on the
    // level in their layout.
    if (Whole(kept.Read(), "level") != level) {
        const std::string plan = Text(neighbour, "plan");
        JsonObject park = plan.empty() ? NeighbourPark(world, neighbour, level) : NewPark(world, plan);
        kept.Change() = {{"level", level}, {"park", std::move(park)}};
    }
    return kept.Read().at("park").as_object();
}

}  // namespace

const JsonObject& ParkOf(World& world, int64_t owner) {
    if (const JsonObject* neighbour = FindNeighbour(world, owner)) return ParkOfNeighbour(world, *neighbour);
    Document& player = world.GetPlayer(owner);
    if (!player.Read().contains("park")) {
        JsonObject park = NewPark(world, world.Park);
        // The changes for the tutorial are made once, before the park is stored, so later looks
        // don't bring the hunger or the money back.
        if (world.Tutorial) LeaveSomethingToDo(world, park);
        player.Change()["park"] = std::move(park);
    }
    return player.Read().at("park").as_object();
}

// A building that is still going up doesn't count, even if it is the only one of its type.
bool HasBuilding(World& world, int64_t owner, std::string_view type) {
    return std::ranges::any_of(ParkOf(world, owner).at(Buildings.Records).as_array(), [&](const Json& building) {
        const JsonObject& record = building.as_object();
        return Finished(world, record) && Text(PrototypeOf(world, Buildings, record), "building_type") == type;
    });
}

JsonObject& OwnPark(Request& request) {
    // Called only for its effect: it lays the park out if there is none yet, so that the line
    // below finds a filled one.
    ParkOf(request.World, request.Player());
    return Object(request.State(), "park");
}

double FillingOfTill(World& world, const JsonObject& park) {
    const JsonObject& area = park.at("park").as_object();
    return Number(area, "money") / MostInTill(world, area);
}

JsonList& OwnRecords(Request& request, const ObjectKind& kind) { return List(OwnPark(request), kind.Records); }

bool HasEnclosure(Request& request, int64_t types) {
    return std::ranges::any_of(OwnRecords(request, Enclosures), [&](const Json& enclosure) {
        const JsonObject& prototype = PrototypeOf(request.World, Enclosures, enclosure.as_object());
        // The types are bits, and one in common is enough: 6 fits an enclosure with 2 as well as
        // one with 4.
        return (Whole(prototype, "enclosure_types") & types) != 0;
    });
}

JsonObject PassTime(Request& request) {
    JsonObject& park = OwnPark(request);
    // It has to be read before CatchUp, which sets simulated_at to now. Otherwise the absence
    // would always be 0 and the staff would never work.
    const int64_t begin = Whole(park, "simulated_at");
    JsonObject simulation = CatchUp(request.World, park);
    const double minutes = static_cast<double>(request.World.Now() - begin) / 60;
    if (minutes >= Absence) park["absence_work"] = WorkOfStaff(request, begin);
    return simulation;
}

JsonObject ForeignPark(World& world, int64_t owner) {
    if (!IsPlayer(world, owner)) throw ServerException("This zoo is closed.");
    // The copy matters: CatchUp changes it, and the stored park keeps its old time until the owner
    // comes back.
    JsonObject park = ParkOf(world, owner);
    if (!FindNeighbour(world, owner)) CatchUp(world, park);
    return park;
}

JsonObject ParkRecord(const JsonObject& park, int64_t owner) {
    JsonObject record = park.at("park").as_object();
    record["id"] = record["user_id"] = owner;
    record["is_initialized"] = true;
    record["park_data_version"] = 1;
    // The time stands beside the inner park record, not in it, so it is fetched from the whole.
    record["simulated_until"] = Member(park, "simulated_at");
    return record;
}

JsonObject VisitorNumbers(World& world, const JsonObject& park) {
    const Attractions offer = Inspect(world, park);
    const std::array<int64_t, 5> moods = Moods(offer.Visitors(), Satisfaction(offer));
    const auto visitors = static_cast<int64_t>(offer.Visitors());
    return {{"visitors_total", visitors + Whole(park.at("park").as_object(), "visitors")},
            {"visitors_max", visitors},
            {"visitors_current", visitors},
            {"visitors_very_happy", moods[4]},
            {"visitors_happy", moods[3]},
            {"visitors_neutral", moods[2]},
            {"visitors_sad", moods[1]},
            {"visitors_angry", moods[0]}};
}

JsonObject ParkSimulation(World& world, const JsonObject& park) {
    const Attractions offer = Inspect(world, park);
    const double visitors = offer.Visitors();
    const double satisfaction = Satisfaction(offer);
    // The income modifier runs from 3 at no satisfaction to 9 at full, before crowding lowers it.
    // Those entries that Live multiplies by minutes are paces a minute, and SlowDown overwrites
    // them under the same keys.
    JsonObject answer{{"visitors", visitors},
                      {"alltime_max_visitors", visitors},
                      {"total_visitors", std::floor(visitors + Number(park.at("park").as_object(), "visitors"))},
                      {"new_visitors", std::round(visitors / 10)},
                      {"income_modifier", 3 * (1 + 2 * satisfaction) * offer.Crowding()},
                      {"park_income", offer.EntranceFees(satisfaction)},
                      {"animal_need_modifier", offer.NeedModifier()},
                      {"plant_decay", offer.PlantDecay()},
                      {"trash_in_park", offer.Litter()},
                      {"trash_fill_modifier", 0.01},
                      {"trimness_factor", 1.0}};
    for (const Need& need : Needs(offer)) {
        answer[std::string("coverage_") + need.Name] = need.Coverage;
        constexpr double MostWishes = 8;  // More would hide the park, fewer do in a small one.
        // At a coverage of 0.25 there are 6 wishes, but with 60 visitors no more than 5 are shown.
        // A need that is met shows none, however far above 1 its coverage is.
        answer[std::string("unhappy_visitors_") + need.Name] =
            std::min(visitors / 12, MostWishes * std::max(0.0, 1 - need.Coverage));
    }
    for (const char* feature : {"administration", "transport", "breeding"}) {
        // One finished building is enough, and further ones change nothing.
        answer[std::string("coverage_") + feature] = offer.Buildings.contains(feature) ? 1.0 : 0.0;
    }
    const std::array<int64_t, 5> moods = Moods(visitors, satisfaction);
    answer["happiness"] = JsonObject{
        {"veryhappy", moods[4]}, {"happy", moods[3]}, {"neutral", moods[2]}, {"sad", moods[1]}, {"angry", moods[0]}};
    return answer;
}

}  // namespace DevServer
