/*
 * Answers the client's calls about parks: a whole park, the state of one, the simulation of the
 * player's own, the prototypes and batches of actions. Reading the own park first lets the time
 * since the last look pass, while the park of another owner is fetched as it is. The whole park
 * and its state are built on copies, whereas the simulation and the batches work on the save
 * itself.
 */
#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/ParkActions.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/friends/FriendHelp.h"

namespace DevServer {

namespace {

// Returns a copy either way, so callers may reshape it for the client without touching the save.
JsonObject LookAt(Request& request, int64_t owner) {
    if (owner != request.Player()) return ForeignPark(request.World, owner);
    PassTime(request);
    return OwnPark(request);
}

JsonObject CompletePark(Request& request, const std::optional<int64_t>& parkId) {
    const int64_t owner = parkId.value_or(request.Player());
    if (owner == request.Player()) ShowHelp(request);
    JsonObject answer = LookAt(request, owner);
    answer["park"] = ParkRecord(answer, owner);
    // Erased from the copy only: the save keeps absence_work until Simulation has reported it.
    answer.erase("simulated_at");
    answer.erase("absence_work");
    const auto translate = [&](const ObjectKind& kind) {
        for (Json& record : List(answer, kind.Records)) {
            // Each stored record is replaced in place by the form that clients get, the same one
            // the actions answer with.
            record = RecordAnswer(request.World, record.as_object());
        }
    };
    for (const ObjectKind* kind : ObjectKinds) translate(*kind);
    translate(Characters);
    return answer;
}

JsonObject ParkState(Request& request, const std::optional<int64_t>& parkId) {
    const int64_t owner = parkId.value_or(request.Player());
    JsonObject state = VisitorNumbers(request.World, LookAt(request, owner));
    state["park_id"] = owner;
    return state;
}

// Clients count only those who don't leave angrily, and add who is new to all whom they know of.
void CountVisitors(Request& request, JsonObject& simulation) {
    JsonObject& statistics = Object(request.State(), "statistics");
    const JsonObject& moods = simulation.at("happiness").as_object();
    double now = 0;
    for (const char* mood : {"veryhappy", "happy", "neutral", "sad"}) now += Number(moods, mood);
    statistics["visitors_at_once"] = std::max(now, Number(statistics, "visitors_at_once"));
    simulation["alltime_max_visitors"] = statistics["visitors_at_once"];
    // Must come before the stored total is overwritten: with 120 stored and 150 now, 30 are new,
    // and asking again gives 0.
    simulation["new_visitors"] = Number(simulation, "total_visitors") - Number(statistics, "visitors");
    statistics["visitors"] = Number(simulation, "total_visitors");
}

JsonObject Simulation(Request& request) {
    const JsonObject past = PassTime(request);
    // A reference this time, because absence_work is erased from the save below and so is told
    // only once.
    JsonObject& park = OwnPark(request);
    JsonObject answer = ParkSimulation(request.World, park);
    // Clients let the same time pass when they hear of it.
    for (const char* rate : {"income_modifier", "park_income", "animal_need_modifier", "plant_decay"}) {
        answer[rate] = past.at(rate);
    }
    answer["simulated_until"] = request.World.Now();
    CountVisitors(request, answer);
    if (const Json* work = park.if_contains("absence_work")) answer["absence_employee_work"] = *work;
    park.erase("absence_work");
    return answer;
}

JsonObject ExecuteBatch(Request& request, const JsonList& actions, int64_t, const std::string& id) {
    OwnPark(request);  // It may be the first look at it.
    return {{"batch_id", id}, {"batch", ExecuteActions(request, actions)}};
}

}  // namespace

// Registers the calls while the program starts, as the object is constructed.
static const Answers knownParkCalls([](Calls& calls) {
    calls.Add("park", "getCompleteParkOfUser", CompletePark);
    calls.Add("park", "getForeignParkState", ParkState);
    calls.Add("park", "getParkSimulation", Simulation);
    calls.Add("park", "getGamePrototypes", [](Request& request) { return Prototypes(request.World); });
    calls.Add("park", "executeBatch", ExecuteBatch);
});

}  // namespace DevServer
