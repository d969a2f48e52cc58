#include <algorithm>

#include "devserver/Calls.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Texts.h"
#include "devserver/friends/Friends.h"

namespace DevServer {

namespace {

JsonObject GetIgnores(Request& request, size_t count, size_t offset) {
    const JsonList& ignored = List(request.State(), "ignored");
    JsonList page;
    for (size_t place = offset; place < std::min(ignored.size(), offset + count); ++place) {
        const JsonObject& entry = ignored[place].as_object();
        page.push_back(JsonObject{{"id", entry.at("id")},
                                  {"username", entry.at("username")},
                                  {"created", TimeText(Whole(entry, "created"))}});
    }
    return {{"offset", offset}, {"total", ignored.size()}, {"data", page}};
}

// Clients show the reason as it is.
JsonObject Refuse(Request& request, const char* reason) {
    const Texts texts = ReadTexts(request.World.GetFolders().Texts, LanguageOf(request.World, request.Player()));
    return {{"success", false}, {"reason", texts.at(reason)}};
}

JsonObject IgnorePlayer(Request& request, const std::string& name) {
    const int64_t player = PlayerCalled(request.World, PlainText(name, name.size()));
    if (player == 0) return Refuse(request, "ignore_unknown_player");
    if (player == request.Player()) return Refuse(request, "ignore_oneself");
    if (!Ignores(request.World, request.Player(), player)) {
        List(request.State(), "ignored")
            .push_back(JsonObject{{"id", player},
                                  {"username", ReadProfile(request.World, player).Name},
                                  {"created", request.World.Now()}});
    }
    return {{"success", true}, {"reason", ""}};
}

}  // namespace

static const Answers known([](Calls& calls) {
    calls.Add("ignore", "getIgnores", GetIgnores);
    calls.Add("ignore", "createIgnoreByUsername", IgnorePlayer);
    calls.Add("ignore", "removeIgnore",
              [](Request& request, int64_t player) { return Remove(List(request.State(), "ignored"), "id", player); });
});

}  // namespace DevServer
