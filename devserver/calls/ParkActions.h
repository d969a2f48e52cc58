#pragma once

#include <initializer_list>
#include <map>
#include <set>
#include <stdexcept>
#include <string_view>

#include "devserver/Calls.h"
#include "devserver/ParkObjects.h"

namespace DevServer {

// Carries out what the player did in the park, one after the other, and tells what became of each: {"action",
// "success", …}. An action that makes no sense is refused and changes nothing.
JsonList ExecuteActions(Request& request, const JsonList& actions);

// Throw it from an action that makes no sense, before anything has changed.
class Refused : public std::runtime_error {
    using runtime_error::runtime_error;
};
inline void Require(bool condition, const char* otherwise) {
    if (!condition) throw Refused(otherwise);
}

// One action on its way. Actions check everything before they change anything.
struct Step {
    Request& Client;
    const JsonObject& Action;
    JsonObject& Result;
    std::set<int64_t>&
        Staying;  // Enclosures and houses that the player wanted to move with all that is in them, and could not.
    std::set<int64_t>& Emptied;  // Whose last charge was used together with this action: clients count on it still.

    DevServer::World& World() const { return Client.World; }
    JsonObject& Park() const { return Object(Client.State(), "park"); }
    JsonList& Records(const ObjectKind& kind) const { return List(Park(), kind.Records); }
    JsonObject& Record(const ObjectKind& kind, int64_t id) const;
    // The one that the action names. The client hears how it stands, also when the action is refused.
    JsonObject& Record(const ObjectKind& kind) const;

    void Answer(const JsonObject& record) const { Result["data"] = RecordAnswer(World(), record); }
    void Answer(const ObjectKind& kind, const JsonList& records) const;
    void TakeCard(int64_t card) const;
    void ReturnCard(int64_t card, int64_t amount = 1) const;
    // What must rest, or has run empty, does so when it comes back into the park, too.
    void Store(const ObjectKind& kind, const JsonObject& record) const;
    void TakeFromStore(const ObjectKind& kind, JsonObject& record) const;
    void Grant(double experience) const;
    // For what was just placed with this card: the dearer, the more. False, and nothing, when it only comes back into
    // the park.
    bool GrantForPlacing(int64_t card) const;
    void Earn(double coins) const;
    double Constant(std::string_view name) const;
};

// What a feature lets the player do in the park:
//
//     static const ParkActions knownActions{{"collectWaste", CollectWaste}, {"addNpc", AddNpc}};
struct ParkActions {
    using Run = void (*)(const Step& step);
    ParkActions(std::initializer_list<std::pair<const std::string_view, Run>> actions) { All().insert(actions); }
    static std::map<std::string_view, Run>& All() {
        static std::map<std::string_view, Run> all;
        return all;
    }
};

}  // namespace DevServer
