/*
 * Keeps each player's messages in the state under "notifications", lists them on request, and
 * drops one when the client reports it fetched, passing the player's choice to the handler
 * registered for its type.
 */
#include "devserver/calls/Notifications.h"

#include <map>

#include "devserver/Players.h"

namespace DevServer {

namespace {

// Static inside a function, so that it exists as soon as the first ChoiceOf of any file registers,
// whatever the order of start-up.
std::map<NotificationType, ChoiceOf::Handler>& Choices() {
    static std::map<NotificationType, ChoiceOf::Handler> choices;
    return choices;
}

// A notification counts once, however often a client reports it.
int64_t SetFetched(Request& request, int64_t id, const Json& choice) {
    JsonList& notifications = List(request.State(), "notifications");
    const JsonObject* found = Find(notifications, "id", id);
    if (!found) return id;
    // A copy, since Remove destroys the one found. Removing comes first, so a handler may add
    // notifications without disturbing this search.
    const JsonObject notification = *found;
    Remove(notifications, "id", id);
    const auto handler = Choices().find(TypeOf(notification));
    if (handler != Choices().end()) handler->second(request, notification.at("params").as_object(), choice);
    return id;
}

}  // namespace

NotificationType TypeOf(const JsonObject& notification) {
    return static_cast<NotificationType>(Whole(notification, "type"));
}

// One handler per type: a second registration replaces the first.
ChoiceOf::ChoiceOf(NotificationType type, Handler handler) { Choices()[type] = handler; }

void Notify(World& world, int64_t player, NotificationType type, const Json& parameters) {
    if (FindNeighbour(world, player)) return;
    const JsonObject notification{
        {"id", world.NewId()}, {"type", static_cast<int>(type)}, {"params", parameters}, {"delay", 0}};
    List(world.GetPlayer(player).Change(), "notifications").push_back(notification);
}

static const Answers knownNotifications([](Calls& calls) {
    calls.Add("user", "getNotifications", [](Request& request) {
        for (const DueNews::Look look : DueNews::All()) look(request);
        return List(request.State(), "notifications");
    });
    calls.Add("user", "setNotificationFetched", SetFetched);
});

}  // namespace DevServer
