/*
 * Keeps two sorts of counters in the player's state: general statistics by name, and actions for
 * each species of animal. Other handlers add to them as things happen, and the calls at the end
 * let clients read them. Counters need no setting up, since the first use creates them.
 */
#include "devserver/calls/Statistics.h"

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"

namespace DevServer {

// Clients read a record for each animal: {"animal_id": 3, "breed": 2, "released": 1}.
static JsonObject* ActionsOf(Request& request, std::string_view species) {
    // Null when no animal has this name; both callers then do without a record.
    const JsonObject* animal = FindPrototype(request.World, Animals, species);
    if (!animal) return nullptr;
    JsonList& all = List(request.State(), "animal_actions");
    if (JsonObject* known = Find(all, "animal_id", animal->at("id"))) return known;
    // Reading creates the record as well, so asking for a species that was never used leaves an
    // entry with nothing but its number.
    all.push_back(JsonObject{{"animal_id", animal->at("id")}});
    return &all.back().as_object();
}

void Count(Request& request, std::string_view statistic, double amount) {
    Count(request.World, request.Player(), statistic, amount);
}

// For a player who needn't be the one making the request. The variant above passes its own player
// on to this.
void Count(World& world, int64_t player, std::string_view statistic, double amount) {
    JsonObject& statistics = Object(world.GetPlayer(player).Change(), "statistics");
    statistics[statistic] = Number(statistics, statistic) + amount;
}

// Goes from the card to its name and from there to the animal, so cards of the same name share one
// record. Unknown cards and cards of other things are passed over silently.
void CountForSpecies(Request& request, std::string_view action, int64_t card, int64_t amount) {
    const JsonObject* known = FindCard(request.World, card);
    JsonObject* actions = known ? ActionsOf(request, Text(*known, "name")) : nullptr;
    if (actions) (*actions)[action] = Whole(*actions, action) + amount;
}

int64_t CountOfSpecies(Request& request, std::string_view action, std::string_view species) {
    const JsonObject* actions = ActionsOf(request, species);
    return actions ? Whole(*actions, action) : 0;
}

static const Answers knownStatistics([](Calls& calls) {
    calls.Add("user", "getStatistics", [](Request& request) { return Object(request.State(), "statistics"); });
    calls.Add("user", "getStatistic", [](Request& request, const std::string&, const std::string& name) {
        // The first text that the client sends isn't used; the name alone decides.
        const double value = Number(Object(request.State(), "statistics"), name);
        return JsonObject{{"taskType", ""}, {"field", name}, {"value", value}};
    });
    calls.Add("user", "getAnimalActions", [](Request& request) { return List(request.State(), "animal_actions"); });
});

}  // namespace DevServer
