#include "devserver/calls/Notifications.h"

#include "devserver/Calls.h"

namespace DevServer {

void Notify(World& world, int64_t player, int type, const Json& parameters, int delaySeconds) {
    const JsonObject notification{
        {"id", world.NewId()}, {"type", type}, {"params", parameters}, {"delay", delaySeconds}};
    List(world.GetPlayer(player).Change(), "notifications").push_back(notification);
}

static const Answers known([](Calls& calls) {
    calls.Add("user", "getNotifications", [](Request& request) { return List(request.State(), "notifications"); });
    calls.Add("user", "setNotificationFetched", [](Request& request, int64_t id, const Json&) {
        Remove(List(request.State(), "notifications"), "id", id);
        return id;
    });
});

}  // namespace DevServer
