#include "devserver/Calls.h"
#include "devserver/calls/AllCalls.h"

namespace DevServer {

namespace {

// A park has the id of its owner.
JsonObject CompletePark(Request& request, const std::optional<int64_t>& owner) {
    const int64_t player = owner.value_or(request.Player());
    JsonObject answer = Member(request.World.GetPlayer(player).Read(), "park").as_object();
    JsonObject& park = Object(answer, "park");
    park["id"] = player;
    park["user_id"] = player;
    return answer;
}

JsonObject ParkState(Request& request, const std::optional<int64_t>& owner) {
    const int64_t player = owner.value_or(request.Player());
    JsonObject state = request.World.Data("park-state").as_object();
    state["park_id"] = player;
    return state;
}

}  // namespace

void RegisterParkCalls(Calls& calls) {
    calls.Add("park", "getCompleteParkOfUser", CompletePark);
    calls.Add("park", "getForeignParkState", ParkState);
    calls.Add("park", "getParkSimulation", [](Request& request) { return request.World.Data("park-simulation"); });
}

}  // namespace DevServer
