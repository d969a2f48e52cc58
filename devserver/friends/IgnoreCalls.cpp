/*
 * Answers the clients' calls for the list of ignored players. The list lies in the player's own
 * state as ids with times, and Ignores reads the same entries when somebody invites or writes.
 * Names are turned into ids on the way in and looked up afresh on the way out.
 */
#include "devserver/Calls.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Texts.h"
#include "devserver/friends/Friends.h"

namespace DevServer {

namespace {

// By the names that they have now.
JsonObject GetIgnores(Request& request, int64_t count, int64_t offset) {
    JsonList ignored;
    for (const Json& entry : List(request.State(), "ignored")) {
        const int64_t player = Whole(entry.at("id"));
        // Entries without a player are dropped before the page is cut, so count and offset apply
        // to what is shown.
        if (!IsPlayer(request.World, player)) continue;
        ignored.push_back(JsonObject{{"id", player},
                                     {"username", ReadProfile(request.World, player).Name},
                                     {"created", TimeText(Whole(entry.at("created")))}});
    }
    return Page(ignored, count, offset);
}

// Whoever of the two has asked the other: nobody is to answer it any more.
void EndInvitation(Request& request, int64_t player) {
    const JsonObject* tie = FindTie(request.World, request.Player(), player);
    // Part takes back an invitation only for the one who sent it, so it is called in their name. A
    // friendship stays as it is.
    if (tie && StateOf(*tie) == TieState::Invited) Part(request.World, Whole(*tie, "from"), Whole(*tie, "id"));
}

// Clients show the reason as it is.
JsonObject Refuse(Request& request, const char* reason) {
    const Texts texts = TextsFor(request.World, request.Player());
    return {{"success", false}, {"reason", texts.at(reason)}};
}

JsonObject IgnorePlayer(Request& request, const std::string& name) {
    const int64_t player = PlayerCalled(request.World, PlainText(name, name.size()));
    if (player == 0) return Refuse(request, "ignore_unknown_player");
    if (player == request.Player()) return Refuse(request, "ignore_oneself");
    // Ignoring somebody twice succeeds without a second entry.
    if (!Ignores(request.World, request.Player(), player)) {
        List(request.State(), "ignored").push_back(JsonObject{{"id", player}, {"created", request.World.Now()}});
        EndInvitation(request, player);
    }
    return {{"success", true}, {"reason", ""}};
}

}  // namespace

static const Answers knownIgnoreCalls([](Calls& calls) {
    calls.Add("ignore", "getIgnores", GetIgnores);
    calls.Add("ignore", "createIgnoreByUsername", IgnorePlayer);
    calls.Add("ignore", "removeIgnore",
              [](Request& request, int64_t player) { return Remove(List(request.State(), "ignored"), "id", player); });
});

}  // namespace DevServer
