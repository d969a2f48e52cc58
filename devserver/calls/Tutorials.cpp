/*
 * Keeps in the player's state how far they are in each tutorial. The list is made when first asked
 * for, and each call goes through it, so updates work even if progress was never read.
 */
#include "devserver/Calls.h"

namespace DevServer {

namespace {

// Players who are not to be shown anything have seen it all.
JsonList& Tutorials(Request& request) {
    JsonList& tutorials = List(request.State(), "tutorials");
    // Once made, the list stays: changing the world's Tutorial setting later doesn't affect this
    // player.
    if (!tutorials.empty()) return tutorials;
    for (const char* type : {"main", "shop"}) {
        tutorials.push_back(JsonObject{{"type", type}, {"fullfilled", !request.World.Tutorial}});
    }
    return tutorials;
}

JsonObject& FindTutorial(Request& request, const std::string& type) {
    JsonObject* tutorial = Find(Tutorials(request), "type", Json(type));
    if (!tutorial) throw ServerException("There is no such tutorial.");
    return *tutorial;
}

void UpdateEntry(Request& request, const JsonObject& entry) {
    const Json& step = Member(entry, "stepID");
    if (step.is_null()) throw ServerException("There is no such step.");
    JsonList& progress = List(FindTutorial(request, Text(entry, "type")), "progress");
    // One entry for each step: a repeated "stepID" replaces the whole entry, and fields that the
    // new one lacks are gone.
    if (JsonObject* known = Find(progress, "stepID", step)) {
        *known = entry;
    } else {
        progress.push_back(entry);
    }
}

}  // namespace

static const Answers knownTutorials([](Calls& calls) {
    calls.Add("User", "getTutorialProgress", [](Request& request) { return Tutorials(request); });
    calls.Add("User", "updateTutorialProgressEntry", UpdateEntry);
    calls.Add("User", "tutorialFinished",
              [](Request& request, const std::string& type) { FindTutorial(request, type)["fullfilled"] = true; });
});

}  // namespace DevServer
