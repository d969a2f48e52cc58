/*
 * Keeps a journal in the state of each player and hands it out in pages. Names of cards and
 * friends are looked up when an entry is written, so it stores texts rather than ids.
 */
#include "devserver/calls/Journal.h"

#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Texts.h"
#include "devserver/calls/Notifications.h"

namespace DevServer {

void Remember(World& world, JsonObject& player, const std::string& type, const JsonObject& parameters) {
    constexpr size_t Most = 300;
    JsonList& journal = List(player, "journal");
    const std::string now = DateAndTime(world.Now());
    journal.push_back(JsonObject{{"id", world.NewId()}, {"type", type}, {"params", parameters}, {"created", now}});
    // One entry was added, so removing one keeps the limit. The oldest stands first.
    if (journal.size() > Most) journal.erase(journal.begin());
}

static std::string NameOfCard(World& world, int64_t player, int64_t card) {
    const JsonObject* known = FindCard(world, card);
    // An unknown card gives an empty name: RememberCard then writes nothing, while RememberFriend
    // writes its entry all the same.
    return known ? TextFor(world, player, Text(*known, "name") + "_name") : "";
}

void RememberCard(Request& request, const std::string& type, int64_t card) {
    const std::string name = NameOfCard(request.World, request.Player(), card);
    if (!name.empty()) Remember(request, type, {{"card", name}});
}

void RememberFriend(World& world, int64_t player, const std::string& type, int64_t about, int64_t card) {
    if (FindNeighbour(world, player)) return;
    Remember(world, world.GetPlayer(player).Change(), type,
             {{"friend", ReadProfile(world, about).Name}, {"card", NameOfCard(world, player, card)}});
}

// The latest come first.
static JsonObject ReadJournal(Request& request, int64_t count, int64_t offset) {
    // A copy, because turning the stored list around would make Remember drop the wrong end.
    JsonList journal = List(request.State(), "journal");
    std::ranges::reverse(journal);
    return Page(journal, count, offset);
}

static const DueNews knownBeginning([](Request& request) {
    // Remember never leaves the journal empty, so the welcome is written once.
    if (List(request.State(), "journal").empty()) Remember(request, "welcome");
});

static const Answers knownJournal([](Calls& calls) { calls.Add("user", "getSystemNotifications", ReadJournal); });

}  // namespace DevServer
